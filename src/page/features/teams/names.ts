import type { Translate } from '#page/core'

/** More than these nobody reads in a notice. */
const mostNames = 10

export function namesOf(emails: readonly string[], translate: Translate): string {
  const named = emails.slice(0, mostNames).join(', ')
  const others = emails.length - mostNames
  return others > 0 ? translate('teams.and-others', '%1 and %2 more', [named, others]) : named
}
