import { type AppEvent, event } from '#page/core'
import { textPlace } from '#page/editor'
import type { FoundMatch } from './types'

const markClass = (match: FoundMatch, className: string) => ({
  start: match.offset,
  end: match.offset + match.length,
  className,
})

/** Marks every match where it stands. */
export function markMatches(matches: readonly FoundMatch[]): AppEvent {
  const texts: Record<string, ReturnType<typeof markClass>[]> = {}
  for (const match of matches) (texts[textPlace(match.id, match.field)] ??= []).push(markClass(match, 'found'))
  return event('decorate-all-texts', { source: 'search', texts })
}

/** The current one stands out; by itself, so that a step costs the same among thousands. */
export const markCurrent = (match: FoundMatch | undefined): AppEvent =>
  event('decorate-all-texts', {
    source: 'search-current',
    texts: match ? { [textPlace(match.id, match.field)]: [markClass(match, 'found-now')] } : {},
  })
