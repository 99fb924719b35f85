import type { Id } from '#domain/ids'
import type { Document, RichText } from './types'

const run = /[\p{L}\d'’‘-]+/gu
const signs = "'’‘-"

/** What stands together, without the signs behind it; nothing where it has only those. */
function wordsOf(together: string): string | readonly [] {
  let { length } = together
  while (length > 0 && signs.includes(together[length - 1]!)) length -= 1
  return length > 0 ? together.slice(0, length) : []
}

/** The words of a text. Every word count of the application is the length of this list. */
export const textWords = (text: string): string[] => (text.match(run) ?? []).flatMap(wordsOf)

/** Texts that didn't change are not read again. */
const counted = new WeakMap<RichText, number>()

function wordCount(text: RichText | undefined): number {
  if (!text) return 0
  let count = counted.get(text)
  if (count === undefined) counted.set(text, (count = textWords(text.text).length))
  return count
}

/** In some paragraphs, which may not be there any more. */
export const wordsIn = ({ paragraphs }: Pick<Document, 'paragraphs'>, ids: Iterable<Id>): number => {
  let sum = 0
  for (const id of ids) {
    const { content, rightContent, character, rightCharacter } = paragraphs[id] ?? {}
    sum += wordCount(content) + wordCount(rightContent) + wordCount(character) + wordCount(rightCharacter)
  }
  return sum
}
