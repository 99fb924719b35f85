import type { Id } from '#domain/ids'
import type { ViewContext } from '#page/core'

/** What people call a draft. Unnamed ones are copies that somebody made in passing. */
export function draftName({ subscribe, translate }: ViewContext, draftId: Id): string {
  return subscribe('draft-info', draftId)?.name.trim() || translate('draft.copy', 'Branch copy')
}
