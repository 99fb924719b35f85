import { type Id, isUuid } from '#domain/ids'
import { orderFields } from './order-fields'
import { richTextOf, richtextKeys } from './paragraph'
import { richText } from './rich-text'
import type { Attributes, Paragraph, RichText } from './types'

/** Old id → the paragraph that was made for it. */
export type Replacements = Readonly<Record<Id, Pick<Paragraph, 'id'> | undefined>>

const singleLinks = ['beatId', 'cardId', 'card', 'parentId', 'note', 'sourceId', 'linkedId'] as const
/** A list keeps only what was copied too: most of these paragraphs live in this one alone and can't be in two. */
const idLists = [...orderFields, 'beatIds'] as const

function withLinks(text: RichText, replacements: Replacements): RichText {
  if (!text.ranges?.some(({ attrs }) => attrs['paragraph-link'] || attrs.footnote || attrs.citation)) return text
  const relinked = (attrs: Attributes): Attributes => {
    const { 'paragraph-link': link, footnote, citation } = attrs
    return {
      ...attrs,
      ...(link && { 'paragraph-link': replacements[link]?.id }),
      ...(footnote && { footnote: replacements[footnote]?.id ?? footnote }),
      ...(citation && { citation: replacements[citation]?.id ?? citation }),
    }
  }
  return richText(
    text.text,
    text.ranges.map(({ start, end, attrs }) => ({ start, end, attrs: relinked(attrs) })),
  )
}

/**
 * A copy's links turned from the originals to their copies. A link whose target has none is an error, or falls away
 * with `allowMissing`.
 */
export function remapParagraphLinks(
  paragraph: Paragraph,
  replacements: Replacements,
  { allowMissing = false } = {},
): Paragraph {
  const texts = richtextKeys(paragraph).flatMap((field) => {
    const text = richTextOf(paragraph, field)
    return text ? [[field, text] as const] : []
  })
  const references = Object.keys(paragraph.references ?? {}).filter((id) => paragraph.references?.[id])
  const inTexts = texts.flatMap(([, { ranges = [] }]) => ranges.flatMap(({ attrs }) => attrs['paragraph-link'] ?? []))

  const requireAll = (what: string, ids: readonly Id[]) => {
    const missing = ids.filter((id) => !replacements[id])
    if (missing.length && !allowMissing) throw new Error(`Missing ${what}`, { cause: { id: paragraph.id, missing } })
  }
  requireAll('beat replacement', paragraph.beatId ? [paragraph.beatId] : [])
  requireAll('card replacement', paragraph.cardId ? [paragraph.cardId] : [])
  requireAll('paragraph reference replacements', references)
  requireAll('paragraph order replacements', paragraph.order ?? [])
  requireAll('paragraph link replacements', inTexts)

  const copies = (ids: readonly Id[]) => ids.flatMap((id) => replacements[id]?.id ?? [])
  const relinked: Paragraph = { ...paragraph }
  for (const [field, text] of texts) relinked[field] = withLinks(text, replacements)
  for (const link of singleLinks) {
    const target = paragraph[link]
    // Some kinds keep a plain text in a field of this name.
    if (isUuid(target)) relinked[link] = replacements[target]?.id
  }
  for (const list of idLists) {
    const ids = paragraph[list]
    if (Array.isArray(ids)) relinked[list] = copies(ids)
  }
  if (paragraph.references) relinked.references = Object.fromEntries(copies(references).map((id) => [id, true]))
  return relinked
}
