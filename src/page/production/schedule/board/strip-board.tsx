import type { Id } from '#domain/ids'
import type { RowList, SavedViewKind } from '#domain/schedule'
import { event, type ViewContext, view } from '#page/core'
import { cn, type DropPlace, dropArea, UiDropdown, UiKitButton, WindowedList } from '#page/kit'
import { itemsOf } from '../views/menus'
import { columns } from './columns'
import { DayRow } from './day-row'
import { rowKeys, rowKind } from './row'
import { SheetRow } from './sheet-row'
import { BannerRow, type RowProps, StripRow } from './strip-row'
import './board.css'

const rowsByKind: Readonly<Record<string, typeof StripRow>> = {
  'schedule/day': DayRow,
  'schedule/banner': BannerRow,
  'schedule/strip': StripRow,
  'schedule/sheet': SheetRow,
}

const Row = view<RowProps>('production/row', (props, { subscribe }) => {
  const Kind = rowsByKind[subscribe('paragraph-kind', props.id) ?? '']
  return Kind ? <Kind {...props} /> : null
})

interface HeadProps {
  kind: SavedViewKind
  first: string
  /** A press on a name puts the rows in its order. */
  sorts?: boolean
}

const Head = view<HeadProps>('production/board-head', ({ kind, first, sorts = false }, context) => {
  const { subscribe, dispatch, translate } = context
  const sort = subscribe('inbox-sort')
  const names = [
    ['number', first],
    ...subscribe('strip-columns', kind).map((key) => [key, columns[key]!.label(translate)]),
  ]
  return (
    <div className="board-head">
      <div className="board-row">
        {names.map(([key = '', name = '']) => {
          const place = sort.findIndex(({ column }) => column === key)
          const order = sorts && place >= 0 ? ` ${place + 1} ${sort[place]!.descending ? '↓' : '↑'}` : ''
          const className = key === 'pages' ? 'pages' : ''
          return sorts ? (
            <button
              key={key}
              type="button"
              className={cn('tw:text-left tw:hover:text-foreground', className)}
              onClick={() => dispatch(event('sort-inbox-by-column', { column: key }))}
            >
              {name + order}
            </button>
          ) : (
            <span key={key} className={className}>
              {name}
            </span>
          )
        })}
      </div>
    </div>
  )
})

/** The row behind which something goes that was let go here. */
function rowBefore(rows: readonly Id[], { side, rowId }: DropPlace): Id | undefined {
  if (rowId === undefined) return rows.at(-1)
  return side === 'before' ? rows[rows.indexOf(rowId) - 1] : rowId
}

const takesRows = ({ dispatch, system }: ViewContext, boardId: Id, list: RowList) =>
  dropArea({
    takes: [rowKind],
    rows: 'row',
    drop: ({ ids }, place) => {
      const rows = system.read(list === 'days' ? 'board-rows' : 'inbox-rows', boardId)
      dispatch(event('move-schedule-rows', { ids, boardId, list, after: rowBefore(rows, place) }))
    },
  })

const listClass = ({ subscribe }: ViewContext, kind: SavedViewKind) =>
  cn(
    'strip-list tw:flex tw:min-h-0 tw:flex-col',
    subscribe('strip-columns', kind).includes('episode') && 'with-episodes',
  )

/** Strips without a day, docked under the board. */
export const Inbox = view<{ boardId: Id; full?: boolean }>('production/inbox', ({ boardId, full = false }, context) => {
  const { subscribe, translate } = context
  const ids = subscribe('inbox-rows', boardId)
  const isClosed = !full && subscribe('ui-flag-open?', 'schedule-inbox-closed') === true
  const title = translate('schedule.unscheduled-count', 'Unscheduled Strips (%1)', [ids.length])
  const canEdit = subscribe('can-edit-topic?')
  return (
    <section
      ref={takesRows(context, boardId, 'inbox')}
      aria-label={translate('schedule.unscheduled', 'Unscheduled Strips')}
      className={cn(
        listClass(context, 'board'),
        'tw:rounded-t-sheet tw:shadow-page tw:data-drop-here:inset-ring-2 tw:data-drop-here:inset-ring-mark',
        full ? 'tw:h-full tw:bg-page' : 'tw:mt-2 tw:max-h-1/2 tw:shrink-0 tw:bg-page-read-only',
        !full && !isClosed && ids.length > 0 && 'tw:h-64',
      )}
    >
      <header className="tw:flex tw:h-8 tw:shrink-0 tw:items-center tw:px-2">
        {full ? (
          <h2 className="tw:px-3 tw:text-sm tw:font-medium">{title}</h2>
        ) : (
          <UiKitButton
            variant="quiet"
            size="sm"
            icon={isClosed ? 'phosphor/caret-down' : 'phosphor/caret-up'}
            aria-expanded={!isClosed}
            label={title}
            event={event('toggle-ui-flag', { key: 'schedule-inbox-closed' })}
          />
        )}
        {canEdit && (
          <>
            <UiKitButton
              className="tw:ml-auto"
              variant="quiet"
              size="sm"
              icon="phosphor/plus"
              label={translate('schedule.create-strip', 'Create Strip')}
              event={event('create-schedule-strip', { boardId })}
            />
            <UiDropdown
              variant="quiet"
              size="sm"
              icon="phosphor/dots-three"
              tooltip={translate('schedule.inbox-menu', 'More')}
              items={itemsOf(context, 'inboxMenu', { boardId, kind: subscribe('schedule-view') })}
            />
          </>
        )}
      </header>
      {!isClosed && ids.length === 0 && (
        <p className="tw:px-5 tw:pb-3 tw:text-muted-foreground tw:italic">
          {translate('schedule.none-unscheduled', 'No unscheduled strips')}
        </p>
      )}
      {!isClosed && ids.length > 0 && (
        <>
          <Head kind="board" first={translate('schedule.column-strip', 'Strip')} sorts />
          <div className="tw:min-h-0 tw:flex-1" {...rowKeys(context)}>
            <WindowedList
              className="strip-scroller"
              items={ids}
              itemKey={(_index, id) => id}
              renderItem={(_index, id) => <Row boardId={boardId} id={id} />}
            />
          </div>
        </>
      )}
    </section>
  )
})

export const Days = view<{ boardId: Id }>('production/days', ({ boardId }, context) => {
  const { subscribe, translate } = context
  return (
    <section
      ref={takesRows(context, boardId, 'days')}
      aria-label={translate('schedule.strip-board', 'Strip board')}
      className={cn(
        listClass(context, 'board'),
        'tw:h-full tw:rounded-sheet tw:bg-page tw:shadow-page tw:data-drop-here:inset-ring-2 tw:data-drop-here:inset-ring-mark',
      )}
    >
      <Head kind="board" first={translate('schedule.column-strip', 'Strip')} />
      <div className="tw:min-h-0 tw:flex-1" {...rowKeys(context)}>
        <WindowedList
          className="strip-scroller"
          items={subscribe('shown-rows', boardId)}
          itemKey={(_index, id) => id}
          renderItem={(_index, id) => <Row boardId={boardId} id={id} />}
          footer={
            subscribe('can-edit-topic?') && (
              <UiKitButton
                className="tw:m-2"
                variant="quiet"
                size="sm"
                icon="phosphor/plus"
                label={translate('schedule.add-day-break', 'Add day break')}
                event={event('add-board-day', { boardId })}
              />
            )
          }
        />
      </div>
    </section>
  )
})

/** Every scene that the board has strips of. */
export const Sheets = view<{ boardId: Id }>('production/sheets', ({ boardId }, context) => {
  const { subscribe, translate } = context
  return (
    <section
      aria-label={translate('schedule.all-sheets', 'All Sheets')}
      className={cn(listClass(context, 'sheet'), 'tw:h-full tw:rounded-sheet tw:bg-page tw:shadow-page')}
    >
      <Head kind="sheet" first={translate('schedule.column-sheet', 'Sheet')} />
      <div className="tw:min-h-0 tw:flex-1" {...rowKeys(context)}>
        <WindowedList
          className="strip-scroller"
          items={subscribe('shown-sheets', boardId)}
          itemKey={(_index, id) => id}
          renderItem={(_index, id) => <Row boardId={boardId} id={id} />}
        />
      </div>
    </section>
  )
})
