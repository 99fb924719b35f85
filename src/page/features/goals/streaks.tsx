import type { Day } from '#domain/ids'
import { view } from '#page/core'
import { cn, dayToDate, formatMonthDay, UiIcon } from '#page/kit'
import { useFreshMonth } from './fresh-month'

const nameOf = (date: Day) => formatMonthDay(dayToDate(date))

/** The last thirty days: those on which something was written, and how many of them follow each other. */
export const Streaks = view('goals/streaks', (_props, { subscribe, translate }) => {
  const days = subscribe('writing-month')?.streaks
  if (!days || days.length === 0) return null
  const written = days.filter((day) => day.written)
  const streak = written.at(-1)?.streak ?? 0
  const first = days.findIndex((day) => day.written)
  const last = days.findLastIndex((day) => day.written)
  const isCurrent = streak > 0 && last === days.length - 1
  const inStreak = (place: number) => isCurrent && place > last - streak && place <= last
  return (
    <section className="tw:px-4 tw:pt-3 tw:pb-4">
      <div className="tw:flex tw:items-baseline tw:justify-between">
        <h3 className="tw:font-medium">
          {isCurrent
            ? streak === 1
              ? translate('goals.one-day', '1 day in a row')
              : translate('goals.in-a-row', '%1 days in a row', [streak])
            : translate('goals.last-days', 'Days with writing')}
        </h3>
        <small className="tw:text-xs tw:text-faint-foreground">
          {translate('goals.days', '%1 / %2 days', [isCurrent ? streak : 0, written.length])}
        </small>
      </div>
      <small className="tw:text-xs tw:text-faint-foreground">
        {nameOf(days[0]!.date)} - {nameOf(days.at(-1)!.date)}
      </small>
      <ol className="tw:mt-2 tw:grid tw:grid-cols-7 tw:gap-y-0.5 tw:text-xs tw:tabular-nums">
        {days.map(({ date, written: isWritten }, place) => {
          const isGap = !isWritten && place > first && place < last && first >= 0
          const [before, after] = [inStreak(place - 1), inStreak(place + 1)]
          return (
            <li
              key={date}
              title={nameOf(date)}
              className={cn(
                'tw:grid tw:h-6 tw:place-items-center tw:text-muted-foreground',
                inStreak(place) && 'tw:bg-primary-wash tw:text-primary-text',
                inStreak(place) && (!before || place % 7 === 0) && 'tw:rounded-l-full',
                inStreak(place) && (!after || place % 7 === 6) && 'tw:rounded-r-full',
              )}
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
