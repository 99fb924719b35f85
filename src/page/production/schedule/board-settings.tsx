import type { ScheduleSettings, settingsOf } from '#domain/schedule'
import { view } from '#page/core'
import { UiDateField, UiDurationField, UiTimeField, UiWeekdayPicker, weekdays } from '#page/kit'

interface BoardSettingsProps {
  settings: ReturnType<typeof settingsOf>
  disabled?: boolean
  onChange: <K extends keyof ScheduleSettings>(setting: K, value: ScheduleSettings[K]) => void
}

/** How a board counts days and hours. */
export const BoardSettings = view<BoardSettingsProps>('production/board-settings', (props, { translate }) => {
  const { settings, disabled = false, onChange } = props
  const { startDate, shootingWeekdays, dayLength, dayStart, minutesPerPage } = settings
  const dayStartName = translate('schedule.day-start', 'Day Start')
  return (
    <>
      <UiDurationField
        label={translate('schedule.day-length', 'Day Length')}
        value={dayLength}
        disabled={disabled}
        onChange={(minutes) => onChange('dayLength', minutes)}
      />
      <div className="tw:grid tw:gap-1">
        <span className="tw:font-medium">{dayStartName}</span>
        <UiTimeField
          aria-label={dayStartName}
          value={dayStart}
          disabled={disabled}
          onChange={(minutes) => onChange('dayStart', minutes)}
        />
      </div>
      <UiDurationField
        label={translate('schedule.hours-per-page', 'Hours per Page')}
        value={minutesPerPage}
        disabled={disabled}
        onChange={(minutes) => onChange('minutesPerPage', minutes)}
      />
      <div className="tw:grid tw:gap-1">
        <span className="tw:font-medium">{translate('schedule.working-days', 'Working Days')}</span>
        <UiWeekdayPicker
          aria-label={translate('schedule.working-days', 'Working Days')}
          disabled={disabled}
          value={shootingWeekdays.map((day) => weekdays[day - 1]!)}
          onChange={(days) =>
            onChange(
              'shootingWeekdays',
              days.map((day) => weekdays.indexOf(day) + 1) as ScheduleSettings['shootingWeekdays'],
            )
          }
        />
      </div>
      <UiDateField
        label={translate('schedule.starting-date', 'Starting Date')}
        value={startDate}
        off={disabled}
        onChange={(day) => onChange('startDate', day)}
      />
    </>
  )
})
