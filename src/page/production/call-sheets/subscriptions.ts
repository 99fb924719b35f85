/*
 * Derives what the call sheet dialog and the export show from the state of the page, the document
 * and the templates of the script. A template is looked up first, its text is then read into a
 * layout, and the layout is filled with the data of a day. The dialog puts unsaved work before the
 * stored template, while the export uses only what is stored.
 */
import {
  defaultLayouts,
  type Filling,
  fillingOf,
  type Layout,
  printedPages,
  readLayout,
} from '#domain/reports/call-sheet'
import { entityById, formerSelves } from '#domain/schedule'
import { at, defineSubscriptions, stable } from '#page/core'
import { type CallSheetTemplate, remoteQuery } from '#protocol'
import { nextStep } from './steps'
import './types'

/**
 * One shared array, so that whoever compares by identity sees no change between two empty results.
 */
const none: readonly never[] = []

/** Of a template that can't be drawn: another program made it. */
const layouts = new WeakMap<object, Layout>()

/**
 * Reading a text is done once per template object. A renamed template is a new object and is read
 * again, and the WeakMap lets go of objects that nobody else holds.
 */
function layoutOf(template: CallSheetTemplate | undefined, usual: Layout): Layout {
  if (!template) return usual
  const known = layouts.get(template) ?? readLayout(template.layoutText) ?? usual
  layouts.set(template, known)
  return known
}

export const subscriptions = defineSubscriptions({
  'call-sheet-state': () => at('ui', 'callSheet'),
  'call-sheet-work': () => at('ui', 'callSheet', 'work'),
  'call-sheet-filling':
    () =>
    (subscribe): Filling => {
      // A day can still be in the state while the templates are shown. It counts only on the tab
      // of the days.
      const { tab, dayId } = subscribe('call-sheet-state') ?? {}
      const source = subscribe('paper-source')
      const boardId = subscribe('current-board-id') ?? ''
      return source ? fillingOf(source, { boardId, dayId: tab === 'days' ? dayId : undefined }) : {}
    },
  'call-sheet-template-ids': (scriptId) => remoteQuery('script-call-sheet-templates', scriptId),
  'all-call-sheet-templates': () => at('callSheetTemplates'),
  'call-sheet-templates': () =>
    stable((subscribe) => {
      const scriptId = subscribe('current-script-id')
      if (scriptId === undefined) return none
      // The result isn't used here. Subscribing asks for the templates of this script, while the
      // list below comes from the db, where a template that was just created is found as well.
      subscribe('call-sheet-template-ids', scriptId)
      return Object.values(subscribe('all-call-sheet-templates') ?? {})
        .flatMap((template) => (template?.scriptId === scriptId ? [template] : []))
        .toSorted((a, b) => a.title.localeCompare(b.title, undefined, { numeric: true }))
    }),
  'offered-call-sheet-templates': (dayId) =>
    stable((subscribe) => {
      const document = subscribe('document')
      // A day of a copied board looks like the one that it was copied from.
      const days = new Set(document && dayId !== undefined ? [dayId, ...formerSelves(document, dayId)] : [])
      return subscribe('call-sheet-templates').filter((each) => each.dayId === undefined || days.has(each.dayId))
    }),
  'call-sheet-template-of': (dayId, chosenId) => (subscribe) => {
    const document = subscribe('document')
    const ofDay = document && entityById(document, 'schedule/day', dayId)?.callSheetTemplateId
    const usual = subscribe('current-script')?.settings.defaultCallSheetTemplateId
    const templates = subscribe('call-sheet-templates')
    // One that was deleted leaves its place to the next.
    for (const id of [chosenId, ofDay, usual]) {
      // If the chosen template was deleted and the day names another that still exists, that one
      // is taken; the usual one comes last.
      const template = templates.find((each) => each.id === id)
      if (template) return template
    }
    return undefined
  },
  'shown-call-sheet-template': () => (subscribe) => {
    // The template being worked on goes before the chosen one, so the page under edit stays in
    // view.
    const { tab, dayId, templateId, work } = subscribe('call-sheet-state') ?? {}
    return subscribe('call-sheet-template-of', tab === 'days' ? dayId : undefined, work?.templateId ?? templateId)
  },
  'shown-call-sheet-layout': () => (subscribe) => {
    const unsaved = subscribe('call-sheet-work')?.unsaved
    if (unsaved) return unsaved.layout
    const usual = defaultLayouts[subscribe('production-settings')?.language ?? 'en']
    return layoutOf(subscribe('shown-call-sheet-template'), usual)
  },
  'exported-call-sheet': () => (subscribe) => {
    const { kind, dayId, templateId } = subscribe('schedule-export') ?? {}
    const source = subscribe('paper-source')
    const boardId = subscribe('current-board-id')
    if (kind !== 'call-sheet' || dayId === undefined || !source || boardId === undefined) return undefined
    // The language of the standard layout is that of the paper's source here, not that of the
    // production settings.
    const layout = layoutOf(subscribe('call-sheet-template-of', dayId, templateId), defaultLayouts[source.language.id])
    return printedPages(layout, fillingOf(source, { boardId, dayId }))
  },
  'can-undo-call-sheet?': () => (subscribe) => {
    const work = subscribe('call-sheet-work')
    return work !== undefined && nextStep(subscribe, work, 'undo') !== undefined
  },
  'can-redo-call-sheet?': () => (subscribe) => {
    const work = subscribe('call-sheet-work')
    return work !== undefined && nextStep(subscribe, work, 'redo') !== undefined
  },
})
