import type { DocumentAnalysis } from '#domain/layout'
import { locationName } from './location-name'
import { headingText, type NumberFormat, sceneIds, sceneNumber } from './scenes'

export interface LocationScene {
  location: string
  heading: string
  /** Counted from 1. */
  page: number
  number: string
}

interface Group<T> {
  name: string
  count: number
  children: readonly T[]
}

/** A place, the scenes inside and outside of it apart. */
export type LocationGroup = Group<Group<LocationScene>>

const sides = { int: 'INT', ext: 'EXT', 'i/e': 'INT/EXT', '': '' }

function grouped<T>(items: readonly T[], nameOf: (item: T) => string): [name: string, items: T[]][] {
  const groups = new Map<string, T[]>()
  for (const item of items) {
    const name = nameOf(item)
    const group = groups.get(name)
    if (group) group.push(item)
    else groups.set(name, [item])
  }
  return [...groups]
}

/** Where a script plays, the places with the most scenes first. */
export function locationGroups(analysis: DocumentAnalysis, format?: NumberFormat): LocationGroup[] {
  const scenes = sceneIds(analysis).flatMap((id) => {
    const { heading, page = 0 } = analysis.paragraphs.get(id) ?? {}
    const location = locationName(heading?.location ?? '')
    if (!location) return []
    const number = sceneNumber(analysis, id, format)
    const scene: LocationScene = { location, heading: headingText(analysis, id), page: page + 1, number }
    return [{ side: sides[heading?.intExt ?? ''], scene }]
  })
  return grouped(scenes, ({ scene }) => scene.location)
    .map(([name, all]) => ({
      name,
      count: all.length,
      children: grouped(all, ({ side }) => side).map(([side, some]) => ({
        name: side,
        count: some.length,
        children: some.map(({ scene }) => scene),
      })),
    }))
    .sort((a, b) => b.count - a.count)
}
