import { equal } from '#domain/equal'
import type { Id } from '#domain/ids'
import type { Attributes, RichText, TextRange } from './types'

type Ranges = readonly TextRange[]

export const emptyRichText: RichText = { text: '' }

const isOff = (value: unknown) => value === undefined || value === null || value === false

/** The marks that are on; `undefined`, `null` and `false` all mean that a mark is off. */
function cleanAttributes(attrs: Attributes): Attributes {
  for (const key in attrs)
    if (isOff(attrs[key])) return Object.fromEntries(Object.entries(attrs).filter(([, value]) => !isOff(value)))
  return attrs
}

const isEmpty = (attrs: Attributes) => {
  for (const _key in attrs) return false
  return true
}

const byPlace = (a: TextRange, b: TextRange) => a.start - b.start || a.end - b.end

const isOrdered = (ranges: Ranges) =>
  ranges.every((range, index) => range.start < range.end && (index === 0 || ranges[index - 1]!.end <= range.start))

/** Ranges that don't overlap: where several did, their marks are laid over each other in the given order. */
function withoutOverlaps(ranges: Ranges): Ranges {
  if (isOrdered(ranges)) return ranges
  const edges = [...new Set(ranges.flatMap(({ start, end }) => [start, end]))].sort((a, b) => a - b)
  return edges.slice(1).flatMap((end, index) => {
    const start = edges[index]!
    const covering = ranges.filter((range) => range.start <= start && range.end >= end)
    return covering.length ? [{ start, end, attrs: Object.assign({}, ...covering.map(({ attrs }) => attrs)) }] : []
  })
}

/** Ranges that are known to be in normal form: in order, apart, and joined where they touch and say the same. */
const normal = new WeakSet<Ranges>()

const rangesOf = ({ ranges }: RichText): Ranges =>
  ranges ? (normal.has(ranges) ? ranges : withoutOverlaps(ranges)) : []

const shift = (ranges: Ranges, by: number): Ranges =>
  by === 0 ? ranges : ranges.map(({ start, end, attrs }) => ({ start: start + by, end: end + by, attrs }))

/** The one way to make a rich text: whatever the ranges were, the result is in normal form. */
export function richText(text: string, ranges: Ranges = []): RichText {
  const inText: TextRange[] = []
  for (const range of ranges) {
    const start = Math.max(0, range.start)
    const end = Math.min(text.length, range.end)
    const attrs = cleanAttributes(range.attrs)
    if (start >= end || isEmpty(attrs)) continue
    inText.push(start === range.start && end === range.end && attrs === range.attrs ? range : { start, end, attrs })
  }
  return withNormalRanges(text, mergeMarkRanges(withoutOverlaps(inText)) ?? [])
}

function withNormalRanges(text: string, ranges: Ranges): RichText {
  if (ranges.length === 0) return { text }
  normal.add(ranges)
  return { text, ranges }
}

/**
 * A text with `piece` in place of what stood between two offsets. The ranges around it are in normal form already, so that
 * only those which meet it are looked at: a long text takes many edits fast.
 */
function replaceSpan(target: RichText, start: number, end: number, piece: RichText): RichText {
  const text = target.text.slice(0, start) + piece.text + target.text.slice(end)
  const old = target.ranges && !normal.has(target.ranges) ? richText(target.text, target.ranges).ranges : target.ranges
  const ranges: TextRange[] = []
  const join = (range: TextRange) => {
    const last = ranges.at(-1)
    if (last?.end === range.start && equal(last.attrs, range.attrs))
      ranges[ranges.length - 1] = { ...last, end: range.end }
    else ranges.push(range)
  }
  const count = old?.length ?? 0
  let next = 0
  while (next < count && old![next]!.end <= start) ranges.push(old![next++]!)
  if (next < count && old![next]!.start < start) ranges.push({ ...old![next]!, end: start })
  for (const range of shift(piece.ranges ?? [], start)) join(range)
  while (next < count && old![next]!.end <= end) next++
  const by = start + piece.text.length - end
  if (next < count) {
    const { start: from, end: to, attrs } = old![next++]!
    join({ start: Math.max(from, end) + by, end: to + by, attrs })
  }
  for (; next < count; next++) {
    const range = old![next]!
    ranges.push(by === 0 ? range : { start: range.start + by, end: range.end + by, attrs: range.attrs })
  }
  return withNormalRanges(text, ranges)
}

/** The ranges before an offset and those from it on, these counted from the offset. */
export function splitRanges(ranges: Ranges, offset: number): [before: Ranges, after: Ranges] {
  if (offset === 0) return [[], ranges]
  const before: TextRange[] = []
  const after: TextRange[] = []
  for (const range of ranges) {
    const { start, end, attrs } = range
    if (end <= offset) before.push(range)
    else if (start >= offset) after.push({ start: start - offset, end: end - offset, attrs })
    else {
      before.push({ start, end: offset, attrs })
      after.push({ start: 0, end: end - offset, attrs })
    }
  }
  return [before, after]
}

/** Inserted text carries exactly its own marks; those of a range around it stop before it and go on behind. */
export function insertWithMarks(target: RichText, op: { pos: number; insert: string; attrs?: Attributes }): RichText {
  const { pos, insert, attrs } = op
  const { text } = target
  if (insert === '') return target
  if (!(pos >= 0 && pos <= text.length)) throw new Error('Invalid insert', { cause: { richText: target, op } })
  return replaceSpan(target, pos, pos, richText(insert, attrs && [{ start: 0, end: insert.length, attrs }]))
}

/** Takes text away, if it is the text that stands there. */
export function deleteRange(target: RichText, op: { pos: number; delete: string }): RichText {
  const { pos, delete: deleted } = op
  const { text } = target
  const end = pos + deleted.length
  const found = text.slice(pos, end)
  if (pos < 0 || found !== deleted) throw new Error('Invalid delete', { cause: { richText: target, op, found } })
  return replaceSpan(target, pos, end, emptyRichText)
}

/** Lays marks over a span. One that is `undefined` or `false` is taken away there. */
export function markRange(target: RichText, pos: number, length: number, attrs: Attributes): RichText {
  if (length <= 0) return target
  const piece = subRichText(target, pos, length)
  const marked: TextRange[] = []
  let position = 0
  for (const range of piece.ranges ?? []) {
    if (range.start > position) marked.push({ start: position, end: range.start, attrs })
    marked.push({ start: range.start, end: range.end, attrs: { ...range.attrs, ...attrs } })
    position = range.end
  }
  if (position < length) marked.push({ start: position, end: length, attrs })
  return replaceSpan(target, pos, pos + piece.text.length, richText(piece.text, marked))
}

export function splitRichText(target: RichText, offset: number): [before: RichText, after: RichText] {
  const { text } = target
  const [before, after] = splitRanges(rangesOf(target), offset)
  return [richText(text.slice(0, offset), before), richText(text.slice(offset), after)]
}

/** A piece of a rich text, up to its end where no length is given. */
export function subRichText(target: RichText, start: number, length = target.text.length): RichText {
  const text = target.text.slice(start, start + length)
  const end = start + text.length
  const within = rangesOf(target).filter((range) => range.end > start && range.start < end)
  return richText(text, shift(within, -start))
}

/** A rich text cut at these offsets, which only grow: one piece more than there are offsets. */
export function cutRichText(target: RichText, offsets: readonly number[]): RichText[] {
  const { text } = target
  const ranges = rangesOf(target)
  let next = 0
  return [...offsets, text.length].map((end, index) => {
    const start = offsets[index - 1] ?? 0
    const own: TextRange[] = []
    for (; next < ranges.length && ranges[next]!.start < end; next++) {
      const range = ranges[next]!
      own.push({
        start: Math.max(range.start, start) - start,
        end: Math.min(range.end, end) - start,
        attrs: range.attrs,
      })
      // The next piece has the rest of it.
      if (range.end > end) break
    }
    return richText(text.slice(start, end), own)
  })
}

/** The texts one after the other with the separator between them; missing ones are passed over. */
export function joinRichTexts(
  separator: RichText | string | undefined,
  texts: readonly (RichText | undefined)[],
): RichText {
  const present = texts.filter((text) => text !== undefined)
  if (present.length < 2) return present[0] ?? emptyRichText
  const between = typeof separator === 'string' ? { text: separator } : (separator ?? emptyRichText)
  const pieces = present.flatMap((piece, index) => (index === 0 ? [piece] : [between, piece]))
  const ranges: TextRange[] = []
  let length = 0
  for (const piece of pieces) {
    for (const range of shift(rangesOf(piece), length)) ranges.push(range)
    length += piece.text.length
  }
  return richText(pieces.map(({ text }) => text).join(''), ranges)
}

/**
 * The ranges in order, those that touch and say the same joined into one. With `keys` only these attributes count
 * and the others are left out. Nothing instead of an empty list.
 */
export function mergeMarkRanges(ranges: Ranges = [], { keys }: { keys?: readonly string[] } = {}): Ranges | undefined {
  const merged: TextRange[] = []
  for (const range of [...ranges].sort(byPlace)) {
    const attrs = keys
      ? Object.fromEntries(keys.filter((key) => !isOff(range.attrs[key])).map((key) => [key, range.attrs[key]]))
      : range.attrs
    if (keys && isEmpty(attrs)) continue
    const last = merged.at(-1)
    if (last?.end === range.start && equal(last.attrs, attrs))
      merged[merged.length - 1] = { start: last.start, end: range.end, attrs: last.attrs }
    else merged.push(keys ? { start: range.start, end: range.end, attrs } : range)
  }
  return merged.length ? merged : undefined
}

const changeMarks = ['del', 'ins', 'revised-mark'] as const
export type ChangeMark = (typeof changeMarks)[number]

/** The kinds of change that show somewhere in a span. */
export function changeMarksInRange(ranges: Ranges = [], start: number, end: number): Set<ChangeMark> {
  const shown = ranges.filter((range) => range.start < end && range.end > start && !range.attrs['hidden-change'])
  return new Set(changeMarks.filter((mark) => shown.some(({ attrs }) => !isOff(attrs[mark]))))
}

export interface TextRun {
  text: string
  attrs: Attributes
}

const inlineObjects = ['mention', 'tag', 'container-ref', 'footnote', 'citation'] as const

/** The character that stands for an object in the text is nothing that anybody wrote. */
export const isInlineObject = (attrs: Attributes): boolean => inlineObjects.some((key) => attrs[key])

/**
 * The text cut where its marks change; text without marks has the empty map. An inline object holds one character,
 * so the same object twice in a row gives two runs although one range covers both.
 */
export function richTextRuns(target: RichText): TextRun[] {
  const { text } = target
  const runs: TextRun[] = []
  let position = 0
  for (const { start, end, attrs } of rangesOf(target)) {
    if (start > position) runs.push({ text: text.slice(position, start), attrs: {} })
    const pieces = isInlineObject(attrs) ? text.slice(start, end).split('') : [text.slice(start, end)]
    for (const piece of pieces) runs.push({ text: piece, attrs })
    position = end
  }
  if (position < text.length) runs.push({ text: text.slice(position), attrs: {} })
  return runs
}

export interface InlineNames {
  mentions?: Readonly<Record<Id, string>>
  tags?: Readonly<Record<Id, string>>
  footnotes?: Readonly<Record<Id, string>>
}

/** The text as people read it: mentions and tags by their names, footnotes by their labels. */
export function richTextToMarkedString(target: RichText, { mentions, tags, footnotes }: InlineNames = {}): string {
  return richTextRuns(target)
    .map(({ text, attrs }) => {
      const mention = attrs.mention && mentions?.[attrs.mention]
      const tag = attrs.tag && tags?.[attrs.tag]
      if (mention) return `@${mention}`
      if (tag) return `#${tag}`
      if (attrs.footnote) return footnotes?.[attrs.footnote] ?? '*'
      return text
    })
    .join('')
}

/** The words alone, for lists in which the signs of footnotes would point to nothing. */
export const textWithoutFootnotes = (target: RichText): string =>
  target.ranges?.some(({ attrs }) => attrs.footnote)
    ? richTextRuns(target)
        .map(({ text, attrs }) => (attrs.footnote ? '' : text))
        .join('')
    : target.text
