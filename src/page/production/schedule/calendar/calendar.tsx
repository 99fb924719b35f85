/*
 * Shows a board as a month of dates, with the strips and banners of a day inside its cell.
 * Calendar takes the list of dates, lays them out by weeks of seven and gives each to a DateCell,
 * which looks up its day and draws an Item per id. One drop area around the whole month handles
 * moved rows, finding its targets by the `data-row` and `data-column` attributes of the cells and
 * items. MonthChoice stands apart from the grid and changes the month through an event.
 */
import type { CSSProperties } from 'react'
import type { Id } from '#domain/ids'
import { clockText } from '#domain/schedule'
import { event, type ViewContext, view } from '#page/core'
import { cn, contextMenuHandler, dropArea, oneTabStop, UiKitButton } from '#page/kit'
import { gripState, rowClass, rowKind, rowProps } from '../board/row'
import { dateMenu, rowMenu } from '../board/row-menu'
import { rowBefore } from '../board/strip-board'
import { groupColor, WarningSign } from '../board/strip-row'
import { dateText } from '../board/texts'
import { type CalendarDate, monthAfter } from './state'
import './calendar.css'

interface Place {
  boardId: Id
}

/**
 * Serves strips and banners alike: `texts` exists only for a strip, and its absence means the name
 * comes from the banner's content.
 */
const Item = view<Place & { id: Id }>('production/calendar-item', ({ boardId, id }, context) => {
  const { subscribe, translate } = context
  const texts = subscribe('strip-texts', id)
  const banner = subscribe('paragraph-text', id, 'content')
  const groupId = subscribe('strip-group', id)
  if (!subscribe('row-visible?', 'calendar', id)) return null
  const name = texts ? translate('schedule.strip', 'Strip %1', [texts.number]) : (banner?.text ?? '')
  const written = texts ? texts.set : name
  const { start, travel = 0, end = 0 } = subscribe('strip-entry', id)?.times ?? {}
  // The time shown is when work on the strip begins, after the travel that its start includes: a
  // start of 480 with 30 of travel shows the clock at 510. Without a start no time appears,
  // neither in the row nor in its title.
  const begins = start === undefined ? undefined : clockText(start + travel)
  const hasColor = texts && !subscribe('view-settings', 'calendar').hideColors
  // `role` stands after the spread so that it replaces the row role from rowProps, which makes
  // sense only inside a table.
  return (
    <div
      data-row={id}
      {...rowProps(context, { boardId, id, name, menu: () => rowMenu(context, boardId, id) })}
      role="none"
      className={cn(
        'event',
        rowClass(context, id),
        texts && 'strip',
        texts?.omitted && 'omitted',
        groupId && 'grouped',
      )}
      style={
        {
          ...(hasColor && { '--strip': subscribe('strip-color', id) }),
          ...(groupId !== undefined && { '--group': groupColor(groupId) }),
        } as CSSProperties
      }
    >
      <button type="button" data-grip aria-label={name} {...gripState(context, id)}>
        {texts?.number}
      </button>
      <span className="tw:written" title={begins ? `${written}, ${begins} – ${clockText(end)}` : written}>
        {written}
      </span>
      {begins && <time>{begins}</time>}
      {texts && <WarningSign id={id} />}
    </div>
  )
})

/** "Day 6" where a narrow column has no room for "of 59". */
const whatFits = (label: string) => label.replace(/(?<!\S)(\S+) (\S+)/g, '$1\u00a0$2')

/**
 * A date has a `dayId` only if the board has a day on it. Such a date gets a button that focuses
 * the day; another gets a menu button for editors and plain text for everyone else. whatFits ties
 * words in pairs, so "Day 6 of 59" can break only before "of" and a narrow column keeps "Day 6"
 * whole.
 */
const DateCell = view<Place & CalendarDate>('production/calendar-date', (props, context) => {
  const { boardId, date, dayId, isOff, isOutside } = props
  const { subscribe, dispatch, translate } = context
  const day = dayId === undefined ? undefined : subscribe('day-entry', dayId)
  // The last two characters of the date as a number, which drops the leading zero: "2026-05-04"
  // gives 4.
  const number = <span>{Number(date.slice(-2))}</span>
  const canEdit = subscribe('can-edit-topic?')
  const menu = () => dateMenu(context, boardId, date) as never
  const free = (
    <>
      {/* Where both words have no room, they are on the next line, which nobody sees. */}
      <span>{isOff && `\u200b${whatFits(translate('schedule.day-off', 'Day OFF'))}`}</span>
      {number}
    </>
  )
  return (
    <section
      aria-label={dateText(date)}
      data-column={dayId}
      className={cn(isOff && 'off', isOutside && 'outside')}
      {...(canEdit && { onContextMenu: contextMenuHandler(context, menu()) })}
    >
      {day ? (
        <button
          type="button"
          data-row={dayId}
          className="date day"
          aria-current={subscribe('focused-column', dayId!) === undefined ? undefined : true}
          onClick={() => dispatch(event('focus-schedule-entity', { entityId: dayId }))}
        >
          <span>{whatFits(translate('schedule.day-of', 'Day %1 of %2', [day.number, day.count]))}</span>
          {number}
        </button>
      ) : canEdit ? (
        <button
          type="button"
          className="date"
          aria-haspopup="menu"
          onClick={({ currentTarget }) => {
            // The menu opens at the lower left corner of the button and not at the pointer, since
            // a click from the keyboard has no useful position.
            const { left, bottom } = currentTarget.getBoundingClientRect()
            dispatch(event('open-context-menu', { position: [left, bottom], items: menu() }))
          }}
        >
          {free}
        </button>
      ) : (
        <p className="date">{free}</p>
      )}
      {day?.itemIds.map((id) => (
        <Item key={id} boardId={boardId} id={id} />
      ))}
    </section>
  )
})

/** Strips go between others, or into a day; in front of its head is the day before. */
const takesStrips = ({ dispatch, system }: ViewContext, boardId: Id) =>
  dropArea({
    takes: [rowKind],
    rows: 'row',
    // The head button of a day carries the day's id as its row, and the section around it carries
    // the same id as its column, so equal ids mean the head. Strips can go only behind it, which
    // makes them the first of that day.
    sides: (_dragged, { rowId, columnId }) => (rowId === columnId ? ['after'] : ['before', 'after']),
    // The rows are read at the moment of the drop and not when the area is set up, so the place is
    // found in their current order.
    drop: ({ ids }, place) =>
      dispatch(
        event('move-schedule-rows', {
          ids,
          boardId,
          list: 'days',
          after: rowBefore(system.read('board-rows', boardId), place),
        }),
      ),
  })

/** The days of a board in their month, each with its strips. */
export const Calendar = view<Place>('production/calendar', ({ boardId }, context) => {
  const { subscribe, translate } = context
  // The grid relies on this list starting at the first weekday and running without gaps, as
  // position alone decides the column.
  const dates = subscribe('calendar-dates', boardId)
  // Weekdays on which nobody works leave their room to the others.
  const weekdays = dates.slice(0, 7).map((_, weekday) => {
    // Dates of other weekdays pass by the first test, so for weekday 6 only the entries 6, 13, 20
    // and so on count. One working date among them, or one that has a day even though it is off,
    // keeps the column at full width.
    const isFree = dates.every(({ isOff, dayId }, index) => index % 7 !== weekday || (isOff && dayId === undefined))
    return isFree ? 'minmax(0, 56px)' : 'minmax(0, 1fr)'
  })
  return (
    <section
      aria-label={translate('calendar.title', 'Calendar')}
      className="strip-list month tw:h-full tw:overflow-auto tw:rounded-sheet tw:shadow-page"
      style={{ '--weekdays': weekdays.join(' ') } as CSSProperties}
      ref={takesStrips(context, boardId)}
      {...oneTabStop}
    >
      {dates.slice(0, 7).map(({ date }) => (
        <p key={date}>{dateText(date, 'weekday')}</p>
      ))}
      {dates.map((each) => (
        <DateCell key={each.date} boardId={boardId} {...each} />
      ))}
    </section>
  )
})

/** Which month is shown, and the way to the others. */
export const MonthChoice = view('production/month-choice', (_props, { subscribe, translate }) => {
  const boardId = subscribe('current-board-id')
  // The choice belongs to the calendar alone, so it vanishes in the other views and when no board
  // is open.
  if (boardId === undefined || subscribe('schedule-view') !== 'calendar') return null
  const month = subscribe('calendar-month', boardId)
  // A count of -1 or 1 is added to the month shown, and the button carries the finished event.
  const step = (count: number, icon: 'phosphor/caret-left' | 'phosphor/caret-right', tooltip: string) => (
    <UiKitButton
      variant="quiet"
      size="sm"
      icon={icon}
      tooltip={tooltip}
      event={event('show-calendar-month', { month: monthAfter(month, count) })}
    />
  )
  return (
    <span className="tw:ml-4 tw:inline-flex tw:items-center tw:gap-1 tw:font-medium">
      {step(-1, 'phosphor/caret-left', translate('calendar.previous-month', 'Previous month'))}
      <span aria-live="polite">{dateText(month, 'month')}</span>
      {step(1, 'phosphor/caret-right', translate('calendar.next-month', 'Next month'))}
    </span>
  )
})
