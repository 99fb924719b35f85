import {
  type Document,
  formatSceneNumber,
  type Links,
  type SceneHeadingParts,
  sceneHeadingParts,
} from '#domain/document'
import type { Id } from '#domain/ids'
import { keepOld, keepOldValues } from '#domain/layout/keep-old'
import { commonDates } from './dates'
import { type DateRange, type Entity, entitiesOf, entityById, type SceneFields, type Strip } from './entities'
import { shotListsOf, shotsOfList } from './shots'
import { firstSheetOf } from './versions'

/** What one scene, or one strip of it, needs. */
export interface Needed {
  /** In the order of the schedule's resources. */
  resourceIds: readonly Id[]
  /** Numbers of the cast, as call sheets have them. */
  cast: readonly number[]
  setIds: readonly Id[]
  mainSetId?: Id
}

export interface SceneFacts extends Needed {
  /** Its place among the scenes of its version, from 1. */
  position: number
  number: string
  heading: SceneHeadingParts
  /** So many are in its shot list. */
  listedShots?: number
}

/** Something with all that it was made of: while that is the same, so is it. */
export interface Made<T> {
  of: readonly unknown[]
  value: T
}

export const isSameList = (a: readonly unknown[], b: readonly unknown[]): boolean =>
  a.length === b.length && a.every((item, place) => item === b[place])

/** `make` gets what was there before, so that what says the same in it can stay. */
export const madeOf = <T>(
  previous: Made<T> | undefined,
  of: readonly unknown[],
  make: (old: T | undefined) => T,
): Made<T> => (previous && isSameList(previous.of, of) ? previous : { of, value: make(previous?.value) })

/** In their order. Those of the cast and the sets are asked for at each scene. */
export interface Resources {
  byId: ReadonlyMap<Id, Entity<'production/resource'>>
  places: ReadonlyMap<Id, number>
  /** Resources that are no more → those that they were merged into. */
  successors: ReadonlyMap<Id, Id>
  /** Tagging → the resource that stands for it. */
  byTagging: ReadonlyMap<Id, Id>
  /** Set → where it is. */
  placeOfSet: ReadonlyMap<Id, string>
}

export const placeName = (setName: string): string => setName.split(' - ')[0]!.trim().toLowerCase()

type Sheet = Entity<'schedule/sheet'>
type Version = Entity<'schedule/script-version'>

/** All scenes with what they need. It is the same object as long as nobody changed what it was made of. */
export interface Scenes {
  madeOf: readonly unknown[]
  resources: Resources
  made: { resources: Made<Resources>; facts: Readonly<Record<Id, Made<SceneFacts>>> }
  /** Versions in the order in which they were published, then what was made in the schedule. */
  order: readonly Id[]
  facts: Readonly<Record<Id, SceneFacts>>
}

/** The resources with all that are linked to them, without those that are kept off or deleted. */
export function neededBy(
  resources: Resources,
  wanted: ReadonlySet<Id>,
  { mainSet, excludedResourceIds }: Pick<Strip, 'mainSet' | 'excludedResourceIds'>,
  usualSet?: Id,
): Needed {
  const idNow = (id: Id | undefined) => (id === undefined ? undefined : (resources.successors.get(id) ?? id))
  const withLinked = new Set<Id | undefined>()
  for (const each of wanted) {
    const id = idNow(each)!
    withLinked.add(id)
    for (const linked in resources.byId.get(id)?.linkedResources) withLinked.add(idNow(linked))
  }
  const found: Entity<'production/resource'>[] = []
  for (const id of withLinked) {
    const resource = resources.byId.get(id!)
    if (resource && !resource.deleted && !excludedResourceIds?.[resource.id]) found.push(resource)
  }
  found.sort((a, b) => resources.places.get(a.id)! - resources.places.get(b.id)!)
  const setIds: Id[] = []
  const cast: number[] = []
  for (const { id, tagType, categoryNumber } of found) {
    if (tagType === 'tag/set') setIds.push(id)
    else if (tagType === 'tag/cast' && categoryNumber !== undefined) cast.push(categoryNumber)
  }
  return {
    resourceIds: found.map(({ id }) => id),
    cast: cast.sort((a, b) => a - b),
    setIds,
    mainSetId: [mainSet, usualSet].map(idNow).find((id) => id !== undefined && setIds.includes(id)) ?? setIds[0],
  }
}

/**
 * Sets with one address are one place, and so are those of one name, as "Toll House - Kitchen" and "Toll House - Attic",
 * as long as they have no addresses of their own.
 */
function placesOfSets(resources: readonly Entity<'production/resource'>[]): Map<Id, string> {
  const sets = resources.flatMap(({ id, tagType, content, address = '' }) =>
    tagType === 'tag/set' ? [{ id, name: placeName(content.text), address: address.trim().toLowerCase() }] : [],
  )
  const addresses = new Map(sets.flatMap(({ name, address }) => (address ? [[name, address]] : [])))
  return new Map(sets.map(({ id, name, address }) => [id, address || (addresses.get(name) ?? name)]))
}

function resourcesOf(document: Document, ids: readonly Id[]): Resources {
  const all = entitiesOf(document, 'production/resource', ids)
  const byId = new Map(all.map((found) => [found.id, found]))
  const gone = (mergedIds: object) => Object.keys(mergedIds).filter((former) => !byId.has(former))
  return {
    byId,
    places: new Map(ids.map((id, place) => [id, place])),
    successors: new Map(all.flatMap(({ id, mergedIds = {} }) => gone(mergedIds).map((former) => [former, id]))),
    byTagging: new Map(
      (['formerTaggingIds', 'taggingIds'] as const).flatMap((field) =>
        all.flatMap(({ id, [field]: taggings = {} }) => Object.keys(taggings).map((each): [Id, Id] => [each, id])),
      ),
    ),
    placeOfSet: placesOfSets(all),
  }
}

/** From one place to another, where nobody has said how long that takes. */
export const usualWay = 60

/** How long it takes from one set to another where nobody has said so. */
export const usualWayTime = ({ placeOfSet }: Resources, from: Id, to: Id): number =>
  placeOfSet.get(from) === placeOfSet.get(to) ? 0 : usualWay

export const wayTime = (resources: Resources, from: Id | undefined, to: Id | undefined): number =>
  from === undefined || to === undefined || from === to
    ? 0
    : (resources.byId.get(to)?.movingTimes?.[from] ?? usualWayTime(resources, from, to))

/** The dates on which all of these can come; nothing: any. */
export function datesForAll(resources: Resources, ids: readonly Id[]): readonly DateRange[] | undefined {
  let dates: readonly DateRange[] | undefined
  for (const id of ids) {
    const own = resources.byId.get(id)?.availability
    if (own) dates = dates ? commonDates(dates, own) : own
  }
  return dates
}

/** What a strip shows of its scene: its own word where it has one, else the sheet's. */
export const sceneField = <F extends keyof SceneFields>(
  sheet: SceneFields | undefined,
  strip: SceneFields | undefined,
  field: F,
): SceneFields[F] => {
  const own = strip?.[field]
  return own === undefined || own === '' ? sheet?.[field] : own
}

/** How many shots each scene has, by its first sheet. */
function listedShots(document: Document): Map<Id, number> {
  const counts = new Map<Id, number>()
  for (const list of shotListsOf(document)) {
    const first = list.sheetId === undefined ? '' : firstSheetOf(document, list.sheetId)
    counts.set(first, (counts.get(first) ?? 0) + shotsOfList(document, list).length)
  }
  return counts
}

export function scenesOf(document: Document, previous?: Scenes): Scenes {
  const { production = {}, paragraphs } = document
  const { resources: resourceIds = [], scriptVersions = [], sheets: ownSheets = [] } = production
  const versions = entitiesOf(document, 'schedule/script-version', scriptVersions).toSorted(
    (a, b) => a.publishedAt - b.publishedAt,
  )
  const lists: [version: Version | undefined, sheetIds: readonly Id[]][] = [
    ...versions.map((version): [Version, readonly Id[]] => [version, version.sheetIds]),
    [undefined, ownSheets],
  ]
  const order = lists.flatMap(([, sheetIds]) => sheetIds)
  const resourceParts = [resourceIds, ...resourceIds.map((id) => paragraphs[id])]
  const shotLists = shotListsOf(document)
  const parts = [...resourceParts, ...versions, ownSheets, ...shotLists, ...order.map((id) => paragraphs[id])]
  if (previous && isSameList(previous.madeOf, parts)) return previous

  const madeResources = madeOf(previous?.made.resources, resourceParts, () => resourcesOf(document, resourceIds))
  const resources = madeResources.value
  const shots = listedShots(document)
  const shotsOf = (sheetId: Id) => (shots.size > 0 ? shots.get(firstSheetOf(document, sheetId)) : undefined)
  const factsOf = (sheet: Sheet, position: number, taggings: Links | undefined): SceneFacts => {
    const wanted = new Set(Object.keys(sheet.resourceIds ?? {}))
    for (const taggingId in taggings) {
      const resourceId = resources.byTagging.get(taggingId)
      if (resourceId) wanted.add(resourceId)
    }
    const usualSet = resources.byTagging.get(sheet.setTagging ?? '')
    const { resourceIds, cast, setIds, mainSetId } = neededBy(resources, wanted, sheet, usualSet)
    return {
      resourceIds,
      cast,
      setIds,
      mainSetId,
      position,
      number: sheet.number ?? ((sheet.sceneNumber && formatSceneNumber(sheet.sceneNumber)) || String(position)),
      heading: sceneHeadingParts(sheet.heading),
      listedShots: shotsOf(sheet.id),
    }
  }
  const madeFacts: Record<Id, Made<SceneFacts>> = {}
  const facts: Record<Id, SceneFacts> = {}
  for (const [version, sheetIds] of lists)
    for (const [place, id] of sheetIds.entries()) {
      const sheet = entityById(document, 'schedule/sheet', id)
      if (!sheet) continue
      const taggings = sheet.sceneId === undefined ? undefined : version?.sceneTaggings?.[sheet.sceneId]
      const made = madeOf(previous?.made.facts[id], [resources, sheet, place, taggings, shotsOf(id)], (old) =>
        keepOld(old, factsOf(sheet, place + 1, taggings)),
      )
      madeFacts[id] = made
      facts[id] = made.value
    }
  return {
    madeOf: parts,
    made: { resources: madeResources, facts: madeFacts },
    resources,
    order,
    facts: keepOldValues(previous?.facts, facts),
  }
}

/** There is no date on which all of these could come. */
export const hasNoDate = ({ resources }: Scenes, resourceIds: readonly Id[]): boolean =>
  datesForAll(resources, resourceIds)?.length === 0
