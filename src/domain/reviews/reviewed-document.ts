import {
  citedSourcesOf,
  type Document,
  footnoteIdsOf,
  type Paragraph,
  type RichText,
  sourceAlone,
} from '#domain/document'
import type { Id } from '#domain/ids'
import { readBoard } from '#domain/outline'

/** What of a script a reviewer is asked to read. */
export type ReviewScope = 'full' | 'outline' | { paragraphIds: readonly Id[] }

/**
 * What a paragraph shows of itself on a page. All else, such as alternates, notes and text that a file had beside it,
 * is the writer's own.
 */
const shownFields = [
  'id',
  'kind',
  'content',
  'title',
  'character',
  'rightCharacter',
  'rightContent',
  'format',
  'sceneNumber',
  'dialogueNumber',
  'listLevel',
  'checked',
  'imageKey',
  'imageSize',
  'groupId',
  'lockedPage',
  'act',
  'color',
  'scriptName',
] as const satisfies readonly (keyof Paragraph)[]

/** Marks that are seen on a page; the others lead to what the reader doesn't get. */
const shownMarks = new Set([
  'b',
  'i',
  'u',
  's',
  'upper-case',
  'highlight',
  'text-color',
  'link',
  'footnote',
  'citation',
  'pagebreak',
])

const isRichText = (value: unknown): value is RichText =>
  typeof value === 'object' && value !== null && typeof (value as RichText).text === 'string'

const shownText = ({ text, ranges = [] }: RichText): RichText => {
  const shown = ranges.flatMap(({ start, end, attrs }) => {
    const marks = Object.entries(attrs).filter(([mark]) => shownMarks.has(mark))
    return marks.length > 0 ? [{ start, end, attrs: Object.fromEntries(marks) }] : []
  })
  return { text, ...(shown.length > 0 && { ranges: shown }) }
}

const shownParagraph = (paragraph: Paragraph): Paragraph => {
  const fields = shownFields.flatMap((field) => {
    const value = paragraph[field]
    return value === undefined ? [] : [[field, isRichText(value) ? shownText(value) : value] as const]
  })
  return Object.fromEntries(fields) as unknown as Paragraph
}

/** The beats in the order in which the story tells them; the first of each part says which one it begins. */
function outlineBeats(document: Document): Paragraph[] {
  const { acts, inbox } = readBoard({ document })
  const parts = [
    ...acts.map(({ name = '', beats }) => ({ begins: { act: name }, beats })),
    { begins: { inbox: true }, beats: inbox },
  ]
  return parts.flatMap(({ begins, beats }) =>
    beats.map((id, index) => {
      const { act: _act, ...beat } = shownParagraph(document.paragraphs[id]!)
      return index === 0 ? { ...beat, ...begins } : beat
    }),
  )
}

/** A document that holds nothing but what the scope names: what a reviewer gets can't be kept from them by the page. */
export function reviewedDocument(document: Document, scope: ReviewScope): Document {
  const { paragraphs, format, customElements, migration, outline } = document
  const left = (ids: readonly Id[] = []) => ids.filter((id) => paragraphs[id])
  const isOutline = scope === 'outline'
  const chosen = typeof scope === 'string' ? undefined : new Set(scope.paragraphIds)
  const order = isOutline ? [] : left(document.order).filter((id) => chosen?.has(id) ?? true)
  const footnotes = order.flatMap((id) => left(footnoteIdsOf(paragraphs[id]!)))
  const beats = isOutline ? outlineBeats(document) : []
  const sources = left(footnotes.flatMap((id) => citedSourcesOf(paragraphs[id]!))).map((id) =>
    sourceAlone(paragraphs[id]!),
  )
  const lists = Object.fromEntries(
    Object.entries(isOutline ? (outline ?? {}) : {}).map(([list, ids]) => [
      list,
      list === 'beats' ? beats.map(({ id }) => id) : left(ids),
    ]),
  )
  const ids = [...order, ...footnotes, ...Object.values(lists).flat()]
  const shown = [...sources, ...ids.map((id) => shownParagraph(paragraphs[id]!)), ...beats]
  return {
    paragraphs: Object.fromEntries(shown.map((paragraph) => [paragraph.id, paragraph])),
    order,
    ...(footnotes.length > 0 && { footnotes }),
    ...(isOutline && { outline: lists }),
    ...(format && { format }),
    ...(customElements && { customElements }),
    ...(migration !== undefined && { migration }),
  }
}
