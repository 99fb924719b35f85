import type { ReactNode } from 'react'
import { DayPicker, type DayPickerProps } from 'react-day-picker'
import type { Day } from '#domain/ids'
import { view } from '#page/core'
import { cn } from '../class-names'
import { UiIcon } from '../icon/icon'
import { dateToDay, dayToDate } from './day'

export interface DayRange {
  from?: Day | undefined
  to?: Day | undefined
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

const arrow =
  'tw:grid tw:size-7 tw:place-items-center tw:rounded-md tw:text-icon tw:hover:bg-light-ui-off tw:hover:text-foreground'

const classNames: DayPickerProps['classNames'] = {
  root: 'rdp-root tw:relative tw:p-3 tw:select-none',
  months: 'tw:flex tw:flex-wrap tw:gap-6',
  month: 'tw:flex tw:flex-col tw:gap-2',
  month_caption: 'tw:flex tw:h-7 tw:items-center tw:pl-2 tw:font-medium',
  nav: 'tw:absolute tw:top-3 tw:right-3 tw:flex tw:gap-0.5',
  button_previous: arrow,
  button_next: arrow,
  weekday: 'tw:size-8 tw:text-xs tw:font-normal tw:text-faint-foreground',
  day: 'tw:group/day tw:size-8 tw:text-sm tw:p-0 tw:text-center tw:tabular-nums',
  day_button:
    'tw:size-8 tw:rounded-md tw:hover:bg-light-ui-off tw:group-aria-selected/day:bg-primary tw:group-aria-selected/day:text-primary-foreground tw:disabled:text-faint-foreground tw:disabled:opacity-50 tw:disabled:hover:bg-transparent',
  today: 'tw:font-semibold tw:text-primary-text',
  outside: 'tw:opacity-40',
  range_middle:
    'tw:bg-primary-wash tw:[&>button]:rounded-none tw:[&>button]:bg-transparent! tw:[&>button]:text-foreground!',
  range_start: 'tw:rounded-l-md tw:bg-primary-wash',
  range_end: 'tw:rounded-r-md tw:bg-primary-wash',
  chevron: 'tw:hidden',
}

const components: DayPickerProps['components'] = {
  Chevron: ({ orientation }) => (
    <UiIcon icon={orientation === 'left' ? 'phosphor/caret-left' : 'phosphor/caret-right'} size={12} />
  ),
}

const PickerView = view<UiDayPickerProps<keyof Selections>>('editor.components.ui.dates/day-picker', (props) => {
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
    <DayPicker
      weekStartsOn={1}
      showOutsideDays
      classNames={classNames}
      components={components}
      className={cn(className)}
      {...rest}
      {...grid}
    />
  )
})

/** A month to choose days from. */
export const UiDayPicker = PickerView as unknown as <M extends keyof Selections = 'single'>(
  props: UiDayPickerProps<M>,
) => ReactNode
