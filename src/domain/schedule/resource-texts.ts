import { titleCase } from '#domain/document'
import type { Id } from '#domain/ids'
import type { BoardIndex } from './board-index'
import type { Resource } from './entities'

/** Scripts shout the names of roles and places; lists don't. */
const isShouted = (tagType: string): boolean => tagType === 'tag/cast' || tagType === 'tag/set'

export const shownName = ({ tagType, content }: Pick<Resource, 'tagType' | 'content'>): string =>
  isShouted(tagType) ? titleCase(content.text) : content.text

/** What is known of the dates on which it can come. */
export const availabilityStatus = ({ availability, status }: Resource): 'unknown' | 'always' | 'dates' =>
  availability ? 'dates' : (status ?? 'unknown')

/** Where a board needs something, in its order; strips without a day come last. */
export interface ResourceUse {
  stripIds: readonly Id[]
  dayIds: readonly Id[]
}

export function resourceUse({ dayIds, days, strips, unscheduledIds }: BoardIndex): ReadonlyMap<Id, ResourceUse> {
  const found = new Map<Id, { stripIds: Id[]; dayIds: Id[] }>()
  const useOf = (id: Id) => {
    const use = found.get(id) ?? { stripIds: [], dayIds: [] }
    found.set(id, use)
    return use
  }
  for (const dayId of dayIds) for (const id of days[dayId]!.resourceIds) useOf(id).dayIds.push(dayId)
  for (const stripId of [...dayIds.flatMap((id) => days[id]!.itemIds), ...unscheduledIds])
    for (const id of strips[stripId]?.resourceIds ?? []) useOf(id).stripIds.push(stripId)
  return found
}

/** It came with a script that has no scene for it any more, and nobody has said who it is or when it can come. */
export const isLeftOver = (
  { taggingIds, formerTaggingIds, availability, contact }: Resource,
  use: ResourceUse | undefined,
): boolean => !use && !availability && !contact && Object.keys({ ...taggingIds, ...formerTaggingIds }).length > 0
