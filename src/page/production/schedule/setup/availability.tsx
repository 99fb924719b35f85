/*
 * Shows the date ranges in which a resource is available and, to somebody who may edit, a day
 * picker to change them. The first press is held in local state, and the second sends
 * `change-availability` with the range between the two. Nothing is changed here directly: the list
 * and the coloured days are both read from the resource in the document.
 */
import { useState } from 'react'
import type { Day, Id } from '#domain/ids'
import { type DateRange, entityById, isAvailable, settingsOf } from '#domain/schedule'
import { event, view } from '#page/core'
import { formatDay, UiDayPicker, UiKitButton } from '#page/kit'

const rangeText = ({ from, to }: DateRange) => (from === to ? formatDay(from) : `${formatDay(from)} – ${formatDay(to)}`)

/** When somebody or something can be there. Two days that are pressed are a range; what is in one already goes out. */
export const Availability = view<{ resourceId: Id }>('production/availability', ({ resourceId }, context) => {
  const { subscribe, dispatch, translate } = context
  const [first, setFirst] = useState<Day>()
  const document = subscribe('document')
  const resource = document && entityById(document, 'production/resource', resourceId)
  if (!resource) return null
  const { availability } = resource
  const { startDate } = settingsOf(document, entityById(document, 'schedule/board', subscribe('current-board-id')))
  // The picker opens at the start of the first listed range, or else at the start date in the
  // settings of the open board. With neither, `defaultMonth` isn't passed at all.
  const month = availability?.[0]?.from ?? startDate
  // A deleted resource still lists its ranges, but without the buttons and the picker.
  const canEdit = subscribe('can-edit-topic?') && !resource.deleted
  // With no availability set, no day counts as chosen, so the first range that is pressed is
  // added.
  const isChosen = (day: Day) => availability !== undefined && isAvailable(availability, day)
  const change = (range: DateRange, available: boolean) =>
    dispatch(event('change-availability', { resourceId, range, available }))
  // `first` is the value of this render, so the check after `setFirst` still sees the day pressed
  // before.
  const press = (day: Day) => {
    setFirst(first === undefined ? day : undefined)
    // Dates are taken away only if both ends are already available. With 3 to 10 listed, pressing
    // 5 and then 7 removes those days, while 5 and then 12 adds the range.
    if (first !== undefined) change({ from: first, to: day }, !isChosen(first) || !isChosen(day))
  }
  return (
    <div className="tw:grid tw:gap-2">
      {availability && (
        <ul>
          {availability.map((range) => (
            <li key={range.from} className="tw:flex tw:h-6.5 tw:items-center tw:justify-between tw:tabular-nums">
              {rangeText(range)}
              {canEdit && (
                <UiKitButton
                  variant="quiet"
                  size="xs"
                  icon="phosphor/x"
                  tooltip={translate('schedule.remove-dates', 'Remove these dates')}
                  onClick={() => change(range, false)}
                />
              )}
            </li>
          ))}
        </ul>
      )}
      {canEdit && (
        <>
          <UiDayPicker
            className="tw:-mx-3"
            aria-label={translate('schedule.available-dates', 'Available dates')}
            {...(month !== undefined && { defaultMonth: month })}
            selected={first}
            modifiers={{
              available: { days: isChosen, className: 'tw:bg-primary-wash tw:text-primary-text' },
            }}
            onSelect={(_selected, pressed) => press(pressed)}
          />
          <p className="tw:text-xs tw:text-faint-foreground">
            {first === undefined
              ? translate('schedule.choose-first-date', 'Choose the first date.')
              : isChosen(first)
                ? translate('schedule.choose-last-date-off', 'Choose the last date to take away, or this one again.')
                : translate('schedule.choose-last-date', 'Choose the last date.')}
          </p>
        </>
      )}
    </div>
  )
})
