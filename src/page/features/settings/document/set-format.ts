import type { ElementFormat } from '#domain/document'
import { keyText } from '#domain/paths'
import type { ViewContext } from '#page/core'

/** Sets one field of these elements' formats for the whole document, as one step that can be undone. */
export function setFormat<K extends keyof ElementFormat>(
  { system, dispatch }: ViewContext,
  kinds: readonly string[],
  field: K,
  value: ElementFormat[K] | undefined,
): void {
  const { elements } = system.db.document?.format ?? {}
  const keys = kinds.map((kind) => [kind, keyText(['format', 'elements', kind, field])] as const)
  dispatch([
    'set-fields',
    {
      old: Object.fromEntries(keys.map(([kind, key]) => [key, elements?.[kind]?.[field]])),
      new: Object.fromEntries(keys.map(([, key]) => [key, value])),
    },
  ])
}
