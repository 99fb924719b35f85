import { mergeProps } from '@base-ui/react/merge-props'
import type { ComponentProps, KeyboardEvent, MouseEvent, ReactNode, Ref, SyntheticEvent } from 'react'
import { view } from '#page/core'
import { type Action, press, run } from '../action'
import { cn } from '../class-names'
import { UiIcon } from '../icon/icon'
import type { IconId } from '../icon/icon-id'
import { LoadingDots } from '../loading'
import type { ShortcutSpec } from '../shortcut/shortcut'
import { UiShortcutKeys } from '../shortcut/shortcut-keys'
import { type Tooltip, tooltipText, useTooltip } from '../tooltip/tip'
import { Button, type ButtonVariant } from './button'

export interface UiKitButtonProps
  extends Action<MouseEvent<HTMLButtonElement>>,
    Omit<ComponentProps<'button'>, 'onClick' | 'type' | 'children'> {
  label?: ReactNode
  icon?: IconId
  iconSize?: number
  /** After the label. */
  trailingIcon?: IconId
  /** Says that it opens something below itself. */
  caret?: boolean
  filledIcon?: boolean
  /** One primary button in a view. */
  variant?: ButtonVariant
  size?: 'xs' | 'sm' | 'default' | 'lg' | 'touch'
  /** A tool that is switched on or off. */
  pressed?: boolean
  /** At work: it keeps its width and its focus, and does nothing. */
  loading?: boolean
  /** Something is under way, and it can be pressed all the same. */
  spinning?: boolean
  /** What a right click does, and the keys that stand for one. */
  context?: Action<SyntheticEvent>
  /** For a button without words this is also its name. */
  tooltip?: Tooltip
  shortcut?: ShortcutSpec
  submit?: boolean
  fullWidth?: boolean
  stopPropagation?: boolean
  /** Leaves the caret where it is. */
  keepFocus?: boolean
  /** Has the keyboard when its dialog opens. */
  'data-autofocus'?: boolean
  ref?: Ref<HTMLButtonElement>
  children?: ReactNode
}

const iconSizes = { xs: 12, sm: 16, default: 16, lg: 16, touch: 20 }
const iconOnly = { xs: 'icon-xs', sm: 'icon-sm', default: 'icon', lg: 'icon-lg', touch: 'icon-touch' } as const

/** The application's button: words, a picture or both. */
export const UiKitButton = view<UiKitButtonProps>('kit/ui-kit-button', (props, viewContext) => {
  const {
    label,
    icon,
    iconSize,
    trailingIcon,
    caret = false,
    filledIcon,
    variant = 'primary',
    size = 'default',
    pressed,
    loading = false,
    spinning = loading,
    disabled = false,
    tooltip,
    shortcut,
    submit = false,
    fullWidth = false,
    stopPropagation = false,
    keepFocus = false,
    context,
    event,
    onClick,
    className,
    children,
    ...rest
  } = props
  const passed = mergeProps<'button'>(useTooltip(tooltip), rest)
  const tip = tooltipText(tooltip)
  const inert = disabled || loading
  const words = label !== undefined && label !== ''
  const bare = !words && !shortcut && children === undefined
  const pixels = iconSize ?? iconSizes[size]
  const picture = (name: IconId) =>
    spinning ? <LoadingDots size={pixels} /> : <UiIcon icon={name} size={pixels} filled={filledIcon ?? false} />
  const openContext = (cause: SyntheticEvent) => {
    cause.preventDefault()
    cause.stopPropagation()
    if (!inert) run(viewContext.dispatch, context!, cause)
  }

  return (
    <Button
      variant={variant}
      size={variant === 'link' ? 'text' : bare ? iconOnly[size] : size === 'touch' ? 'lg' : size}
      type={submit ? 'submit' : 'button'}
      // A native `disabled` would lose the focus while it works, and the tooltip that says why it is off.
      aria-disabled={inert || undefined}
      data-off={disabled || undefined}
      aria-busy={loading || undefined}
      aria-pressed={pressed}
      aria-label={words ? undefined : tip}
      aria-description={words && tip !== label ? tip : undefined}
      className={cn(
        pressed && 'tw:bg-primary-wash tw:text-primary-text tw:hover:bg-primary-wash tw:hover:text-primary-text',
        fullWidth && 'tw:w-full',
        className,
      )}
      {...passed}
      {...(context && {
        onContextMenu: openContext,
        onKeyDown: (press: KeyboardEvent<HTMLButtonElement>) => {
          if (press.key === 'ContextMenu' || (press.key === 'F10' && press.shiftKey)) openContext(press)
          else passed.onKeyDown?.(press as never)
        },
      })}
      onMouseDown={(press) => {
        if (keepFocus) press.preventDefault()
        passed.onMouseDown?.(press as never)
      }}
      onClick={(click) => {
        if (stopPropagation) click.stopPropagation()
        if (inert) click.preventDefault()
        else press(viewContext, { event, onClick }, click)
      }}
    >
      {icon && picture(icon)}
      {words && !icon && !trailingIcon && spinning ? (
        <span className="tw:grid tw:place-items-center tw:*:[grid-area:1/1]">
          <span className="tw:opacity-0">{label}</span>
          <LoadingDots size={pixels} />
        </span>
      ) : (
        words && <span className="tw:truncate">{label}</span>
      )}
      {children}
      {trailingIcon && (icon ? <UiIcon icon={trailingIcon} size={pixels} /> : picture(trailingIcon))}
      {caret && <UiIcon icon="phosphor/caret-down" size={12} />}
      {shortcut && (
        <UiShortcutKeys
          shortcut={shortcut}
          variant={variant === 'primary' ? 'primary' : 'caps'}
          className="tw:-mr-1 tw:ml-auto"
        />
      )}
    </Button>
  )
})
