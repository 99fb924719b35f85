import { type Attributes, type RichText, richTextRuns, type TextRange } from '#domain/document'
import { applyTextOps, isDelete, isInsert, type TextOp } from '#domain/operations'

/** Marks that say something about a text and change nothing in how it looks. */
const silentMarks = new Set([
  ...['ins', 'del', 'ins-revision', 'del-revision', 'revised-mark', 'hidden-change', 'collapsed', 'by', 'pasted-by'],
  ...['format-change', 'prompt', 'comment', 'production-tagging', 'fact-id'],
])

/** Whether an edit leaves text and format as they are. */
export const changesOnlyMarks = (op: TextOp): boolean =>
  'retain' in op && Object.keys(op.attrs).every((mark) => silentMarks.has(mark))

/** An edit of a text in which changes are tracked: what is new is marked, and what is deleted stays, marked. */
export function trackTextOps(target: RichText, textOps: readonly TextOp[]): RichText {
  return textOps.reduce((text, op) => {
    if (isInsert(op)) return applyTextOps(text, [{ ...op, attrs: { ...op.attrs, ins: true } }])
    if (isDelete(op)) return applyTextOps(text, [{ pos: op.pos, retain: op.delete.length, attrs: { del: true } }])
    return applyTextOps(text, [
      changesOnlyMarks(op) ? op : { ...op, attrs: { ...op.attrs, 'format-change': true } as Attributes },
    ])
  }, target)
}

/** How a change looks: `hidden` is deleted text that takes no room. */
export interface ShownChange {
  start: number
  end: number
  kind?: 'ins' | 'del' | 'hidden'
  /** An account, or "owner" for whoever owns the script. */
  owner: string
  revision?: string
  prompt?: string
}

/** The changes in a text as they are drawn; positions count every letter. */
export function shownChanges(target: RichText): ShownChange[] {
  let end = 0
  return richTextRuns(target).flatMap(({ text, attrs }): ShownChange[] => {
    const start = end
    end += text.length
    const { ins, del, collapsed, prompt, 'revised-mark': revised, 'hidden-change': isHidden } = attrs
    if (!ins && !del && !revised) return []
    const owner = [attrs['by'], revised, attrs['pasted-by'], del, ins].find((name) => typeof name === 'string')
    const mark = del ? attrs['del-revision'] : attrs['ins-revision']
    const kind = del ? (collapsed ? 'hidden' : 'del') : collapsed ? undefined : 'ins'
    return [
      {
        start,
        end,
        owner: (owner as string | undefined) ?? 'owner',
        ...(kind && !isHidden && { kind }),
        ...(mark && { revision: mark }),
        ...(typeof prompt === 'string' && { prompt }),
      },
    ]
  })
}

/** Ranges of the text as it reads, such as matches or a selection, at their places in the text with its deletions. */
export function rangesInMarkedText<R extends Pick<TextRange, 'start' | 'end'>>(
  marked: RichText,
  ranges: readonly R[],
): R[] {
  const pieces: { from: number; to: number; shift: number }[] = []
  let [read, pos] = [0, 0]
  for (const { text, attrs } of richTextRuns(marked)) {
    if (!attrs.del) {
      pieces.push({ from: read, to: read + text.length, shift: pos - read })
      read += text.length
    }
    pos += text.length
  }
  return ranges.flatMap((range) => {
    const cut: R[] = []
    for (const { from, to, shift } of pieces) {
      const [start, end] = [Math.max(range.start, from) + shift, Math.min(range.end, to) + shift]
      if (start >= end) continue
      const last = cut.at(-1)
      if (last?.end === start) last.end = end
      else cut.push({ ...range, start, end })
    }
    return cut
  })
}
