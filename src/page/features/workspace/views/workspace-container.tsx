import { view } from '#page/core'
import { DocumentPage } from '#page/editor'
import { Sidebar } from '../sidebars/sidebar'

/** The document screen: the sheet in the middle, what belongs to it beside it. */
export const WorkspaceContainer = view('editor.components.workspace/view', (_props, { subscribe }) => {
  const narrow = subscribe('narrow-window?')
  return (
    <div className="tw:flex tw:h-dvh tw:bg-container tw:pt-(--top-bar)">
      {!narrow && <Sidebar side="left" />}
      <div className="tw:relative tw:flex tw:min-w-0 tw:flex-1 tw:flex-col">
        <DocumentPage readOnly={!subscribe('can-edit-topic?')} />
      </div>
      {!narrow && <Sidebar side="right" />}
    </div>
  )
})
