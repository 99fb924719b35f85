/*
 * Shows the settings of the schedule with two ways to finish. Each change is sent as
 * `set-schedule-setting` right away, and the fields show what `schedule-settings` then answers.
 * Both buttons send `finish-schedule-wizard`, so "Not now" doesn't take back what was already
 * changed; it only leaves the main board alone.
 */
import { event, view } from '#page/core'
import { UiKitButton } from '#page/kit'
import { BoardSettings } from '../board-settings'

/** Asks once how days and hours are counted. It stands above the board and leaves the keyboard where it is. */
export const ScheduleWizard = view('production/schedule-wizard', (_props, { subscribe, dispatch, translate }) => {
  // Asked without a board id, so these are the settings of the whole schedule and not those of the
  // open board.
  const settings = subscribe('schedule-settings')
  if (!settings) return null
  const title = translate('schedule.setup', 'Schedule settings')
  return (
    <section aria-label={title} className="tw:mb-2 tw:grid tw:gap-3 tw:rounded-lg tw:bg-popover tw:p-4 tw:shadow-small">
      <h2 className="tw:font-semibold">{title}</h2>
      <div className="tw:flex tw:flex-wrap tw:items-start tw:gap-x-6 tw:gap-y-3 tw:[&_[data-slot=field]]:w-32">
        <BoardSettings
          settings={settings}
          hides="minutesPerPage"
          onChange={(change) => dispatch(event('set-schedule-setting', change))}
        />
      </div>
      <div className="tw:flex tw:justify-end tw:gap-2">
        <UiKitButton
          variant="quiet"
          size="sm"
          label={translate('schedule.setup-later', 'Not now')}
          event={event('finish-schedule-wizard', { apply: false })}
        />
        <UiKitButton
          variant="primary"
          size="sm"
          label={translate('schedule.apply', 'Apply')}
          event={event('finish-schedule-wizard', { apply: true })}
        />
      </div>
    </section>
  )
})
