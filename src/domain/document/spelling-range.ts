import type { Id } from '#domain/ids'
import { paragraphPlainText } from './paragraph'
import { paragraphById } from './queries'
import type { DocumentState } from './types'

const prefixWords: ReadonlySet<string> = new Set(['int', 'ext', 'ext.', 'i/e.', 'i/e', 'int.'])

/** Whether a spelling mistake is worth showing: not the prefix of a heading, nor a long run of words. */
export function keepSpellingRange(
  state: DocumentState,
  paragraphId: Id,
  [start, end]: readonly [start: number, end: number],
  field?: string,
): boolean {
  const paragraph = paragraphById(state, paragraphId)
  const text = paragraph ? paragraphPlainText(paragraph, field).slice(start, end) : ''
  if (end - start >= 12 && text.includes(' ')) return false
  return !(start === 0 && end <= 4 && prefixWords.has(text.toLowerCase()))
}
