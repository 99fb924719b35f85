import { richTextRuns, splitRichText, subRichText } from '#domain/document/rich-text'
import type { Paragraph, RichText } from '#domain/document/types'
import { keyList, valueAt } from '#domain/paths'
import { applyPathOp, edit } from './path-ops'
import { defaultField } from './places'
import { isDelete, isInsert } from './text-ops'
import type { TextOp } from './types'

/** Where a visible offset lies in the whole text: behind the deleted text that stands there. */
function fullPosition(text: RichText, visible: number): number {
  let position = 0
  let left = visible
  for (const run of richTextRuns(text)) {
    if (!run.attrs.del) {
      if (run.text.length > left) return position + left
      left -= run.text.length
    }
    position += run.text.length
  }
  return position
}

/** An edit of the visible text as edits of the text with its change marks. */
function markedOps(text: RichText, op: TextOp, isHistory: boolean): TextOp[] {
  const pos = fullPosition(text, op.pos)
  if (isInsert(op)) {
    const behind = op.pos === 0 ? 0 : fullPosition(text, op.pos - 1) + 1
    const { length } = op.insert
    // Undoing a deletion brings the very text back that still stands there, marked as deleted.
    const isRestored = isHistory && behind + length <= pos && subRichText(text, behind, length).text === op.insert
    return isRestored
      ? [
          { ...op, pos },
          { pos: behind, delete: op.insert },
        ]
      : [{ ...op, pos, attrs: { ...op.attrs, ins: true } }]
  }
  if (!isDelete(op)) return [{ ...op, pos }]
  const [, rest] = splitRichText(text, pos)
  const [covered] = splitRichText(rest, fullPosition(rest, op.delete.length))
  let place = pos
  return richTextRuns(covered).flatMap(({ text: run, attrs }): TextOp[] => {
    const start = place
    if (attrs.ins && !attrs.del) return [{ pos: start, delete: run }]
    place += run.length
    return attrs.del ? [] : [{ pos: start, retain: run.length, attrs: { del: true } }]
  })
}

/**
 * What an edit does to a paragraph that is shown against an earlier version. Its positions count the visible text; new
 * text is marked as inserted, deleted text stays and is marked, unless it was new itself.
 */
export function applyCompareViewEdit(
  textOps: readonly TextOp[],
  paragraph: Paragraph,
  { field = defaultField, isHistory = false }: { field?: string; isHistory?: boolean } = {},
): Paragraph {
  const path = keyList(field)
  if (paragraph.ins) return applyPathOp(paragraph, edit(path, textOps))
  return textOps.reduce((result, op) => {
    const text = (valueAt(result, path) as RichText | undefined) ?? { text: '' }
    return applyPathOp(result, edit(path, markedOps(text, op, isHistory)))
  }, paragraph)
}
