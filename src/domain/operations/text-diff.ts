import diff from 'fast-diff'
import { richTextRuns, splitRichText, subRichText } from '#domain/document/rich-text'
import type { Attributes, RichText } from '#domain/document/types'
import { equal } from '#domain/equal'
import { applyTextOps, deleteOps, insertOps } from './text-ops'
import type { RetainTextOp, TextOp } from './types'

/** What has to be set to turn one map of marks into another. */
function attributeChanges(from: Attributes, to: Attributes): Attributes {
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

/** The edits that turn one text into another: the characters first, then the marks. */
export function contentDiffOps(from: RichText, to: RichText): TextOp[] {
  const ops: TextOp[] = []
  let rest = from
  let pos = 0
  let read = 0
  if (from.text !== to.text)
    for (const [kind, text] of diff(from.text, to.text)) {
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
