import type { Id } from '#domain/ids'
import type { Script } from '#protocol'

/** The draft that was edited last, when it is one of this script's; else its main draft. */
export function draftToOpen({ draftIds, mainDraftId }: Script, lastEdited: Id | undefined): Id {
  if (lastEdited !== undefined && draftIds.includes(lastEdited)) return lastEdited
  return draftIds.length === 0 || draftIds.includes(mainDraftId) ? mainDraftId : draftIds[0]!
}
