import type { Document } from '#domain/document'
import type { Id } from '#domain/ids'
import { nameFault } from '#domain/schedule'
import type { Translate } from '#page/core'

/** What stands under a name that a resource can't have. */
export function nameProblem(
  document: Document,
  translate: Translate,
  { category, name, ownId }: { category: Id; name: string; ownId?: Id },
): string | undefined {
  const fault = nameFault(document, category, name, ownId)
  if (fault === 'missing') return translate('resources.name-missing', 'Please enter a name.')
  return fault && translate('resources.name-taken', '“%1” already exists in this category.', [name.trim()])
}
