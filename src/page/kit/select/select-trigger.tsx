/*
 * Draws a plain button in the classes of the select's trigger and runs the given action on a
 * click. With a way to clear, a second button is laid over its end in place of the caret.
 */
import type { ComponentProps, MouseEvent, ReactNode } from 'react'
import { view } from '#page/core'
import { type Action, run } from '../action'
import { UiKitButton } from '../button/kit-button'
import { cn } from '../class-names'
import { UiIcon } from '../icon/icon'
import { type SelectLook, selectTrigger } from './select-parts'

export interface UiSelectTriggerProps
  extends SelectLook,
    Action<MouseEvent<HTMLButtonElement>>,
    Omit<ComponentProps<'button'>, 'onClick' | 'type'> {
  /** Takes the choice back, by a small button at the end. */
  clear?: Action & { label: string }
  children?: ReactNode
}

/** A button that looks like a select, for choices that open something else. */
export const UiSelectTrigger = view<UiSelectTriggerProps>('kit/ui-select-trigger', (props, context) => {
  // The action is taken out of the rest, which is spread after onClick and would otherwise replace
  // the handler that runs it.
  const { look, size, clear, event, onClick, className, children, ...rest } = props
  const { dispatch } = context
  const trigger = (
    <button
      type="button"
      data-slot="select-trigger"
      data-size={size ?? 'default'}
      onClick={(click) => run(dispatch, { event, onClick }, click)}
      {...rest}
      className={cn(selectTrigger({ look, size }), clear && 'tw:pr-8', className)}
    >
      <span data-slot="select-value" className="tw:flex tw:min-w-0 tw:flex-1 tw:text-left">
        <span className="tw:flex tw:min-w-0 tw:flex-1 tw:truncate">{children}</span>
      </span>
      {!clear && <UiIcon icon="phosphor/caret-down" size={12} className="tw:text-icon" />}
    </button>
  )
  if (!clear) return trigger
  // The clear button stands beside the trigger and not inside it, as HTML allows no button within
  // a button. Its label becomes the tooltip, what remains is its action, and it is disabled along
  // with the trigger.
  const { label, ...action } = clear
  return (
    <span className="tw:relative tw:inline-flex">
      {trigger}
      <UiKitButton
        variant="quiet"
        size="xs"
        icon="phosphor/x"
        tooltip={label}
        disabled={rest.disabled}
        stopPropagation
        className="tw:absolute tw:top-1/2 tw:right-1 tw:-translate-y-1/2"
        {...action}
      />
    </span>
  )
})
