/*
 * Draws an open menu at a point of the window, with no button to open it. It has no open state of
 * its own: it is open while it is rendered, and closing it dispatches `open-context-menu` without
 * a menu. The position serves as key, so a menu at another point mounts anew.
 */
import { useState } from 'react'
import { event, type UiState, view } from '#page/core'
import { afterMenu } from '../keyboard'
import { LayerProvider } from '../layer'
import { topDialog } from '../modal/dialog-stack'
import { MenuEntries } from './entries'
import type { MenuItems } from './menu-item'
import { DropdownMenu, DropdownMenuContent } from './menu-parts'

interface MenuProps {
  menu: NonNullable<UiState['contextMenu']>
}

const OpenMenu = view<MenuProps>('kit/open-menu', ({ menu }, { system }) => {
  // Read once, when the menu mounts; `finalFocus` compares it with the state at closing, so it
  // must not follow later changes.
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
      <MenuEntries items={menu.items as MenuItems} />
    </DropdownMenuContent>
  )
})

/** A menu without a button. */
export const MenuAtPointer = view<MenuProps>('kit/menu-at-pointer', ({ menu }, { dispatch }) => (
  <LayerProvider value={topDialog()}>
    <DropdownMenu open onOpenChange={(open) => !open && dispatch(event('open-context-menu', {}))}>
      <OpenMenu key={menu.position.join()} menu={menu} />
    </DropdownMenu>
  </LayerProvider>
))
