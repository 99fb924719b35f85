import type { Document } from '#domain/document'
import type { Id } from '#domain/ids'
import { type ParagraphOp, set, withoutUndo } from '#domain/operations'
import {
  editLayout,
  isUnreadTime,
  type Layout,
  layoutText,
  nameOf,
  setCustom,
  typeIntoLayout,
  typeIntoSchedule,
  type WidgetName,
} from '#domain/reports/call-sheet'
import { dayLabel } from '#domain/reports/call-sheet/texts'
import { entityById, setFields } from '#domain/schedule'
import {
  type AppDb,
  defineEvents,
  type EffectsMap,
  type EventContext,
  type Events,
  event,
  type UiValues,
  uiValue,
} from '#page/core'
import { acceptedImageTypes } from '#page/kit'
import type { CallSheetTemplate } from '#protocol'
import { documentSteps, nextStep } from './steps'
import type { CallSheetState, DesignerWork, LayoutStep } from './types'

/** Several letters and drops are saved together. */
const pause = 500

const state = ({ ui }: AppDb): CallSheetState => ui.callSheet ?? { tab: 'days', openedAt: 0 }

const put = (db: AppDb, changes: Partial<CallSheetState>) => set(['ui', 'callSheet'], { ...state(db), ...changes })

const putWork = (db: AppDb, work: DesignerWork, changes: Partial<DesignerWork>) =>
  put(db, { work: { ...work, ...changes } })

const newWork = ({ newId, read }: EventContext, templateId: Id): DesignerWork => ({
  templateId,
  ownId: newId(),
  past: [],
  future: [],
  documentSteps: { undo: documentSteps(read, 'undo'), redo: documentSteps(read, 'redo') },
})

/** What is unsaved goes on its way before anything else is shown. */
const leaving = ({ ui }: AppDb) => (ui.callSheet?.work?.unsaved ? [event('save-call-sheet', {})] : [])

const nameDay = (document: Document | undefined, dayId: Id | undefined, templateId: Id | undefined): ParagraphOp[] =>
  document && entityById(document, 'schedule/day', dayId)
    ? [setFields(dayId!, { callSheetTemplateId: templateId })]
    : []

interface Made extends Omit<CallSheetTemplate, 'id' | 'scriptId'> {
  main?: boolean
}

/** It is there at once. The server hears of it when there is a line, also after the page was closed. */
function createTemplate(context: EventContext, { main, ...template }: Made): EffectsMap {
  const { db, newId, read, translate } = context
  const scriptId = read('current-script-id')
  if (scriptId === undefined) return {}
  const templateId = newId()
  const { dayId } = template
  return {
    docOps: withoutUndo(nameDay(db.document, dayId, templateId)),
    dbUpdates: [
      set(['callSheetTemplates', templateId], { ...template, id: templateId, scriptId }),
      put(db, { templateId: dayId === undefined ? templateId : undefined, work: newWork(context, templateId) }),
    ],
    backendRequests: [
      {
        request: ['create-call-sheet-template', { ...template, scriptId, templateId, ...(main && { main }) }],
        errorNotice: { text: translate('call-sheet.not-created', "The template couldn't be created.") },
        onFailure: event('call-sheet-template-refused', { templateId }),
      },
    ],
    analytics: [['call-sheet--template-created', { scriptId, default: main === true }]],
  }
}

/** What is shown, as a text that a new template can begin with. */
const shownText = ({ read }: EventContext) => layoutText(read('shown-call-sheet-layout'))

function changed(context: EventContext, next: Layout, fields: Partial<DesignerWork> = {}): EffectsMap | undefined {
  const { db, read } = context
  const { work } = state(db)
  const layout = read('shown-call-sheet-layout')
  if (!work || next === layout) return undefined
  const baseText = work.unsaved?.baseText ?? read('shown-call-sheet-template')?.layoutText ?? ''
  const step: LayoutStep = { layout, documentSteps: documentSteps(read, 'undo') }
  // What is typed into one place is taken back as one.
  const goesOn = fields.typedInto !== undefined && fields.typedInto === work.typedInto
  const past = goesOn ? work.past : [...work.past, step]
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

function stepBack(context: EventContext, from: 'undo' | 'redo'): EffectsMap | undefined {
  const { db, read } = context
  const { work } = state(db)
  const step = work && nextStep(read, work, from)
  if (step === 'document') return { dispatch: [event(from, { keepKeyboard: true })] }
  if (!step) return undefined
  const to = from === 'undo' ? 'redo' : 'undo'
  const left: LayoutStep = { layout: read('shown-call-sheet-layout'), documentSteps: documentSteps(read, to) }
  const { past, future } = work
  const steps =
    from === 'undo'
      ? { past: past.slice(0, -1), future: [...future, left] }
      : { past: [...past, left], future: future.slice(0, -1) }
  return changed(context, step.layout, steps)
}

const openDialog = event('open-modal', { modalKey: 'call-sheet' })

/** A question takes the place of the dialog, which comes back with the answer. */
const ask = (spec: Events['open-prompt']): EffectsMap => ({
  dispatch: [event('open-prompt', { ...spec, cancelEvent: openDialog })],
})

/** Widgets that say nothing before somebody writes into them. */
const ownWords: ReadonlySet<WidgetName | undefined> = new Set(['Text', 'Callout', 'CustomTable'])

const uploadNotice = 'call-sheet-image'
const titleKey = 'call-sheet-template-title' satisfies keyof UiValues

export const events = defineEvents({
  'call-sheet-open-request': ({ db, read, now }, { dayId }) => ({
    dispatchBefore: leaving(db),
    dbUpdates: [
      put(db, {
        tab: dayId === undefined ? 'templates' : 'days',
        dayId,
        templateId: undefined,
        work: undefined,
        openedAt: now,
      }),
    ],
    dispatch:
      read('modal-open?') && read('modal-entry')?.modalKey === 'call-sheet'
        ? []
        : [event('open-modal', { modalKey: 'call-sheet' })],
  }),
  'close-call-sheet': ({ db }) => ({ dispatchBefore: leaving(db), dispatch: [event('close-modal')] }),
  'call-sheet-switch': (context, params) => {
    const { db, read } = context
    const { tab, dayId } = state(db)
    const next = params.tab ?? tab
    const templateId = params.templateId
    // Chosen for a day, it is that day's from now on.
    const isOfDay = 'templateId' in params && next === 'days' && read('can-edit-topic?') === true
    return {
      dispatchBefore: leaving(db),
      docOps: isOfDay ? nameDay(db.document, dayId, templateId) : [],
      dbUpdates: [put(db, { tab: next, templateId: isOfDay ? undefined : templateId, work: undefined })],
    }
  },
  'call-sheet-edit': (context) => {
    const { db, read, translate } = context
    const { tab, dayId } = state(db)
    const template = read('shown-call-sheet-template')
    if (template && (tab === 'templates' || template.dayId === dayId))
      return { dbUpdates: [put(db, { work: newWork(context, template.id) })] }
    if (tab === 'templates') return { dispatch: [event('call-sheet-save-as-prompt')] }
    const day = dayId === undefined ? undefined : read('day-entry', dayId)
    if (!day) return undefined
    const title = template?.title || translate('call-sheet.custom-template', 'Custom Template')
    return createTemplate(context, {
      title: `${title} - ${dayLabel(day, {})}`,
      layoutText: shownText(context),
      dayId: dayId!,
    })
  },
  'call-sheet-save-as-prompt': ({ translate }) =>
    ask({
      message: translate('call-sheet.save-as', 'Save template as...'),
      input: {
        valueKey: titleKey,
        label: translate('call-sheet.template-title', 'Template title'),
        placeholder: translate('call-sheet.template-title', 'Template title'),
      },
      okLabel: translate('call-sheet.save', 'Save'),
      okEvent: event('call-sheet-save-as'),
    }),
  'call-sheet-save-as': (context) => {
    const { db, read, translate } = context
    const title = uiValue(db, titleKey)?.trim()
    if (!title) {
      const text = translate('call-sheet.no-title', 'Template title is required.')
      return { dispatch: [openDialog, event('add-toast', { kind: 'warn', text, duration: 2000 })] }
    }
    const usual = read('current-script')?.settings.defaultCallSheetTemplateId
    const main = !read('call-sheet-templates').some(({ id }) => id === usual)
    return {
      ...createTemplate(context, { title, layoutText: shownText(context), main }),
      dispatchBefore: leaving(db),
      dispatch: [openDialog],
    }
  },
  'rename-call-sheet-template-prompt': ({ db, translate }, { templateId }) =>
    ask({
      message: translate('call-sheet.rename-template', 'Rename template'),
      input: {
        valueKey: titleKey,
        default: db.callSheetTemplates?.[templateId]?.title,
        label: translate('call-sheet.template-title', 'Template title'),
      },
      okLabel: translate('call-sheet.rename', 'Rename'),
      okEvent: event('rename-call-sheet-template', { templateId }),
    }),
  'rename-call-sheet-template': ({ db, translate }, { templateId }) => {
    const template = db.callSheetTemplates?.[templateId]
    const title = uiValue(db, titleKey)?.trim()
    if (!template || !title || title === template.title) return { dispatch: [openDialog] }
    return {
      dispatch: [openDialog],
      dbUpdates: [set(['callSheetTemplates', templateId], { ...template, title })],
      backendRequests: [
        {
          request: ['rename-call-sheet-template', { scriptId: template.scriptId, templateId, title }],
          errorNotice: { text: translate('call-sheet.not-renamed', "The template couldn't be renamed.") },
        },
      ],
    }
  },
  'delete-call-sheet-template-prompt': ({ db, translate }, { templateId }) =>
    ask({
      message: translate('call-sheet.delete-template', 'Delete the template “%1”?', [
        db.callSheetTemplates?.[templateId]?.title ?? '',
      ]),
      info: translate('call-sheet.delete-template-about', 'Days that use it go back to the usual template.'),
      severity: 'error',
      okLabel: translate('call-sheet.delete', 'Delete'),
      okEvent: event('delete-call-sheet-template', { templateId }),
    }),
  'delete-call-sheet-template': ({ db, translate }, { templateId }) => {
    const template = db.callSheetTemplates?.[templateId]
    if (!template) return undefined
    return {
      dispatch: [openDialog],
      dbUpdates: [put(db, { templateId: undefined, work: undefined })],
      backendRequests: [
        {
          request: ['delete-call-sheet-template', { scriptId: template.scriptId, templateId }],
          errorNotice: { text: translate('call-sheet.not-deleted', "The template couldn't be deleted.") },
        },
      ],
    }
  },
  'show-call-sheet-tools': ({ db }, { tab }) => ({ dbUpdates: [put(db, { toolbox: tab })] }),
  'select-call-sheet-widget': ({ db }, { id }) => {
    const { work } = state(db)
    return work && work.selectedId !== id ? { dbUpdates: [putWork(db, work, { selectedId: id })] } : undefined
  },
  'edit-call-sheet': (context, { edit, select }) => {
    const next = editLayout(context.read('shown-call-sheet-layout'), edit)
    const isBegun = edit[0] === 'insert' && select !== undefined && ownWords.has(nameOf(next, select))
    return changed(context, next, {
      ...(select !== undefined && { selectedId: select }),
      ...(isBegun && { begunId: select }),
    })
  },
  'type-on-call-sheet': (context, { place, text }) => {
    const { db, read, translate } = context
    if (place.in === 'schedule') {
      if (isUnreadTime(place, text)) {
        const help = translate('call-sheet.unread-time', '“%1” is no time of day. Please write it like 7:30.', [text])
        return { dispatch: [event('add-toast', { kind: 'warn', text: help })] }
      }
      return db.document && { docOps: typeIntoSchedule(db.document, place, text) }
    }
    const typed = typeIntoLayout(read('shown-call-sheet-layout'), place, text)
    return changed(context, typed, { typedInto: JSON.stringify(place) })
  },
  'undo-call-sheet': (context) => stepBack(context, 'undo'),
  'redo-call-sheet': (context) => stepBack(context, 'redo'),
  'save-call-sheet': ({ db, read, translate }, { ownId }) => {
    const { work } = state(db)
    const template = work && db.callSheetTemplates?.[work.templateId]
    const scriptId = template?.scriptId ?? read('current-script-id')
    if (!work?.unsaved || scriptId === undefined || (ownId !== undefined && ownId !== work.ownId)) return undefined
    const { templateId } = work
    const { layout, baseText } = work.unsaved
    const savedText = layoutText(layout)
    const title = translate('call-sheet.own-title', '%1 (%2)', [
      template?.title ?? translate('call-sheet.custom-template', 'Custom Template'),
      db.currentAccount?.name ?? '2',
    ])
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
    if (work?.ownId !== ownId) return { dispatch: told }
    // What was done since is on its way with the next save.
    const isAll = work.unsaved && layoutText(work.unsaved.layout) === savedText
    const unsaved = isAll || !work.unsaved ? undefined : { ...work.unsaved, baseText: savedText }
    return { dbUpdates: [putWork(db, work, { templateId: savedId, unsaved, hasFailed: undefined })], dispatch: told }
  },
  'call-sheet-not-saved': ({ db }, { ownId }) => {
    const { work } = state(db)
    return work?.ownId === ownId ? { dbUpdates: [putWork(db, work, { hasFailed: true })] } : undefined
  },
  'call-sheet-template-refused': ({ db }, { templateId }) => {
    const { work } = state(db)
    return {
      dbUpdates: [
        set(['callSheetTemplates', templateId], undefined),
        ...(work?.templateId === templateId ? [put(db, { work: undefined })] : []),
      ],
    }
  },
  'upload-call-sheet-image': ({ db, translate }, { id, file }) => {
    if (!acceptedImageTypes.split(',').includes(file.type)) {
      const text = translate('image.not-supported', '%1 not supported', [file.type || file.name])
      return {
        analytics: [
          [
            'file_upload_rejected',
            { type: file.type, name: file.name, target: 'call-sheet', prose: db.appId === 'quorvel' },
          ],
        ],
        dispatch: [event('add-toast', { kind: 'warn', text })],
      }
    }
    const text = translate('call-sheet.adding-image', 'Adding image')
    return {
      dispatchBefore: [event('show-progress-toast', { progressId: uploadNotice, text })],
      loadImage: {
        source: file,
        onSuccess: event('call-sheet-image-loaded', { id }),
        onFailure: event('call-sheet-image-failed', {}),
      },
    }
  },
  'call-sheet-image-loaded': ({ read }, { id, image }) => {
    const scriptId = read('current-script-id')
    if (scriptId === undefined || !image) return { dispatch: [event('call-sheet-image-failed', {})] }
    const upload = {
      scriptId,
      purpose: 'call-sheet' as const,
      file: image,
      onSuccess: event('call-sheet-image-uploaded', { id, scriptId }),
      onFailure: event('call-sheet-image-failed', {}),
    }
    return { dispatch: [event('upload-to-script', upload)] }
  },
  'call-sheet-image-uploaded': (context, { id, scriptId, response }) => {
    const { imageKey, imageSize } = response ?? {}
    const layout = context.read('shown-call-sheet-layout')
    const isThere = nameOf(layout, id) === 'Image' && state(context.db).work !== undefined
    if (!isThere || !imageKey) return { dispatch: [event('call-sheet-image-failed', {})] }
    const picture = { 'image-key': imageKey, 'script-id': scriptId, 'image-size': imageSize }
    return {
      ...changed(context, setCustom(layout, id, picture)),
      dispatchAfter: [event('dismiss-toast', { id: uploadNotice })],
    }
  },
  'call-sheet-image-failed': ({ translate }, { error }) => ({
    dispatch: [
      event('dismiss-toast', { id: uploadNotice }),
      event('add-toast', {
        kind: 'error',
        text: error?.message ?? translate('image.failed', "The image couldn't be uploaded."),
      }),
    ],
  }),
})
