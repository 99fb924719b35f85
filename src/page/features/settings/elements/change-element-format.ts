import type { ElementFormat, ElementKind } from '#domain/document'
import type { ViewContext } from '#page/core'
import { changeFormat } from '../document/set-format'

/** Several fields of one element, as one step that can be undone. */
export const changeElement = (
  context: ViewContext,
  kind: ElementKind,
  changes: { [K in keyof ElementFormat]: ElementFormat[K] | undefined },
): void =>
  changeFormat(
    context,
    Object.entries(changes).map(([field, value]) => [['elements', kind, field], value]),
  )
