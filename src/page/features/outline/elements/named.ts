/*
 * Lists who speaks and where scenes play, drawn from the script's analysis. Both counts pass
 * through one step that cleans up names and sorts them. The one for locations also remembers its
 * last answer.
 */
import { titleCase } from '#domain/document'
import { equal } from '#domain/equal'
import { defineSubscriptions, type Subscribe } from '#page/core'
import type { NamedCount } from './types'

/** "Room 9" stands before "Room 10". */
const names = new Intl.Collator(undefined, { numeric: true })

/**
 * The highest count comes first, and the name decides between equals: Room 10 with 3, Hall with 5
 * and Room 9 with 3 come out as Hall, Room 9, Room 10.
 */
const byCount = (counts: Iterable<readonly [name: string, count: number]>): NamedCount[] =>
  Array.from(counts, ([name, count]) => ({ name: titleCase(name.trim()), count })).sort(
    (a, b) => b.count - a.count || names.compare(a.name, b.name),
  )

/** Whoever draws the list hears only of what changed in it, not of every letter typed. */
function steady(read: (subscribe: Subscribe) => readonly NamedCount[]) {
  return () => {
    let known: readonly NamedCount[] = []
    return (subscribe: Subscribe) => {
      const next = read(subscribe)
      // An equal result is dropped in favour of the array already given out, so a comparison by
      // identity sees no change.
      if (!equal(known, next)) known = next
      return known
    }
  }
}

export const subscriptions = defineSubscriptions({
  characters: () => (subscribe) => subscribe('analysis')?.characters,
  'speaking-characters': () => (subscribe) =>
    byCount(Object.entries(subscribe('characters') ?? {}).map(([name, { lines }]) => [name, lines])),
  'scene-locations': steady((subscribe) => {
    const { idsByKind, paragraphs } = subscribe('analysis') ?? {}
    const counts = new Map<string, number>()
    for (const id of idsByKind?.['scene'] ?? []) {
      const location = paragraphs?.get(id)?.heading?.location.trim()
      if (location) counts.set(location, (counts.get(location) ?? 0) + 1)
    }
    return byCount(counts)
  }),
})
