import type { Document, OrderPath } from '#domain/document'
import type { Id } from '#domain/ids'
import { type DocumentAnalysis, type PageBreak, type ParagraphAnalysis, paginate } from '#domain/layout'
import { set } from '#domain/operations'
import { defineEvents, defineSubscriptions, type System } from '#page/core'
import { boxHeight, type ParagraphBox, paragraphBox } from '../page/paragraph-box'

/** Where the paragraphs of the main order stand, in lines from the first one's top. */
export interface PagePositions {
  ids: readonly Id[]
  /** One more than ids: the last one is the end of the text. */
  tops: Float64Array
}

declare module '#page/core' {
  interface UiState {
    analysis?: DocumentAnalysis
  }
  interface Events {
    /** Lays the document out again, reusing what didn't change. */
    'request-analysis': { orderPath?: OrderPath }
  }
  interface Subscriptions {
    analysis: () => DocumentAnalysis | undefined
    'paragraph-analysis': (paragraphId: Id) => ParagraphAnalysis | undefined
    /** Pages end with a mere line instead of foot and head. */
    'condensed-pages?': () => boolean
    'paragraph-box': (paragraphId: Id) => ParagraphBox
    'page-positions': () => PagePositions | undefined
  }
}

const noBreaks: readonly PageBreak[] = []

export const events = defineEvents({
  'request-analysis': ({ db, read }) => {
    const { document, ui } = db
    if (!document) return undefined
    const analysis = paginate(document, read('document-format'), { previous: ui.analysis })
    return {
      dbUpdates: [set(['ui', 'analysis'], analysis)],
      dispatchAfter: [['update-viewport', { force: true }]],
    }
  },
})

export const subscriptions = defineSubscriptions({
  analysis: () => ['ui', 'analysis'],
  'paragraph-analysis': (paragraphId) => (subscribe) => subscribe('analysis')?.paragraphs.get(paragraphId),
  'condensed-pages?': () => (subscribe) =>
    subscribe('narrow-window?') || subscribe('user-setting', ['display', 'condensedHeaders']) === true,
  'paragraph-box': (paragraphId) => (subscribe) => {
    const { pageBreaks = noBreaks, lineUnits = 1 } = subscribe('paragraph-analysis', paragraphId) ?? {}
    return paragraphBox(subscribe('paragraph-format', paragraphId), pageBreaks, lineUnits, {
      first: subscribe('order-ids')?.[0] === paragraphId,
      condensed: subscribe('condensed-pages?'),
    })
  },
  'page-positions': () => (subscribe) => {
    const document = subscribe('document')
    const analysis = subscribe('analysis')
    if (!document || !analysis) return undefined
    const ids = document.order
    const { elements } = subscribe('document-format')
    const condensed = subscribe('condensed-pages?')
    const tops = new Float64Array(ids.length + 1)
    ids.forEach((id, index) => {
      const paragraph = document.paragraphs[id]
      const spaceBefore = paragraph?.format?.spaceBefore ?? elements[paragraph?.kind ?? '']?.spaceBefore ?? 0
      const { pageBreaks = noBreaks, lineUnits = 1 } = analysis.paragraphs.get(id) ?? {}
      const box = paragraphBox({ spaceBefore }, pageBreaks, lineUnits, { first: index === 0, condensed })
      tops[index + 1] = tops[index]! + boxHeight(box)
    })
    return { ids, tops }
  },
})

const analyzed = new WeakMap<System, Document | undefined>()

/** Lays the pages out whenever the document is another one than before, whatever changed it. */
export function follow(system: System): void {
  const { document } = system.db
  if (analyzed.get(system) === document) return
  analyzed.set(system, document)
  if (document) system.dispatch(['request-analysis', {}])
}
