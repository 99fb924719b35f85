import { event, view } from '#page/core'
import { cn, ToolSeparator, UiToolRow } from '#page/kit'
import { ElementTool } from './element-tool'
import { HistoryTools } from './history-tools'
import { TextTools } from './text-tools'
import { Tool } from './tool'

interface FormattingToolbarProps {
  onCard?: boolean
  /** Under the text of a note, where the sheet's own bar has the way back to earlier texts. */
  inNote?: boolean
}

/** The bar of tools under the sheet. Writers who prefer them at a selection see it for one of several paragraphs only. */
export const FormattingToolbar = view<FormattingToolbarProps>('workspace/formatting-toolbar', (props, context) => {
  const { onCard = false, inNote = false } = props
  const elsewhere = onCard || inNote
  const { subscribe, translate } = context
  if (!subscribe('draft-ready?') || (!elsewhere && subscribe('format-bubble-mode?') && !subscribe('block-selected?')))
    return null
  const tools = (
    <>
      {onCard && (
        <>
          <Tool icon="phosphor/arrow-left" label={translate('format.done', 'Done')} event={event('workspace-escape')} />
          <ToolSeparator />
        </>
      )}
      {subscribe('can-edit-topic?') && (
        <>
          {!inNote && (
            <>
              <HistoryTools />
              <ToolSeparator />
            </>
          )}
          {!onCard && (
            <>
              <ElementTool />
              <ToolSeparator />
            </>
          )}
        </>
      )}
      <TextTools />
    </>
  )
  return (
    <div
      role="toolbar"
      aria-label={translate('format.toolbar', 'Formatting toolbar')}
      className={cn(
        'tw:pointer-events-auto tw:flex tw:max-w-full tw:rounded-lg tw:bg-popover tw:p-0.75 tw:shadow-tool',
        inNote ? 'tw:flex-wrap tw:items-center tw:justify-center' : 'tw:items-end',
      )}
    >
      {inNote ? tools : <UiToolRow>{tools}</UiToolRow>}
    </div>
  )
})
