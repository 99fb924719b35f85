import { markRange, splitRichText } from '#domain/document'
import type { RichText } from '#domain/document/types'
import { RichTextView } from './rich-text-view'

/** 1, 2, 3, 7 are the ranges [1, 4) and [7, 8). */
export function consecutiveRanges(indexes: readonly number[]): [start: number, end: number][] {
  const ranges: [number, number][] = []
  for (const index of indexes) {
    const last = ranges.at(-1)
    if (last?.[1] === index) last[1] = index + 1
    else ranges.push([index, index + 1])
  }
  return ranges
}

/** How much is shown before the first match. */
const lead = 32

interface MatchedTextProps {
  text: string | RichText
  /** Places of the characters that matched. */
  indexes?: readonly number[]
}

/** A text with what was found in it marked; a long one begins shortly before that. */
export const MatchedText = ({ text, indexes = [] }: MatchedTextProps) => {
  const rich = typeof text === 'string' ? { text } : text
  const marked = consecutiveRanges(indexes).reduce<RichText>(
    (result, [start, end]) => markRange(result, start, end - start, { highlight: 'yellow' }),
    rich,
  )
  const first = indexes[0] ?? 0
  if (first <= lead) return <RichTextView text={marked} />
  return (
    <>
      ...
      <RichTextView text={splitRichText(marked, first - lead)[1]} />
    </>
  )
}
