import type { ElementFormat } from '#domain/document'
import { keyText, type Path, valueAt } from '#domain/paths'
import { event, type ViewContext } from '#page/core'

/** Settings of the document's format by their paths in it, changed as one step that can be undone. */
export function changeFormat({ system, dispatch }: ViewContext, changes: readonly (readonly [Path, unknown])[]): void {
  const entries = changes.map(([path, value]) => [keyText(['format', ...path]), path, value] as const)
  const { format } = system.db.document ?? {}
  dispatch(
    event('set-fields', {
      old: Object.fromEntries(entries.map(([key, path]) => [key, valueAt(format, path)])),
      new: Object.fromEntries(entries.map(([key, , value]) => [key, value])),
    }),
  )
}

/** The same field of several elements. */
export const setFormat = <K extends keyof ElementFormat>(
  context: ViewContext,
  kinds: readonly string[],
  field: K,
  value: ElementFormat[K] | undefined,
): void =>
  changeFormat(
    context,
    kinds.map((kind) => [['elements', kind, field], value]),
  )
