import type { Day } from '#domain/ids'
import { weekdayOf } from '#domain/schedule/dates'
import { currentStreak } from '#domain/writing-month'
import { type Translate, view } from '#page/core'
import { cn, dayToDate, formatMonthDay, UiIcon } from '#page/kit'
import { useFreshMonth } from './fresh-month'

const nameOf = (date: Day) => formatMonthDay(dayToDate(date))

export const daysInRow = (streak: number, translate: Translate): string =>
  streak === 1
    ? translate('goals.one-day', '1 day in a row')
    : translate('goals.in-a-row', '%1 days in a row', [streak])

/** The thirty days before today: those on which something was written, and how many follow each other until now. */
export const Streaks = view('goals/streaks', (_props, { subscribe, translate }) => {
  const known = subscribe('writing-month')?.streaks
  if (!known || known.length === 0) return null
  const days = known.slice(0, -1)
  const streak = currentStreak(known)
  const streakBegins = days.length - streak + (known.at(-1)!.written ? 1 : 0)
  const first = days.findIndex((day) => day.written)
  const last = days.findLastIndex((day) => day.written)
  // The same columns as those of the days on which somebody is reminded.
  const column = (place: number) => (weekdayOf(days[0]!.date) - 1 + place) % 7
  return (
    <section className="tw:px-4 tw:pt-3 tw:pb-4">
      <div className="tw:flex tw:items-baseline tw:justify-between">
        <h3 className="tw:font-medium">
          {streak > 0 ? daysInRow(streak, translate) : translate('goals.last-days', 'Days with writing')}
        </h3>
        <small className="tw:text-xs tw:text-faint-foreground">
          {translate('goals.days', '%1 / %2 days', [streak, known.filter((day) => day.written).length])}
        </small>
      </div>
      <small className="tw:text-xs tw:text-faint-foreground">
        {nameOf(days[0]!.date)} - {nameOf(days.at(-1)!.date)}
      </small>
      <ol className="tw:mt-2 tw:grid tw:grid-cols-7 tw:gap-y-0.5 tw:text-xs tw:tabular-nums">
        {days.map(({ date, written: isWritten }, place) => {
          const isGap = !isWritten && place > first && place < last && first >= 0
          const inStreak = place >= streakBegins
          return (
            <li
              key={date}
              title={nameOf(date)}
              className={cn(
                'tw:grid tw:h-6 tw:place-items-center tw:text-muted-foreground',
                inStreak && 'tw:bg-primary-wash tw:text-primary-text',
                inStreak && (place === streakBegins || column(place) === 0) && 'tw:rounded-l-full',
                inStreak && (place === days.length - 1 || column(place) === 6) && 'tw:rounded-r-full',
              )}
              style={place === 0 ? { gridColumnStart: column(0) + 1 } : undefined}
            >
              {isWritten ? (
                <UiIcon icon="phosphor/check" size={14} />
              ) : isGap ? (
                <UiIcon icon="phosphor/x" size={14} />
              ) : (
                Number(date.slice(8))
              )}
              {(isWritten || isGap) && <span className="tw:sr-only">{nameOf(date)}</span>}
            </li>
          )
        })}
      </ol>
    </section>
  )
})

/** On the desk of whoever has chosen days on which to write. */
export const StreaksCard = view('goals/streaks-card', (_props, { subscribe, dispatch }) => {
  useFreshMonth(dispatch)
  return subscribe('writing-month') ? (
    <div className="tw:mt-6 tw:w-85 tw:max-w-full tw:rounded-lg tw:border tw:border-border">
      <Streaks />
    </div>
  ) : null
})
