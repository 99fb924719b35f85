import type { Id } from '#domain/ids'
import type { ViewContext } from '#page/core'

/** What people call a draft. Unnamed ones are copies that somebody made in passing. */
export const draftName = ({ subscribe, translate }: ViewContext, draftId: Id): string =>
  subscribe('draft-info', draftId)?.name.trim() || translate('draft.copy', 'Branch copy')
