import type { MouseEvent, ReactNode } from 'react'
import { view } from '#page/core'
import { type Action, run } from '../action'
import { cn } from '../class-names'
import { hueClass } from '../color/color-classes'
import { type Tooltip, useTooltip } from '../tooltip/tip'

/** Says that something is new and may still change. */
export const BetaBadge = view('kit/beta-badge', (_props, { translate }) => (
  <UiBadge color="primary" size="sm">
    {translate('badge.beta', 'Beta')}
  </UiBadge>
))

export interface UiBadgeProps extends Action<MouseEvent> {
  /** A colour that somebody picked, or the edition's own. */
  color?: string
  size?: 'sm' | 'default'
  /** An edge instead of a fill. */
  outlined?: boolean
  /** Lets what lies around it hear of the press. */
  propagate?: boolean
  tooltip?: Tooltip
  className?: string
  children?: ReactNode
}

/** A short word or a count beside something. */
export const UiBadge = view<UiBadgeProps>('kit/ui-badge', (props, { dispatch }) => {
  const { color, size = 'default', outlined, propagate, tooltip, className, children, event, onClick } = props
  const tip = useTooltip(tooltip)
  const look = cn(
    'tw:inline-flex tw:max-w-full tw:shrink-0 tw:items-center tw:gap-1 tw:rounded-sm tw:font-medium tw:whitespace-nowrap',
    size === 'sm' ? 'tw:h-4 tw:px-1 tw:text-xs' : 'tw:h-5 tw:px-1.5 tw:text-xs',
    outlined
      ? 'tw:inset-ring tw:inset-ring-dark-ui-off tw:text-muted-foreground'
      : color === 'primary'
        ? 'tw:bg-primary-wash tw:text-primary-text'
        : color
          ? [hueClass(color), 'hue-background hue-text']
          : 'tw:bg-light-ui-off tw:text-muted-foreground',
    className,
  )
  if (!event && !onClick)
    return (
      <span data-slot="badge" className={look} {...tip}>
        {children}
      </span>
    )
  return (
    <button
      type="button"
      data-slot="badge"
      className={cn(look, 'tw:finger tw:hover:tint')}
      {...tip}
      onClick={(click) => {
        if (!propagate) click.stopPropagation()
        run(dispatch, { event, onClick }, click)
      }}
    >
      {children}
    </button>
  )
})
