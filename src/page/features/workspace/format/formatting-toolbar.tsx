import { view } from '#page/core'
import { ElementTool } from './element-tool'
import { HistoryTools } from './history-tools'
import { TextTools } from './text-tools'
import { ToolSeparator } from './tool'

/** The bar of tools under the sheet. Writers who prefer them at a selection see it for one of several paragraphs only. */
export const FormattingToolbar = view('editor.components.formatting-toolbar/view', (_props, context) => {
  const { subscribe, translate } = context
  if (!subscribe('draft-ready?') || (subscribe('format-bubble-mode?') && !subscribe('block-selected?'))) return null
  return (
    <div
      role="toolbar"
      aria-label={translate('format.toolbar', 'Formatting toolbar')}
      className="tw:no-scrollbar tw:pointer-events-auto tw:flex tw:max-w-full tw:items-center tw:overflow-x-auto tw:rounded-lg tw:bg-popover tw:p-0.75 tw:shadow-tool"
    >
      {subscribe('can-edit-topic?') && (
        <>
          <HistoryTools />
          <ToolSeparator />
          <ElementTool />
          <ToolSeparator />
        </>
      )}
      <TextTools />
    </div>
  )
})
