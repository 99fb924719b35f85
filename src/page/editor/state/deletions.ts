import { goneBehind, markedText } from '#domain/compare'
import { type Document, emptyRichText, hasColumns, type Paragraph } from '#domain/document'
import type { Id } from '#domain/ids'
import { type LayoutFormat, layOutParagraph } from '#domain/layout'
import { defineSubscriptions } from '#page/core'
import type { TextBefore } from '../fields/deletions'

declare module '#page/core' {
  interface Subscriptions {
    /** The older version whose words are still on the sheet, struck out, where they have been deleted since. */
    'deletions-base': () => Document | undefined
    /** Gives the deletions of a paragraph their colour. */
    'deletion-class': (paragraphId: Id) => string
    'text-before': (paragraphId: Id) => TextBefore | undefined
    /** Whole paragraphs that stood behind one and have been deleted. */
    'deleted-behind': (paragraphId: Id) => readonly Paragraph[]
  }
}

export const subscriptions = defineSubscriptions({
  'text-before': (id) => (subscribe) => {
    const content = subscribe('deletions-base')?.paragraphs[id]?.content
    return content && { content, className: subscribe('deletion-class', id) }
  },
  'deleted-behind': (id) => (subscribe) => {
    const base = subscribe('deletions-base')
    return base ? goneBehind(base, id, (next) => subscribe('paragraph-kind', next) !== undefined) : []
  },
})

const deletedHeight = (paragraph: Paragraph, format: LayoutFormat): number => {
  const { height, spaceBefore } = layOutParagraph(paragraph, format)
  return height + spaceBefore
}

/** How much higher a paragraph is with the words that were taken out of it. */
function moreLines(now: Paragraph, { content: before = emptyRichText }: Paragraph, format: LayoutFormat): number {
  const { content = emptyRichText } = now
  // Columns show what they say now.
  if (before.text === content.text || hasColumns(now)) return 0
  const marked = markedText(before, content, { noInsertions: true })
  const { lines, lineHeight } = layOutParagraph(now, format)
  return (layOutParagraph({ ...now, content: marked }, format).lines.length - lines.length) * lineHeight
}

interface Measured {
  base: Document
  format: LayoutFormat
  lines: WeakMap<Paragraph, number>
}

let last: Measured | undefined

/** Lines that deletions take in each paragraph and behind it; worked out once for each wording. */
export function deletionRoom(
  { order, paragraphs }: Document,
  base: Document,
  format: LayoutFormat,
): ReadonlyMap<Id, number> {
  if (last?.base !== base || last.format !== format) last = { base, format, lines: new WeakMap() }
  const { lines } = last
  const room = new Map<Id, number>()
  for (const id of order) {
    const [now, before] = [paragraphs[id], base.paragraphs[id]]
    if (!now || !before) continue
    if (now !== before && !lines.has(now)) lines.set(now, moreLines(now, before, format))
    const gone = goneBehind(base, id, (next) => next in paragraphs)
    const taken = (lines.get(now) ?? 0) + gone.reduce((sum, each) => sum + deletedHeight(each, format), 0)
    if (taken > 0) room.set(id, taken)
  }
  return room
}
