/*
 * Offers the days of the open board and hands back the id of the chosen one. With a text in all, a
 * further entry with an empty value stands first; it shows as chosen while dayId is none of the
 * board's days, and choosing it calls onChange with undefined.
 */
import type { Id } from '#domain/ids'
import { view } from '#page/core'
import { UiSelect, type UiSelectProps } from '#page/kit'

interface DaySelectProps extends Pick<UiSelectProps<string>, 'size' | 'className'> {
  dayId: Id | undefined
  /** Offers all of them, too; they are no day. */
  all?: string
  onChange: (dayId: Id | undefined) => void
}

/** One of the open board's days. */
export const DaySelect = view<DaySelectProps>('production/day-select', ({ dayId, all, onChange, ...look }, context) => {
  const { subscribe, translate } = context
  // Without an open board the list of days is empty, and the select is drawn all the same.
  const { dayIds = [], days = {} } = subscribe('board-index', subscribe('current-board-id') ?? '') ?? {}
  return (
    <UiSelect
      aria-label={translate('call-sheet.day', 'Day')}
      placeholder={translate('call-sheet.select-day', 'Select day...')}
      value={dayIds.includes(dayId ?? '') ? dayId : all && ''}
      options={[
        ...(all ? [{ value: '', label: all }] : []),
        ...dayIds.map((id) => ({
          value: id,
          label: translate('schedule.day-of', 'Day %1 of %2', [days[id]!.number, dayIds.length]),
        })),
      ]}
      onChange={(id) => onChange(id || undefined)}
      {...look}
    />
  )
})
