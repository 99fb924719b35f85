import type { RichText } from '#domain/document/types'
import type { TextOp } from './types'

// Stands here only until this module is written, so that path-ops.ts can be used meanwhile.
export function applyTextOps(_richText: RichText, _ops: readonly TextOp[]): RichText {
  throw new Error('applyTextOps is not written yet')
}
