import type { Document } from '#domain/document'
import type { Id } from '#domain/ids'
import type { ParagraphOp } from '#domain/operations'
import { entityById } from '../entities'
import { linkResource, unlinkResource } from './links'
import { inSteps, setFields } from './steps'

/** Where a strip or a whole scene is shot. The set whose place it takes is kept off, whoever brings it in. */
export function chooseSet(document: Document, entityId: Id, resourceId: Id, formerId?: Id): ParagraphOp[] {
  const entity = entityById(document, 'schedule/strip', entityId) ?? entityById(document, 'schedule/sheet', entityId)
  if (!entity) return []
  return inSteps(
    document,
    (next) => (formerId === undefined || formerId === resourceId ? [] : unlinkResource(next, entityId, formerId)),
    (next) => linkResource(next, entityId, resourceId),
    () => [setFields(entityId, { mainSet: resourceId })],
  )
}
