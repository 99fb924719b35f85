import type { Id } from '#domain/ids'
import { entityById, type ScheduleSettings, settingsOf } from '#domain/schedule'
import { event, view } from '#page/core'
import { formatDateMedium, UiDateField, UiDurationField, UiTimeField, UiWeekdayPicker, weekdays } from '#page/kit'
import { Figure, Heading } from './parts'

/** A board: what it was made from, and how it counts days and hours. */
export const BoardInspector = view<{ id: Id }>('production/board-inspector', ({ id }, context) => {
  const { subscribe, translate, dispatch } = context
  const document = subscribe('document')
  const board = document && entityById(document, 'schedule/board', id)
  if (!board) return null
  const { startDate, shootingWeekdays, dayLength, dayStart, minutesPerPage } = settingsOf(document, board)
  const disabled = !subscribe('can-edit-topic?')
  const save = <K extends keyof ScheduleSettings>(setting: K, value: ScheduleSettings[K]) =>
    dispatch(event('set-board-setting', { boardId: id, setting, value }))
  const dayStartName = translate('schedule.day-start', 'Day Start')
  return (
    <>
      <Heading
        title={board.title.text || translate('schedule.untitled-board', 'Untitled board')}
        below={translate('schedule.version', 'Schedule Version')}
      />
      <Figure name={translate('schedule.created', 'Created')}>
        {board.createdAt !== undefined && formatDateMedium(board.createdAt)}
      </Figure>
      <h3 className="tw:font-medium">{translate('schedule.board-settings', 'Board Settings')}</h3>
      <UiDurationField
        label={translate('schedule.day-length', 'Day Length')}
        value={dayLength}
        disabled={disabled}
        onChange={(minutes) => save('dayLength', minutes)}
      />
      <div className="tw:grid tw:gap-1">
        <span className="tw:font-medium">{dayStartName}</span>
        <UiTimeField
          aria-label={dayStartName}
          value={dayStart}
          disabled={disabled}
          onChange={(minutes) => save('dayStart', minutes)}
        />
      </div>
      <UiDurationField
        label={translate('schedule.hours-per-page', 'Hours per Page')}
        value={minutesPerPage}
        disabled={disabled}
        onChange={(minutes) => save('minutesPerPage', minutes)}
      />
      <div className="tw:grid tw:gap-1">
        <span className="tw:font-medium">{translate('schedule.working-days', 'Working Days')}</span>
        <UiWeekdayPicker
          aria-label={translate('schedule.working-days', 'Working Days')}
          disabled={disabled}
          value={shootingWeekdays.map((day) => weekdays[day - 1]!)}
          onChange={(days) =>
            save(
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
        onChange={(day) => save('startDate', day)}
      />
    </>
  )
})
