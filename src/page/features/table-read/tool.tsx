import { event, view } from '#page/core'
import { UiKitButton } from '#page/kit'

/** Above the sheet: opens and closes the table read. */
export const TableReadTool = view('table-read/tool', (_props, { subscribe, translate }) => (
  <UiKitButton
    variant="quiet"
    icon="phosphor/user-sound"
    pressed={subscribe('right-sidebar')?.mode === 'table-read'}
    tooltip={translate('table-read.title', 'Table Read')}
    event={event('toggle-table-read', {})}
  />
))
