import diff from 'fast-diff'
import { richTextOf, richtextKeys } from '#domain/document/paragraph'
import { emptyRichText, richTextRuns, splitRichText, subRichText } from '#domain/document/rich-text'
import type { Attributes, Paragraph, RichText } from '#domain/document/types'
import { equal } from '#domain/equal'
import { applyTextOps, deleteOps, insertOps } from './text-ops'
import type { OpOf, RetainTextOp, TextOp } from './types'
import { commonEnd, commonStart, type DiffStep, wordDiff } from './word-diff'

/** What has to be set to turn one map of marks into another. */
export function attributeChanges(from: Attributes, to: Attributes): Attributes {
  const changes: Attributes = {}
  for (const key in from) if (!(key in to)) changes[key] = undefined
  for (const key in to) if (!equal(from[key], to[key])) changes[key] = to[key]
  return changes
}

/** Formats a text like another one with the same characters. */
function formattingOps(from: RichText, to: RichText): TextOp[] {
  const ops: RetainTextOp[] = []
  let pos = 0
  for (const { text, attrs } of richTextRuns(to)) {
    for (const old of richTextRuns(subRichText(from, pos, text.length))) {
      const changes = attributeChanges(old.attrs, attrs)
      const { length } = old.text
      if (Object.keys(changes).length > 0) {
        const was = Object.fromEntries(Object.keys(changes).map((key) => [key, old.attrs[key]]))
        ops.push({ pos, retain: length, attrs: changes, was })
      }
      pos += length
    }
  }
  return ops
}

/** Up to so many pairs of letters are compared one by one. */
const fewLetters = 10_000

/** Small edits are found to the letter. Texts that differ a lot are compared word by word, which is much faster. */
function textSteps(from: string, to: string): readonly DiffStep[] {
  const head = commonStart(from, to)
  const tail = commonEnd(from, to, Math.min(from.length, to.length) - head)
  const isSmall = (from.length - head - tail) * (to.length - head - tail) <= fewLetters
  return isSmall ? diff(from, to) : wordDiff(from, to)
}

/** The edits that turn one text into another: the characters first, then the marks. */
export function contentDiffOps(from: RichText, to: RichText): TextOp[] {
  const ops: TextOp[] = []
  let rest = from
  let pos = 0
  let read = 0
  if (from.text !== to.text)
    for (const [kind, text] of textSteps(from.text, to.text)) {
      const { length } = text
      if (kind === diff.INSERT) ops.push(...insertOps(pos, subRichText(to, read, length)))
      else {
        const [piece, after] = splitRichText(rest, length)
        rest = after
        if (kind === diff.DELETE) ops.push(...deleteOps(pos, piece))
      }
      if (kind === diff.DELETE) continue
      pos += length
      read += length
    }
  return [...ops, ...formattingOps(applyTextOps(from, ops), to)]
}

/** Two who give a paragraph the same text at once give it once. */
export const knownText = 'known-text'

/** The edits that lead from the texts of a paragraph to those that it has in another version. */
export const textDifferences = (from: Paragraph, to: Paragraph): OpOf<'change-content'>[] =>
  richtextKeys(to).flatMap((field): OpOf<'change-content'>[] => {
    const textOps = contentDiffOps(richTextOf(from, field) ?? emptyRichText, richTextOf(to, field) ?? emptyRichText)
    return textOps.length > 0 ? [['change-content', { id: to.id, field, textOps, repair: knownText }]] : []
  })
