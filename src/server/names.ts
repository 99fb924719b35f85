import { longestName } from '#protocol'
import { textUpTo } from '#protocol/shape'
import { invalid } from './refusal'

export const name = textUpTo(longestName)

/** The name on one line, without blanks around it; an empty one is none. */
export function named(text: string): string {
  const trimmed = text.replace(/\p{Cc}+/gu, ' ').trim()
  if (trimmed === '') throw invalid('Name is required!')
  return trimmed
}
