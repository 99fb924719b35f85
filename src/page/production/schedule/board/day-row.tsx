/*
 * Draws the row with which a shooting day begins: its name, its date with warnings, and its sums.
 * `DayRow` and `DateWithSigns` each subscribe to the same day entry by its id, so the date needs
 * nothing but the id from the row around it. Whoever may edit gets a menu on each date, while the
 * day as a whole has its own.
 */
import { durationText, workText } from '#domain/schedule'
import { view } from '#page/core'
import { cn, contextMenuHandler, UiIcon, UiTooltip } from '#page/kit'
import { readWorkingHours } from '../readers'
import { typedField } from '../typed-field'
import { Cell } from './cell'
import { columns } from './columns'
import { gripState, rowClass, rowProps } from './row'
import { dateMenu, dayMenu } from './row-menu'
import { ResourceNames, type RowProps, unavailableText } from './strip-row'
import { asRow, asRowHead } from './table-roles'
import { dateText, Eighths } from './texts'

/** The date, and what is wrong with it: the signs first, since there is seldom room for the words. */
const DateWithSigns = view<{ id: string }>('production/day-date', ({ id }, context) => {
  const { subscribe, translate } = context
  // Without an entry there is no date and no sign, rather than an error.
  const { date, isOverscheduled = false, unavailableResourceIds: missing = [] } = subscribe('day-entry', id) ?? {}
  const overscheduled = translate('schedule.overscheduled', 'This day is overscheduled.')
  const unavailable = unavailableText(context, missing.length)
  // The words have room for one problem, and the overscheduled day goes first. With that and 2
  // missing resources, both icons show, a 2 stands by the second, and the words speak of the
  // schedule alone. They are hidden from screen readers because the signs carry the same text as
  // labels.
  return (
    <>
      <span className="signs">
        <span>{date !== undefined && dateText(date)}</span>
        {isOverscheduled && (
          <span className="state">
            <UiIcon size={14} icon="phosphor/warning-circle" tooltip={overscheduled} />
          </span>
        )}
        {missing.length > 0 && (
          <UiTooltip label={<ResourceNames ids={missing} />}>
            <span className="state" role="img" aria-label={unavailable}>
              <UiIcon size={14} icon="phosphor/warning" />
              {isOverscheduled && missing.length}
            </span>
          </UiTooltip>
        )}
      </span>
      {(isOverscheduled || missing.length > 0) && (
        <span className="state words" aria-hidden>
          {isOverscheduled ? overscheduled : unavailable}
        </span>
      )}
    </>
  )
})

/** Where a day begins, with what it comes to; before it the dates that were taken off. */
export const DayRow = view<RowProps>('production/day-row', ({ boardId, id }, context) => {
  // The head reaches up to the first column with a sum. With `intExt`, `set`, `timeOfDay`,
  // `synopsis` and `cast` shown, `cast` is at index 4, and the strip's number adds one: 5 columns.
  // Where no sum is shown, `findIndex` gives -1, which is raised to 0, so the head still has the
  // number's column.
  const { subscribe, dispatch, translate } = context
  const day = subscribe('day-entry', id)
  if (!day) return null
  // `daysOffBefore` becomes one row per date, keyed by that date, so a date must not occur twice
  // in it. These rows have no grip and no id of their own.
  const { number, count, date, daysOffBefore, dayLength, eighths, isOverscheduled } = day
  const name = translate('schedule.day-of', 'Day %1 of %2', [number, count])
  const canEdit = subscribe('can-edit-topic?')
  // What it comes to stands in the columns of the strips' sums.
  const columnsBefore =
    1 +
    Math.max(
      0,
      subscribe('strip-columns', 'board').findIndex((key) => columns[key]?.isSum),
    )
  // Gives `false` to those who can't edit; spreading that adds no props, so the date simply has no
  // menu.
  const onDate = (each: string) =>
    canEdit && { onContextMenu: contextMenuHandler(context, dateMenu(context, boardId, each) as never) }
  // The rows are siblings without a wrapper, the days off first. The day length is a `Cell` with
  // the role `none`, since it stands inside a span that is the table cell already; `typedField`
  // supplies the `read` and `save` it needs.
  return (
    <>
      {daysOffBefore.map((off) => (
        <div key={off} {...asRow} className="board-row day off" {...onDate(off)}>
          <span {...asRowHead()} className="head">
            <span className="name">{translate('schedule.day-off', 'Day OFF')}</span>
            <span className="date">{dateText(off)}</span>
          </span>
        </div>
      ))}
      <div
        {...rowProps(context, { boardId, id, name, menu: () => dayMenu(context, id) })}
        className={cn('board-row day', isOverscheduled && 'over', rowClass(context, id))}
      >
        <span {...asRowHead(columnsBefore)} className="head">
          <button type="button" data-grip className="name" {...gripState(context, id)}>
            {name}
          </button>
          <span className="date" {...(date !== undefined && onDate(date))}>
            <DateWithSigns id={id} />
          </span>
        </span>
        <span role="cell" className="length cast">
          {translate('schedule.day-length', 'Day Length')}{' '}
          <Cell
            role="none"
            id={id}
            column="dayLength"
            text={durationText(dayLength)}
            label={translate('schedule.day-length', 'Day Length')}
            {...typedField('dayLength', readWorkingHours)(dispatch, id)}
          />
        </span>
        <span role="cell" className="pages">
          <Eighths eighths={eighths} />
        </span>
        <span role="cell" className="time">
          {workText(day)}
        </span>
      </div>
    </>
  )
})
