import { entityNameKey, nameKeyOf } from '#domain/breakdown'
import type { Document } from '#domain/document'
import { type Id, newId } from '#domain/ids'
import type { ParagraphOp } from '#domain/operations'
import { keyText } from '#domain/paths'
import { insertAfter, rootList, setFields } from '../edits'
import { entitiesOf, newEntity, type Resource } from '../entities'
import type { PublishedElement } from './read-script'

export interface ResourceCategory {
  /** What it is about: 'tag/cast', 'tag/set' … */
  kind?: string
  disabled?: boolean
}

export type ResourceCategories = Readonly<Record<Id, ResourceCategory>>

type Known = Pick<Resource, 'taggingIds'> & { id: Id }

/** Who is known by a name: whoever has it now, before those that were deleted and those who had it once. */
function knownNames(resources: readonly (Resource & { id: Id })[]): Map<string, Known> {
  const former = resources.flatMap((resource) =>
    Object.keys(resource.nameKeys ?? {}).map((key) => [key, resource] as const),
  )
  const own = resources
    .toSorted((a, b) => Number(!!b.deleted) - Number(!!a.deleted))
    .map((resource) => [nameKeyOf(resource), resource] as const)
  return new Map([...former, ...own])
}

/** The lead is number 1; everything else is counted as it comes in the script. */
function byNumber(categories: ResourceCategories, elements: readonly PublishedElement[]) {
  const rank = ({ category, sceneCount }: PublishedElement) =>
    categories[category]?.kind === 'tag/cast' ? -sceneCount : 0
  return elements.toSorted((a, b) => rank(a) - rank(b))
}

/** The script calls it something else now, and the schedule has called it as the script did until then. */
function isRenamed(
  { nameKeys, ...resource }: Resource,
  { category, name }: PublishedElement,
  isPublished: (nameKey: string) => boolean,
): boolean {
  const before = nameKeyOf(resource)
  return nameKeys?.[before] === true && !nameKeys[entityNameKey(category, name)] && !isPublished(before)
}

/**
 * Each element of a script finds its resource, by what it was published as and by its name. Whatever was renamed,
 * merged or deleted in the schedule is still so, and numbers never change; who is new gets the next free one.
 */
export function publishResources(
  schedule: Document,
  elements: readonly PublishedElement[],
  categories: ResourceCategories,
): ParagraphOp[] {
  const order = schedule.production?.['resources'] ?? []
  const resources = entitiesOf(schedule, 'production/resource', order)
  const byTagging = new Map(
    resources.flatMap((resource) => Object.keys(resource.taggingIds ?? {}).map((id) => [id, resource] as const)),
  )
  const byName = knownNames(resources)
  const published = new Set(elements.map(({ category, name }) => entityNameKey(category, name)))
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

  const links: ParagraphOp[] = []
  const made = new Map<Id, Resource>()
  for (const element of byNumber(categories, elements)) {
    const { name, category, taggingIds } = element
    const { kind = 'tag/other', disabled } = categories[category] ?? {}
    const key = entityNameKey(category, name)
    const tagged = taggingIds.map((id) => byTagging.get(id)).find((resource) => resource)
    const known = tagged ?? byName.get(key)
    const fresh = taggingIds.filter((id) => !known?.taggingIds?.[id])
    const ids = Object.fromEntries(fresh.map((id) => [id, true as const]))
    if (tagged && isRenamed(tagged, element, (nameKey) => published.has(nameKey)))
      links.push(setFields(tagged.id, { content: { text: name }, [keyText(['nameKeys', key])]: true }))
    const own = known && made.get(known.id)
    if (own) made.set(known.id, { ...own, taggingIds: { ...own.taggingIds, ...ids } })
    else if (known) for (const id of fresh) links.push(setFields(known.id, { [keyText(['taggingIds', id])]: true }))
    else if (!disabled) {
      const id = newId()
      made.set(id, {
        content: { text: name },
        category,
        tagType: kind,
        categoryNumber: nextNumber(category),
        taggingIds: ids,
        nameKeys: { [key]: true },
      })
      byName.set(key, { id })
    }
  }
  const entities = [...made].map(([id, resource]) => newEntity('production/resource', resource, id))
  return entities.length > 0 ? [...links, insertAfter(rootList('resources'), order.at(-1), entities)] : links
}
