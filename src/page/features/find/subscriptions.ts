import { at, defineSubscriptions } from '#page/core'
import { listedMatches, stateOf } from './state'
import type { FindState, FoundMatch, SearchRow } from './types'

const groupOf = ({ part, heading = '' }: FoundMatch) => `${part} ${heading}`

/** Matches under the heading of their scene or their place, each with its count. */
function rowsOf(matches: readonly FoundMatch[]): SearchRow[] {
  const rows: SearchRow[] = []
  let heading: { heading: FoundMatch; count: number } | undefined
  matches.forEach((match, index) => {
    if (!heading || groupOf(heading.heading) !== groupOf(match)) rows.push((heading = { heading: match, count: 0 }))
    heading.count += 1
    rows.push({ match, index, isFirst: matches[index - 1]?.id !== match.id })
  })
  return rows
}

/** Nothing of this is drawn, and it may change with every key that is pressed in the text. */
const unseen: ReadonlySet<keyof FindState> = new Set([
  'waiting',
  'running',
  'replaced',
  'replacesAll',
  'lastReplaced',
  'takenFrom',
  'steps',
] as const)

export const subscriptions = defineSubscriptions({
  'find-state': () => {
    const closed = stateOf({ ui: {} })
    let last = closed
    return (subscribe) => {
      const next = subscribe('stored-find-state') ?? closed
      const keys = Object.keys(next) as (keyof FindState)[]
      if (keys.some((key) => !unseen.has(key) && !Object.is(next[key], last[key]))) last = next
      return last
    }
  },
  'stored-find-state': () => at('ui', 'findReplace'),
  'search-open?': () => (subscribe) => subscribe('find-state').open,
  'listed-matches': () => {
    let last: Pick<FindState, 'found' | 'filter'> = {}
    let listed = listedMatches(last)
    return (subscribe) => {
      const { found, filter } = subscribe('find-state')
      if (found !== last.found || filter !== last.filter) {
        last = { found, filter }
        listed = listedMatches(last)
      }
      return listed
    }
  },
  'search-counts': () => (subscribe) => {
    const { found } = subscribe('find-state')
    const sections: Record<string, number> = {}
    for (const { section } of found?.matches ?? []) sections[section] = (sections[section] ?? 0) + 1
    return { sections, all: found?.matches.length ?? 0 }
  },
  'search-rows': () => (subscribe) => rowsOf(subscribe('listed-matches')),
})
