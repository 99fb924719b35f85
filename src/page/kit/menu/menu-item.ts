import type { ReactNode } from 'react'
import type { ViewContext } from '#page/core'
import { type Action, type Events, run } from '../action'
import { copyAndTell } from '../button/copy-button'
import type { IconId } from '../icon/icon-id'
import type { ShortcutSpec } from '../shortcut/shortcut'

/** One entry of a menu. An entry that nothing happens to is drawn as one that can't be chosen. */
export interface MenuItem extends Action {
  /** For lists whose entries move; else the place counts. */
  key?: string
  label?: ReactNode
  /** Somebody's own words: a title, a name. */
  written?: boolean
  /** A second line. */
  description?: ReactNode
  icon?: IconId
  /** A dot in place of the icon. */
  color?: string
  shortcut?: ShortcutSpec
  /** An entry that is on or off; choosing it leaves the menu open. */
  checked?: boolean
  /** With `checked`: one of several, of which one is on. */
  radio?: boolean
  disabled?: boolean
  loading?: boolean
  destructive?: boolean
  beta?: boolean
  keepOpen?: boolean
  /** Says what the entries after it have in common. */
  header?: boolean
  separator?: boolean
  title?: string
  className?: string
  /** Chosen, it puts this into the clipboard and says so. */
  copyText?: string
  /** A submenu, or what stands in its place. */
  items?: MenuItems
  content?: ReactNode
  /** Dispatched when the pointer comes to the entry, and again when it leaves. */
  hoverEvent?: Events
  /** Dispatched each time the submenu opens. */
  openEvent?: Events
}

export type MenuItems = readonly (MenuItem | false | null | undefined)[]

export const present = (items: MenuItems): MenuItem[] => items.filter((item): item is MenuItem => Boolean(item))

/** A header begins a group of its own. */
export function menuGroups(items: MenuItems): MenuItem[][] {
  const groups: MenuItem[][] = [[]]
  for (const item of present(items)) {
    if (item.header || item.separator) groups.push([item])
    else groups.at(-1)!.push(item)
  }
  return groups.filter((group) => group.length > 0)
}

export const hasPicture = ({ icon, color }: MenuItem): boolean => icon !== undefined || color !== undefined

export const hasSubmenu = ({ items, content }: MenuItem): boolean => items !== undefined || content !== undefined

export const canBeChosen = (item: MenuItem): boolean =>
  !item.disabled &&
  !item.loading &&
  (item.event !== undefined || item.onClick !== undefined || item.copyText !== undefined || hasSubmenu(item))

/** What choosing an entry does; one that is off does nothing. */
export function chooseItem(context: ViewContext, item: MenuItem, cause: unknown): void {
  if (!canBeChosen(item)) return
  if (item.copyText === undefined) run(context.dispatch, item, cause)
  else copyAndTell(context, item.copyText, item.event)
}
