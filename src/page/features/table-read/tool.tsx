import { event, view } from '#page/core'
import { cn, UiKitButton } from '#page/kit'

/** Above the sheet: opens and closes the table read. */
export const TableReadTool = view('table-read/tool', (_props, { subscribe, translate }) => (
  <UiKitButton
    variant="quiet"
    // The tools beside it stay where they are when one looks at the beats.
    className={cn(subscribe('workspace-view') !== 'script' && 'tw:invisible')}
    icon="phosphor/user-sound"
    pressed={subscribe('right-sidebar')?.mode === 'table-read'}
    tooltip={translate('table-read.title', 'Table Read')}
    event={event('toggle-table-read', {})}
  />
))
