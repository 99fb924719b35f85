/*
 * Shows how the status of the open script has changed or, where the project keeps one, the audit
 * log of its draft. `StatusPanel` picks between the two and dispatches the fetch, while
 * `StatusHistory` and `AuditLog` merely subscribe to what arrives and page through it with
 * `useHistoryParts`. The choice is kept in the `status-panel` UI value, which the fetch handler
 * reads as well. Both lists flatten their parts into one run of entries before drawing.
 */
import { useEffect, useState } from 'react'
import type { Id } from '#domain/ids'
import { event, view } from '#page/core'
import {
  formatMonthDayShort,
  formatTimeCompact,
  InTime,
  LoadingDots,
  timeAgo,
  UiAvatarStack,
  UiBadge,
  UiKitButton,
  useHistoryParts,
} from '#page/kit'
import type { AuditLogEntry, StatusHistoryEntry } from '#protocol'
import { StatusMark } from './badge'
import { DueDay } from './due-date'

/** Beyond that a message is cut until somebody wants to read it. */
const longestLine = 40

const HistoryEntry = view<{ entry: StatusHistoryEntry }>('desk/history-entry', (props, context) => {
  // Position 0 is the entry that holds now. Its due date is counted from today, while the older
  // ones just name theirs.
  const { status, message, authorId, time, assignedIds, dueDate, position } = props.entry
  const { subscribe, translate } = context
  // Worked out once, when the entry is first drawn: 40 characters on one line stay whole, while 41
  // or a line break cut the message to three lines. Nothing sets it back, so an opened message
  // stays open.
  const [isCut, setCut] = useState(message !== undefined && (message.length > longestLine || message.includes('\n')))
  return (
    <li className="tw:flex tw:flex-col tw:gap-1 tw:py-3">
      <div className="tw:flex tw:items-baseline tw:gap-3">
        <StatusMark status={status} projectId={subscribe('current-project-id')} />
        <span className="tw:truncate tw:text-xs tw:text-faint-foreground">
          {[subscribe('account-by-id', authorId)?.name, timeAgo(time, { translate })].filter(Boolean).join(', ')}
        </span>
      </div>
      {message && (
        <p className={`tw:written tw:whitespace-pre-wrap tw:wrap-anywhere ${isCut ? 'tw:line-clamp-3' : ''}`}>
          {message}
        </p>
      )}
      {isCut && (
        <UiKitButton
          variant="link"
          size="sm"
          className="tw:self-start"
          label={translate('status.show-more', 'show more')}
          onClick={() => setCut(false)}
        />
      )}
      {(assignedIds.length > 0 || dueDate) && (
        <div className="tw:flex tw:items-center tw:gap-3 tw:text-xs">
          <UiAvatarStack accountIds={assignedIds} />
          <DueDay day={dueDate} isPresent={position === 0} />
        </div>
      )}
    </li>
  )
})

const Total = ({ children }: { children: string }) => (
  <p className="tw:text-right tw:text-xs tw:text-faint-foreground tw:tabular-nums">{children}</p>
)

const StatusHistory = view<{ scriptId: Id }>('desk/status-history', ({ scriptId }, context) => {
  const { subscribe, translate } = context
  // The hook calls this with the `before` of the part it wants, so each part has a subscription of
  // its own.
  const { parts, total, end } = useHistoryParts((before) => subscribe('status-history', scriptId, before))
  // Comes before the test for zero, so that a history still on its way is not taken for an empty
  // one.
  if (!parts) return <LoadingDots size={16} />
  if (total === 0)
    return <p className="tw:text-faint-foreground">{translate('status.no-history', 'Nobody has changed it yet.')}</p>
  // Entries are keyed from the end: of five, the first has key 5 and the last key 1. When a sixth
  // comes in on top it gets key 6, and the older ones keep their keys, and with them whether their
  // message is opened. Counting from the top would hand that state to the wrong entry.
  return (
    <>
      <Total>
        {total === 1
          ? translate('status.one-change', '1 change')
          : translate('status.changes', '%1 changes', [total.toLocaleString()])}
      </Total>
      <InTime items={parts.flatMap(({ entries }) => entries)}>
        {(drawn) => (
          <ul className="tw:divide-y tw:divide-border">
            {drawn.map((entry, index) => (
              <HistoryEntry key={total - index} entry={entry} />
            ))}
          </ul>
        )}
      </InTime>
      {end}
    </>
  )
})

/**
 * The text of the badge is both the end of the translation key and the fallback, so a kind of
 * entry without a translation still shows its own text.
 */
const LogEntry = view<{ entry: AuditLogEntry }>('desk/log-entry', ({ entry }, context) => {
  const { accountId, time, display } = entry
  // Stays empty for an entry without an account or with one that is not known; the row then shows
  // just its time, details and badge.
  const name = accountId && context.subscribe('account-by-id', accountId)?.name
  return (
    <li className="tw:flex tw:items-baseline tw:gap-3 tw:py-1">
      <time className="tw:w-14 tw:shrink-0 tw:text-xs tw:text-faint-foreground">{formatTimeCompact(time)}</time>
      <span className="tw:min-w-0 tw:flex-1">
        {name && <b className="tw:block tw:truncate tw:font-medium">{name}</b>}
        {display.details && (
          <span className="tw:block tw:text-xs tw:wrap-anywhere tw:text-muted-foreground">{display.details}</span>
        )}
      </span>
      <UiBadge size="sm" color={display.color}>
        {context.translate(`audit-log.${display.text}`, display.text)}
      </UiBadge>
    </li>
  )
})

/** Entries of a day that follow each other, under that day. */
function byDay(entries: readonly AuditLogEntry[]): [day: string, entries: AuditLogEntry[]][] {
  // Pairs and not a map, as the order of the days has to stay that of the entries.
  const days: [string, AuditLogEntry[]][] = []
  for (const entry of entries) {
    // The label is also what is compared, so two entries belong together when their day reads the
    // same.
    const day = formatMonthDayShort(entry.time)
    // Looks at the last group only, so the entries have to come in order of time: May 3, May 3,
    // May 2 gives a group of two and one of one, but May 3, May 2, May 3 would give three groups.
    if (days.at(-1)?.[0] === day) days.at(-1)![1].push(entry)
    else days.push([day, [entry]])
  }
  return days
}

const AuditLog = view<{ draftId: Id }>('desk/audit-log', ({ draftId }, { subscribe, translate }) => {
  // Falls back to no parts instead of returning early, so that the error and the loading dots
  // below can show while there are no entries.
  const { parts = [], total, end } = useHistoryParts((before) => subscribe('audit-log', draftId, before))
  // No fetch state yet counts as loading: the panel dispatches the fetch in an effect, after the
  // first render, and without this the log would look empty for that moment.
  const { failed, inFlight } = subscribe('fetch-state', 'audit-log', draftId) ?? { inFlight: true }
  return (
    <>
      {failed && (
        <p role="alert" className="tw:text-destructive">
          {translate('audit-log.failed', 'Error fetching audit log. Please try again or contact support')}
        </p>
      )}
      {total > 0 && (
        <Total>
          {total === 1
            ? translate('audit-log.one-entry', '1 entry')
            : translate('audit-log.entries', '%1 entries', [total.toLocaleString()])}
        </Total>
      )}
      <InTime items={parts.flatMap(({ entries }) => entries)}>
        {(drawn) =>
          byDay(drawn).map(([day, ofDay]) => (
            <section key={ofDay[0]!.id} aria-label={day}>
              <h3 className="tw:pt-3 tw:pb-1 tw:text-xs tw:font-medium tw:text-faint-foreground">{day}</h3>
              <ul>
                {ofDay.map((entry) => (
                  <LogEntry key={entry.id} entry={entry} />
                ))}
              </ul>
            </section>
          ))
        }
      </InTime>
      {end}
      {inFlight && <LoadingDots size={16} />}
    </>
  )
})

/** How far the open script has come, and who did what with it. */
export const StatusPanel = view('desk/status-panel', (_props, { subscribe, dispatch, translate }) => {
  const scriptId = subscribe('current-script-id')
  // This id and that of the script also serve as React keys below, so another draft or script
  // starts its list anew instead of keeping the state of the one before.
  const draftId = subscribe('current-draft-id')
  const projectId = subscribe('current-project-id')
  const isLogged = projectId !== undefined && subscribe('project-by-id', projectId)?.auditLog === true
  // The UI value can still say `audit-log` from a project that keeps one; without a log in this
  // project the history is shown regardless.
  const showsLog = isLogged && subscribe('ui-value', 'status-panel') === 'audit-log'
  // Serves only to run the effect again: a saved change brings a new workflow, and the history is
  // then fetched with its new entry.
  const workflow = subscribe('current-script')?.workflow
  // Another status is another entry.
  useEffect(() => dispatch(event('fetch-status-panel')), [dispatch, scriptId, draftId, showsLog, workflow])
  // Has to stay below the effect, as React needs the same hooks in each render. The effect does no
  // harm without a script, since the handler then leaves out the history.
  if (scriptId === undefined) return null
  return (
    <div className="tw:flex tw:h-full tw:flex-col">
      <header className="tw:flex tw:items-center tw:gap-2 tw:pr-5 tw:pb-2 tw:pl-12">
        {isLogged && (
          <UiKitButton
            variant="quiet"
            size="sm"
            icon="phosphor/list-magnifying-glass"
            tooltip={translate('audit-log.title', 'Audit Log')}
            pressed={showsLog}
            event={event('set-ui-value', { key: 'status-panel', value: showsLog ? 'status' : 'audit-log' })}
          />
        )}
        <UiKitButton
          variant="outline"
          size="sm"
          className="tw:ml-auto"
          label={translate('status.change', 'Change status')}
          disabled={!subscribe('script-editor-role?')}
          event={event('open-change-status', { scriptId })}
        />
      </header>
      <div className="tw:min-h-0 tw:flex-1 tw:overflow-y-auto tw:pr-5 tw:pb-4 tw:pl-12">
        {showsLog && draftId !== undefined ? (
          <AuditLog key={draftId} draftId={draftId} />
        ) : (
          <StatusHistory key={scriptId} scriptId={scriptId} />
        )}
      </div>
    </div>
  )
})
