import type { AnchorCopy } from '#domain/comments'
import { type Document, textsOf } from '#domain/document'
import type { Id } from '#domain/ids'
import { OtherAnswer } from './models'

/** What a model says about a passage of the text. */
export interface Remark {
  passage: string
  text: string
}

const [pairs, halves] = [/^[^\S\n]*=====[^\S\n]*$/m, '||||']

/** The remarks in an answer: "passage |||| remark", with "=====" between them. */
export function remarksIn(answer: string): Remark[] {
  const remarks = answer.split(pairs).flatMap((pair) => {
    const [passage = '', ...said] = pair.split(halves)
    const text = said.join(halves).trim()
    return text ? [{ passage: passage.trim(), text }] : []
  })
  if (remarks.length === 0)
    throw new OtherAnswer('The AI model answered something else than comments. Please try again.')
  return remarks
}

/** Models write other quotation marks and blanks than people do. Each letter keeps its place. */
const plain = (text: string): string =>
  text
    .replace(/[“”„«»]/g, '"')
    .replace(/[‘’]/g, "'")
    .replace(/[–—]/g, '-')
    .replace(/\s/g, ' ')
    .toLowerCase()

const quoted = /^["“«>*\s]+|["”»*\s]+$/g

/** Where a passage stands among these paragraphs, as comments remember it: its words, or the line that they are in. */
export function anchorOf({ paragraphs }: Document, ids: readonly Id[], passage: string): AnchorCopy | undefined {
  const lines = ids.flatMap((id) => paragraphs[id] ?? [])
  const texts = lines.flatMap((line) => textsOf(line).map(({ text }) => ({ id: line.id, text })))
  for (const wanted of [passage, passage.replace(quoted, ''), passage.split('\n')[0]!.replace(quoted, '')]) {
    if (!wanted) continue
    for (const { id, text } of texts) {
      const start = plain(text).indexOf(plain(wanted))
      if (start < 0 || plain(text).length !== text.length) continue
      const end = start + wanted.length
      const isPart = start > 0 || end < text.length
      const ranges = isPart ? { ranges: [{ start, end, attrs: { highlight: 'true' } }] } : {}
      return { id, content: { text, ...ranges } }
    }
  }
  return undefined
}
