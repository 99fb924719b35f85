import { type ReactElement, type ReactNode, useId } from 'react'
import { event, type UiKey, view } from '#page/core'
import { dispatchAll, type Events } from '../action'
import { useFloating, useOpener } from '../floating'
import { isFlag, isOpen, type OpenValue } from '../open'
import type { AnchoredPopoverProps, PopoverLook } from './parts'

export interface UiAnchoredPopoverProps extends PopoverLook, Pick<AnchoredPopoverProps, 'anchor'> {
  open: OpenValue
  /** What a press outside and Escape ask for; a flag closes by itself. */
  closeEvent?: Events
  onClose?: () => void
  'aria-label'?: string
}

/** What lies beside an element while something says so; it finds its own side near the edges of the window. */
export const UiAnchoredPopover = view<UiAnchoredPopoverProps>(
  'kit/ui-anchored-popover',
  ({ open, closeEvent, onClose, 'aria-label': label, ...look }, { subscribe, dispatch }) => {
    const isShown = isOpen(subscribe, open)
    const floating = useFloating(isShown)
    const close = () => {
      onClose?.()
      dispatchAll(dispatch, closeEvent)
      if (isFlag(open)) dispatch(event('close-ui-flag', { key: open }))
    }
    return floating && <floating.AnchoredPopover open={isShown} label={label} onClose={close} {...look} />
  },
)

interface UiPopoverToggleProps extends PopoverLook {
  /** An element that takes the properties of a button, such as `UiKitButton`. */
  trigger: ReactElement
  /** What lies beside it, also as `children`. */
  content?: ReactNode
  flagKey?: UiKey
  disabled?: boolean
  'aria-label'?: string
}

/** A button and what it shows and hides. */
export const UiPopoverToggle = view<UiPopoverToggleProps>(
  'kit/ui-popover-toggle',
  ({ trigger, content, children, flagKey, disabled = false, 'aria-label': label, ...look }, context) => {
    const { subscribe, dispatch } = context
    const ownKey = ['popover', useId()]
    const key = flagKey ?? ownKey
    const open = !disabled && isOpen(subscribe, key)
    const change = (next: boolean) => dispatch(event(next ? 'open-ui-flag' : 'close-ui-flag', { key }))
    const { floating, opener } = useOpener({
      button: trigger,
      isOpen: open,
      opensByPress: !disabled,
    })
    if (!floating) return opener
    return (
      <floating.PopoverToggle {...{ opener, open, disabled, label }} onOpenChange={change} {...look}>
        {content ?? children}
      </floating.PopoverToggle>
    )
  },
)
