import { buildDocumentFormat, type Document, mainOrder, type OrderPath, type SceneNumber } from '#domain/document'
import type { Id } from '#domain/ids'
import { type DocumentAnalysis, type PageBreak, type PageNote, type ParagraphAnalysis, paginate } from '#domain/layout'
import { type ParagraphOp, samePath } from '#domain/operations'
import { at, defineEvents, defineSubscriptions, event, type System, set, setting, stable } from '#page/core'
import { type ParagraphBox, paragraphBox } from '../page/paragraph-box'
import { movedLines } from './anchor'
import { deletionRoom } from './deletions'
import { type PagePositions, pagePositions } from './positions'
import { shownIds } from './section-focus'

declare module '#page/core' {
  interface UiState {
    analysis?: DocumentAnalysis
    pagePositions?: PagePositions
  }
  interface Events {
    /** Lays the document out again, reusing what didn't change. `textOnly`: nothing but texts has changed. */
    'request-analysis': { orderPath?: OrderPath; textOnly?: boolean }
  }
  interface Subscriptions {
    analysis: () => DocumentAnalysis | undefined
    'paragraph-analysis': (paragraphId: Id) => ParagraphAnalysis | undefined
    /** Footnotes at the foot of a page, counted from 0. */
    'page-notes': (page: number) => readonly PageNote[] | undefined
    /** Where the first page begins to count. */
    'first-page-number': () => SceneNumber
    /** Pages end with a mere line instead of foot and head. */
    'condensed-pages?': () => boolean
    'paragraph-box': (paragraphId: Id) => ParagraphBox
    /** The pages as they are printed, also where the lines follow a narrow window. */
    'paper-analysis': () => DocumentAnalysis | undefined
    'page-positions': () => PagePositions | undefined
    'first-shown-id': () => Id | undefined
  }
}

const noBreaks: readonly PageBreak[] = []
const unlockedStart: SceneNumber = { number: 0, increment: true }

/** Texts have changed, but none of them takes more or less room: all stands where it stood. */
const standsAsBefore = (a: DocumentAnalysis | undefined, b: DocumentAnalysis) =>
  a?.totals.lineUnits === b.totals.lineUnits && a.pageStarts === b.pageStarts && a.nodes === b.nodes

export const events = defineEvents({
  'request-analysis': ({ db, read }, { textOnly = false }) => {
    const { document, ui } = db
    if (!document) return undefined
    const format = read('document-format')
    const analysis = paginate(document, format, { previous: ui.analysis })
    const update = set(['ui', 'analysis'], analysis)
    const base = read('deletions-base')
    if (textOnly && !base && ui.pagePositions && standsAsBefore(ui.analysis, analysis)) return { dbUpdates: [update] }
    const shown = { ...document, order: shownIds(document.order, ui.sectionFocus) }
    const room = base && deletionRoom(document, base, format)
    const positions = pagePositions(shown, analysis, format, read('condensed-pages?'), room)
    const { pagePositions: before, viewportState } = ui
    const pitch = read('line-pitch')
    const shift = before ? pitch * movedLines(db, before, positions, pitch) : 0
    return {
      dbUpdates: [update, set(['ui', 'pagePositions'], positions)],
      ...(shift !== 0 && { scrollPageBy: shift }),
      dispatchAfter: [event('update-viewport', { force: true, scrollTop: (viewportState?.scrollTop ?? 0) + shift })],
    }
  },
})

export const subscriptions = defineSubscriptions({
  analysis: () => at('ui', 'analysis'),
  'paper-analysis': () => {
    let known: { document: Document; analysis: DocumentAnalysis } | undefined
    return (subscribe) => {
      const document = subscribe('document')
      if (!document || subscribe('page-render-params')?.reflowChars === undefined) return subscribe('analysis')
      if (known?.document !== document) {
        const format = buildDocumentFormat(subscribe('app-id'), document)
        known = { document, analysis: paginate(document, format, { previous: known?.analysis }) }
      }
      return known.analysis
    }
  },
  'paragraph-analysis': (paragraphId) => (subscribe) => subscribe('analysis')?.paragraphs.get(paragraphId),
  'page-notes': (page) => (subscribe) => subscribe('analysis')?.pageNotes[page],
  'first-page-number': () => (subscribe) => subscribe('analysis')?.firstPage ?? unlockedStart,
  'condensed-pages?': () => (subscribe) =>
    subscribe('narrow-window?') || subscribe('user-setting', setting('display', 'condensedHeaders')) === true,
  'paragraph-box': (paragraphId) =>
    stable((subscribe) => {
      const { pageBreaks = noBreaks, lineUnits = 1 } = subscribe('paragraph-analysis', paragraphId) ?? {}
      return paragraphBox(subscribe('paragraph-format', paragraphId), pageBreaks, lineUnits, {
        first: subscribe('first-shown-id') === paragraphId,
        condensed: subscribe('condensed-pages?'),
      })
    }),
  'page-positions': () => at('ui', 'pagePositions'),
  'first-shown-id': () => (subscribe) => shownIds(subscribe('order-ids') ?? [], subscribe('section-focus'))[0],
})

interface Seen {
  document: Document | undefined
  /** Whether the operations since then touched nothing of the script but its texts; absent when there were none. */
  textOnly?: boolean
}

const seen = new WeakMap<System, Seen>()

/** What is put beside the script, such as a note or a thing that somebody tags, moves no line of it. */
const keepsLines = ([kind, params]: ParagraphOp) =>
  kind === 'change-content' ||
  (kind === 'insert-paragraphs-after' && !params.mapOnly && !samePath(params.orderPath ?? mainOrder, mainOrder))

export function noteOps(system: System, ops: readonly ParagraphOp[]): void {
  const last = seen.get(system)
  if (last) last.textOnly = last.textOnly !== false && ops.every(keepsLines)
}

/** Lays the pages out whenever the document is another one than before, whatever changed it. */
export function follow(system: System): void {
  const { document } = system.db
  const last = seen.get(system)
  if (last && last.document === document) return
  seen.set(system, { document })
  if (document) system.dispatch(event('request-analysis', { textOnly: last?.textOnly === true }))
}
