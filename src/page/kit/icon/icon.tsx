import type { CSSProperties } from 'react'
import { logger } from '#page/core'
import { cn } from '../class-names'
import { type Tooltip, tooltipOptions, tooltipText } from '../tooltip/tip'
import { UiTooltip } from '../tooltip/tooltip'
import { type IconId, lucidePlace, ownPath, phosphorPlace, splitIconId } from './icon-id'

const log = logger('icon')

export interface UiIconProps {
  icon: IconId
  /** Pixels; the interface's icons are 16, under a finger 20. */
  size?: number
  className?: string
  /** The solid form, where the set has one for a state that is on. */
  filled?: boolean
  mirror?: boolean
  style?: CSSProperties
  /** What it says to those who can't see it; without a label it is decoration. */
  label?: string
  /** Also says so to those who can't see it. */
  tooltip?: Tooltip
}

/** One picture in the colour of its text. */
export function UiIcon({ tooltip, ...props }: UiIconProps) {
  if (tooltip === undefined) return <Picture {...props} />
  return (
    <UiTooltip {...tooltipOptions(tooltip)}>
      <Picture label={tooltipText(tooltip)} {...props} />
    </UiTooltip>
  )
}

function Picture({ icon, size = 16, className, filled = false, mirror = false, style, label }: UiIconProps) {
  const [set, name] = splitIconId(icon)
  const shared = {
    width: size,
    height: size,
    className: cn('tw:shrink-0', className),
    style: mirror ? { ...style, scale: '-1 1' } : style,
    ...(label ? { role: 'img', 'aria-label': label } : { 'aria-hidden': true }),
  }
  const lines = set === 'lucide' ? lucidePlace(name) : undefined
  if (lines)
    return (
      <svg viewBox="0 0 24 24" {...shared}>
        <use href={lines} />
      </svg>
    )
  const path = ownPath(set, name)
  if (path)
    return (
      <svg viewBox="0 0 16 16" fill="currentColor" {...shared}>
        <path d={path} fillRule="evenodd" />
      </svg>
    )
  const place = set === 'phosphor' ? phosphorPlace(name, filled) : undefined
  if (place === undefined) log.warn('NO ICON', icon)
  return (
    <svg viewBox="0 0 256 256" fill="currentColor" {...shared}>
      <use href={place ?? phosphorPlace('rabbit', false)} />
    </svg>
  )
}
