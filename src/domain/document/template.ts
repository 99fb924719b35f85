import { type Id, newId } from '#domain/ids'
import { lookUp } from '#domain/look-up'
import { newDocument, newParagraph } from './builders'
import { remapParagraphLinks } from './links'
import { richTextOf, richtextKeys } from './paragraph'
import { descendantIds } from './queries'
import { joinRichTexts, richText, subRichText } from './rich-text'
import type { Document, Edition, Paragraph, RichText } from './types'

/** What a template leaves to whoever uses it: "{{ town }}". */
const variable = /\{\{[{&>]?\s*(.*?)\s*\}{2,3}/g

const textsOf = (paragraph: Paragraph): RichText[] =>
  richtextKeys(paragraph).flatMap((field) => richTextOf(paragraph, field) ?? [])

/** The names of the variables in these texts. */
export const templateVariables = (paragraphs: readonly Paragraph[]): Set<string> =>
  new Set(
    paragraphs
      .flatMap(textsOf)
      .flatMap(({ text }) => Array.from(text.matchAll(variable), ([, name]) => name!))
      .filter(Boolean),
  )

/** Each value stands in the marks that its variable had. */
function fillText(text: RichText, values: Readonly<Record<string, string>>): RichText {
  const pieces: RichText[] = []
  let end = 0
  for (const match of text.text.matchAll(variable)) {
    const value = lookUp(values, match[1]) ?? ''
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

/** The text of a script as a template keeps it. */
export const templateParagraphs = (document: Document): Paragraph[] =>
  keptOf(document, [...document.order, ...(document.footnotes ?? [])])

/** The plan of a story. Who works on which part of it is a matter of that script. */
export const templateBeats = (document: Document): Paragraph[] =>
  keptOf(document, document.outline?.beats ?? []).map(({ id, kind, title, content, act, inbox }) => ({
    id,
    kind,
    ...(title && { title }),
    ...(content && { content }),
    ...(act && { act }),
    ...(inbox && { inbox }),
  }))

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

/** A new document from a template. Beats without a script each begin with an empty heading. */
export function documentFromTemplate(
  edition: Edition,
  { script = [], beats = [], notes = [] }: TemplateTexts,
  values?: Readonly<Record<string, string>>,
): Document {
  const filled = fillTemplate([...script, ...beats, ...notes], values)
  const texts = filled.slice(0, script.length)
  const ownBeats = filled.slice(script.length, script.length + beats.length)
  const ownNotes = filled.slice(script.length + beats.length)
  const footnotes = texts.filter(({ kind }) => kind === 'footnote')
  const heading = edition === 'quorvel' ? 'heading-1' : 'scene'
  const begins = script.length > 0 ? [] : ownBeats.filter(({ inbox }) => !inbox)
  const made = newDocument(edition, [
    ...texts.filter((paragraph) => !footnotes.includes(paragraph)),
    ...begins.map(({ id }) => newParagraph(heading, { beatId: id, beatHeading: true })),
  ])
  const others = [...footnotes, ...ownBeats, ...ownNotes]
  return {
    ...made,
    paragraphs: { ...made.paragraphs, ...Object.fromEntries(others.map((paragraph) => [paragraph.id, paragraph])) },
    ...(footnotes.length > 0 && { footnotes: footnotes.map(({ id }) => id) }),
    ...(ownBeats.length > 0 && { outline: { ...made.outline, beats: ownBeats.map(({ id }) => id) } }),
    ...(ownNotes.length > 0 && { notes: notInside(ownNotes) }),
  }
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
