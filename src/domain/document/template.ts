import { type Id, newId } from '#domain/ids'
import { lookUp } from '#domain/look-up'
import { remapParagraphLinks } from './links'
import { richTextOf, richtextKeys } from './paragraph'
import { joinRichTexts, richText, subRichText } from './rich-text'
import type { Document, Paragraph, RichText } from './types'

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

/** The text of a script as a template keeps it. */
export function templateParagraphs({ paragraphs, order, footnotes = [] }: Document): Paragraph[] {
  return [...order, ...footnotes].flatMap((id) => {
    const paragraph = paragraphs[id]
    if (!paragraph || paragraph.kind === 'image') return []
    const kept = { ...paragraph }
    for (const field of own) delete kept[field]
    return [kept]
  })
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
