import { grouped } from '#domain/grouped'
import { type DocumentAnalysis, pageLabel } from '#domain/layout'
import { locationName } from './location-name'
import { headingText, type NumberFormat, sceneIds, sceneNumber } from './scenes'

export interface LocationScene {
  /** Of a series: in which script. */
  script?: string
  location: string
  /** INT or EXT. */
  side: string
  heading: string
  /** Counted from 1. */
  page: string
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

/** Where a script plays, in its order. */
export const locationScenes = (analysis: DocumentAnalysis, format?: NumberFormat): LocationScene[] =>
  sceneIds(analysis).flatMap((id) => {
    const { heading, page = 0 } = analysis.paragraphs.get(id) ?? {}
    const location = locationName(heading?.location ?? '')
    const side = sides[heading?.intExt ?? '']
    const number = sceneNumber(analysis, id, format)
    return location
      ? { location, side, heading: headingText(analysis, id), page: pageLabel(analysis, page), number }
      : []
  })

/** The places with the most scenes first. */
export const locationGroups = (scenes: readonly LocationScene[]): LocationGroup[] =>
  [...grouped(scenes, ({ location }) => location)]
    .map(([name, all]) => ({
      name,
      count: all.length,
      children: [...grouped(all, ({ side }) => side)].map(([side, some]) => ({
        name: side,
        count: some.length,
        children: some,
      })),
    }))
    .sort((a, b) => b.count - a.count)
