import { type Document, formatSceneNumber, type SceneHeadingParts, sceneHeadingParts } from '#domain/document'
import type { Id } from '#domain/ids'
import { keepOldValues } from '#domain/layout/keep-old'
import { commonDates } from './dates'
import { type DateRange, type Entity, entitiesOf, type SceneFields, type Strip } from './entities'

/** What one scene, or one strip of it, needs. */
export interface Needed {
  /** In the order of the schedule's resources. */
  resourceIds: readonly Id[]
  /** Numbers of the cast, as call sheets have them. */
  cast: readonly number[]
  setIds: readonly Id[]
  mainSetId?: Id | undefined
}

export interface SceneFacts extends Needed {
  /** Its place among the scenes of its version, from 1. */
  position: number
  number: string
  heading: SceneHeadingParts
}

/** In their order. Those of the cast and the sets are asked for at each scene. */
export interface Resources {
  byId: ReadonlyMap<Id, Entity<'production/resource'>>
  places: ReadonlyMap<Id, number>
  /** Resources that are no more → those that they were merged into. */
  successors: ReadonlyMap<Id, Id>
}

export const isSameList = (a: readonly unknown[], b: readonly unknown[]): boolean =>
  a.length === b.length && a.every((item, place) => item === b[place])

type Sheet = Entity<'schedule/sheet'>
type Version = Entity<'schedule/script-version'>

/** All scenes with what they need. It is the same object as long as nobody changed what it was made of. */
export interface Scenes {
  madeOf: readonly unknown[]
  resources: Resources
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
  const found = [...withLinked]
    .flatMap((id) => resources.byId.get(id!) ?? [])
    .filter(({ id, deleted }) => !deleted && !excludedResourceIds?.[id])
    .sort((a, b) => resources.places.get(a.id)! - resources.places.get(b.id)!)
  const ofType = (type: string) => found.filter(({ tagType }) => tagType === type)
  const setIds = ofType('tag/set').map(({ id }) => id)
  return {
    resourceIds: found.map(({ id }) => id),
    cast: ofType('tag/cast')
      .flatMap(({ categoryNumber }) => categoryNumber ?? [])
      .toSorted((a, b) => a - b),
    setIds,
    mainSetId: [mainSet, usualSet].map(idNow).find((id) => id !== undefined && setIds.includes(id)) ?? setIds[0],
  }
}

/** Tagging → the resource that stands for it. */
function resourcesByTagging({ byId }: Resources): ReadonlyMap<Id, Id> {
  const found = new Map<Id, Id>()
  for (const { id, taggingIds } of byId.values()) for (const taggingId in taggingIds) found.set(taggingId, id)
  return found
}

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
  const madeOf = [resourceIds, ...versions, ownSheets, ...[...resourceIds, ...order].map((id) => paragraphs[id])]
  if (previous && isSameList(previous.madeOf, madeOf)) return previous

  const all = entitiesOf(document, 'production/resource', resourceIds)
  const resources: Resources = {
    byId: new Map(all.map((found) => [found.id, found])),
    places: new Map(resourceIds.map((id, place) => [id, place])),
    successors: new Map(all.flatMap(({ id, mergedIds = {} }) => Object.keys(mergedIds).map((former) => [former, id]))),
  }
  const byTagging = resourcesByTagging(resources)
  const factsOf = (sheet: Sheet, position: number, version: Version | undefined): SceneFacts => {
    const taggings = sheet.sceneId === undefined ? undefined : version?.sceneTaggings?.[sheet.sceneId]
    const wanted = new Set(Object.keys(sheet.resourceIds ?? {}))
    for (const taggingId in taggings) {
      const resourceId = byTagging.get(taggingId)
      if (resourceId) wanted.add(resourceId)
    }
    const { resourceIds, cast, setIds, mainSetId } = neededBy(resources, wanted, sheet)
    return {
      resourceIds,
      cast,
      setIds,
      mainSetId,
      position,
      number: sheet.number ?? ((sheet.sceneNumber && formatSceneNumber(sheet.sceneNumber)) || String(position)),
      heading: sceneHeadingParts(sheet.heading),
    }
  }
  const facts = lists.flatMap(([version, sheetIds]) =>
    sheetIds.flatMap((id, place): [Id, SceneFacts][] => {
      const [sheet] = entitiesOf(document, 'schedule/sheet', [id])
      return sheet ? [[id, factsOf(sheet, place + 1, version)]] : []
    }),
  )
  return { madeOf, resources, order, facts: keepOldValues(previous?.facts, Object.fromEntries(facts)) }
}

/** There is no date on which all of these could come. */
export const hasNoDate = ({ resources }: Scenes, resourceIds: readonly Id[]): boolean =>
  datesForAll(resources, resourceIds)?.length === 0
