import { type ComponentProps, type MouseEvent, type ReactElement, type ReactNode, useId } from 'react'
import { event, type UiKey, view } from '#page/core'
import { type Action, dispatchAll, type Events } from '../action'
import { UiKitButton, type UiKitButtonProps } from '../button/kit-button'
import { useFloating, useOpener } from '../floating'
import type { MenuEntriesProps } from './entries'
import { FilterMenu } from './filter-menu'
import type { MenuItems } from './menu-item'
import type { DropdownMenuContent } from './menu-parts'

/** The entries of a menu, in groups. */
export const UiDropdownContent = view<MenuEntriesProps>('kit/ui-dropdown-content', (props) => {
  const floating = useFloating(true)
  return floating && <floating.MenuEntries {...props} />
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
    finalFocus,
    press,
    ...look
  } = more
  const { dispatch, subscribe } = context
  const ownKey = ['menu', useId()]
  const key = flagKey ?? (press && ownKey)
  const open = key === undefined ? undefined : subscribe('ui-flag-open?', key) === true
  const inert = Boolean(look.disabled || look.loading)
  const plain = look.icon === undefined && look.label === undefined
  const button = trigger ?? (
    <UiKitButton
      variant="quiet"
      size="sm"
      caret={look.label !== undefined}
      {...(plain && { icon: 'phosphor/dots-three' })}
      {...look}
      {...(press && { ...press, context: { event: event('open-ui-flag', { key: key! }) } })}
    />
  )
  const { floating, opener } = useOpener({
    button,
    isOpen: open ?? false,
    opensByPress: !press && !inert,
  })
  if (filter)
    return (
      <FilterMenu
        items={items}
        trigger={button}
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
  if (!floating) return opener
  return (
    <floating.ButtonMenu
      opener={opener}
      open={open}
      disabled={inert}
      modal={modal}
      {...{ side, align, sideOffset, alignOffset, finalFocus, framed }}
      isQuiet={look.stopPropagation ?? false}
      className={contentClassName}
      onOpenChange={(next) => {
        if (next && press) return
        if (key !== undefined) dispatch(event(next ? 'open-ui-flag' : 'close-ui-flag', { key }))
        if (next) return
        onClose?.()
        dispatchAll(dispatch, closeEvent)
      }}
    >
      {content ?? <floating.MenuEntries items={items} keepOpen={keepOpen} />}
    </floating.ButtonMenu>
  )
})
