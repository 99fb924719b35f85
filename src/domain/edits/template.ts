import {
  childOrder,
  type Document,
  type DocumentState,
  descendantIds,
  type Edition,
  joinRichTexts,
  mainOrder,
  newDocument,
  newParagraph,
  type OrderPath,
  orderIds,
  type Paragraph,
  paragraphPlainText,
  paragraphsOfOrder,
  type RichText,
  remapParagraphLinks,
  richText,
  richTextOf,
  richtextKeys,
  subRichText,
  textsOf,
} from '#domain/document'
import { type Id, newId } from '#domain/ids'
import { lookUp } from '#domain/look-up'
import { withCitations } from '#domain/notes'
import type { ParagraphOp } from '#domain/operations'

/** What a template leaves to whoever uses it: "{{ town }}". */
const variable = /\{\{[{&>]?([^{}\n]*)\}{2,3}/g

/** The names of the variables in these texts. */
export const templateVariables = (paragraphs: readonly Paragraph[]): Set<string> =>
  new Set(
    paragraphs
      .flatMap(textsOf)
      .flatMap(({ text }) => Array.from(text.matchAll(variable), ([, name]) => name!.trim()))
      .filter(Boolean),
  )

/** Each value stands in the marks that its variable had. */
function fillText(text: RichText, values: Readonly<Record<string, string>>): RichText {
  const pieces: RichText[] = []
  let end = 0
  for (const match of text.text.matchAll(variable)) {
    const value = lookUp(values, match[1]!.trim()) ?? ''
    const attrs = text.ranges?.find((range) => range.end > match.index)
    const marked = attrs && attrs.start <= match.index ? [{ start: 0, end: value.length, attrs: attrs.attrs }] : []
    pieces.push(subRichText(text, end, match.index - end), richText(value, marked))
    end = match.index + match[0].length
  }
  return end === 0 ? text : joinRichTexts('', [...pieces, subRichText(text, end)])
}

/** What only holds for the script that it was written in. Pictures stay behind with it. */
const own = ['lockedPage', 'sceneNumber', 'dialogueNumber', 'authorId', 'createdAt'] as const

const keptOf = ({ paragraphs }: Pick<Document, 'paragraphs'>, ids: Iterable<Id>): Paragraph[] =>
  Array.from(ids).flatMap((id) => {
    const paragraph = paragraphs[id]
    if (!paragraph || paragraph.kind === 'image') return []
    const kept = { ...paragraph }
    for (const field of own) delete kept[field]
    return [kept]
  })

/** The text of a script as a template keeps it. Its sources may stay behind, so footnotes say themselves what they cite. */
export const templateParagraphs = (document: Document): Paragraph[] =>
  keptOf(document, [...document.order, ...(document.footnotes ?? [])]).map((each) => withCitations(document, each))

/** Notes with all that stands in them. */
export const templateNotes = (document: Document): Paragraph[] =>
  keptOf(document, new Set((document.notes ?? []).flatMap((id) => [id, ...descendantIds({ document }, id)])))

/** What a template has for a script. */
export interface TemplateTexts {
  script?: readonly Paragraph[]
  beats?: readonly Paragraph[]
  notes?: readonly Paragraph[]
}

const notInside = (paragraphs: readonly Paragraph[]) => {
  const inner = new Set(paragraphs.flatMap(({ order = [] }) => order))
  return paragraphs.flatMap(({ id }) => (inner.has(id) ? [] : id))
}

/** Paragraphs of its own for a script that uses a template. Beats without a text each begin with an empty heading. */
function useTemplate(
  edition: Edition,
  { script = [], beats = [], notes = [] }: TemplateTexts,
  values?: Readonly<Record<string, string>>,
) {
  const filled = fillTemplate([...script, ...beats, ...notes], values)
  const texts = filled.slice(0, script.length)
  const planned = filled.slice(script.length, script.length + beats.length)
  const heading = edition === 'quorvel' ? 'heading-1' : 'scene'
  const begins = script.length > 0 ? [] : planned.filter(({ inbox }) => !inbox)
  return {
    texts: texts.filter(({ kind }) => kind !== 'footnote'),
    headings: begins.map(({ id }) => newParagraph(heading, { beatId: id, beatHeading: true })),
    footnotes: texts.filter(({ kind }) => kind === 'footnote'),
    ownBeats: planned.map(({ inbox: _inbox, ...beat }): Paragraph => beat),
    ownNotes: filled.slice(script.length + beats.length),
  }
}

/** A new document from a template. */
export function documentFromTemplate(
  edition: Edition,
  template: TemplateTexts,
  values?: Readonly<Record<string, string>>,
): Document {
  const { texts, headings, footnotes, ownBeats, ownNotes } = useTemplate(edition, template, values)
  const made = newDocument(edition, [...texts, ...headings])
  const others = [...footnotes, ...ownBeats, ...ownNotes]
  return {
    ...made,
    paragraphs: { ...made.paragraphs, ...Object.fromEntries(others.map((paragraph) => [paragraph.id, paragraph])) },
    ...(footnotes.length > 0 && { footnotes: footnotes.map(({ id }) => id) }),
    ...(ownBeats.length > 0 && { outline: { ...made.outline, beats: ownBeats.map(({ id }) => id) } }),
    ...(ownNotes.length > 0 && { notes: notInside(ownNotes) }),
  }
}

/** Notes, each followed by what stands in it. They come once, wherever they are named again. */
function insertNotes(left: Map<Id, Paragraph>, ids: readonly Id[], orderPath: OrderPath, after?: Id): ParagraphOp[] {
  const inserted = ids.flatMap((id) => {
    const note = left.get(id)
    left.delete(id)
    return note ?? []
  })
  if (inserted.length === 0) return []
  const paragraphs = inserted.map(({ order: _order, ...paragraph }): Paragraph => paragraph)
  return [
    ['insert-paragraphs-after', { orderPath, ...(after && { after }), paragraphs }],
    ...inserted.flatMap(({ id, order = [] }) => insertNotes(left, order, childOrder(id))),
  ]
}

const insertAtEnd = (state: DocumentState, orderPath: OrderPath, paragraphs: readonly Paragraph[]): ParagraphOp[] => {
  const after = orderIds(state, orderPath).at(-1)
  return paragraphs.length > 0 ? [['insert-paragraphs-after', { orderPath, ...(after && { after }), paragraphs }]] : []
}

/** Brings what a template holds into a script that is there already: its text in front, its plan and notes at the end. */
export function importTemplateOps(state: DocumentState, edition: Edition, template: TemplateTexts): ParagraphOp[] {
  const { texts, headings, footnotes, ownBeats, ownNotes } = useTemplate(edition, template)
  const notes: OrderPath = ['document', 'notes']
  const [first, second] = paragraphsOfOrder(state, mainOrder)
  // The line that a new script waits with; a book keeps its title unless it gets another.
  const isUnwritten =
    first &&
    !second &&
    !first.beatId &&
    !paragraphPlainText(first).trim() &&
    (first.kind !== 'title' || texts.some(({ kind }) => kind === 'title'))
  return [
    ...insertAtEnd(state, ['document', 'outline', 'beats'], ownBeats),
    ...insertAtEnd(state, mainOrder, headings),
    ...insertAtEnd(state, ['document', 'footnotes'], footnotes),
    ...(texts.length > 0
      ? ([['insert-paragraphs-after', { orderPath: mainOrder, paragraphs: texts }]] satisfies ParagraphOp[])
      : []),
    ...insertNotes(
      new Map(ownNotes.map((note) => [note.id, note])),
      notInside(ownNotes),
      notes,
      orderIds(state, notes).at(-1),
    ),
    ...(isUnwritten && texts.length + headings.length > 0
      ? ([['remove-paragraphs-after', { orderPath: mainOrder, paragraphs: [first] }]] satisfies ParagraphOp[])
      : []),
  ]
}

/** New paragraphs from those of a template. Without values the variables stay as they are written. */
export function fillTemplate(
  template: readonly Paragraph[],
  values: Readonly<Record<string, string>> = {},
): Paragraph[] {
  const copies: Record<Id, { id: Id }> = Object.fromEntries(template.map(({ id }) => [id, { id: newId() }]))
  const hasValues = Object.keys(values).length > 0
  return template.map((paragraph) => {
    const copy = { ...remapParagraphLinks(paragraph, copies, { allowMissing: true }), id: copies[paragraph.id]!.id }
    if (!hasValues) return copy
    const filled = richtextKeys(copy).flatMap((field) => {
      const text = richTextOf(copy, field)
      return text ? [[field, fillText(text, values)] as const] : []
    })
    return { ...copy, ...Object.fromEntries(filled) }
  })
}
