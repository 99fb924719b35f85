import { view } from '#page/core'

/** Which of the script's versions is open. */
export const DraftName = view('editor.components.workspace/draft-name', (_props, { subscribe, translate }) => {
  const draft = subscribe('current-draft')
  if (!draft || !subscribe('draft-ready?')) return null
  const name = draft.mainDraft ? translate('draft.main', 'Main Draft') : subscribe('draft-info', draft.id)?.name
  return (
    <span className="tw:flex tw:h-7 tw:min-w-0 tw:items-center tw:truncate tw:rounded-md tw:bg-page tw:px-2 tw:font-medium tw:inset-ring tw:inset-ring-dark-ui-off">
      {name}
    </span>
  )
})
