import type { Document } from '#domain/document/types'
import { documentDiffOps } from './document-diff'
import { transformBatches } from './transform'
import type { ParagraphOp } from './types'

/** Changes that were made to an older version of a document, as they are for a newer one. */
export function followDocument(older: Document, newer: Document, ops: readonly ParagraphOp[]): readonly ParagraphOp[] {
  if (older === newer) return ops
  const [, followed] = transformBatches([documentDiffOps(older, newer)], [ops])
  return followed.flat()
}
