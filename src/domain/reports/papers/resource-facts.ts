import type { Category } from '#domain/breakdown'
import type { Day } from '#domain/ids'
import {
  availabilityStatus,
  type DateRange,
  type Entity,
  mergeDateIntervals,
  type ResourceUse,
  shownName,
} from '#domain/schedule'
import type { PaperBoard, PaperContact, PaperSource } from '../paper-source'
import { type StripFacts, stripFacts } from './strip-facts'

export type Resource = Entity<'production/resource'>

/** Of cast, sets and crew. */
const contactTypes = ['tag/cast', 'tag/set', 'tag/crew']

/** What reports and tables say about a resource on one board. */
export interface ResourceFacts {
  resource: Resource
  category?: Category
  title: string
  contact?: PaperContact
  status: string
  /** The dates of the days that need it, in their order. */
  dates: readonly Day[]
  strips: readonly StripFacts[]
}

const statusNames = { unknown: 'Unknown', always: 'Always', dates: 'On dates' } as const

/** Keys of its pictures, the main one first. */
export const picturesOf = ({ imageKey, images = [] }: Resource): string[] => [
  ...new Set([...(imageKey ? [imageKey] : []), ...images]),
]

const under = (base: string, ...path: string[]) => [base, ...path.map(encodeURIComponent)].join('/')

/** Where its pictures can be had. */
export const pictureUrls = ({ scheduleId, filesUrl }: PaperSource, resource: Resource): string[] =>
  picturesOf(resource).map((key) => under(filesUrl, 'images', 'scripts', scheduleId, key))

/** The same of its documents, by their names. */
export const documentsOf = ({ scheduleId, filesUrl }: PaperSource, { attachments = {} }: Resource) =>
  Object.entries(attachments).map(([id, { name }]) => ({
    name,
    url: under(filesUrl, 'attachments', scheduleId, id, name),
  }))

export function resourceFacts(
  source: PaperSource,
  place: PaperBoard,
  resource: Resource,
  { dayIds, stripIds }: ResourceUse = { dayIds: [], stripIds: [] },
): ResourceFacts {
  const { days, strips } = place.index
  return {
    resource,
    category: source.categories.find(({ id }) => id === resource.category),
    title: shownName(resource).trim(),
    contact: contactTypes.includes(resource.tagType) ? source.contacts[resource.contact ?? ''] : undefined,
    status: source.language.say(statusNames[availabilityStatus(resource)]),
    dates: dayIds.flatMap((id) => days[id]!.date ?? []),
    strips: stripIds.map((id) => stripFacts(source, place, id, strips[id]!)),
  }
}

export const datesAsRanges = (dates: readonly Day[]): DateRange[] =>
  mergeDateIntervals(dates.map((date) => ({ from: date, to: date })))
