/*
 * Lays out the three lists of the schedule: the days of a board, its strips without a day, and its
 * sheets. Each hands the ids it subscribes to on to `StripList`. Days and inbox are also drop
 * areas for rows: a drop is turned into the row it goes behind and sent as `move-schedule-rows`,
 * so the lists change only when their ids do. The sheets take no drops.
 */
import type { Id } from '#domain/ids'
import type { RowList } from '#domain/schedule'
import { event, type ViewContext, view } from '#page/core'
import { cn, type DropPlace, dropArea, UiDropdown, UiKitButton } from '#page/kit'
import { itemsOf } from '../views/menus'
import { ResizeHandle } from '../views/resizing'
import { rowKind } from './row'
import { StripList } from './strip-list'

/** The row behind which something goes that was let go here. */
export function rowBefore(rows: readonly Id[], { side, rowId }: DropPlace): Id | undefined {
  // Dropped on the area but on no row, it goes to the end. An empty list gives undefined here.
  if (rowId === undefined) return rows.at(-1)
  // With rows a, b, c, a drop before c gives b, and one after c gives c itself. Before a, the
  // index is -1 and the result undefined: no row comes before it.
  return side === 'before' ? rows[rows.indexOf(rowId) - 1] : rowId
}

/**
 * `list` decides both which rows are searched for the place and which list the event names, so the
 * two can't disagree.
 */
const takesRows = ({ dispatch, system }: ViewContext, boardId: Id, list: RowList) =>
  dropArea({
    takes: [rowKind],
    rows: 'row',
    drop: ({ ids }, place) => {
      // Read at the drop, so the place is found among the rows as they are then. For the days
      // these are `board-rows`, not the `shown-rows` that are drawn: if b is hidden between a and
      // c, a drop before c goes behind b.
      const rows = system.read(list === 'days' ? 'board-rows' : 'inbox-rows', boardId)
      dispatch(event('move-schedule-rows', { ids, boardId, list, after: rowBefore(rows, place) }))
    },
  })

const frame = 'tw:flex tw:flex-col tw:shadow-page tw:data-drop-here:inset-ring-2 tw:data-drop-here:inset-ring-mark'

/** Strips without a day, docked under the board. */
export const Inbox = view<{ boardId: Id; full?: boolean }>('production/inbox', ({ boardId, full = false }, context) => {
  const { subscribe, translate } = context
  const ids = subscribe('inbox-rows', boardId)
  // At full size there is no button to open the list again, so the flag is ignored. A flag that
  // was never set counts as open.
  const isClosed = !full && subscribe('ui-flag-open?', 'schedule-inbox-closed') === true
  // Governs the list, the fixed height and the handle together. Closed or empty, the docked inbox
  // has no set height and shrinks to its header and, when open, the line that says there is
  // nothing. With rows it takes the stored height, or 256 where none is stored.
  const isList = !isClosed && ids.length > 0
  const title = translate('schedule.unscheduled-count', 'Unscheduled Strips (%1)', [ids.length])
  // Decides only whether the buttons for creating and for more are there; the count and the list
  // are shown to everybody.
  const canEdit = subscribe('can-edit-topic?')
  return (
    <section
      ref={takesRows(context, boardId, 'inbox')}
      aria-label={translate('schedule.unscheduled', 'Unscheduled Strips')}
      className={cn(
        frame,
        'tw:rounded-t-sheet',
        full ? 'tw:h-full tw:bg-page' : 'tw:relative tw:mt-2 tw:max-h-1/2 tw:shrink-0 tw:bg-page-read-only',
      )}
      style={isList && !full ? { height: subscribe('schedule-sizes')['inbox'] ?? 256 } : undefined}
    >
      {isList && !full && <ResizeHandle part="inbox" side="top" least={96} />}
      <header className="tw:flex tw:min-h-8 tw:shrink-0 tw:flex-wrap tw:items-center tw:px-2">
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
          <span className="tw:ml-auto tw:flex">
            <UiKitButton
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
          </span>
        )}
      </header>
      {!isClosed && ids.length === 0 && (
        <p className="tw:px-5 tw:pb-3 tw:text-muted-foreground tw:italic">
          {translate('schedule.none-unscheduled', 'No unscheduled strips')}
        </p>
      )}
      {isList && (
        <StripList boardId={boardId} kind="board" first={translate('schedule.column-strip', 'Strip')} ids={ids} sorts />
      )}
    </section>
  )
})

/**
 * Draws the rows that are left after filtering, and unlike the inbox doesn't pass `sorts`. The
 * button for a new day is the footer of the list, so it scrolls along behind the last row, and it
 * is missing for those who can't edit.
 */
export const Days = view<{ boardId: Id }>('production/days', ({ boardId }, context) => {
  const { subscribe, translate } = context
  return (
    <section
      ref={takesRows(context, boardId, 'days')}
      aria-label={translate('schedule.strip-board', 'Strip board')}
      className={cn(frame, 'tw:h-full tw:rounded-sheet tw:bg-page')}
    >
      <StripList
        boardId={boardId}
        kind="board"
        first={translate('schedule.column-strip', 'Strip')}
        ids={subscribe('shown-rows', boardId)}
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
    </section>
  )
})

/** Every scene that the board has strips of. */
export const Sheets = view<{ boardId: Id }>('production/sheets', ({ boardId }, { subscribe, translate }) => (
  <section
    aria-label={translate('schedule.all-sheets', 'All Sheets')}
    className="tw:flex tw:h-full tw:flex-col tw:rounded-sheet tw:bg-page tw:shadow-page"
  >
    <StripList
      boardId={boardId}
      kind="sheet"
      first={translate('schedule.column-sheet', 'Sheet')}
      ids={subscribe('shown-sheets', boardId)}
    />
  </section>
))
