import { saveSetting, setting, view } from '#page/core'
import { cn, UiSwitch, UiWeekdayPicker, type Weekday, weekdays } from '#page/kit'

const presets: readonly { id: string; label: string; days: readonly Weekday[] }[] = [
  { id: 'every-day', label: 'Every day', days: weekdays },
  { id: 'weekdays', label: 'Weekdays', days: weekdays.slice(0, 5) },
  { id: 'weekends', label: 'Weekends', days: weekdays.slice(5) },
  { id: 'never', label: 'Never', days: [] },
]

/** The server sends mail on these days. */
export const Reminders = view('goals/reminders', (_props, { subscribe, dispatch, translate }) => {
  const schedule = subscribe('user-setting', setting('goals', 'writingSchedule')) ?? {}
  const days = weekdays.filter((day) => schedule[day])
  const isPaused = subscribe('email-preferences')?.kinds['writing-reminders'] === false
  const choose = (next: readonly Weekday[]) =>
    dispatch(
      saveSetting(
        setting('goals', 'writingSchedule'),
        Object.fromEntries(weekdays.map((day) => [day, next.includes(day)])),
      ),
    )
  return (
    <section>
      <h3 className="tw:pb-2 tw:font-medium">
        {translate('goals.remind', 'Remind me to write on the following days:')}
      </h3>
      <UiWeekdayPicker
        aria-label={translate('goals.remind', 'Remind me to write on the following days:')}
        value={days}
        onChange={choose}
      />
      <div className="tw:flex tw:flex-wrap tw:gap-x-4 tw:pt-2">
        {presets.map((preset) => {
          const chosen = preset.days.join() === days.join()
          return (
            <button
              key={preset.id}
              type="button"
              aria-pressed={chosen}
              className={cn(
                'tw:h-7 tw:font-medium tw:whitespace-nowrap tw:text-muted-foreground',
                chosen && 'tw:text-primary-text',
              )}
              onClick={() => choose(preset.days)}
            >
              {translate(`goals.${preset.id}`, preset.label)}
            </button>
          )
        })}
      </div>
      {days.length > 0 && (
        <label className="tw:flex tw:min-h-10 tw:items-center tw:justify-between" htmlFor="nag-me">
          {translate('goals.nag', "Nag me when I don't write")}
          <UiSwitch
            id="nag-me"
            checked={subscribe('user-setting', setting('goals', 'nagOff')) !== true}
            onChange={(on) => dispatch(saveSetting(setting('goals', 'nagOff'), !on))}
          />
        </label>
      )}
      {isPaused && days.length > 0 && (
        <p className="tw:pt-1 tw:text-xs tw:text-muted-foreground">
          {translate(
            'goals.paused',
            'Reminder emails are paused. Turn on Writing reminders in the settings to receive them.',
          )}
        </p>
      )}
    </section>
  )
})
