import { richTextOf, richtextKeys, wholePlainText } from '#domain/document/paragraph'
import { emptyRichText } from '#domain/document/rich-text'
import type { DocumentState, OrderPath, Paragraph } from '#domain/document/types'
import type { Id } from '#domain/ids'
import { valueAt } from '#domain/paths'
import { applyOps } from './compile'
import { blockOrder, containerOf, isLostOrder, isRecorded } from './places'
import { contentDiffOps } from './text-diff'
import { insertsText } from './text-ops'
import type { Batches, ParagraphOp } from './types'

/*
 * Whoever removes a paragraph means the words that they see there. If somebody else has written in it meanwhile, it comes
 * back with all of its words: it takes a moment to remove it again, and nobody would find what is missing.
 */

/** What the paragraph was tied to may be gone, too. What stood in it comes back by itself. */
export function withoutTies(paragraph: Paragraph): Paragraph {
  const { beatId: _beat, alts: _alts, lockedPage: _page, splitFrom: _origin, beats: _beats, order, ...own } = paragraph
  return { ...own, ...(order && { order: [] }) }
}

/** The edits that lead from the texts of a paragraph to those that it has in another version. */
export const textDifferences = (from: Paragraph, to: Paragraph): ParagraphOp[] =>
  richtextKeys(to).flatMap((field) => {
    const textOps = contentDiffOps(richTextOf(from, field) ?? emptyRichText, richTextOf(to, field) ?? emptyRichText)
    return textOps.length > 0 ? [['change-content', { id: to.id, field, textOps }]] : []
  })

interface Removed {
  paragraph: Paragraph
  orderPath: OrderPath
  after: Id | undefined
  /** Its text is still there, in other paragraphs. */
  goesOn: boolean
}

const removedBy = (batches: Batches): Map<Id, Removed> =>
  new Map(
    batches.flat().flatMap(([kind, params]) => {
      if (kind !== 'remove-paragraphs-after' || params.orderOnly || params.mapOnly || params.repair) return []
      const orderPath = blockOrder(params)
      // A footnote is nothing without its mark in the text.
      if (orderPath[1] === 'footnotes') return []
      return params.paragraphs.map((paragraph, index): [Id, Removed] => {
        const { id } = paragraph
        const after = params.paragraphs[index - 1]?.id ?? params.after
        return [id, { paragraph, orderPath, after, goesOn: params.goesOn?.some((move) => move.id === id) ?? false }]
      })
    }),
  )

/**
 * What brings back the paragraphs in which others wrote after an edit was made that removes them. `made` is the edit as
 * its writer made it, `followed` as it follows what the others did, and `after` the document that it leads to.
 */
export function unseenWordsOps(made: Batches, followed: Batches, after: () => DocumentState): ParagraphOp[] {
  const removed = removedBy(followed)
  if (removed.size === 0) return []
  const known = removedBy(made)
  const holdsUnseen = ({ paragraph, goesOn }: Removed) => {
    if (goesOn) return false
    const seen = known.get(paragraph.id)?.paragraph
    if (seen) return textDifferences(seen, paragraph).some(insertsWords)
    // Cut off meanwhile from a paragraph that was removed.
    const text = wholePlainText(paragraph).trim()
    return ![...known.values()].some((other) => wholePlainText(other.paragraph).includes(text))
  }
  const unseen = [...removed.values()].filter(holdsUnseen)
  if (unseen.length === 0) return []
  let state = after()
  const ops: ParagraphOp[] = []
  const bringBack = ({ paragraph, orderPath, after }: Removed) => {
    if (isRecorded(state, paragraph.id)) return
    // With a text comes back what it stood in, such as its note.
    const container = removed.get(containerOf(orderPath) ?? '')
    if (container) bringBack(container)
    if (isLostOrder(state, orderPath)) return
    const place = stillThere(valueAt(state, orderPath) as readonly Id[] | undefined, after, removed)
    const op: ParagraphOp = [
      'insert-paragraphs-after',
      { orderPath, paragraphs: [withoutTies(paragraph)], ...(place && { after: place }) },
    ]
    state = applyOps(state, [op])
    ops.push(op)
  }
  for (const each of unseen) bringBack(each)
  return ops
}

const insertsWords = (op: ParagraphOp) =>
  insertsText(op) && op[1].textOps.some((textOp) => 'insert' in textOp && textOp.insert.trim() !== '')

/** The nearest paragraph before it that wasn't removed as well. */
function stillThere(order: readonly Id[] = [], after: Id | undefined, removed: ReadonlyMap<Id, Removed>) {
  const passed = new Set<Id>()
  let id = after
  while (id !== undefined && !order.includes(id) && !passed.has(id)) {
    passed.add(id)
    id = removed.get(id)?.after
  }
  return id !== undefined && order.includes(id) ? id : undefined
}
