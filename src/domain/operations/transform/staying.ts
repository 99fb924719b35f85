import type { Paragraph } from '#domain/document/types'
import type { Id } from '#domain/ids'
import { blockOrder } from '../places'
import type { OpOf, ParagraphOp } from '../types'
import { removes } from './carried'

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

/** What brings a paragraph back where it was removed, and what the removal does where the paragraph stays. */
export function staying([kind, remove]: Removal, id: Id): { back: ParagraphOp; rest: ParagraphOp[] } {
  const { after, paragraphs } = remove
  const index = paragraphs.findIndex((paragraph) => paragraph.id === id)
  const { beatId, lockedPage, ...alone } = paragraphs[index]!
  const old = { ...(beatId !== undefined && { beatId }), ...(lockedPage !== undefined && { lockedPage }) }
  const gone = Object.fromEntries(Object.keys(old).map((field) => [field, undefined]))
  const parts = [
    { ...remove, paragraphs: paragraphs.slice(0, index) },
    { ...remove, after: id, paragraphs: paragraphs.slice(index + 1) },
  ]
  return {
    back: ['insert-paragraphs-after', { orderPath: blockOrder(remove), after, paragraphs: [alone] }],
    rest: [
      ...parts.flatMap((part): ParagraphOp[] => (part.paragraphs.length > 0 ? [[kind, part]] : [])),
      // The beat and the page that began here have gone to the next paragraph.
      ...(Object.keys(old).length > 0 ? [['set-fields', { id, old, new: gone }] satisfies ParagraphOp] : []),
    ],
  }
}
