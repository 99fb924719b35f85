import { textUpTo } from '#protocol/shape'
import { invalid } from './refusal'

/** What people may call their projects, folders and drafts. */
export const name = textUpTo(200)

/** The name without blanks around it; an empty one is none. */
export function named(text: string): string {
  const trimmed = text.trim()
  if (trimmed === '') throw invalid('Name is required!')
  return trimmed
}
