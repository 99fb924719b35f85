import {
  type ComponentProps,
  type KeyboardEvent,
  type MouseEvent,
  type ReactElement,
  type ReactNode,
  type SyntheticEvent,
  useId,
} from 'react'
import { event, type UiKey, view } from '#page/core'
import { type Action, dispatchAll, type Events } from '../action'
import { UiKitButton, type UiKitButtonProps } from '../button/kit-button'
import { cn } from '../class-names'
import { afterMenu, leaveMenu } from '../keyboard'
import { FilterMenu } from './filter-menu'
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
  DropdownMenu,
  DropdownMenuCheckboxItem,
  DropdownMenuContent,
  DropdownMenuGroup,
  DropdownMenuItem,
  DropdownMenuLabel,
  DropdownMenuRadioGroup,
  DropdownMenuRadioItem,
  DropdownMenuSeparator,
  DropdownMenuSub,
  DropdownMenuSubContent,
  DropdownMenuSubTrigger,
  DropdownMenuTrigger,
} from './menu-parts'

interface ItemProps {
  item: MenuItem
  /** Its place in its group. */
  index: number
  /** Choosing an entry leaves the menu open. */
  keepOpen?: boolean | undefined
  /** Others in the menu have icons: the label stands under theirs. */
  iconColumn?: boolean
}

/** One entry: something to choose, to tick, to open, a header or a line. */
export const UiDropdownItem = view<ItemProps>('kit/ui-dropdown-item', (props, context) => {
  const { item, index, keepOpen = false, iconColumn = false } = props
  if (item.separator) return <DropdownMenuSeparator />
  if (item.header) return <DropdownMenuLabel>{item.label}</DropdownMenuLabel>

  const text = typeof item.label === 'string' ? { label: item.label } : undefined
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

  if (hasSubmenu(item))
    return (
      <DropdownMenuSub onOpenChange={(open) => open && dispatchAll(context.dispatch, item.openEvent)}>
        <DropdownMenuSubTrigger {...shared}>{content}</DropdownMenuSubTrigger>
        <DropdownMenuSubContent className={item.items ? undefined : 'tw:p-0'}>
          {item.content ?? <UiDropdownContent items={item.items ?? []} keepOpen={keepOpen} />}
        </DropdownMenuSubContent>
      </DropdownMenuSub>
    )
  const closeOnClick = !keepOpen && !item.keepOpen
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

interface ContentProps {
  items: MenuItems
  keepOpen?: boolean | undefined
}

/** The entries of a menu, in groups. */
export const UiDropdownContent = view<ContentProps>('kit/ui-dropdown-content', ({ items, keepOpen }) => {
  const iconColumn = present(items).some(hasPicture)
  return menuGroups(items).map((group, place) => {
    const entries = group.map((item, index) => (
      <UiDropdownItem key={item.key ?? index} {...{ item, index, keepOpen, iconColumn }} />
    ))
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

type Placement = Pick<ComponentProps<typeof DropdownMenuContent>, 'side' | 'align' | 'sideOffset' | 'alignOffset'>

export interface UiDropdownProps extends Omit<UiKitButtonProps, 'event' | 'onClick' | 'content'>, Placement {
  items?: MenuItems
  /** In place of the entries. */
  content?: ReactNode
  /** In place of the button; it has to pass its properties on to an element. */
  trigger?: ReactElement
  /** Keeps the open state as a UI flag, so that others can open and close the menu. */
  flagKey?: UiKey
  closeEvent?: Events
  onClose?: () => void
  keepOpen?: boolean
  /** What a press does; the menu then opens by a right click, or by the keys that stand for one. */
  press?: Action<MouseEvent<HTMLButtonElement>>
  contentClassName?: string
  /** False: what is shown brings its own frame. */
  framed?: boolean
  /** A field above the entries that filters them; a text is its placeholder. */
  filter?: boolean | string
  /** False: the page stays usable while the menu is open. */
  modal?: boolean
  /** Where the keyboard goes when the menu closes; the button, unless told otherwise. */
  finalFocus?: ComponentProps<typeof DropdownMenuContent>['finalFocus']
}

/** What is chosen in a menu is nothing to the row or card that its button stands in. */
const quiet = {
  onClick: (event: SyntheticEvent) => event.stopPropagation(),
  onKeyDown: (event: KeyboardEvent) => (event.key === 'Enter' || event.key === ' ') && event.stopPropagation(),
}

/** A button with a menu. */
export const UiDropdown = view<UiDropdownProps>('kit/ui-dropdown', (props, context) => {
  const { items = [], content, trigger, flagKey, closeEvent, onClose, keepOpen, contentClassName, ...more } = props
  const {
    framed = true,
    filter = false,
    modal = true,
    side,
    align,
    sideOffset,
    alignOffset,
    finalFocus = afterMenu,
    press,
    ...button
  } = more
  const { dispatch, subscribe } = context
  const ownKey = ['menu', useId()]
  const key = flagKey ?? (press && ownKey)
  const open = key === undefined ? undefined : subscribe('ui-flag-open?', key) === true
  const inert = Boolean(button.disabled || button.loading)
  const plain = button.icon === undefined && button.label === undefined
  const opener = trigger ?? (
    <UiKitButton
      variant="quiet"
      size="sm"
      caret={button.label !== undefined}
      {...(plain && { icon: 'phosphor/dots-three' })}
      {...button}
      {...(press && { ...press, context: { event: event('open-ui-flag', { key: key! }) } })}
    />
  )
  if (filter)
    return (
      <FilterMenu
        items={items}
        trigger={opener}
        placeholder={typeof filter === 'string' ? filter : undefined}
        flagKey={flagKey}
        keepOpen={keepOpen ?? false}
        reverse={side === 'top'}
        disabled={inert}
        align={align}
        side={side as 'bottom' | undefined}
        className={contentClassName}
      />
    )
  return (
    <DropdownMenu
      modal={modal}
      disabled={inert}
      {...(open === undefined ? {} : { open })}
      onOpenChange={(next) => {
        if (next && press) return
        if (key !== undefined) dispatch(event(next ? 'open-ui-flag' : 'close-ui-flag', { key }))
        if (next) return
        leaveMenu()
        onClose?.()
        dispatchAll(dispatch, closeEvent)
      }}
    >
      <DropdownMenuTrigger render={opener} />
      <DropdownMenuContent
        {...{ side, align, sideOffset, alignOffset, finalFocus }}
        {...(button.stopPropagation && quiet)}
        className={cn(!framed && 'tw:overflow-visible tw:bg-transparent tw:p-0 tw:shadow-none', contentClassName)}
      >
        {content ?? <UiDropdownContent items={items} keepOpen={keepOpen} />}
      </DropdownMenuContent>
    </DropdownMenu>
  )
})
