import type { Document } from '#domain/document'
import type { Id } from '#domain/ids'
import type { ParagraphOp } from '#domain/operations'
import { keyText } from '#domain/paths'
import { entityById } from '../entities'
import { linkResource } from './links'
import { inSteps, setFields } from './steps'

/** Where a strip or a whole scene is shot. It is linked to this set, and no longer to the one whose place it takes. */
export function chooseSet(document: Document, entityId: Id, resourceId: Id, formerId?: Id): ParagraphOp[] {
  const entity = entityById(document, 'schedule/strip', entityId) ?? entityById(document, 'schedule/sheet', entityId)
  if (!entity) return []
  const wasLinked = formerId !== undefined && formerId !== resourceId && entity.resourceIds?.[formerId]
  return inSteps(
    document,
    () => linkResource(document, entityId, resourceId),
    () => [
      setFields(entityId, {
        mainSet: resourceId,
        ...(wasLinked && { [keyText(['resourceIds', formerId])]: undefined }),
      }),
    ],
  )
}
