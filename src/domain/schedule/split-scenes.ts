import type { Id } from '#domain/ids'
import { linesPerPage, pageEighths } from '#domain/layout/page-length'
import type { Entity, SceneFields } from './entities'

type Strip = Entity<'schedule/strip'>

/** The parts of each scene that is shot in several: the first strip that it had, then what was split off, one after the other. */
export function splitScenes(strips: readonly Strip[]): readonly (readonly Strip[])[] {
  const byId = new Map(strips.map((strip) => [strip.id, strip]))
  const rootOf = (strip: Strip): Strip => {
    const seen = new Set<Id>()
    let root = strip
    while (root.splitOf !== undefined && byId.has(root.splitOf) && !seen.has(root.id)) {
      seen.add(root.id)
      root = byId.get(root.splitOf)!
    }
    return root
  }
  const scenes = new Map<Id, Strip[]>()
  const split = strips.filter(({ splitOf }) => splitOf !== undefined)
  for (const strip of split.toSorted((a, b) => (a.createdAt ?? 0) - (b.createdAt ?? 0))) {
    const root = rootOf(strip)
    if (root !== strip) scenes.set(root.id, [...(scenes.get(root.id) ?? [root]), strip])
  }
  return [...scenes.values()]
}

/** What the parts of a scene have of it together. */
export const sharedFields = ['pageLines', 'shootDuration', 'shots', 'screenTime'] as const
export type ScenePart = Pick<SceneFields, (typeof sharedFields)[number]>

/** In whole numbers, so that all together are the whole. */
const shareOf = (whole: number, count: number, place: number) =>
  Math.floor(whole / count) + (place < whole % count ? 1 : 0)

/** What a part has where nobody typed anything for it: the others and it share what is left of the scene. */
export function partOf(sheet: SceneFields, parts: readonly Strip[], { id }: Strip): ScenePart {
  const shares = sharedFields.flatMap((field) => {
    const whole = sheet[field]
    if (whole === undefined) return []
    // Pages are added up in eighths.
    const measure = (value = 0) => (field === 'pageLines' ? pageEighths(value) : value)
    const untyped = parts.filter((each) => each[field] === undefined)
    const typed = parts.reduce((sum, each) => sum + measure(each[field]), 0)
    const place = untyped.findIndex((each) => each.id === id)
    const share = place < 0 ? 0 : shareOf(Math.max(0, measure(whole) - typed), untyped.length, place)
    // Where the others have all of the time, nobody has said how long this one takes.
    if (field === 'shootDuration' && share === 0) return []
    return [[field, field === 'pageLines' ? Math.floor((share * linesPerPage) / 8) : share] as const]
  })
  return Object.fromEntries(shares)
}
