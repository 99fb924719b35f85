/*
 * Turns menu data into the parts of a dropdown menu. `MenuEntries` splits the items into groups
 * and tells each entry its place in the group and whether icons need a column; `MenuEntry` then
 * picks the part that suits the entry. The two call each other: a submenu without content of its
 * own draws `MenuEntries` again, so nesting goes as deep as the data.
 */
import { view } from '#page/core'
import { dispatchAll } from '../action'
import { cn } from '../class-names'
import { ItemContent } from './item-content'
import {
  canBeChosen,
  chooseItem,
  hasPicture,
  hasSubmenu,
  type MenuItem,
  type MenuItems,
  menuGroups,
  present,
} from './menu-item'
import {
  DropdownMenuCheckboxItem,
  DropdownMenuGroup,
  DropdownMenuItem,
  DropdownMenuLabel,
  DropdownMenuRadioGroup,
  DropdownMenuRadioItem,
  DropdownMenuSeparator,
  DropdownMenuSub,
  DropdownMenuSubContent,
  DropdownMenuSubTrigger,
} from './menu-parts'

interface ItemProps {
  item: MenuItem
  /** Its place in its group. */
  index: number
  /** Choosing an entry leaves the menu open. */
  keepOpen?: boolean
  /** Others in the menu have icons: the label stands under theirs. */
  iconColumn?: boolean
}

/** One entry: something to choose, to tick, to open, a header or a line. */
export const MenuEntry = view<ItemProps>('kit/menu-entry', (props, context) => {
  const { item, index, keepOpen = false, iconColumn = false } = props
  if (item.separator) return <DropdownMenuSeparator />
  if (item.header) return <DropdownMenuLabel>{item.label}</DropdownMenuLabel>

  const text = typeof item.label === 'string' ? { label: item.label } : undefined
  // Entering and leaving send the same event, so whatever handles it can't tell the two apart by
  // the event alone.
  const hover = () => dispatchAll(context.dispatch, item.hoverEvent)
  const shared = {
    ...text,
    ...(item.hoverEvent && { onPointerEnter: hover, onPointerLeave: hover }),
    disabled: !canBeChosen(item),
    title: item.title ?? (typeof item.description === 'string' ? item.description : undefined),
    className: cn(item.description !== undefined && 'tw:py-1', item.className),
  }
  const choose = { onClick: (event: unknown) => chooseItem(context, item, event) }
  const content = <ItemContent item={item} iconColumn={iconColumn} />

  // Comes before the kinds that can be chosen: an entry with a submenu gets no `choose`, and
  // opening it sends `openEvent` instead.
  if (hasSubmenu(item))
    return (
      <DropdownMenuSub onOpenChange={(open) => open && dispatchAll(context.dispatch, item.openEvent)}>
        <DropdownMenuSubTrigger {...shared}>{content}</DropdownMenuSubTrigger>
        <DropdownMenuSubContent className={item.items ? undefined : 'tw:p-0'}>
          {item.content ?? <MenuEntries items={item.items ?? []} keepOpen={keepOpen} />}
        </DropdownMenuSubContent>
      </DropdownMenuSub>
    )
  // Either the whole menu or the single entry can ask to stay open; ticked entries below ignore
  // this and stay open in both cases.
  const closeOnClick = !keepOpen && !item.keepOpen
  // Has to be asked before `checked`, since radio entries carry `checked` too and would otherwise
  // become tick boxes.
  if (item.radio)
    return (
      <DropdownMenuRadioItem {...shared} {...choose} value={index} closeOnClick={closeOnClick}>
        {content}
      </DropdownMenuRadioItem>
    )
  if (item.checked !== undefined)
    return (
      <DropdownMenuCheckboxItem {...shared} {...choose} checked={item.checked} closeOnClick={false}>
        {content}
      </DropdownMenuCheckboxItem>
    )
  return (
    <DropdownMenuItem {...shared} {...choose} closeOnClick={closeOnClick} destructive={item.destructive}>
      {content}
    </DropdownMenuItem>
  )
})

export interface MenuEntriesProps {
  items: MenuItems
  keepOpen?: boolean
}

/** The entries of a menu, in groups. */
export const MenuEntries = view<MenuEntriesProps>('kit/menu-entries', ({ items, keepOpen }) => {
  // Asked across all groups, so that labels line up through the whole menu and not just within a
  // group.
  const iconColumn = present(items).some(hasPicture)
  return menuGroups(items).map((group, place) => {
    const entries = group.map((item, index) => (
      <MenuEntry key={item.key ?? index} {...{ item, index, keepOpen, iconColumn }} />
    ))
    // Matches the `index` that radio entries get as their value: with the second of three checked
    // this is 1. With none checked it is -1, which no entry has.
    const chosen = group.findIndex(({ radio, checked }) => radio && checked)
    return (
      <DropdownMenuGroup key={place}>
        {group.some(({ radio }) => radio) ? (
          <DropdownMenuRadioGroup value={chosen}>{entries}</DropdownMenuRadioGroup>
        ) : (
          entries
        )}
      </DropdownMenuGroup>
    )
  })
})
