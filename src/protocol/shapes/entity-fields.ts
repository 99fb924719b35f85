import type { Paragraph } from '#domain/document'
import { day, either, list, mapOf, number, object, optional, record, type Shape, text } from '../shape'
import { richText } from './rich-text'

const date: Shape<string> = {
  fault: (value) => day.fault(value) ?? (Number.isNaN(Date.parse(value as string)) ? ': a date expected' : undefined),
}

const scheduleSettings = record({
  startDate: optional(date),
  shootingWeekdays: optional(list(number)),
  extraWorkingDays: optional(object),
  daysOff: optional(object),
  dayStart: optional(number),
  dayLength: optional(number),
  minutesPerPage: optional(number),
})

const texts = optional(mapOf(optional(text)))
const numbers = optional(mapOf(optional(number)))
const weather = record({
  high: optional(number),
  low: optional(number),
  sunrise: optional(number),
  sunset: optional(number),
})

/**
 * What the plan of a story, a breakdown and a schedule are made of. A whole schedule follows from these: with one that is
 * something else nobody could open it. Only the server looks: pages have no room for it.
 */
const shapes: [Shape<unknown>, string][] = [
  [text, 'act alias breakdownStatus color gender name role scriptDay scriptName status synopsis'],
  [text, 'address department heading intExt note number tagType timeOfDay'],
  [text, 'beatId callSheetTemplateId category contact copyOf groupId mainSet mergedInto originBoardId previousBoardId'],
  [text, 'previousSheetId sceneId scriptId setTagging sheetId splitOf'],
  [number, 'callTime categoryNumber crewCall createdAt dayLength episode pageLines publishedAt quantity screenTime'],
  [number, 'setupTime shootDuration shots'],
  [richText, 'blkRhs call equipment hmw movement notes pu remarks'],
  // Of versions a text alone.
  [either(text, richText), 'description'],
  [object, 'excludedResourceIds linkedResources mergedIds nameKeys resourceIds viewSettings'],
  [object, 'formerTaggingIds taggingIds'],
  [texts, 'departmentNotes inScript scriptNames scriptVersions'],
  [numbers, 'complexity movingTimes'],
  [mapOf(texts), 'callTimes'],
  [mapOf(optional(object)), 'attachments sceneTaggings'],
  [list(text), 'images'],
  [list(record({ from: date, to: date })), 'availability'],
  [record({ lat: number, lng: number, timeZone: optional(text) }), 'location'],
  [weather, 'weather'],
  [mapOf(weather), 'skies'],
  [scheduleSettings, 'settings'],
]

const fields = new Map(shapes.flatMap(([shape, names]) => names.split(' ').map((name) => [name, shape] as const)))

/** What is wrong with this value in this field of a paragraph. */
export const entityFault = (name: string, value: unknown): string | undefined =>
  value === undefined ? undefined : fields.get(name)?.fault(value)

/** The same for all of its fields. */
export function entitiesFault(paragraph: Paragraph): string | undefined {
  for (const name in paragraph) {
    const fault = entityFault(name, paragraph[name])
    if (fault) return `.${name}${fault}`
  }
}
