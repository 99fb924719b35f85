import type { RichText } from '#domain/document'
import type { Id } from '#domain/ids'

/** A request that names a place, as if somebody had chosen it behind a "/". */
export const withName = (before: string, id: Id, after = ''): RichText => ({
  text: `${before}#${after}`,
  ranges: [{ start: before.length, end: before.length + 1, attrs: { 'container-ref': id } }],
})
