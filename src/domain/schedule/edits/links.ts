import type { Document } from '#domain/document'
import type { Id } from '#domain/ids'
import type { ParagraphOp } from '#domain/operations'
import { keyText } from '#domain/paths'
import { entityById } from '../entities'
import { setFields } from './steps'

type Field = 'resourceIds' | 'excludedResourceIds' | 'linkedResources'

const link = (field: Field, resourceId: Id) => keyText([field, resourceId])

/** Strips and scenes get what their script says; it can be kept off them. */
const canExclude = (document: Document, id: Id): boolean =>
  ['schedule/strip', 'schedule/sheet'].includes(document.paragraphs[id]?.kind ?? '')

const isResource = (document: Document, id: Id): boolean =>
  entityById(document, 'production/resource', id) !== undefined

/** What a strip, a scene or a day needs beside what its script says, and what comes along with a resource. */
export function linkResource(document: Document, entityId: Id, resourceId: Id): ParagraphOp[] {
  if (!document.paragraphs[entityId] || entityId === resourceId) return []
  if (isResource(document, entityId)) return [setFields(entityId, { [link('linkedResources', resourceId)]: true })]
  return [
    setFields(entityId, {
      [link('resourceIds', resourceId)]: true,
      ...(canExclude(document, entityId) && { [link('excludedResourceIds', resourceId)]: undefined }),
    }),
  ]
}

/** It stays off, whoever brings it in. A day only loses what was linked to itself, and two resources part on both sides. */
export function unlinkResource(document: Document, entityId: Id, resourceId: Id): ParagraphOp[] {
  const entity = document.paragraphs[entityId]
  if (!entity || entityId === resourceId) return []
  if (isResource(document, entityId))
    return [
      [entityId, resourceId],
      [resourceId, entityId],
    ].flatMap(([from, to]) =>
      entityById(document, 'production/resource', from)?.linkedResources?.[to!]
        ? [setFields(from!, { [link('linkedResources', to!)]: undefined })]
        : [],
    )
  return [
    setFields(entityId, {
      [link('resourceIds', resourceId)]: undefined,
      ...(canExclude(document, entityId) && {
        [link('excludedResourceIds', resourceId)]: true,
        ...(entity['mainSet'] === resourceId && { mainSet: undefined }),
      }),
    }),
  ]
}
