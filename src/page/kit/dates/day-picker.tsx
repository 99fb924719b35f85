import { type ReactNode, Suspense } from 'react'
import type { DayPickerProps } from 'react-day-picker'
import type { Day } from '#domain/ids'
import { view } from '#page/core'
import { cn } from '../class-names'
import { lazyPart } from '../lazy-part'
import { dateToDay, dayToDate } from './day'

export interface DayRange {
  from?: Day
  to?: Day
}

interface Selections {
  single: Day | undefined
  multiple: readonly Day[]
  range: DayRange | undefined
}

export interface UiDayPickerProps<M extends keyof Selections = 'single'> {
  mode?: M
  selected?: Selections[M]
  /** With what is chosen now and the day that was pressed. */
  onSelect?: (selected: Selections[M], pressed: Day) => void
  /** Days that can't be chosen. */
  disabled?: (day: Day) => boolean
  /** Days that look different, each kind with its class. */
  modifiers?: Readonly<Record<string, { days: (day: Day) => boolean; className: string }>>
  defaultMonth?: Day
  numberOfMonths?: number
  /** The keyboard begins at the chosen day, or at today. */
  autoFocus?: boolean
  'aria-label'?: string
  className?: string
}

const toDates = (selected: Selections[keyof Selections]): unknown => {
  if (selected === undefined) return undefined
  if (typeof selected === 'string') return dayToDate(selected)
  if (Array.isArray(selected)) return selected.map(dayToDate)
  const { from, to } = selected as DayRange
  return { from: from && dayToDate(from), to: to && dayToDate(to) }
}

const toDays = (selected: unknown): Selections[keyof Selections] => {
  if (selected === undefined) return undefined
  if (selected instanceof Date) return dateToDay(selected)
  if (Array.isArray(selected)) return selected.map(dateToDay)
  const { from, to } = selected as { from?: Date; to?: Date }
  return { from: from && dateToDay(from), to: to && dateToDay(to) }
}

const MonthGrid = lazyPart(async () => (await import('./month-grid')).loadMonthGrid())

const PickerView = view<UiDayPickerProps<keyof Selections>>('kit/picker-view', (props) => {
  const { mode = 'single', selected, onSelect, disabled, modifiers = {}, defaultMonth, className, ...rest } = props
  const kinds = Object.entries(modifiers)
  const first = toDates(selected) as Date | Date[] | { from?: Date } | undefined
  const firstDate = Array.isArray(first) ? first[0] : first instanceof Date ? first : first?.from
  const grid = {
    mode,
    selected: toDates(selected),
    onSelect: (next: unknown, pressed: Date) => onSelect?.(toDays(next), dateToDay(pressed)),
    disabled: disabled && ((date: Date) => disabled(dateToDay(date))),
    modifiers: Object.fromEntries(kinds.map(([name, { days }]) => [name, (date: Date) => days(dateToDay(date))])),
    modifiersClassNames: Object.fromEntries(kinds.map(([name, kind]) => [name, kind.className])),
    defaultMonth: defaultMonth ? dayToDate(defaultMonth) : firstDate,
  } as DayPickerProps
  return (
    // As large as a month, so that nothing moves when the grid is there.
    <Suspense
      fallback={<div className={cn('tw:h-71 tw:w-62 tw:touch:h-93 tw:touch:w-[min(332px,100dvw-80px)]', className)} />}
    >
      <MonthGrid className={cn(className)} {...rest} {...grid} />
    </Suspense>
  )
})

/** A month to choose days from. */
export const UiDayPicker = PickerView as unknown as <M extends keyof Selections = 'single'>(
  props: UiDayPickerProps<M>,
) => ReactNode
