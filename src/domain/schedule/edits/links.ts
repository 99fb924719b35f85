import type { Document } from '#domain/document'
import type { Id } from '#domain/ids'
import type { ParagraphOp } from '#domain/operations'
import { keyText } from '#domain/paths'
import { isDay, setFields } from './steps'

const link = (field: 'resourceIds' | 'excludedResourceIds', resourceId: Id) => keyText([field, resourceId])

/** What a strip, a scene or a day needs beside what its script says. */
export const linkResource = (document: Document, entityId: Id, resourceId: Id): ParagraphOp[] =>
  document.paragraphs[entityId]
    ? [
        setFields(entityId, {
          [link('resourceIds', resourceId)]: true,
          ...(!isDay(document, entityId) && { [link('excludedResourceIds', resourceId)]: undefined }),
        }),
      ]
    : []

/** It stays off, whoever brings it in. A day only loses what was linked to itself. */
export const unlinkResource = (document: Document, entityId: Id, resourceId: Id): ParagraphOp[] =>
  document.paragraphs[entityId]
    ? [
        setFields(entityId, {
          [link('resourceIds', resourceId)]: undefined,
          ...(!isDay(document, entityId) && { [link('excludedResourceIds', resourceId)]: true }),
        }),
      ]
    : []
