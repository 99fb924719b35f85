/*
 * Lists the versions of the open draft as a timeline, newest first, with unnamed saves folded by
 * day under the version above them. FullHistory groups the flat snapshot list with versionRows,
 * HistoryRow draws each group as a VersionEntry and splits its autosaves with savesByDay, and an
 * opened Day shows them as Autosave buttons. Which save is lit comes from 'shown-snapshot', and a
 * click dispatches 'open-version'; only whether a day is open is kept locally.
 */
import { Fragment, useState } from 'react'
import { event, view } from '#page/core'
import { cn, formatLongDateTime, formatTimeCompact, UiAvatarStack, UiIcon } from '#page/kit'
import type { EditHistorySummary, Snapshot } from '#protocol'
import { historyEntryMenu } from '../menus'
import { changedPages, type DayOfSaves, editorsOf, savesByDay, type VersionRow, versionRows } from './rows'
import { VersionEntry } from './version-entry'

const Sizes = view<{ summary: EditHistorySummary }>('history/sizes', ({ summary }, { translate }) => {
  // Each phrase is translated whole with the length as %1, so a language can order the words its
  // own way. The keys are the words that changedPages returns; a new word there needs an entry
  // here.
  const words = {
    changed: (length: string) => translate('history.changed', '%1 changed', [length]),
    removed: (length: string) => translate('history.removed', '%1 removed', [length]),
    added: (length: string) => translate('history.added', '%1 added', [length]),
  }
  // Kinds that come to no pages and no eighths were already dropped by changedPages. Lengths '⅛'
  // changed and '+2' added give '⅛ changed +2 added pages'.
  const sizes = changedPages(summary).map(({ word, length }) => words[word](length))
  // False when no size is left, which React renders as nothing, so 'pages' does not stand there
  // alone.
  return sizes.length > 0 && `${sizes.join(' ')} ${translate('history.pages', 'pages')}`
})

/**
 * The author ids go to the avatar stack as they come, without the filter for program accounts that
 * editorsOf applies in HistoryRow.
 */
const Autosave = view<{ save: Snapshot }>('history/autosave', ({ save }, { dispatch, subscribe }) => {
  const isShown = subscribe('shown-snapshot')?.id === save.id
  return (
    <button
      type="button"
      aria-current={isShown ? 'page' : undefined}
      className={cn(
        'tw:grid tw:h-6.5 tw:w-full tw:grid-cols-[56px_1fr_auto] tw:items-center tw:rounded-md tw:pr-9 tw:pl-2 tw:text-left tw:text-muted-foreground tw:tabular-nums tw:hover:bg-light-ui-off',
        isShown && 'tw:bg-primary-wash tw:text-primary-text tw:hover:bg-primary-wash',
      )}
      title={formatLongDateTime(save.createdAt)}
      onClick={() => dispatch(event('open-version', { snapshotId: save.id, draftId: save.draftId }))}
    >
      {formatTimeCompact(save.createdAt)}
      <span className="tw:truncate tw:text-faint-foreground">
        <Sizes summary={save.summary} />
      </span>
      <UiAvatarStack accountIds={[...save.summary.authors]} size="xs" max={3} />
    </button>
  )
})

/** What was saved by itself on one day; closed until somebody wants to know. */
const Day = view<{ of: DayOfSaves; first: boolean }>(
  'history/day',
  ({ of: { day, saves }, first }, { translate, subscribe }) => {
    const shown = subscribe('shown-snapshot')?.id
    // The initializer runs once, on mount: a day that holds the version on show starts open, any
    // other closed. Showing another version later does not open or close a day, since only the
    // click calls setOpen.
    const [isOpen, setOpen] = useState(() => saves.some(({ id }) => id === shown))
    return (
      <>
        <button
          type="button"
          aria-expanded={isOpen}
          className="tw:grid tw:h-6.5 tw:w-full tw:grid-cols-[1fr_auto_28px] tw:items-center tw:rounded-md tw:pr-1 tw:pl-2 tw:text-left tw:font-medium tw:text-faint-foreground tw:tabular-nums tw:hover:bg-light-ui-off"
          onClick={() => setOpen(!isOpen)}
        >
          {first ? `${translate('history.autosaves', 'Autosaves')} · ${day}` : day}
          <span className="tw:font-normal">{saves.length}</span>
          <UiIcon
            icon={isOpen ? 'phosphor/caret-down' : 'phosphor/caret-right'}
            size={12}
            className="tw:justify-self-center tw:text-icon"
          />
        </button>
        {isOpen && saves.map((save) => <Autosave key={save.id} save={save} />)}
      </>
    )
  },
)

const HistoryRow = view<{ row: VersionRow; first: boolean; last: boolean }>(
  'history/history-row',
  ({ row, first, last }, context) => {
    const { snapshot, autosaves } = row
    // The line of time is drawn in two pieces. The entry leaves its piece out only if it is the
    // last row and has no autosaves; the block of days leaves its own out in the last row. So a
    // last row with three autosaves has a line from the dot down to the days, and none beside
    // them.
    return (
      <Fragment>
        <VersionEntry
          snapshot={snapshot}
          current={first}
          last={last && autosaves.length === 0}
          menu={() => historyEntryMenu(context, snapshot)}
          faces={<UiAvatarStack accountIds={editorsOf(row)} size="xs" max={4} />}
        >
          {snapshot.description && (
            <p>{context.translate('history.last-edit', 'Last edit %1', [formatLongDateTime(snapshot.createdAt)])}</p>
          )}
          <p>
            <Sizes summary={snapshot.summary} />
          </p>
        </VersionEntry>
        {autosaves.length > 0 && (
          <div
            className={cn(
              'tw:relative tw:mr-2 tw:ml-10 tw:pb-2 tw:text-xs',
              !last &&
                'tw:before:absolute tw:before:-top-1 tw:before:-bottom-2 tw:before:-left-[13px] tw:before:w-0.5 tw:before:bg-ui-off',
            )}
          >
            {savesByDay(autosaves).map((day, index) => (
              <Day key={day.day} of={day} first={index === 0} />
            ))}
          </div>
        )}
      </Fragment>
    )
  },
)

/** Every version of the open draft. */
export const FullHistory = view('history/full-history', (_props, { subscribe, translate }) => {
  const draftId = subscribe('current-draft-id')
  // Without an open draft the && stops before the second subscription, so it is not asked for an
  // undefined id. Records without byId count as not listed yet, which keeps 'still loading' apart
  // from 'loaded but empty'.
  const isListed = draftId !== undefined && subscribe('draft-snapshot-records', draftId)?.byId !== undefined
  // The first snapshot opens a row whether it is named or not. Unnamed A, unnamed B, named C,
  // unnamed D become two rows: A with B under it, and C with D.
  const rows = isListed ? versionRows(subscribe('draft-snapshots', draftId)) : []
  if (rows.length === 0)
    return (
      <p role="status" className="tw:ml-12 tw:text-faint-foreground">
        {isListed ? translate('history.none', 'No history yet.') : translate('history.loading', 'Loading history…')}
      </p>
    )
  // Keyed by the snapshot at its head, a row keeps its opened days when a newer row appears above
  // it. When a new unnamed snapshot becomes the head of the first row, the key changes and its
  // days mount afresh.
  return rows.map((row, index) => (
    <HistoryRow key={row.snapshot.id} row={row} first={index === 0} last={index === rows.length - 1} />
  ))
})
