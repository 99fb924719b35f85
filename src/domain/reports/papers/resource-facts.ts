import type { Category } from '#domain/breakdown'
import type { Day, Id } from '#domain/ids'
import { type DateRange, type Entity, mergeDateIntervals, shownName } from '#domain/schedule'
import { boardStrips } from './scope'
import type { PaperBoard, PaperContact, PaperSource } from './source'
import { type StripFacts, stripFacts } from './strip-facts'

export type Resource = Entity<'production/resource'>

/** Of cast, sets and crew. */
const contactTypes = ['tag/cast', 'tag/set', 'tag/crew']

export const resourceTitle = (resource: Resource): string => shownName(resource).trim()

/** What reports and tables say about a resource on one board. */
export interface ResourceFacts {
  resource: Resource
  category?: Category | undefined
  title: string
  contact?: PaperContact | undefined
  status: string
  /** The dates of the days that need it, in their order. */
  dates: readonly Day[]
  strips: readonly StripFacts[]
}

/** Resource → the strips that need it, in the order of the board. */
export function stripsByResource({ index }: PaperBoard): ReadonlyMap<Id, readonly Id[]> {
  const found = new Map<Id, Id[]>()
  for (const id of boardStrips(index))
    for (const resourceId of index.strips[id]!.resourceIds) {
      const strips = found.get(resourceId)
      if (strips) strips.push(id)
      else found.set(resourceId, [id])
    }
  return found
}

export function resourceFacts(
  source: PaperSource,
  place: PaperBoard,
  resource: Resource,
  stripIds: readonly Id[] = [],
): ResourceFacts {
  const { dayIds, days, strips } = place.index
  return {
    resource,
    category: source.categories.find(({ id }) => id === resource.category),
    title: resourceTitle(resource),
    contact: contactTypes.includes(resource.tagType) ? source.contacts[resource.contact ?? ''] : undefined,
    status: resource.availability ? 'On dates' : 'Always',
    dates: dayIds.flatMap((id) => (days[id]!.resourceIds.includes(resource.id) ? (days[id]!.date ?? []) : [])),
    strips: stripIds.map((id) => stripFacts(source, place, id, strips[id]!)),
  }
}

export const datesAsRanges = (dates: readonly Day[]): DateRange[] =>
  mergeDateIntervals(dates.map((date) => ({ from: date, to: date })))
