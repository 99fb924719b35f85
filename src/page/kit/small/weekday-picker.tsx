/*
 * Shows a toggle button for each weekday and hands the caller a complete new list with each click.
 * The choice lives with the caller, so a button changes its look only when a new `value` comes in.
 */
import { view } from '#page/core'
import { cn } from '../class-names'
import { type Weekday, weekdayLabels, weekdays } from '../dates/clock'

interface UiWeekdayPickerProps {
  /**
   * Its order doesn't matter, as days are only looked up in it.
   */
  value: readonly Weekday[]
  /**
   * Gets the days in the order of `weekdays`, not of the clicks. The clicked day is flipped and
   * the others stay: clicking the only chosen day gives an empty list.
   */
  onChange: (days: Weekday[]) => void
  disabled?: boolean
  'aria-label'?: string
}

/** Days of the week, any number of them. */
export const UiWeekdayPicker = view<UiWeekdayPickerProps>(
  'kit/ui-weekday-picker',
  ({ value, onChange, disabled, ...rest }, { translate }) => {
    const labels = weekdayLabels(translate)
    return (
      <div role="group" className="tw:flex tw:flex-wrap tw:gap-1" {...rest}>
        {weekdays.map((day) => (
          <button
            key={day}
            type="button"
            disabled={disabled}
            aria-pressed={value.includes(day)}
            className={cn(
              'tw:h-7 tw:min-w-10 tw:rounded-full tw:px-2 tw:text-center tw:text-xs tw:font-medium tw:capitalize tw:transition-colors tw:touch:h-11 tw:touch:min-w-11',
              value.includes(day)
                ? 'tw:bg-primary-wash tw:text-primary-text'
                : 'tw:bg-light-ui-off tw:text-muted-foreground tw:hover:tint',
            )}
            onClick={() => onChange(weekdays.filter((other) => (other === day) !== value.includes(other)))}
          >
            {labels[day]}
          </button>
        ))}
      </div>
    )
  },
)
