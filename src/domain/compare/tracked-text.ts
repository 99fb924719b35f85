import { isRevisionColor, type RichText, richTextRuns } from '#domain/document'
import type { TextOp } from '#domain/operations'

/** Marks that say something about a text and change nothing in how it looks. */
const silentMarks = new Set([
  ...['ins', 'del', 'ins-revision', 'del-revision', 'revised-mark', 'fdx-revision', 'hidden-change'],
  ...['collapsed', 'by', 'pasted-by', 'format-change', 'prompt', 'comment', 'production-tagging', 'fact-id'],
])

/** Whether an edit leaves text and format as they are. */
export const changesOnlyMarks = (op: TextOp): boolean =>
  'retain' in op && Object.keys(op.attrs).every((mark) => silentMarks.has(mark))

/** How a change looks: `hidden` is deleted text that takes no room. */
export interface ShownChange {
  start: number
  end: number
  kind?: 'ins' | 'del' | 'hidden'
  /** An account, or "owner" for whoever owns the script. */
  owner: string
  revision?: string
  /** The colour of the revision in which another program's file says that it was made. */
  filed?: string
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
    const filed = isRevisionColor(revised) ? revised : undefined
    const owner = [attrs['by'], !filed && revised, attrs['pasted-by'], del, ins].find(
      (name) => typeof name === 'string',
    )
    const mark = del ? attrs['del-revision'] : attrs['ins-revision']
    const kind = del ? (collapsed ? 'hidden' : 'del') : collapsed ? undefined : 'ins'
    return [
      {
        start,
        end,
        owner: (owner as string | undefined) ?? 'owner',
        ...(kind && !isHidden && { kind }),
        ...(mark && { revision: mark }),
        ...(filed && { filed }),
        ...(typeof prompt === 'string' && { prompt }),
      },
    ]
  })
}
