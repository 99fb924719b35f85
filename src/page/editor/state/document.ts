import type {
  Document,
  DocumentFormat,
  ElementFormat,
  ElementKind,
  OrderPath,
  Paragraph,
  RichText,
  SceneNumber,
} from '#domain/document'
import {
  buildDocumentFormat,
  effectiveFormat,
  footnoteLabels,
  formatAtLevel,
  listKinds,
  mainOrder,
  shortestLine,
} from '#domain/document'
import { equal } from '#domain/equal'
import type { Id } from '#domain/ids'
import { listNumbers, runsFromTheRight } from '#domain/layout'
import { fieldPath } from '#domain/operations'
import { anyPlace, at, defineSubscriptions, stable } from '#page/core'

declare module '#page/core' {
  interface Subscriptions {
    document: () => Document | undefined
    'order-ids': (orderPath?: OrderPath) => readonly Id[] | undefined
    'paragraph-by-id': (paragraphId: Id) => Paragraph | undefined
    /** Who reads only this isn't woken by every letter typed. */
    'paragraph-kind': (paragraphId: Id) => ElementKind | undefined
    /** How deep an item stands in its list. */
    'paragraph-list-level': (paragraphId: Id) => number | undefined
    /** What an item of a numbered list has in front of it, in the script or in a text beside it. */
    'list-number': (paragraphId: Id, orderPath: OrderPath) => number | undefined
    'list-numbers': (orderPath: OrderPath) => ReadonlyMap<Id, number>
    /** The one that was assigned to it; other paragraphs than headings can have one, too. */
    'assigned-scene-number': (paragraphId: Id) => SceneNumber | undefined
    'paragraph-own-format': (paragraphId: Id) => ElementFormat | undefined
    'paragraph-text': (paragraphId: Id, field?: string) => RichText | undefined
    /** Its lines begin at the right, and are set in from there. An empty one goes along with the text before it. */
    'from-the-right?': (paragraphId: Id) => boolean
    'document-format': () => DocumentFormat
    /** Footnote id → the number that stands for it in the text. */
    'footnote-labels': () => Readonly<Record<Id, string>>
    /** The paragraph's own format over that of its kind; an item deep in a list stands in further. */
    'paragraph-format': (paragraphId: Id) => ElementFormat
  }
}

/** On a small window lines are as long as it is wide; what stands in stands in as far as ever. */
function reflowed(format: DocumentFormat, chars: number): DocumentFormat {
  const elements = Object.entries(format.elements).map(([kind, element]) => [
    kind,
    { ...element, width: Math.max(shortestLine, Math.round(chars / (element.fontScale ?? 1)) - (element.indent ?? 0)) },
  ])
  return {
    ...format,
    paperWidth: format.page.width,
    page: { ...format.page, width: chars },
    elements: Object.fromEntries(elements),
  }
}

export const subscriptions = defineSubscriptions({
  document: () => at('document'),
  'order-ids': (orderPath = mainOrder) => anyPlace(orderPath),
  'paragraph-by-id': (paragraphId) => at('document', 'paragraphs', paragraphId),
  'paragraph-kind': (paragraphId) => at('document', 'paragraphs', paragraphId, 'kind'),
  'paragraph-list-level': (paragraphId) => at('document', 'paragraphs', paragraphId, 'listLevel'),
  'list-number': (paragraphId, orderPath) => (subscribe) =>
    equal(orderPath, mainOrder)
      ? subscribe('paragraph-analysis', paragraphId)?.listNumber
      : subscribe('list-numbers', orderPath).get(paragraphId),
  'list-numbers': (orderPath) => (subscribe) =>
    listNumbers(
      (subscribe('order-ids', orderPath) ?? []).map((id) => ({
        id,
        kind: subscribe('paragraph-kind', id) ?? '',
        listLevel: subscribe('paragraph-list-level', id),
      })),
    ),
  'assigned-scene-number': (paragraphId) => at('document', 'paragraphs', paragraphId, 'sceneNumber'),
  'paragraph-own-format': (paragraphId) => at('document', 'paragraphs', paragraphId, 'format'),
  'paragraph-text': (paragraphId, field) => anyPlace(fieldPath(paragraphId, field)),
  'from-the-right?': (paragraphId) => (subscribe) => {
    const textOf = (id: Id) => subscribe('paragraph-text', id)?.text ?? ''
    let text = textOf(paragraphId)
    if (text) return runsFromTheRight(text)
    const ids = subscribe('order-ids') ?? []
    for (let place = ids.indexOf(paragraphId) - 1; place >= 0 && !text; place--) text = textOf(ids[place]!)
    return runsFromTheRight(text)
  },
  'document-format': () => {
    let known:
      | {
          document: Pick<Document, 'format' | 'customElements'>
          chars?: number
          format: DocumentFormat
        }
      | undefined
    return (subscribe) => {
      const { format, customElements } = subscribe('document') ?? {}
      // Built anew only when a setting changed: whoever draws with it compares formats by identity.
      const chars = subscribe('page-render-params')?.reflowChars
      const { document } = known ?? {}
      if (
        !known ||
        document?.format !== format ||
        document?.customElements !== customElements ||
        known.chars !== chars
      ) {
        const settings = { ...(format && { format }), ...(customElements && { customElements }) }
        const built = buildDocumentFormat(subscribe('app-id'), settings)
        known = { document: settings, chars, format: chars ? reflowed(built, chars) : built }
      }
      return known.format
    }
  },
  'footnote-labels': () =>
    stable((subscribe) => {
      const document = subscribe('document')
      return document?.footnotes?.length ? footnoteLabels(document) : {}
    }),
  'paragraph-format': (paragraphId) => (subscribe) => {
    const kind = subscribe('paragraph-kind', paragraphId) ?? 'action'
    const own = subscribe('paragraph-own-format', paragraphId)
    const format = effectiveFormat(own ? { format: own } : {}, subscribe('document-format').elements[kind])
    const level = listKinds.has(kind) ? subscribe('paragraph-list-level', paragraphId) : undefined
    return formatAtLevel(format, level)
  },
})
