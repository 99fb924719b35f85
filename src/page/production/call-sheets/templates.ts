/*
 * Opens and leaves the call sheet dialog, and chooses, creates, renames and deletes its templates.
 * The handlers change nothing themselves: they return updates of the db, operations on the
 * document, requests to the server and further events. Which template a day uses is kept in the
 * document, while the open tab, the day and the current work are in the state of the page. New
 * templates and new titles show before the server answers, and a refused creation is taken back by
 * an event of its own.
 */
import type { Document } from '#domain/document'
import { type Id, idMadeOf } from '#domain/ids'
import { type ParagraphOp, withoutUndo } from '#domain/operations'
import { layoutText } from '#domain/reports/call-sheet'
import { entityById, sameDays, setFields } from '#domain/schedule'
import {
  type AppDb,
  answeredName,
  defineEvents,
  type EffectsMap,
  type EventContext,
  type Events,
  event,
  set,
  type UiValues,
  uiValue,
} from '#page/core'
import type { CallSheetTemplate } from '#protocol'
import { newWork, put, state } from './work'

/** What is unsaved goes on its way before anything else is shown. */
const leaving = ({ ui }: AppDb) => (ui.callSheet?.work?.unsaved ? [event('save-call-sheet', {})] : [])

/**
 * Gives no operation when the day isn't in the document, or when there is no document yet. An
 * undefined dayId finds no day either, so the assertion below holds.
 */
const nameDay = (document: Document | undefined, dayId: Id | undefined, templateId: Id | undefined): ParagraphOp[] =>
  document && entityById(document, 'schedule/day', dayId)
    ? [setFields(dayId!, { callSheetTemplateId: templateId })]
    : []

/**
 * The mark main goes into the request and the analytics only; it is split off before the template
 * is put into the db.
 */
interface Made extends Omit<CallSheetTemplate, 'id' | 'scriptId'> {
  main?: boolean
}

/** It is there at once. The server hears of it when there is a line, also after the page was closed. */
function createTemplate(context: EventContext, { main, ...template }: Made): EffectsMap {
  const { db, newId, read, translate } = context
  const scriptId = read('current-script-id')
  if (scriptId === undefined) return {}
  const { dayId } = template
  // Two who begin a day's page at once begin the same one, also when one hears of it before the day names it.
  const idOfDay = dayId !== undefined ? idMadeOf('call sheet', scriptId, dayId) : undefined
  const begun = idOfDay === undefined ? undefined : db.callSheetTemplates?.[idOfDay]
  const isUnnamed = db.document && !entityById(db.document, 'schedule/day', dayId)?.callSheetTemplateId
  // A first page for a day takes the id made of script and day, and so does one that was begun
  // elsewhere while the day names no template yet; the begun one is then kept in the db as it is.
  // If the day already names a template and that id is taken, a new id keeps the earlier page from
  // being overwritten. A template without a day gets a new id.
  const templateId = idOfDay && (!begun || isUnnamed) ? idOfDay : newId()
  // A day's page leaves templateId in the state empty, because the day itself names it now. A
  // template without a day has to be remembered there to stay chosen.
  return {
    docOps: withoutUndo(nameDay(db.document, dayId, templateId)),
    dbUpdates: [
      set(
        ['callSheetTemplates', templateId],
        begun?.id === templateId ? begun : { ...template, id: templateId, scriptId },
      ),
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

/**
 * The entry above comes last, so no spec can override it.
 */
const ask = (spec: Events['open-prompt']): EffectsMap => ({
  dispatch: [event('open-prompt', { ...spec, above: true })],
})

/**
 * Both the prompt for saving and the one for renaming write their answer here, and the event of
 * their OK button reads it.
 */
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
  'call-sheet-follows-board': ({ db, read }) => {
    // Without a day, or when no row is found here for it, the state stays as it is.
    const { dayId } = state(db)
    const here = dayId && read('row-here', dayId)
    return here ? { dbUpdates: [put(db, { dayId: here })] } : undefined
  },
  'close-call-sheet': ({ db }) => ({ dispatchBefore: leaving(db), dispatch: [event('close-modal')] }),
  'return-to-call-sheet': ({ read }) => {
    // With no dialog open, the call sheet opens at once. If it is the open one, nothing is left to
    // do. If another is open, its onClose is set to this same event, so the question is asked
    // again when it closes.
    const { open, modalKey } = read('modal-entry') ?? {}
    if (!open) return { dispatch: [event('open-modal', { modalKey: 'call-sheet' })] }
    return modalKey === 'call-sheet'
      ? undefined
      : { dbUpdates: [set(['ui', 'modal', 'onClose'], event('return-to-call-sheet'))] }
  },
  'call-sheet-switch': (context, params) => {
    const { db, read } = context
    const { tab, dayId } = state(db)
    const next = params.tab ?? tab
    const templateId = params.templateId
    // Chosen for a day, it is that day's from now on.
    const isOfDay = 'templateId' in params && next === 'days' && read('can-edit-topic?') === true
    // Saving has to come first, since the update drops the work together with what is unsaved.
    // Someone who may not edit can still look at another template: the choice then stays in the
    // state and the document isn't touched.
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
    // A template is edited in place on the tab of the templates, or when it belongs to this day or
    // to one that counts as the same. Any other is shared, and editing it would change other days
    // too, so the day gets a copy further down.
    const days = db.document && dayId !== undefined ? sameDays(db.document, dayId) : []
    if (template && (tab === 'templates' || days.includes(template.dayId ?? '')))
      return { dbUpdates: [put(db, { work: newWork(context, template.id) })] }
    // No template is found, so a standard layout is shown that can't be written to. A title is
    // asked for first, to make a template of it.
    if (tab === 'templates') return { dispatch: [event('call-sheet-save-as-prompt')] }
    const day = dayId === undefined ? undefined : read('day-entry', dayId)
    if (!day) return undefined
    // The copy is named after its origin and the day: from “Main”, the third of 20 days gets “Main
    // - Day 3 of 20” in English.
    const title = template?.title || translate('call-sheet.custom-template', 'Custom Template')
    return createTemplate(context, {
      title: `${title} - ${translate('schedule.day-of', 'Day %1 of %2', [day.number, day.count])}`,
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
      return { dispatch: [event('add-toast', { kind: 'warn', text, duration: 2000 })] }
    }
    const usual = read('current-script')?.settings.defaultCallSheetTemplateId
    // True when the script's usual template is not among the known ones, because none was set, it
    // was deleted or there are no templates at all. The new one is then sent as the main one.
    const main = !read('call-sheet-templates').some(({ id }) => id === usual)
    // The text is taken from the shown layout, with edits that are still unsaved. These are also
    // saved to the template they were made in, before the work moves on to the new one.
    return {
      ...createTemplate(context, { title, layoutText: shownText(context), main }),
      dispatchBefore: leaving(db),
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
    const title = answeredName(db, titleKey, template?.title)
    // Nothing is sent when the template has gone while the prompt was open, when there is no
    // title, or when it is the old one.
    if (!template || !title || title === template.title) return undefined
    return {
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
    // The request needs the script's id from the template, so one that is no longer in the db
    // can't be deleted.
    if (!template) return undefined
    return {
      dbUpdates: [put(db, { templateId: undefined, work: undefined })],
      backendRequests: [
        {
          request: ['delete-call-sheet-template', { scriptId: template.scriptId, templateId }],
          errorNotice: { text: translate('call-sheet.not-deleted', "The template couldn't be deleted.") },
        },
      ],
    }
  },
  'call-sheet-template-refused': ({ db }, { templateId }) => {
    // The answer can come after another template was taken up, so the work is dropped only if it
    // is still on the refused one. The entry in the db becomes undefined and its key may remain,
    // which is why the list of templates has to pass over empty entries.
    const { work } = state(db)
    return {
      dbUpdates: [
        set(['callSheetTemplates', templateId], undefined),
        ...(work?.templateId === templateId ? [put(db, { work: undefined })] : []),
      ],
    }
  },
})
