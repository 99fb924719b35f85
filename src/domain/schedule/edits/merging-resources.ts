import { nameKeyOf } from '#domain/breakdown'
import { type Document, joinRichTexts, type Links, type Paragraph } from '#domain/document'
import type { Id } from '#domain/ids'
import type { ParagraphOp } from '#domain/operations'
import { keyText } from '#domain/paths'
import { type Entity, entitiesOf, entityById, type Resource } from '../entities'
import { type ScheduleIndex, scheduleIndex } from '../schedule-index'
import { rootList, setFields } from './steps'

type Target = Entity<'production/resource'>

/** Why these can't become one. */
export type MergeFault = 'none' | 'twice' | 'itself' | 'target-gone' | 'source-gone' | 'category'

export function mergeFault(document: Document, targetId: Id, sourceIds: readonly Id[]): MergeFault | undefined {
  const live = (id: Id) => {
    const resource = entityById(document, 'production/resource', id)
    return resource?.deleted ? undefined : resource
  }
  const target = live(targetId)
  const sources = sourceIds.map(live)
  if (sourceIds.length === 0) return 'none'
  if (new Set(sourceIds).size < sourceIds.length) return 'twice'
  if (sourceIds.every((id) => id === targetId)) return 'itself'
  if (!target) return 'target-gone'
  if (sources.includes(undefined)) return 'source-gone'
  return sources.some((source) => source?.category !== target.category) ? 'category' : undefined
}

interface Merge {
  target: Target
  sourceIds: ReadonlySet<Id>
  index: ScheduleIndex
}

/** What a strip or a scene needs, after all that was linked and kept off. */
const neededOn = ({ scenes, boards }: ScheduleIndex, id: Id): readonly Id[] =>
  scenes.facts[id]?.resourceIds ?? Object.values(boards).find(({ strips }) => strips[id])?.strips[id]?.resourceIds ?? []

const linkFields = ['resourceIds', 'linkedResources', 'shotResourceIds'] as const

/** The fields of any other paragraph that point to what is merged, and where they point then. */
function repointed(paragraph: Paragraph, { target, sourceIds, index }: Merge): Record<string, unknown> {
  const changes: Record<string, unknown> = {}
  const held = (record: object = {}) => Object.keys(record).filter((id) => sourceIds.has(id))
  const move = (path: readonly string[], links: Links | undefined) => {
    const ids = held(links)
    for (const id of ids) changes[keyText([...path, id])] = undefined
    if (ids.length > 0 && paragraph.id !== target.id) changes[keyText([...path, target.id])] = true
  }
  for (const field of linkFields) move([field], paragraph[field] as Links | undefined)

  const { excludedResourceIds, movingTimes, callTimes, mainSet, filters } = paragraph as unknown as {
    excludedResourceIds?: Links
    movingTimes?: Record<Id, number>
    callTimes?: Record<Id, object>
    mainSet?: Id
    filters?: Record<Id, { resourceIds?: Links }>
  }
  if (held(excludedResourceIds).length > 0 || excludedResourceIds?.[target.id]) {
    for (const id of held(excludedResourceIds)) changes[keyText(['excludedResourceIds', id])] = undefined
    // Whoever is needed there as one of them isn't kept off as another.
    const isNeeded = neededOn(index, paragraph.id).some((id) => id === target.id || sourceIds.has(id))
    changes[keyText(['excludedResourceIds', target.id])] = isNeeded ? undefined : true
  }
  for (const id of held(movingTimes)) {
    changes[keyText(['movingTimes', id])] = undefined
    if (paragraph.id !== target.id)
      changes[keyText(['movingTimes', target.id])] = movingTimes![target.id] ?? movingTimes![id]
  }
  for (const id of held(callTimes)) {
    changes[keyText(['callTimes', id])] = undefined
    changes[keyText(['callTimes', target.id])] = { ...callTimes![id], ...callTimes![target.id] }
  }
  if (mainSet !== undefined && sourceIds.has(mainSet)) changes['mainSet'] = target.id
  for (const [id, filter] of Object.entries(filters ?? {})) move(['filters', id, 'resourceIds'], filter.resourceIds)
  return changes
}

/** What one resource has and several don't need: the target's own word, else that of the first one that has any. */
const single = [
  ['contact'],
  ['address', 'location'],
  ['department'],
  ['keyContact'],
  ['quantity'],
  ['availability', 'status'],
  ['imageKey'],
  ['remarks'],
  ['pu'],
  ['hmw'],
  ['blkRhs'],
  ['call'],
] as const satisfies (keyof Resource)[][]

const records = [
  'nameKeys',
  'scriptNames',
  'mergedIds',
  'taggingIds',
  'formerTaggingIds',
  'linkedResources',
  'movingTimes',
  'attachments',
] as const

/** What is known of the others comes to the target; what it says itself stays, as does what colleagues add meanwhile. */
function united(target: Target, sources: readonly Target[]): Record<string, unknown> {
  const all = [target, ...sources]
  const ids = new Set<string>(all.map(({ id }) => id))
  const changes: Record<string, unknown> = {}
  for (const fields of single) {
    const found = all.find((each) => fields.some((field) => each[field] !== undefined))
    if (found && found !== target) for (const field of fields) changes[field] = found[field]
  }
  for (const field of records) {
    const own: Readonly<Record<string, unknown>> = target[field] ?? {}
    for (const key of Object.keys(own)) if (ids.has(key)) changes[keyText([field, key])] = undefined
    for (const [key, value] of sources.flatMap((each) => Object.entries(each[field] ?? {})))
      if (!ids.has(key) && own[key] === undefined) changes[keyText([field, key])] ??= value
  }
  // By these the next version of the script finds it, whichever of them it means.
  for (const each of all) changes[keyText(['nameKeys', nameKeyOf(each)])] = true
  for (const { id } of sources) changes[keyText(['mergedIds', id])] = true
  const images = [...new Set(all.flatMap((each) => each.images ?? []))]
  if (images.length > 0) changes['images'] = images
  const descriptions = all.flatMap(({ description }) => (description?.text.trim() ? [description] : []))
  if (descriptions.length > 0) changes['description'] = joinRichTexts('\n', descriptions)
  return changes
}

/** Several become one. Whatever pointed to any of them points to this one from now on, also in the next version. */
export function mergeResources(document: Document, targetId: Id, given: readonly Id[]): ParagraphOp[] {
  if (mergeFault(document, targetId, given)) return []
  const target = entityById(document, 'production/resource', targetId)!
  const sources = entitiesOf(
    document,
    'production/resource',
    given.filter((id) => id !== targetId),
  )
  const sourceIds = new Set(sources.map(({ id }) => id))
  const merge = { target, sourceIds, index: scheduleIndex(document) }
  const others = Object.values(document.paragraphs).flatMap((paragraph): ParagraphOp[] => {
    if (paragraph.id === targetId || sourceIds.has(paragraph.id)) return []
    const changes = repointed(paragraph, merge)
    return Object.keys(changes).length > 0 ? [setFields(paragraph.id, changes)] : []
  })
  return [
    ...others,
    setFields(targetId, united(target, sources)),
    ['remove-paragraphs-after', { orderPath: rootList('resources'), paragraphs: sources as unknown as Paragraph[] }],
  ]
}
