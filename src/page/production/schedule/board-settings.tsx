/*
 * Draws the settings of a board as fields and hands each edit to `onChange` as one field with its
 * new value. It keeps no settings itself: what is shown comes from `settings`, so an edit stays
 * visible only if the caller passes it back in. Durations and times are written out as text and go
 * through a reader on their way back.
 */
import { durationText, type ScheduleSettings, type settingsOf } from '#domain/schedule'
import { type FieldChange, view } from '#page/core'
import { timeText, UiDateField, UiWeekdayPicker, weekdays } from '#page/kit'
import { ReadField } from './read-field'
import { readTime, readWorkingHours } from './readers'

interface BoardSettingsProps {
  settings: ReturnType<typeof settingsOf>
  disabled?: boolean
  /**
   * Leaves out that one field; the setting itself stays as it is.
   */
  hides?: 'minutesPerPage'
  onChange: (change: FieldChange<ScheduleSettings>) => void
}

/** How a board counts days and hours. */
export const BoardSettings = view<BoardSettingsProps>('production/board-settings', (props, { translate }) => {
  const { settings, disabled = false, hides, onChange } = props
  // `shootingWeekdays` counts from 1, the list `weekdays` from 0. Day 1 is picked as
  // `weekdays[0]`, and what is picked at index 4 is saved as 5; both directions have to shift by
  // the same one.
  const { startDate, shootingWeekdays, dayLength, dayStart, minutesPerPage } = settings
  // Called with a field's name while drawing, it gives the function that takes the value later. An
  // `undefined` value is passed on as well, so `onChange` has to cope with it.
  const save = (field: 'dayLength' | 'dayStart' | 'minutesPerPage') => (value: string | number | undefined) =>
    onChange({ field, value: value as number | undefined })
  return (
    <>
      <ReadField
        label={translate('schedule.day-length', 'Day Length')}
        text={durationText(dayLength)}
        read={readWorkingHours}
        disabled={disabled}
        save={save('dayLength')}
      />
      <ReadField
        label={translate('schedule.day-start', 'Day Start')}
        placeholder="08:00"
        text={timeText(dayStart)}
        read={readTime}
        disabled={disabled}
        save={save('dayStart')}
      />
      {hides !== 'minutesPerPage' && (
        <ReadField
          label={translate('schedule.hours-per-page', 'Hours per Page')}
          text={durationText(minutesPerPage)}
          read={readWorkingHours}
          disabled={disabled}
          save={save('minutesPerPage')}
        />
      )}
      <div className="tw:grid tw:gap-1.5">
        <span className="tw:text-sm tw:font-medium">{translate('schedule.working-days', 'Working Days')}</span>
        <UiWeekdayPicker
          aria-label={translate('schedule.working-days', 'Working Days')}
          disabled={disabled}
          value={shootingWeekdays.map((day) => weekdays[day - 1]!)}
          onChange={(days) =>
            onChange({
              field: 'shootingWeekdays',
              value: days.map((day) => weekdays.indexOf(day) + 1) as ScheduleSettings['shootingWeekdays'],
            })
          }
        />
      </div>
      <UiDateField
        label={translate('schedule.starting-date', 'Starting Date')}
        value={startDate}
        off={disabled}
        onChange={(day) => onChange({ field: 'startDate', value: day })}
      />
    </>
  )
})
