import type { SelectedWords } from '#domain/assistant'
import { keptOf } from './soundness'

/** What stands before and behind the selected words of a line. It stays as it is, whatever the model says. */
export type Surroundings = Omit<SelectedWords, 'field'>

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
