/*
 * Draws a table of resources against the dates of a board, with a code on each date on which a
 * resource is needed. DayOutOfDays flattens the groups by category into one list of rows, and for
 * each of them the list renders a Head or a Row, which subscribe on their own to what they show.
 * All three take the columns from shownColumns, and the widths come down as CSS variables of the
 * section, so that cells stand under their heads. CategoryChoice only sends an event; the table
 * follows because the groups change.
 */
import type { CSSProperties } from 'react'
import type { Id } from '#domain/ids'
import { type BoardDate, columnsShown, shownName, weeksOf } from '#domain/schedule'
import { event, type ViewContext, view } from '#page/core'
import { cn, oneTabStop, UiDropdown, WindowedList } from '#page/kit'
import { rowClass, rowProps } from '../board/row'
import { inspect } from '../board/row-menu'
import { asRow, asRowHead } from '../board/table-roles'
import { dateText, weekText } from '../board/texts'
import { grown } from '../board/type-size'
import { ResizeHandle } from '../views/resizing'
import { columns } from './columns'
import './day-out-of-days.css'

interface Place {
  boardId: Id
}

/**
 * Adds its key to each column that the view settings let through. Cells, heads and widths all come
 * from this one list, so they agree in number and order; a second way of choosing columns would
 * shift them against each other.
 */
const shownColumns = ({ subscribe }: ViewContext) =>
  columnsShown(columns, subscribe('view-settings', 'dood')).map((key) => ({ key, ...columns[key]! }))

/**
 * One date of one resource. The code H gets the class hold, and any other code gets work. Without
 * a code the cell is empty and has no title or label, while off and away are still marked, as they
 * don't depend on the code.
 */
const Cell = ({ date: { date, isOff }, code, isAway }: { date: BoardDate; code?: string; isAway: boolean }) => (
  <span
    role="cell"
    className={cn(isOff && 'off', code && (code === 'H' ? 'hold' : 'work'), isAway && 'away')}
    {...(code && { title: dateText(date), 'aria-label': `${code}, ${dateText(date)}` })}
  >
    {code}
  </span>
)

/**
 * One resource with its number, its name, the further columns and a cell for each date. The cells
 * follow board-dates, as the heads do, and look up their code by date, so a date without a code
 * still takes its place in the grid.
 */
const Row = view<Place & { id: Id }>('production/dood-row', ({ boardId, id }, context) => {
  const { subscribe, translate } = context
  const days = subscribe('resource-days', boardId, id)
  const resource = subscribe('resource', id)
  // The days are missing as long as the board's index is, and the resource can be gone while its
  // row is still listed; in both cases nothing is drawn.
  if (!days || !resource) return null
  const name = shownName(resource) || translate('schedule.unnamed', 'Unnamed resource')
  const strips = subscribe('scheduled-strips-of', boardId, id)
  // Gathered once for the whole row, since each column calls its text function twice below, for
  // the title and for the content.
  const needed = { days, strips, coveredDates: subscribe('covered-dates', boardId, id) }
  return (
    <div
      data-row={id}
      {...rowProps(context, { boardId, id, name, menu: () => [inspect(context, id)], isFixed: true })}
      className={cn('dood-row', rowClass(context, id))}
    >
      <div className="fixed">
        <span role="cell">
          <button type="button" data-grip aria-label={name}>
            {resource.categoryNumber}
          </button>
        </span>
        <span {...asRowHead()} className="tw:written">
          {name}
        </span>
      </div>
      <div className="more">
        {shownColumns(context).map(({ key, text, isTotal }) => (
          <span key={key} role="cell" className={cn(isTotal && 'total')} title={text(needed, translate)}>
            {text(needed, translate)}
          </span>
        ))}
      </div>
      {subscribe('board-dates', boardId).map((date) => (
        <Cell key={date.date} date={date} code={days.codes[date.date]} isAway={days.away.has(date.date)} />
      ))}
    </div>
  )
})

/** The name of a category with the weeks, the dates, and what stands in the columns. */
const Head = view<Place & { categoryId: Id }>('production/dood-head', ({ boardId, categoryId }, context) => {
  const { subscribe, translate } = context
  const dates = subscribe('board-dates', boardId)
  const shown = shownColumns(context)
  // The same names stand above each category: a column has one head.
  const head = subscribe('dood-groups', boardId)[0]?.categoryId === categoryId ? 'columnheader' : 'cell'
  // Places of the total columns in the grid, counted from 1. With strips, availability, work and
  // hold shown this is [3, 4], and the joint head "Total Days" gets the grid column 3 / 5, as the
  // end line lies behind the last one. It covers whatever is between the first and the last, so
  // the totals have to stand side by side.
  const totals = shown.flatMap(({ isTotal }, index) => (isTotal ? [index + 1] : []))
  return (
    <>
      <div {...asRow} className="dood-row category">
        <div className="fixed">
          <span {...asRowHead(2 + shown.length)}>
            {subscribe('resource-categories').find(({ id }) => id === categoryId)?.label}
          </span>
        </div>
        <div className="more" />
        {weeksOf(dates).map((week) => {
          // Takes the first and the last date without a check, so a week has to hold at least one
          // date. The cell then spans as many date columns as the week has dates.
          const text = weekText({ from: week[0]!.date, to: week.at(-1)!.date })
          return (
            <span
              key={week[0]!.date}
              role="cell"
              aria-colspan={week.length}
              title={text}
              style={{ '--dates': week.length } as CSSProperties}
            >
              {text}
            </span>
          )
        })}
      </div>
      <div {...asRow} className="dood-row dates">
        <div className="fixed">
          <span role="cell" aria-colspan={2 + shown.length - totals.length} />
        </div>
        <div className="more">
          {totals.length > 0 && (
            <span
              role="cell"
              aria-colspan={totals.length}
              className="total"
              style={{ gridColumn: `${totals[0]} / ${totals.at(-1)! + 1}` }}
            >
              {translate('dood.total-days', 'Total Days')}
            </span>
          )}
        </div>
        {dates.map(({ date, isOff }) => (
          <span key={date} role={head} title={dateText(date)} className={cn(isOff && 'off')}>
            {dateText(date, 'weekday')}
            <b>{Number(date.slice(-2))}</b>
          </span>
        ))}
      </div>
      <div {...asRow} className="dood-row heads">
        <div className="fixed">
          <span role={head}>{translate('dood.column-number', 'No.')}</span>
          <span role={head} className="tw:relative">
            {translate('dood.column-name', 'Name')}
            <ResizeHandle part="name" side="right" least={64} />
          </span>
        </div>
        <div className="more">
          {shown.map(({ key, label, isTotal }) => (
            <span key={key} role={head} className={cn('tw:relative', isTotal && 'total')}>
              {label(translate)}
              {!isTotal && <ResizeHandle part={key} side="right" least={64} />}
            </span>
          ))}
        </div>
        {dates.map(({ date, isOff, number }) => (
          <span key={date} role="cell" className={cn(isOff && 'off')}>
            {number}
          </span>
        ))}
      </div>
    </>
  )
})

/** Who and what is needed on which date. */
export const DayOutOfDays = view<Place>('production/day-out-of-days', ({ boardId }, context) => {
  const { subscribe, translate } = context
  const groups = subscribe('dood-groups', boardId)
  // Puts the head of each category before its resources: two categories with 2 and 1 resources
  // give 5 rows. A head carries categoryId and a resource carries id, and the list below tells
  // them apart by whether there is an id.
  const rows = groups.flatMap(({ categoryId, resourceIds }) => [{ categoryId }, ...resourceIds.map((id) => ({ id }))])
  // Holds widths by the key of the column, and under "name" that of the name column, which is 180
  // wide until a size is stored.
  const sizes = subscribe('schedule-sizes')
  // Totals keep the width from their definition, just as their heads have no handle to drag; the
  // others take a stored size first.
  const widths = shownColumns(context).map(({ key, width, isTotal }) => (isTotal ? width : (sizes[key] ?? width)))
  return (
    <section
      aria-label={translate('dood.title', 'Day Out of Days')}
      className="strip-list tw:h-full tw:rounded-sheet tw:bg-page tw:shadow-page"
      style={
        {
          '--fixed-columns': [52, sizes['name'] ?? 180].map(grown).join(' '),
          '--more-columns': widths.map(grown).join(' '),
        } as CSSProperties
      }
      onScrollCapture={({ target, currentTarget }) =>
        currentTarget.classList.toggle('scrolled-aside', (target as HTMLElement).scrollLeft > 0)
      }
    >
      <div role="table" aria-label={translate('dood.title', 'Day Out of Days')} className="tw:h-full" {...oneTabStop}>
        <WindowedList
          ofTable
          items={rows}
          // Of several categories each has dates of its own.
          fixedItems={groups.length === 1 ? 1 : 0}
          itemKey={(_index, row) => ('id' in row ? row.id : row.categoryId)}
          renderItem={(_index, row) =>
            'id' in row ? <Row boardId={boardId} id={row.id} /> : <Head boardId={boardId} categoryId={row.categoryId} />
          }
        />
      </div>
    </section>
  )
})

/** Which category is shown. */
export const CategoryChoice = view('production/dood-category', (_props, { subscribe, translate }) => {
  // Undefined stands for all categories. The entry that is made without a categoryId is then the
  // checked one, and the button falls back to its label.
  const shown = subscribe('dood-category')
  const tags = subscribe('resource-categories')
  const all = translate('dood.all', 'All')
  // One entry of the menu. The key "all" is for the menu alone; the event carries an undefined
  // categoryId, and its handler turns that into the stored value.
  const choice = (label: string, categoryId?: Id) => ({
    key: categoryId ?? 'all',
    label,
    radio: true,
    checked: categoryId === shown,
    event: event('select-dood-category', { categoryId }),
  })
  return (
    <UiDropdown
      variant="quiet"
      size="sm"
      caret
      label={tags.find(({ id }) => id === shown)?.label ?? all}
      items={[choice(all), ...tags.map(({ id, label }) => choice(label, id))]}
    />
  )
})
