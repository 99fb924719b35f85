import type { KeyboardEvent } from 'react'
import type { Id } from '#domain/ids'
import type { RowList } from '#domain/schedule'
import { event, type ViewContext, view } from '#page/core'
import { cn, type DropPlace, dropArea, oneTabStop, UiDropdown, UiKitButton, WindowedList } from '#page/kit'
import { columns } from './columns'
import { DayRow } from './day-row'
import { rowKind } from './row'
import { BannerRow, type RowProps, StripRow } from './strip-row'
import './board.css'

const rowsByKind: Readonly<Record<string, typeof StripRow>> = {
  'schedule/day': DayRow,
  'schedule/banner': BannerRow,
  'schedule/strip': StripRow,
}

const Row = view<RowProps>('production/row', (props, { subscribe }) => {
  const Kind = rowsByKind[subscribe('paragraph-kind', props.id) ?? '']
  return Kind ? <Kind {...props} /> : null
})

const Head = view('production/board-head', (_props, { subscribe, translate }) => (
  <div className="board-head">
    <div className="board-row">
      <span>{translate('schedule.column-strip', 'Strip')}</span>
      {subscribe('board-columns').map((key) => (
        <span key={key} className={cn(key === 'pages' && 'pages')}>
          {columns[key]!.label(translate)}
        </span>
      ))}
    </div>
  </div>
))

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
      const rows = system.read(list === 'days' ? 'board-rows' : 'unscheduled-ids', boardId)
      dispatch(event('move-schedule-rows', { ids, boardId, list, after: rowBefore(rows, place) }))
    },
  })

/** Arrows go from row to row; with Shift they choose them. */
const rowKeys = ({ dispatch }: ViewContext) => ({
  ...oneTabStop,
  onKeyDown: (keyEvent: KeyboardEvent<HTMLElement>) => {
    oneTabStop.onKeyDown(keyEvent)
    if (!keyEvent.shiftKey || !keyEvent.key.startsWith('Arrow')) return
    const entityId = document.activeElement?.closest<HTMLElement>('[data-row]')?.dataset['row']
    if (entityId !== undefined) dispatch(event('select-schedule-rows', { entityId, shift: true }))
  },
})

const listClass = ({ subscribe }: ViewContext) =>
  cn('strip-list tw:flex tw:min-h-0 tw:flex-col', subscribe('board-columns').includes('episode') && 'with-episodes')

/** Strips without a day, docked under the board. */
const Inbox = view<{ boardId: Id }>('production/inbox', ({ boardId }, context) => {
  const { subscribe, translate } = context
  const ids = subscribe('unscheduled-ids', boardId)
  const isClosed = subscribe('ui-flag-open?', 'schedule-inbox-closed') === true
  const canEdit = subscribe('can-edit-topic?')
  return (
    <section
      ref={takesRows(context, boardId, 'inbox')}
      aria-label={translate('schedule.unscheduled', 'Unscheduled Strips')}
      className={cn(
        listClass(context),
        'tw:mt-2 tw:max-h-1/2 tw:shrink-0 tw:rounded-t-sheet tw:bg-page-read-only tw:shadow-page tw:data-drop-here:inset-ring-2 tw:data-drop-here:inset-ring-mark',
        !isClosed && ids.length > 0 && 'tw:h-64',
      )}
    >
      <header className="tw:flex tw:h-8 tw:shrink-0 tw:items-center tw:px-2">
        <UiKitButton
          variant="quiet"
          size="sm"
          icon={isClosed ? 'phosphor/caret-down' : 'phosphor/caret-up'}
          aria-expanded={!isClosed}
          label={translate('schedule.unscheduled-count', 'Unscheduled Strips (%1)', [ids.length])}
          event={event('toggle-ui-flag', { key: 'schedule-inbox-closed' })}
        />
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
              items={[
                {
                  label: translate('schedule.group-by-location', 'Group by Location'),
                  event: event('group-strips-by-location', { boardId }),
                },
                {
                  label: translate('schedule.move-to-board', 'Move to board'),
                  disabled: ids.length === 0,
                  event: event('move-strips-to-board', { boardId }),
                },
              ]}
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
          <Head />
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

const Days = view<{ boardId: Id }>('production/days', ({ boardId }, context) => {
  const { subscribe, translate } = context
  return (
    <section
      ref={takesRows(context, boardId, 'days')}
      aria-label={translate('schedule.strip-board', 'Strip board')}
      className={cn(
        listClass(context),
        'tw:flex-1 tw:rounded-sheet tw:bg-page tw:shadow-page tw:data-drop-here:inset-ring-2 tw:data-drop-here:inset-ring-mark',
      )}
    >
      <Head />
      <div className="tw:min-h-0 tw:flex-1" {...rowKeys(context)}>
        <WindowedList
          className="strip-scroller"
          items={subscribe('board-rows', boardId)}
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

/** The working surface of a schedule: days with their strips, and below them what has no day yet. */
export const StripBoard = view('production/strip-board', (_props, { subscribe, translate }) => {
  const boardId = subscribe('current-board-id')
  if (boardId === undefined)
    return (
      <div className="tw:mx-auto tw:grid tw:w-full tw:max-w-100 tw:justify-items-start tw:gap-2 tw:p-8">
        <p className="tw:text-muted-foreground">{translate('schedule.no-boards', 'No boards yet')}</p>
        {subscribe('can-edit-topic?') && (
          <UiKitButton
            variant="outline"
            size="sm"
            icon="phosphor/plus"
            label={translate('schedule.add-board', 'Add board')}
            event={event('create-schedule-version', { main: true })}
          />
        )}
      </div>
    )
  return (
    <div className="tw:flex tw:h-full tw:flex-col">
      <Days key={boardId} boardId={boardId} />
      <Inbox boardId={boardId} />
    </div>
  )
})
