import type { PathOp } from '#domain/operations'
import { type AppDb, set, setting, userSetting } from '#page/core'
import type { SidebarState } from '#page/editor'
import type { Side } from './types'

export const branch = { left: 'leftSidebar', right: 'rightSidebar' } as const
export const otherSide = { left: 'right', right: 'left' } as const

export const tabId = (key: string): string => `sidebar-tab-${key}-btn`

const width = 320

/** Up to this width a sidebar would leave a sheet whose letters nobody can read. */
const tinyWindow = 880
/** Up to this width a panel beside the page leaves no room for any: the script would lie under it. */
export const noSidebarBesidePanel = 1024
/** Up to these widths a window has room for one sidebar: alone, and where a panel or comments stand beside the page too. */
interface Widths {
  alone: number
  withPanel: number
}
const smallWindow: Widths = { alone: 1024, withPanel: 1512 }
/** The same for two that nobody asked for: the letters between them would be smaller than any in print. */
const smallUnasked: Widths = { alone: 1200, withPanel: 1560 }

export const sidebarState = (db: AppDb, side: Side): SidebarState => db.ui[branch[side]] ?? {}

export const setSidebar = (db: AppDb, side: Side, changes: Partial<SidebarState>): PathOp =>
  set(['ui', branch[side]], { ...sidebarState(db, side), ...changes })

/** How many sidebars can stand beside the page. */
export function roomForSidebars({ env: { window }, ui }: AppDb, small = smallWindow): number {
  const [windowWidth] = window?.size ?? [Number.POSITIVE_INFINITY]
  if (window?.narrow || windowWidth <= tinyWindow || ui.focusMode) return 0
  if (windowWidth <= noSidebarBesidePanel && ui.sidePanelState?.open) return 0
  const besidePage = ui.sidePanelState?.open || ui.commentMarginWanted
  return windowWidth <= small.alone || (windowWidth <= small.withPanel && besidePage) ? 1 : 2
}

/** How many may stand there when a window opens; somebody who asked for the right one takes smaller letters for it. */
export const sidebarsBesidePage = (db: AppDb): number =>
  roomForSidebars(db, userSetting(db, setting(branch.right, 'unpinned')) === false ? smallWindow : smallUnasked)

/** Both sidebars as the account keeps them, as far as there is room; where there is little, the last one makes way. */
export function restoredSidebars(db: AppDb, sides: readonly Side[]): PathOp[] {
  let room = sidebarsBesidePage(db)
  return sides.map((side) => {
    const before = sidebarState(db, side)
    const unpinned =
      before.floats !== undefined || userSetting(db, setting(branch[side], 'unpinned')) === true || room === 0
    if (!unpinned) room -= 1
    return setSidebar(db, side, { width, unpinned, open: !unpinned || (before.unpinned === true && before.open) })
  })
}
