import type { Id } from '#domain/ids'
import type { ViewContext } from '#page/core'

/** What people call a draft. Unnamed ones are copies that somebody made in passing. */
export function draftName({ subscribe, translate }: ViewContext, draftId: Id): string {
  const info = subscribe('draft-info', draftId)
  // On its way from the server a record has no fields yet.
  return (info?.id && info.name.trim()) || translate('draft.copy', 'Branch copy')
}
