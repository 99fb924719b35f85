import type { Document } from '#domain/document'
import type { Id } from '#domain/ids'
import type { RemoteSelection } from '#protocol'

/** The letters between which somebody has put their caret. */
export type Gap = readonly [before: string, after: string]

/** A place in the middle of a text of the script. */
export function anyGap(
  { order, paragraphs }: Document,
  choose: (limit: number) => number,
): { gap: Gap; selection: RemoteSelection } | undefined {
  const { id, content } = paragraphs[order[choose(order.length)]!]!
  const { text = '' } = content ?? {}
  if (text.length < 2) return undefined
  const offset = 1 + choose(text.length - 1)
  const selection = { paragraphId: id, orderPath: ['document', 'order'], offset, length: 0 }
  return { gap: [text[offset - 1]!, text[offset]!], selection }
}

/** Whoever sees a caret sees it between its letters, whatever others have typed there, and wherever they went together. */
export function isMisplaced(
  { order, paragraphs }: Document,
  [before, after]: Gap,
  { paragraphId, offset }: RemoteSelection,
) {
  const textOf = (id: Id) => paragraphs[id]?.content?.text ?? ''
  // Whose text was taken out of the script has their caret nowhere there.
  const home = order.find((id) => textOf(id).includes(before) && textOf(id).includes(after))
  if (home === undefined) return false
  const text = textOf(home)
  const [start, end] = [text.indexOf(before) + 1, text.indexOf(after)]
  return start <= end && (paragraphId !== home || offset < start || offset > end)
}
