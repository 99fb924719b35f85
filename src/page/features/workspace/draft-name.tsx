/*
 * Shows the open draft's name in a truncating span: a translated label for the main draft, the
 * stored name for others, nothing until it is ready.
 */
import { view } from '#page/core'

/** Which of the script's versions is open. */
export const DraftName = view('editor.components.workspace/draft-name', (_props, { subscribe, translate }) => {
  const draft = subscribe('current-draft')
  if (!draft || !subscribe('draft-ready?')) return null
  const name = draft.mainDraft ? translate('draft.main', 'Main Draft') : subscribe('draft-info', draft.id)?.name
  return <span className="tw:min-w-0 tw:truncate tw:px-2 tw:font-medium tw:text-muted-foreground">{name}</span>
})
