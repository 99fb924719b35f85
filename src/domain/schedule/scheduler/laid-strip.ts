import type { Document } from '#domain/document'
import type { Id } from '#domain/ids'
import { type DateRange, entityById } from '../entities'
import { datesForAll, placeName, sceneField } from '../scenes'
import type { ScheduleIndex } from '../schedule-index'
import type { SortedStrip } from './sort-key'

/** What counts of a strip when days are filled. */
export interface LaidStrip extends SortedStrip {
  id: Id
  groupId?: Id
  setId?: Id
  /** Where its set is. */
  place: string
  cast: readonly Id[]
  /** The dates on which all can come; nothing: any. */
  dates?: readonly DateRange[]
}

/** Nothing for what takes no time: banners and omitted strips. */
export function laidStrip(
  document: Document,
  { scenes, boards }: ScheduleIndex,
  boardId: Id,
  id: Id,
): LaidStrip | undefined {
  const strip = entityById(document, 'schedule/strip', id)
  const entry = boards[boardId]?.strips[id]
  if (!strip || !entry?.times) return undefined
  const { resources, facts } = scenes
  const { times, mainSetId, resourceIds } = entry
  const { heading } = facts[strip.sheetId] ?? {}
  const sheet = entityById(document, 'schedule/sheet', strip.sheetId)
  return {
    id,
    groupId: strip.groupId,
    setId: mainSetId,
    place: resources.placeOfSet.get(mainSetId ?? '') ?? placeName(heading?.location ?? ''),
    prefix: heading?.prefix ?? '',
    timeOfDay: sceneField(sheet, strip, 'timeOfDay') ?? heading?.timeOfDay ?? '',
    minutes: times.setup + (times.shoot || times.estimate),
    cast: resourceIds.filter((each) => resources.byId.get(each)?.tagType === 'tag/cast'),
    dates: datesForAll(resources, resourceIds),
  }
}
