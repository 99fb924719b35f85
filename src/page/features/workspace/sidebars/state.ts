import { type PathOp, set } from '#domain/operations'
import { type AppDb, userSetting } from '#page/core'
import type { SidebarState } from '#page/editor/state/geometry'
import type { Side } from './types'

export const branch = { left: 'leftSidebar', right: 'rightSidebar' } as const
export const otherSide = { left: 'right', right: 'left' } as const

const width = 320

/** A window up to this wide has no room for both sidebars … */
const smallWindow = 1024
/** … and up to this wide none for a panel besides. */
const smallWithPanel = 1512

const windowWidth = (db: AppDb) => db.env.window?.size[0] ?? smallWithPanel

export const sidebarState = (db: AppDb, side: Side): SidebarState => db.ui[branch[side]] ?? {}

export const setSidebar = (db: AppDb, side: Side, changes: Partial<SidebarState>): PathOp =>
  set(['ui', branch[side]], { ...sidebarState(db, side), ...changes })

/** Whether the window is too small for both sidebars to stand beside the page. */
export const isCrowded = (db: AppDb): boolean =>
  windowWidth(db) <= smallWindow || (windowWidth(db) <= smallWithPanel && db.ui.sidePanelState?.open === true)

/** Both sidebars as the account keeps them; where the window is small, the right one makes way. */
export function restoredSidebars(db: AppDb): PathOp[] {
  const unpinned = (side: Side) => userSetting(db, [branch[side], 'unpinned']) === true
  const madeWay = !unpinned('left') && !unpinned('right') && isCrowded(db)
  const restored = (side: Side, gives: boolean) => {
    const floats = unpinned(side) || gives
    return setSidebar(db, side, { width, unpinned: floats, open: !floats, madeWay: gives })
  }
  return [restored('left', false), restored('right', madeWay)]
}
