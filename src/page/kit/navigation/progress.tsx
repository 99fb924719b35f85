import type { ComponentProps } from 'react'
import { view } from '#page/core'
import { cn } from '../class-names'
import { colorValue } from '../color/colors'

const percentOf = (fraction: number) => Math.floor(100 * fraction + 0.5)

export interface UiProgressRingProps extends Omit<ComponentProps<'svg'>, 'radius'> {
  /** 1 is all of it; more is over the mark. */
  fraction: number
  /** Pixels. */
  radius?: number
  strokeWidth?: number
  noLabel?: boolean
  /** Smaller figures, for rings in a row. */
  small?: boolean
  /** Names of colours, in place of the usual ones. */
  colors?: { label?: string; progress?: string; over?: string }
  labelClassName?: string
}

/** A share as an arc that begins at the top. What is over 100 % is drawn once more, in the colour of a warning. */
export const UiProgressRing = (props: UiProgressRingProps) => {
  const { fraction, radius = 25, strokeWidth = 3, noLabel = false, ...more } = props
  const { small = false, colors = {}, labelClassName, className, ...rest } = more
  const percent = percentOf(fraction)
  const over = percent > 100
  const share = percent === 100 ? 100 : percent % 100
  const inner = radius - (strokeWidth - 1)
  const around = 2 * Math.PI * inner
  const circle = { cx: radius, cy: radius, r: inner, fill: 'none', strokeWidth }
  const arcColor = over ? colors.over : colors.progress
  const labelColor = over ? colors.over : colors.label
  return (
    <svg
      width={2 * radius}
      height={2 * radius}
      role="img"
      aria-label={`${percent}%`}
      className={cn('tw:shrink-0', className)}
      {...rest}
    >
      {!noLabel && (
        <text
          x={radius}
          y={radius}
          textAnchor="middle"
          dominantBaseline="central"
          className={cn(
            small ? 'tw:text-xs' : 'tw:text-sm',
            'tw:font-medium tw:tabular-nums',
            over ? 'tw:fill-destructive' : 'tw:fill-muted-foreground',
            labelClassName,
          )}
          style={labelColor === undefined ? undefined : { fill: colorValue(labelColor, 60) }}
        >
          {percent}%
        </text>
      )}
      <circle
        {...circle}
        className={over ? 'tw:stroke-destructive/20' : 'tw:stroke-ui-off'}
        style={over && colors.over ? { stroke: colorValue(colors.over, 10) } : undefined}
      />
      <circle
        {...circle}
        strokeDasharray={`${(share * around) / 100} ${around}`}
        transform={`rotate(-90) translate(${-2 * radius})`}
        className={cn('tw:transition-[stroke-dasharray]', over ? 'tw:stroke-destructive' : 'tw:stroke-mark')}
        style={arcColor === undefined ? undefined : { stroke: colorValue(arcColor) }}
      />
    </svg>
  )
}

export interface UiProgressBarProps {
  fraction: number
  /** Pixels. */
  height?: number
  /** Without the words above it. */
  noLabel?: boolean
  'aria-label'?: string
  className?: string
}

/** A share as a bar with a word about it. Above 100 % it tells how much is over; from 200 % on the bar is full. */
export const UiProgressBar = view<UiProgressBarProps>('kit/ui-progress-bar', (props, { translate }) => {
  const { fraction, height = 2, noLabel, className, ...rest } = props
  const percent = percentOf(fraction)
  const over = percent > 100
  const share = over ? percent - 100 : percent
  return (
    <div className={cn('tw:flex tw:flex-col tw:gap-1', className)}>
      {!noLabel && (
        <p
          className={cn(
            'tw:text-xs tw:tabular-nums',
            over ? 'tw:font-medium tw:text-destructive' : 'tw:text-faint-foreground',
          )}
        >
          {over
            ? translate('progress.over', '%1% over', [share])
            : translate('progress.done', '%1% completed', [share])}
        </p>
      )}
      <div
        role="progressbar"
        aria-valuenow={percent}
        aria-valuemin={0}
        aria-valuemax={100}
        className={cn('tw:w-full tw:overflow-hidden tw:rounded-full', over ? 'tw:bg-destructive/20' : 'tw:bg-ui-off')}
        style={{ height }}
        {...rest}
      >
        <div
          className={cn('tw:h-full tw:transition-[width]', over ? 'tw:bg-destructive' : 'tw:bg-mark')}
          style={{ width: `${Math.min(100, share)}%` }}
        />
      </div>
    </div>
  )
})
