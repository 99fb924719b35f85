import { entityNameKey, nameKeyOf } from '#domain/breakdown'
import type { Document } from '#domain/document'
import type { Id } from '#domain/ids'
import type { ParagraphOp } from '#domain/operations'
import { type Entity, entitiesOf, entityById, newEntity, type Resource } from '../entities'
import { sheetsOfVersions } from '../versions'
import { currentVersions } from './boards'
import { linkResource } from './links'
import { chooseSet } from './sets'
import { inSteps, insertAfter, rootList, setFields } from './steps'

/** What things of a kind have in common; `kind` says what it is about: 'tag/cast', 'tag/set' … */
export interface CategoryOfResources {
  id: Id
  kind?: string
}

export const resourcesOf = (document: Document): Entity<'production/resource'>[] =>
  entitiesOf(document, 'production/resource', document.production?.['resources'])

const liveIn = (document: Document, category: Id) =>
  resourcesOf(document).filter((resource) => !resource.deleted && resource.category === category)

/** Why something of this category can't be called so. */
export function nameFault(document: Document, category: Id, name: string, ownId?: Id): 'missing' | 'taken' | undefined {
  if (name.trim() === '') return 'missing'
  const key = entityNameKey(category, name)
  return liveIn(document, category).some((other) => other.id !== ownId && nameKeyOf(other) === key)
    ? 'taken'
    : undefined
}

/** The same name with the next number behind it: "Ines" becomes "Ines #2". */
export function numberedName(document: Document, category: Id, name: string): string {
  const [, base = name.trim() || 'Resource', number = '1'] = /^(.*) #(\d+)$/s.exec(name.trim()) ?? []
  let next = Number(number) + 1
  while (nameFault(document, category, `${base} #${next}`)) next += 1
  return `${base} #${next}`
}

/** Who has a number in a category. */
export const ownerOfNumber = (document: Document, category: Id, number: number): Id | undefined =>
  liveIn(document, category).find(({ categoryNumber }) => categoryNumber === number)?.id

function freeNumber(document: Document, category: Id): number {
  const taken = new Set(
    resourcesOf(document).flatMap((other) => (other.category === category ? (other.categoryNumber ?? []) : [])),
  )
  let number = 1
  while (taken.has(number)) number += 1
  return number
}

export interface NewResource extends Partial<Omit<Resource, 'category' | 'tagType' | 'content'>> {
  id: Id
  name: string
  category: CategoryOfResources
}

/** It gets the first free number of its category. */
export function addResource(document: Document, { id, name, category, ...fields }: NewResource): ParagraphOp[] {
  const resource = newEntity(
    'production/resource',
    {
      ...fields,
      content: { text: name.trim() },
      category: category.id,
      tagType: category.kind ?? 'tag/other',
      categoryNumber: freeNumber(document, category.id),
      nameKeys: { ...fields.nameKeys, [entityNameKey(category.id, name)]: true },
    },
    id,
  )
  return [insertAfter(rootList('resources'), document.production?.['resources']?.at(-1), [resource])]
}

/** A new place, where a strip or a scene is shot from now on. */
export const addMainSet = (document: Document, entityId: Id, resource: NewResource, formerId?: Id): ParagraphOp[] =>
  inSteps(
    document,
    (next) => addResource(next, resource),
    (next) => chooseSet(next, entityId, resource.id, formerId),
  )

/** Deleted ones stay in the list, so that the next version of the script doesn't bring them back. */
export const deleteResources = (ids: readonly Id[], deleted = true): ParagraphOp[] =>
  ids.map((id) => setFields(id, { deleted: deleted || undefined }))

/** They keep their numbers where nobody has them in the new category. */
export const changeCategory = (
  document: Document,
  ids: readonly Id[],
  { id: category, kind = 'tag/other' }: CategoryOfResources,
): ParagraphOp[] =>
  inSteps(
    document,
    ...ids.map((id) => (next: Document) => {
      const resource = entityById(next, 'production/resource', id)
      if (!resource || resource.category === category) return []
      const { categoryNumber = 0 } = resource
      const isFree = categoryNumber > 0 && ownerOfNumber(next, category, categoryNumber) === undefined
      return [
        setFields(id, {
          category,
          tagType: kind,
          categoryNumber: isFree ? categoryNumber : freeNumber(next, category),
        }),
      ]
    }),
  )

/** All scenes of the scripts as they are now, and those that were made here. */
const currentSheets = (document: Document): Id[] => [
  ...sheetsOfVersions(document, currentVersions(document)).map(({ id }) => id),
  ...(document.production?.['sheets'] ?? []),
]

export const linkToAllSheets = (document: Document, resourceId: Id): ParagraphOp[] =>
  currentSheets(document).flatMap((sheetId) => linkResource(document, sheetId, resourceId))
