import type { SelectedWords } from '#domain/assistant'
import { cutRichText, joinRichTexts, type RichText } from '#domain/document'
import { invalid } from '../refusal'
import { keptOf } from './soundness'

/** What stands before and behind the selected words of a line. It stays as it is, whatever the model says. */
export type Surroundings = Omit<SelectedWords, 'field'>

/** Other words for a part of a text. Blanks at its ends belong to what stands around it. */
export async function editWithin(
  content: RichText,
  { before, after }: Surroundings,
  edit: (passage: RichText, around: Surroundings) => Promise<RichText | undefined>,
): Promise<RichText | undefined> {
  const { text } = content
  const last = text.length - after.length
  if (last < before.length || !text.startsWith(before) || !text.endsWith(after))
    throw invalid('These lines have other words by now. Please ask again.')
  const selected = text.slice(before.length, last)
  const start = last - selected.trimStart().length
  const end = before.length + selected.trimEnd().length
  if (start >= end) throw invalid('There is no text here yet.')
  const around = { before: text.slice(0, start), after: text.slice(end) }
  const [head, passage, tail] = cutRichText(content, [start, end])
  const edited = await edit(passage!, around)
  return edited && joinRichTexts('', [head, edited, tail])
}

/**
 * What a model said for a few words of a line, so that it fits in there: small ones say all of the line, or make a sentence of
 * them. Nothing where they can't be told from the rest.
 */
export function fittedIn(said: string, passage: string, { before, after }: Surroundings): string | undefined {
  const [head, tail] = [before.trimStart(), after.trimEnd()]
  if (said.length > head.length + tail.length && said.startsWith(head) && said.endsWith(tail) && (head || tail))
    return said.slice(head.length, said.length - tail.length).trim()
  const rest = `${before} ${after}`
  if (/\p{L}\P{L}+\p{L}/u.test(rest) && said.length > rest.length && keptOf(rest, said) > 0.8) return undefined
  const words = /[.!?…]$/.test(passage) ? said : said.replace(/(?<!\.)\.$/, '')
  return /^\p{Ll}/u.test(passage) ? words.replace(/^\p{Lu}(?=\p{Ll})/u, (letter) => letter.toLowerCase()) : words
}
