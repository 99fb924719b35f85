import type { OrderPath, Paragraph } from '#domain/document/types'
import type { ParagraphOp } from './types'

/** What stays in the script when its paragraph goes: the beat that starts here, and the page that was locked here. */
const places = ['beatId', 'lockedPage'] as const

/** Gives the places of removed paragraphs to the one behind them, as far as it has none of its own. */
export function handOver(
  removed: readonly Paragraph[],
  next: Paragraph | undefined,
  orderPath: OrderPath,
): ParagraphOp[] {
  if (!next) return []
  return places.flatMap((field) => {
    const holders = removed.filter((paragraph) => paragraph[field] !== undefined)
    // Several beats can't start at one paragraph; of several locked pages the last one goes on here.
    const holder = field === 'beatId' && holders.length > 1 ? undefined : holders.at(-1)
    if (!holder || next[field] !== undefined) return []
    return [
      [
        'set-fields',
        { id: next.id, parentOrder: orderPath, old: {}, new: { [field]: holder[field] } },
      ] satisfies ParagraphOp,
    ]
  })
}
