import { joinRichTexts } from '#domain/document/rich-text'
import type { Paragraph } from '#domain/document/types'
import type { Id } from '#domain/ids'
import { blockOrder } from '../places'
import type { OpOf, ParagraphOp } from '../types'
import { removes } from './carried'
import { splitAt, textOf } from './joints'

type Removal = OpOf<'remove-paragraphs-after'>

/*
 * Whoever removes a paragraph means the words that they see there. If somebody else writes in it at the same time, it
 * stays, with all of its words: it takes a moment to remove it again, and nobody would find what is missing.
 */

/** A footnote is nothing without its mark in the text; a repair puts the text elsewhere. */
const isFinal = ([, params]: Removal) =>
  params.mapOnly === true || params.repair !== undefined || blockOrder(params)[1] === 'footnotes'

/** What stands inside a paragraph. */
export const innerIds = ({ order = [], alts = [] }: Paragraph): readonly Id[] => [...order, ...alts]

/** The paragraph that a text is in and that is removed: itself, or what it stands in. */
export const removedWith = ([, { orderOnly, paragraphs }]: Removal, id: Id): Id | undefined =>
  orderOnly ? undefined : paragraphs.find((removed) => removed.id === id || innerIds(removed).includes(id))?.id

export const mayStay = (remove: ParagraphOp, id: Id | undefined): remove is Removal =>
  remove[0] === 'remove-paragraphs-after' && removes(remove, id) && !isFinal(remove)

/** The beat and the page that begin with a paragraph go to the next one when it is removed. */
const alone = ({ beatId: _beatId, lockedPage: _lockedPage, ...paragraph }: Paragraph): Paragraph => paragraph

/** The paragraphs that were one before somebody cut it up. Each stands behind the one that it was cut off. */
function partsOfOne({ paragraphs, cutOff = {} }: Removal[1], id: Id): readonly Paragraph[] {
  const wholes = new Map<Id, Id>()
  for (const { id: part } of paragraphs) wholes.set(part, wholes.get(cutOff[part] ?? part) ?? part)
  return paragraphs.filter((paragraph) => wholes.get(paragraph.id) === wholes.get(id))
}

/**
 * Brings a paragraph back where it was removed. One that was cut off another one comes back by the same cut: whoever else
 * brings the whole back then has each part of its text once.
 */
function broughtBack(remove: Removal[1], id: Id): ParagraphOp[] {
  const { after } = remove
  const orderPath = blockOrder(remove)
  const parts = partsOfOne(remove, id).map(alone)
  const textFrom = (index: number) => joinRichTexts('', parts.slice(index).map(textOf))
  const index = parts.findIndex((part) => part.id === id)
  const removal = (paragraphs: readonly Paragraph[], behind: Id | undefined): ParagraphOp[] =>
    paragraphs.length > 0 ? [['remove-paragraphs-after', { orderPath, after: behind, paragraphs }]] : []
  return [
    ['insert-paragraphs-after', { orderPath, after, paragraphs: [{ ...parts[0]!, content: textFrom(0) }] }],
    ...parts.slice(1).map((secondParagraph, before) => {
      const { id: whole, content } = parts[before]!
      const cut = { id: whole, parentOrder: orderPath, secondParagraph, cutOps: [] }
      return splitAt(cut, content?.text.length ?? 0, textFrom(before + 1))
    }),
    ...removal(parts.slice(0, index), after),
    ...removal(parts.slice(index + 1), id),
  ]
}

/** What brings a paragraph back where it was removed, and what the removal does where the paragraph stays. */
export function staying([kind, remove]: Removal, id: Id): { back: ParagraphOp[]; rest: ParagraphOp[] } {
  const { paragraphs } = remove
  const index = paragraphs.findIndex((paragraph) => paragraph.id === id)
  const { beatId, lockedPage } = paragraphs[index]!
  const old = { ...(beatId !== undefined && { beatId }), ...(lockedPage !== undefined && { lockedPage }) }
  const gone = Object.fromEntries(Object.keys(old).map((field) => [field, undefined]))
  const parts = [
    { ...remove, paragraphs: paragraphs.slice(0, index) },
    { ...remove, after: id, paragraphs: paragraphs.slice(index + 1) },
  ]
  return {
    back: broughtBack(remove, id),
    rest: [
      ...parts.flatMap((part): ParagraphOp[] => (part.paragraphs.length > 0 ? [[kind, part]] : [])),
      // The beat and the page that began here have gone to the next paragraph.
      ...(Object.keys(old).length > 0 ? [['set-fields', { id, old, new: gone }] satisfies ParagraphOp] : []),
    ],
  }
}
