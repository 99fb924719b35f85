import { type Paragraph, type RichText, richTextOf, richtextKeys } from '#domain/document'
import { equal } from '#domain/equal'
import type { Id } from '#domain/ids'
import { applyTextOps, contentDiffOps, type RetainTextOp, type TextOp, transformTextOps } from '#domain/operations'

// What a film needs is marked on the words, and nobody writes anything by that. So it is no change to decide on: the tags
// of both drafts find their words in whatever text was taken.

const mark = 'production-tagging'

interface TaggedWords {
  taggingId: Id
  start: number
  end: number
}

const taggedWords = ({ ranges = [] }: RichText): TaggedWords[] =>
  ranges.flatMap(({ start, end, attrs }) => {
    const taggingId = attrs[mark]
    return taggingId ? [{ taggingId, start, end }] : []
  })

const untagged = (content: RichText | undefined): RichText | undefined =>
  content && taggedWords(content).length > 0
    ? applyTextOps(content, [{ pos: 0, retain: content.text.length, attrs: { [mark]: undefined } }])
    : content

/** Whether two texts say the same, however their words are tagged. */
export const sameWords = (a: RichText | undefined, b: RichText | undefined): boolean =>
  equal(a, b) || equal(untagged(a), untagged(b))

const isRetain = (op: TextOp): op is RetainTextOp => 'retain' in op

/** The same words in another text, as far as they are there. */
function findIn(from: RichText, to: RichText): (words: TaggedWords) => TaggedWords[] {
  const way = contentDiffOps({ text: from.text }, { text: to.text })
  return ({ taggingId, start, end }) => {
    const [, there] = transformTextOps(way, [{ pos: start, retain: end - start, attrs: {} }])
    return there.filter(isRetain).map(({ pos, retain }) => ({ taggingId, start: pos, end: pos + retain }))
  }
}

/** What one text has tagged, and the other hasn't on the same words. */
function onlyIn(text: RichText, other: RichText): TaggedWords[] {
  const [words, others] = [taggedWords(text), taggedWords(other)]
  if (words.length === 0) return []
  const find = findIn(text, other)
  const isTagged = ({ taggingId, start, end }: TaggedWords) =>
    others.some((each) => each.taggingId === taggingId && each.start <= start && each.end >= end)
  return words.filter((each) => {
    const there = find(each)
    return there.length === 0 || !there.every(isTagged)
  })
}

const nothing: RichText = { text: '' }

/** The merged paragraph with what either draft has tagged since the base, and without what it has untagged. */
export function withTagsOf(merged: Paragraph, base: Paragraph | undefined, drafts: readonly Paragraph[]): Paragraph {
  const fields = richtextKeys(merged).flatMap((field) => {
    const textOf = (paragraph: Paragraph | undefined) => (paragraph && richTextOf(paragraph, field)) ?? nothing
    const [taken, before] = [textOf(merged), textOf(base)]
    const texts = drafts.map(textOf)
    const onTaken = (words: readonly TaggedWords[], from: RichText, isTagged: boolean): TextOp[] =>
      words.flatMap(findIn(from, taken)).map(({ taggingId, start, end }) => ({
        pos: start,
        retain: end - start,
        attrs: { [mark]: isTagged ? taggingId : undefined },
      }))
    const ops = [
      ...texts.flatMap((text) => onTaken(onlyIn(before, text), before, false)),
      ...texts.flatMap((text) => onTaken(onlyIn(text, before), text, true)),
    ]
    return ops.length > 0 ? [[field, applyTextOps(taken, ops)] as const] : []
  })
  return fields.length > 0 ? { ...merged, ...Object.fromEntries(fields) } : merged
}
