/*
 * Handles what happens to a call sheet template while somebody composes it: edits, typing, undo,
 * redo and saving. Every new layout passes through one function, which records a step, keeps the
 * layout as unsaved and asks for a save after a pause. The save sends the text together with the
 * one it was based on, and its answer either clears the unsaved layout or puts later changes on
 * top of what was stored. Texts that belong to the schedule go into its document instead and leave
 * the steps of the template alone.
 */
import type { Id } from '#domain/ids'
import {
  editLayout,
  isUnread,
  type Layout,
  layoutsTogether,
  layoutText,
  nameOf,
  readLayout,
  typeIntoLayout,
  typeIntoSchedule,
  type WidgetName,
} from '#domain/reports/call-sheet'
import { type AppDb, defineEvents, type EffectsMap, type EventContext, event, set } from '#page/core'
import type { CallSheetTemplate } from '#protocol'
import { documentSteps, nextStep } from './steps'
import type { CallSheetState, DesignerWork, LayoutStep } from './types'

/** Several letters and drops are saved together. */
const pause = 500

/**
 * Stands in for a state that isn't there yet, so that callers needn't check for it.
 */
export const state = ({ ui }: AppDb): CallSheetState => ui.callSheet ?? { tab: 'days', openedAt: 0 }

/**
 * Fields that aren't named stay as they are. One that is named with undefined is cleared.
 */
export const put = (db: AppDb, changes: Partial<CallSheetState>) =>
  set(['ui', 'callSheet'], { ...state(db), ...changes })

type Unsaved = NonNullable<DesignerWork['unsaved']>

const putWork = (db: AppDb, work: DesignerWork, changes: Partial<DesignerWork>) =>
  put(db, { work: { ...work, ...changes } })

/**
 * The fresh ownId tells this work from an earlier one at the same template, so that a delayed save
 * or a late answer can be matched to it.
 */
export const newWork = ({ newId, read }: EventContext, templateId: Id): DesignerWork => ({
  templateId,
  ownId: newId(),
  past: [],
  future: [],
  documentSteps: { undo: documentSteps(read, 'undo'), redo: documentSteps(read, 'redo') },
})

/** What follows when the shown sheet gets another layout: the step back to the last one, and soon the save. */
export function changed(
  context: EventContext,
  next: Layout,
  fields: Partial<DesignerWork> = {},
): EffectsMap | undefined {
  const { db, read } = context
  const { work } = state(db)
  const layout = read('shown-call-sheet-layout')
  // Compares by identity: an edit that hands back the same layout object leaves no step and causes
  // no save.
  if (!work || next === layout) return undefined
  // Stays the text from before the first unsaved change, however many follow. Taking the current
  // text each time would hide from the save what the work was really based on.
  const baseText = work.unsaved?.baseText ?? read('shown-call-sheet-template')?.layoutText ?? ''
  const step: LayoutStep = { layout, became: next, documentSteps: documentSteps(read, 'undo') }
  // What is typed into one place is taken back as one.
  const last = fields.typedInto !== undefined && fields.typedInto === work.typedInto ? work.past.at(-1) : undefined
  // What others wrote between the letters is theirs, also when these are taken back.
  const before = last && (layoutsTogether(last.became, layout, last.layout) ?? last.layout)
  // Two letters typed into one place: the first adds a step from L0 to L1, the second replaces it
  // with one from L0 to L2. There is still one step, and undo leads back to L0.
  const past =
    last && before ? [...work.past.slice(0, -1), { ...last, layout: before, became: next }] : [...work.past, step]
  // The order of the fields matters. Those of the caller come after the defaults, so that undo and
  // redo can bring their own lists, while any other change empties the future. The unsaved layout
  // comes last and can't be overridden.
  return {
    dbUpdates: [
      putWork(db, work, {
        typedInto: undefined,
        begunId: undefined,
        past,
        future: [],
        ...fields,
        unsaved: { layout: next, baseText },
      }),
    ],
    dispatch: [{ event: event('save-call-sheet', { ownId: work.ownId }), delayMs: pause, saves: true }],
  }
}

/** What was done while a save was on its way, over what has become of that save. */
function onTop({ layout }: Unsaved, savedText: string, template: CallSheetTemplate | undefined): Unsaved {
  const storedText = template?.layoutText ?? savedText
  // Both texts have to be readable for a merge. If one isn't, the layout stays as it is.
  const [saved, stored] = [savedText, storedText].map(readLayout)
  const together = storedText !== savedText && saved && stored && layoutsTogether(saved, stored, layout)
  // The base has to fit what the layout contains. If A was saved, A+B is stored and the layout is
  // A+C by now, a merge gives A+B+C, based on the text of A+B. Without a merge the base is the
  // text that was sent.
  return together ? { layout: together, baseText: storedText } : { layout, baseText: savedText }
}

function stepBack(context: EventContext, from: 'undo' | 'redo'): EffectsMap | undefined {
  const { db, read } = context
  const { work } = state(db)
  const step = work && nextStep(read, work, from)
  // The next step may belong to the schedule rather than to the template. Then the general undo or
  // redo takes over and the layout isn't touched.
  if (step === 'document') return { dispatch: [event(from, { keepKeyboard: true })] }
  if (!step) return undefined
  const to = from === 'undo' ? 'redo' : 'undo'
  const shown = read('shown-call-sheet-layout')
  // Keeps what others changed since the step: where it led from A to B and the sheet shows B+X by
  // now, undo aims for A+X. If that can't be merged, the layout of the step is taken as it was.
  const next = layoutsTogether(step.became, shown, step.layout) ?? step.layout
  const left: LayoutStep = { layout: shown, became: next, documentSteps: documentSteps(read, to) }
  const { past, future } = work
  // The last entry of a list is the next to be taken. Undo with past [s1, s2] leaves [s1] and
  // appends the way back to the future; redo does the reverse.
  const steps =
    from === 'undo'
      ? { past: past.slice(0, -1), future: [...future, left] }
      : { past: [...past, left], future: future.slice(0, -1) }
  return changed(context, next, steps)
}

/** Widgets that say nothing before somebody writes into them. */
const ownWords: ReadonlySet<WidgetName | undefined> = new Set(['Text', 'Callout', 'CustomTable'])

export const events = defineEvents({
  'show-call-sheet-tools': ({ db }, { tab }) => ({ dbUpdates: [put(db, { toolbox: tab })] }),
  'select-call-sheet-widget': ({ db }, { id }) => {
    const { work } = state(db)
    return work && work.selectedId !== id ? { dbUpdates: [putWork(db, work, { selectedId: id })] } : undefined
  },
  'edit-call-sheet': (context, { edit, select }) => {
    const next = editLayout(context.read('shown-call-sheet-layout'), edit)
    // Only a newly inserted widget that is empty without words is marked as begun. One that is
    // merely selected or moved isn't.
    const isBegun = edit[0] === 'insert' && select !== undefined && ownWords.has(nameOf(next, select))
    return changed(context, next, {
      ...(select !== undefined && { selectedId: select }),
      ...(isBegun && { begunId: select }),
    })
  },
  'type-on-call-sheet': (context, { place, text }) => {
    const { db, read, translate } = context
    if (place.in === 'schedule') {
      // A text that can't be read as the value it stands for is refused with a message, and the
      // schedule keeps its old value.
      if (isUnread(place, text)) {
        const help =
          place.holds === 'degrees'
            ? translate('schedule.count-format', 'Please use a whole number.')
            : translate('call-sheet.unread-time', '“%1” is no time of day. Please write it like 7:30.', [text])
        return { dispatch: [event('add-toast', { kind: 'warn', text: help })] }
      }
      return db.document && { docOps: typeIntoSchedule(db.document, place, text) }
    }
    const typed = typeIntoLayout(read('shown-call-sheet-layout'), place, text)
    // Places are compared by their content, so they are kept as JSON. Typing on in the same place
    // then extends the last step.
    return changed(context, typed, { typedInto: JSON.stringify(place) })
  },
  'undo-call-sheet': (context) => stepBack(context, 'undo'),
  'redo-call-sheet': (context) => stepBack(context, 'redo'),
  'save-call-sheet': ({ db, read, translate }, { ownId }) => {
    const { work } = state(db)
    const template = work && db.callSheetTemplates?.[work.templateId]
    const scriptId = template?.scriptId ?? read('current-script-id')
    // A delayed save may arrive when its work is over or another has begun, and is dropped then.
    // Without an ownId the current work is saved, whichever it is.
    if (!work?.unsaved || scriptId === undefined || (ownId !== undefined && ownId !== work.ownId)) return undefined
    const { templateId } = work
    const { layout, baseText } = work.unsaved
    const savedText = layoutText(layout)
    const title = translate('call-sheet.own-title', '%1 (%2)', [
      template?.title ?? translate('call-sheet.custom-template', 'Custom Template'),
      db.currentAccount?.name ?? '2',
    ])
    // A known template shows the new text at once, before the answer. The unsaved layout is kept
    // until then, so a failure loses nothing.
    return {
      dbUpdates: template && [set(['callSheetTemplates', templateId], { ...template, layoutText: savedText })],
      backendRequests: [
        {
          request: [
            'save-call-sheet-template',
            { scriptId, templateId, ownId: work.ownId, title, layoutText: savedText, baseText },
          ],
          onSuccess: event('call-sheet-saved', { templateId, ownId: work.ownId, savedText }),
          onFailure: event('call-sheet-not-saved', { ownId: work.ownId }),
        },
      ],
    }
  },
  'call-sheet-saved': ({ db, translate }, { templateId, ownId, savedText, response }) => {
    const { work } = state(db)
    const savedId = response?.savedId ?? templateId
    const title = db.callSheetTemplates?.[savedId]?.title ?? ''
    const told =
      savedId === templateId
        ? []
        : [
            event('add-toast', {
              kind: 'info',
              text: translate(
                'call-sheet.own-template',
                'Somebody else changed this template at the same time. Your work is kept as “%1”.',
                [title],
              ),
            }),
          ]
    // The work may have ended while the save was on its way. The message is still shown, but no
    // other work is changed.
    if (work?.ownId !== ownId) return { dispatch: told }
    // What was done since is on its way with the next save.
    const isAll = work.unsaved && layoutText(work.unsaved.layout) === savedText
    const unsaved =
      isAll || !work.unsaved ? undefined : onTop(work.unsaved, savedText, db.callSheetTemplates?.[savedId])
    // The work moves to the template that was really written, so that later saves go there too.
    return { dbUpdates: [putWork(db, work, { templateId: savedId, unsaved, hasFailed: undefined })], dispatch: told }
  },
  'call-sheet-not-saved': ({ db }, { ownId }) => {
    const { work } = state(db)
    return work?.ownId === ownId ? { dbUpdates: [putWork(db, work, { hasFailed: true })] } : undefined
  },
})
