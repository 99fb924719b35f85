import { applyTextOps, deleteOps, insertOps } from './text-ops'
import { transformTextOps } from './transform/text'
import type { TextOp } from './types'
import { commonEnd, commonStart, wordDiff } from './word-diff'

/** What stands in the place of a span of the text that both began with. */
interface Change {
  start: number
  end: number
  text: string
}

/** To the letter where letters only came or only went, and else in words. */
function changesBetween(from: string, to: string): Change[] {
  const shorter = Math.min(from.length, to.length)
  const start = commonStart(from, to)
  const end = commonEnd(from, to, shorter - start)
  if (from === to) return []
  if (start + end === shorter) return [{ start, end: from.length - end, text: to.slice(start, to.length - end) }]
  const changes: Change[] = []
  let place = 0
  for (const [side, text] of wordDiff(from, to)) {
    const next = side === 1 ? place : place + text.length
    const last = changes.at(-1)
    if (side !== 0 && last?.end === place) {
      last.end = next
      if (side === 1) last.text += text
    } else if (side !== 0) changes.push({ start: place, end: next, text: side === 1 ? text : '' })
    place = next
  }
  return changes
}

/** Whoever writes other words for a span has decided about it; what others only added there stays. */
const decides = (own: Change, others: Change) =>
  own.start <= others.start && others.end <= own.end && own.text !== '' && others.start < others.end

/** The same words, or their beginning: one who hears late of their own letters has written on meanwhile. */
const begins = (change: Change, longer: Change) =>
  change.start === longer.start && change.end === longer.end && longer.text.startsWith(change.text)

/** From the end on, so that each place is one in the text as it was. What stood behind a span stays behind its new words. */
const opsOf = (from: string, changes: readonly Change[]): TextOp[] =>
  changes
    .toReversed()
    .flatMap(({ start, end, text }) => [
      ...(text ? insertOps(start, { text }) : []),
      ...(start < end ? deleteOps(start + text.length, { text: from.slice(start, end) }) : []),
    ])

const touches = (a: Change, b: Change) => a.start <= b.end && b.start <= a.end

/** Other words for some that have others by now: they stand behind these. */
const isBeside = (own: Change, others: Change) =>
  own.start < own.end && own.start < others.end && others.start < own.end

interface Changed {
  own: Change[]
  others: Change[]
}

function changed(read: string, others: string, own: string): Changed {
  const theirs = changesBetween(read, others)
  const mine = changesBetween(read, own).filter((change) => !theirs.some((other) => begins(change, other)))
  return { own: mine, others: theirs.filter((other) => !mine.some((change) => begins(other, change))) }
}

/**
 * A plain text that two people changed after both had read it. Each keeps what they wrote, in its place; about the same
 * words `own` decides.
 */
export function textTogether(read: string, others: string, own: string): string {
  const both = changed(read, others, own)
  const left = both.others.filter((other) => !both.own.some((change) => decides(change, other)))
  const written = both.own.map((change) =>
    change.text && left.some((other) => isBeside(change, other)) ? { ...change, text: ` ${change.text}` } : change,
  )
  const theirs = opsOf(read, left)
  const [, after] = transformTextOps(theirs, opsOf(read, written))
  return applyTextOps({ text: read }, [...theirs, ...after]).text
}

/** The same for a name: halves of two names make none, so where both changed the same part, it is `own`. */
export function nameTogether(read: string, others: string, own: string): string {
  const both = changed(read, others, own)
  const isOne = both.own.some((change) => both.others.some((other) => touches(change, other)))
  return isOne ? own : textTogether(read, others, own)
}
