import { Menu } from '@base-ui/react/menu'
import { type MouseEvent, useState } from 'react'
import { type ContextMenuItem, type Dispatch, type Events, event, type UiState, view } from '#page/core'
import { afterMenu } from '../keyboard'
import { LayerProvider } from '../layer'
import { topDialog } from '../modal/dialog-stack'
import { UiDropdownContent } from './dropdown'
import type { MenuItems } from './menu-item'
import { DropdownMenuContent } from './menu-parts'

/** Below this share of the window's height a menu at the pointer opens upwards. */
const lowerPart = 0.65

/** Makes a right click open these entries where the pointer is. */
export const contextMenuHandler =
  (
    { dispatch }: { dispatch: Dispatch },
    items: readonly ContextMenuItem[],
    params: Partial<Events['open-context-menu']> = {},
  ) =>
  (mouseEvent: MouseEvent): void => {
    mouseEvent.stopPropagation()
    mouseEvent.preventDefault()
    const { clientX, clientY } = mouseEvent
    dispatch(
      event('open-context-menu', {
        position: [clientX, clientY],
        items,
        upward: clientY > lowerPart * innerHeight,
        ...params,
      }),
    )
  }

const OpenMenu = view<{ menu: NonNullable<UiState['contextMenu']> }>('kit/open-menu', ({ menu }, { system }) => {
  const [writtenIn] = useState(() => system.db.ui.focusState)
  const [x, y] = menu.position
  return (
    <DropdownMenuContent
      anchor={{ getBoundingClientRect: () => new DOMRect(x, y) }}
      side={menu.upward ? 'top' : 'bottom'}
      sideOffset={2}
      // The keyboard goes back to what was pressed, unless the chosen entry has begun something to write.
      finalFocus={() => system.db.ui.focusState === writtenIn && afterMenu()}
    >
      <UiDropdownContent items={menu.items as MenuItems} />
    </DropdownMenuContent>
  )
})

/** The menu at the pointer; the page has one. */
export const ContextMenu = view('kit/context-menu', (_props, { subscribe, dispatch }) => {
  const menu = subscribe('context-menu')
  if (!menu) return null
  return (
    <LayerProvider value={topDialog()}>
      <Menu.Root open onOpenChange={(open) => !open && dispatch(event('open-context-menu', {}))}>
        <OpenMenu key={menu.position.join()} menu={menu} />
      </Menu.Root>
    </LayerProvider>
  )
})
