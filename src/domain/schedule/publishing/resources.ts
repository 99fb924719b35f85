import { entityNameKey, nameKeyOf } from '#domain/breakdown'
import type { Document } from '#domain/document'
import { type Id, newId } from '#domain/ids'
import type { ParagraphOp } from '#domain/operations'
import { keyText } from '#domain/paths'
import { currentVersions, insertAfter, rootList, setFields } from '../edits'
import { entitiesOf, entityById, newEntity, type Resource } from '../entities'
import type { PublishedElement } from './read-script'
import { isSameWord } from './respelled'

export interface ResourceCategory {
  /** What it is about: 'tag/cast', 'tag/set' … */
  kind?: string
  disabled?: boolean
}

export type ResourceCategories = Readonly<Record<Id, ResourceCategory>>

/** Who is known by a name: whoever has it now, before those that were deleted and those who had it once. */
function knownNames(resources: readonly (Resource & { id: Id })[]) {
  const former = resources.flatMap((resource) =>
    Object.keys(resource.nameKeys ?? {}).map((key) => [key, resource] as const),
  )
  const own = resources
    .toSorted((a, b) => Number(!!b.deleted) - Number(!!a.deleted))
    .map((resource) => [nameKeyOf(resource), resource] as const)
  return new Map<string, Told & { id: Id }>([...former, ...own])
}

/** The lead is number 1; everything else is counted as it comes in the script. */
function byNumber(categories: ResourceCategories, elements: readonly PublishedElement[]) {
  const rank = ({ category, sceneCount }: PublishedElement) =>
    categories[category]?.kind === 'tag/cast' ? -sceneCount : 0
  return elements.toSorted((a, b) => rank(a) - rank(b))
}

const keyOf = ({ category, name }: PublishedElement) => entityNameKey(category, name)

/** The schedule calls it as the script did until now, and the script calls it something else. */
function isRenamed(
  { nameKeys, scriptNames, ...resource }: Resource,
  element: PublishedElement,
  isPublished: (nameKey: string) => boolean,
): boolean {
  const [before, now] = [nameKeyOf(resource), keyOf(element)]
  const taggingIds = element.respelledId === undefined ? element.taggingIds : [element.respelledId]
  const inScript = taggingIds.map((id) => scriptNames?.[id]).find((name) => name !== undefined)
  if (inScript !== undefined) return inScript === before && now !== before
  return nameKeys?.[before] === true && !nameKeys[now] && !isPublished(before)
}

/** The taggings that other scripts have in their newest versions. */
const neededElsewhere = (schedule: Document, scriptId: Id): ReadonlySet<Id> =>
  new Set(
    Object.entries(currentVersions(schedule)).flatMap(([script, versionId]) => {
      const { sceneTaggings = {} } = entityById(schedule, 'schedule/script-version', versionId) ?? {}
      return script === scriptId ? [] : Object.values(sceneTaggings).flatMap(Object.keys)
    }),
  )

type Told = Pick<Resource, 'taggingIds' | 'scriptNames' | 'nameKeys'>

const linksTo = (keys: readonly string[]) => Object.fromEntries(keys.map((key) => [key, true as const]))

/** What a script tells of a resource, one by one, so that what others add meanwhile stays. */
const unknownTo = (resource: Told & { id: Id }, told: Told): ParagraphOp[] =>
  (['taggingIds', 'scriptNames', 'nameKeys'] as const).flatMap((field) => {
    const fresh = Object.entries(told[field] ?? {}).filter(([key, value]) => resource[field]?.[key] !== value)
    const changes = fresh.map(([key, value]) => [keyText([field, key]), value])
    return changes.length > 0 ? [setFields(resource.id, Object.fromEntries(changes))] : []
  })

/** Spelled otherwise, it has another tagging. The former one stands for it in versions that are there already. */
const succeed = ({ id, scriptNames }: Resource & { id: Id }, taggingId: Id): ParagraphOp =>
  setFields(id, {
    [keyText(['taggingIds', taggingId])]: undefined,
    [keyText(['formerTaggingIds', taggingId])]: true,
    [keyText(['scriptNames', taggingId])]: undefined,
    ...(scriptNames?.[taggingId] && { [keyText(['nameKeys', scriptNames[taggingId]])]: undefined }),
  })

/**
 * Each element of a script finds its resource, by what it was published as and by its name. Whatever was renamed,
 * merged or deleted in the schedule is still so, and numbers never change; who is new gets the next free one.
 */
export function publishResources(
  schedule: Document,
  published: readonly PublishedElement[],
  categories: ResourceCategories,
  scriptId: Id,
): ParagraphOp[] {
  const order = schedule.production?.['resources'] ?? []
  const resources = entitiesOf(schedule, 'production/resource', order)
  const byTagging = new Map(
    resources.flatMap((resource) => Object.keys(resource.taggingIds ?? {}).map((id) => [id, resource] as const)),
  )
  const byName = knownNames(resources)
  const elements = published.map(({ respelledId, ...element }): PublishedElement => {
    const before = byTagging.get(respelledId ?? '')
    const known = element.taggingIds.map((id) => byTagging.get(id)).find(Boolean) ?? byName.get(keyOf(element))
    return before && (!known || known.id === before.id) ? { ...element, respelledId } : element
  })
  const present = new Set(elements.flatMap(({ taggingIds }) => taggingIds))
  const names = new Set(elements.map(keyOf))
  const numbers = new Map<Id, Set<number>>()
  const numbersOf = (category: Id) => {
    const taken = numbers.get(category) ?? new Set()
    numbers.set(category, taken)
    return taken
  }
  for (const { category, categoryNumber } of resources) if (categoryNumber) numbersOf(category).add(categoryNumber)
  const given = new Map<Id, number>()
  const nextNumber = (category: Id) => {
    const taken = numbersOf(category)
    let number = (given.get(category) ?? 0) + 1
    while (taken.has(number)) number += 1
    given.set(category, number)
    return number
  }

  const changes: ParagraphOp[] = []
  const taggedAs = ({ taggingIds, respelledId = '' }: PublishedElement) =>
    [...taggingIds, respelledId].map((id) => byTagging.get(id)).find((resource) => resource)
  const elsewhere = neededElsewhere(schedule, scriptId)
  /** Another script goes on with the name that this one has given up, and would get a wrong place or person for it. */
  const isLeftToOthers = (resource: Resource & { id: Id }, element: PublishedElement) => {
    const [before, now] = [nameKeyOf(resource), keyOf(element)]
    const isTaken = names.has(before) || (byName.get(now) ?? resource).id !== resource.id
    return (
      element.freeKeys.includes(before) &&
      (resource.tagType === 'tag/set' || isTaken) &&
      !isSameWord(resource.content.text, element.name) &&
      Object.entries(resource.scriptNames ?? {}).some(([id, called]) => called === before && elsewhere.has(id))
    )
  }
  const calledNow = new Map<Id, string>()
  for (const element of elements) {
    const resource = taggedAs(element)
    if (!resource) continue
    const { name, category, taggingIds, formerKeys, freeKeys, respelledId } = element
    const [before, now] = [nameKeyOf(resource), keyOf(element)]
    // What the script called it once is free for others.
    for (const key of formerKeys) if (key !== now && byName.get(key)?.id === resource.id) byName.delete(key)
    if (respelledId !== undefined && !present.has(respelledId)) changes.push(succeed(resource, respelledId))
    const { [taggingIds[0]!]: _own, ...calledByOthers } = resource.scriptNames ?? {}
    for (const key of freeKeys) {
      if (Object.values(calledByOthers).includes(key)) continue
      if (byName.get(key)?.id === resource.id) byName.delete(key)
      changes.push(setFields(resource.id, { [keyText(['nameKeys', key])]: undefined }))
    }
    if (!isRenamed(resource, element, (nameKey) => names.has(nameKey))) continue
    const isShared =
      isLeftToOthers(resource, element) ||
      elements.some(
        (other) =>
          keyOf(other) === before && taggedAs(other) === resource && other.taggingIds[0] !== element.respelledId,
      )
    const current = calledNow.get(resource.id) ?? (isShared ? before : now)
    if (current !== now) {
      // They were one because they had one name.
      const own = taggingIds.filter((id) => byTagging.delete(id))
      if (byName.get(now)?.id === resource.id) byName.delete(now)
      const parted = own.flatMap((id) =>
        ['taggingIds', 'scriptNames'].map((field) => [keyText([field, id]), undefined]),
      )
      changes.push(setFields(resource.id, Object.fromEntries(parted)))
      continue
    }
    const moved = category !== resource.category && {
      category,
      tagType: categories[category]?.kind ?? 'tag/other',
      categoryNumber: nextNumber(category),
    }
    changes.push(setFields(resource.id, { ...moved, content: { text: name }, [keyText(['nameKeys', now])]: true }))
    calledNow.set(resource.id, now)
    byName.set(now, resource)
  }
  const made = new Map<Id, Resource>()
  for (const element of byNumber(categories, elements)) {
    const { name, category, taggingIds } = element
    const { kind = 'tag/other', disabled } = categories[category] ?? {}
    const key = keyOf(element)
    const tagged = taggedAs(element)
    const known = tagged ?? byName.get(key)
    const told = {
      taggingIds: linksTo(taggingIds),
      scriptNames: { [taggingIds[0]!]: key },
      nameKeys: linksTo([key]),
    }
    const own = known && made.get(known.id)
    if (known && !own) changes.push(...unknownTo(known, told))
    else if (own)
      made.set(known.id, {
        ...own,
        taggingIds: { ...own.taggingIds, ...told.taggingIds },
        scriptNames: { ...own.scriptNames, ...told.scriptNames },
        nameKeys: { ...own.nameKeys, ...told.nameKeys },
      })
    else if (!disabled) {
      const id = newId()
      made.set(id, { content: { text: name }, category, tagType: kind, categoryNumber: nextNumber(category), ...told })
      byName.set(key, { id })
    }
  }
  const entities = [...made].map(([id, resource]) => newEntity('production/resource', resource, id))
  return entities.length > 0 ? [...changes, insertAfter(rootList('resources'), order.at(-1), entities)] : changes
}
