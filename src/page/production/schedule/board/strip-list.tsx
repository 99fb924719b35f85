/*
 * Draws a board as a table: a row of column names above a list that shows an id with the component
 * for its paragraph kind. StripList works out the column layout from the view's columns, pins and
 * stored widths, and puts it as a style on the element around both head and rows, so the two
 * follow the same measures. That element also catches the sideways scrolling of the list and
 * passes it on to the head, which stands outside the scroller.
 */
import type { ReactNode, UIEvent } from 'react'
import type { Id } from '#domain/ids'
import type { SavedViewKind, StripColumn } from '#domain/schedule'
import { event, view } from '#page/core'
import { cn } from '#page/kit'
import { ResizeHandle } from '../views/resizing'
import { columnLayout, pinnedAt } from './column-layout'
import { columns } from './columns'
import { DayRow } from './day-row'
import { rowKeys } from './row'
import { RowList } from './row-list'
import { SheetRow } from './sheet-row'
import { BannerRow, type RowProps, StripRow } from './strip-row'
import { asColumnHead, asRow } from './table-roles'
import './board.css'

/**
 * Keyed by the kind of the paragraph. An id whose kind is not listed here draws nothing, so a new
 * kind of row needs an entry.
 */
const rowsByKind: Readonly<Record<string, typeof StripRow>> = {
  'schedule/day': DayRow,
  'schedule/banner': BannerRow,
  'schedule/strip': StripRow,
  'schedule/sheet': SheetRow,
}

const Row = view<RowProps>('production/row', (props, { subscribe }) => {
  const Kind = rowsByKind[subscribe('paragraph-kind', props.id) ?? '']
  // Who holds a row sees the others where they were, also those that are gone meanwhile.
  return Kind && <Kind {...props} />
})

interface HeadProps {
  kind: SavedViewKind
  first: string
  /** A press on a name puts the rows in its order. */
  sorts?: boolean
}

/**
 * A plain name where the list can't be sorted, a button where it can. The number column gets no
 * resize handle.
 */
const HeadCell = view<Omit<HeadProps, 'kind' | 'first'> & { column: StripColumn; name: string; isPinned: boolean }>(
  'production/head-cell',
  ({ column, name, sorts = false, isPinned }, { subscribe, dispatch }) => {
    const sort = subscribe('inbox-sort')
    // The rank of this column among the sort criteria, or -1 if the rows aren't sorted by it. A
    // column that comes second and descends gets " 2 ↓" behind its name.
    const place = sort.findIndex((each) => each.column === column)
    const order = sorts && place >= 0 ? ` ${place + 1} ${sort[place]!.descending ? '↓' : '↑'}` : ''
    return (
      <span
        {...asColumnHead}
        className={cn(column, isPinned && 'pinned')}
        style={isPinned ? pinnedAt(column) : undefined}
      >
        {sorts ? (
          <button
            type="button"
            className="tw:hover:text-foreground"
            onClick={() => dispatch(event('sort-inbox-by-column', { column }))}
          >
            {name + order}
          </button>
        ) : (
          name
        )}
        {column !== 'number' && <ResizeHandle part={column} side="right" least={32} />}
      </span>
    )
  },
)

const Head = view<HeadProps>('production/board-head', ({ kind, first, sorts }, { subscribe, translate }) => {
  const { pinnedColumns } = subscribe('view-settings', kind)
  return (
    <div className="board-head">
      <div {...asRow} className="board-row">
        <HeadCell column="number" name={first} sorts={sorts} isPinned={false} />
        {subscribe('strip-columns', kind).map((column) => (
          <HeadCell
            key={column}
            column={column}
            name={columns[column]!.label(translate)}
            sorts={sorts}
            isPinned={pinnedColumns?.[column] === true}
          />
        ))}
      </div>
    </div>
  )
})

/** The names of the columns go along with their rows; what is pinned stays only where something goes by below it. */
function followSideways({ target, currentTarget }: UIEvent<HTMLElement>): void {
  // Scroll events don't bubble, so the table listens in the capture phase and hears every scroller
  // inside it. Without this test the head, which itself scrolls when its scrollLeft is set below,
  // would be taken for the list.
  if (!(target instanceof Element) || !target.matches('.strip-scroller')) return
  currentTarget.querySelector('.board-head')!.scrollLeft = target.scrollLeft
  currentTarget.toggleAttribute('data-scrolled', target.scrollLeft > 0)
}

interface StripListProps extends HeadProps {
  boardId: Id
  ids: readonly Id[]
  footer?: ReactNode
}

/** Rows under the names of their columns, as the view says. */
export const StripList = view<StripListProps>('production/strip-list', (props, context) => {
  // What stays in `head` is `first` and `sorts`; `kind` is taken out because the subscriptions
  // below need it too, and is handed to Head separately.
  const { boardId, kind, ids, footer, ...head } = props
  const { subscribe } = context
  const style = columnLayout({
    columns: subscribe('strip-columns', kind),
    pinned: subscribe('view-settings', kind).pinnedColumns,
    widths: subscribe('schedule-sizes'),
    ...(!subscribe('has-synopses?') && { empty: ['synopsis'] }),
  })
  // Everything here that decides which rows are shown and in what order, as one string, so that
  // equal choices compare equal even when the subscriptions return new objects. The sort order
  // counts only where the head sorts, and the choice of sheets only for the sheet view.
  const chosenBy = JSON.stringify([
    subscribe('view-filters', kind),
    head.sorts && subscribe('inbox-sort'),
    kind === 'sheet' && subscribe('shown-sheets-of'),
  ])
  return (
    <div
      role="table"
      className="strip-list tw:flex tw:min-h-0 tw:flex-1 tw:flex-col"
      style={style}
      onScrollCapture={followSideways}
    >
      <Head kind={kind} {...head} />
      <div className="tw:min-h-0 tw:flex-1" {...rowKeys(context)}>
        <RowList
          ids={ids}
          chosenBy={chosenBy}
          lines={subscribe('row-lines')}
          renderRow={(id) => <Row boardId={boardId} id={id} />}
          footer={
            footer && (
              <div {...asRow}>
                <div role="cell">{footer}</div>
              </div>
            )
          }
        />
      </div>
    </div>
  )
})
