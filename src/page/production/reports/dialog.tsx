/*
 * Shows the reports window: tabs choose between the tables and the character statistics, with a
 * column menu and an export button beside them. The open tab lives in the UI state, and choosing
 * another sends open-script-reports again. In a series the whole body waits for the report that
 * the server prepares, and offers a retry if that fails. Tables come from the shared definitions
 * in tables, while hidden columns are flags that the menu toggles and shownTable is given the
 * means to read.
 */
import { event, view } from '#page/core'
import { LoadingDots, ReportTable, UiDropdown, UiKitButton, UiRetry, UiTabs, UiWindowDialog } from '#page/kit'
import { remoteQuery } from '#protocol'
import { Characters } from './characters'
import { columnFlag, reportNames, shownTable, tables } from './tables'
import type { ReportKind, ReportsTab } from './types'

/** Rows as in a ledger: close to each other, and as wide as the dialog. */
const look = [
  'tw:min-w-240 tw:table-fixed tw:text-sm tw:[&_tr>*]:px-4 tw:[&_tr>:first-child]:pl-8 tw:[&_tr>:last-child]:pr-8',
  'tw:[&_th]:h-10 tw:[&_th]:text-sm tw:[&_th]:text-muted-foreground tw:[&_thead_tr]:border-b-0',
  'tw:[&_td]:h-7 tw:[&_td]:truncate tw:[&_td]:py-0 tw:[&_td]:leading-7',
  // A phone has no room for columns: each row takes the lines that it needs, and says itself what its figures are.
  'tw:phone:block tw:phone:min-w-0 tw:phone:[&_thead]:sr-only tw:phone:[&_tbody]:block',
  'tw:phone:[&_tbody_tr]:flex tw:phone:[&_tbody_tr]:flex-wrap tw:phone:[&_tbody_tr]:items-baseline tw:phone:[&_tbody_tr]:gap-x-3 tw:phone:[&_tbody_tr]:px-4 tw:phone:[&_tbody_tr]:py-2',
  'tw:phone:[&_tbody_td]:h-auto tw:phone:[&_tbody_td]:w-auto tw:phone:[&_tbody_td]:p-0! tw:phone:[&_tbody_td]:text-left tw:phone:[&_tbody_td]:leading-5 tw:phone:[&_td:empty]:hidden',
].join(' ')

/**
 * Checks the rows before drawing, so that an empty report says what will fill it instead of
 * showing a bare header.
 */
const ReportPage = view<{ kind: ReportKind }>('production/report-page', ({ kind }, { subscribe, translate }) => {
  const { columns, rows } = shownTable(kind, subscribe, translate)
  if (rows.length === 0)
    return (
      <p className="tw:px-8 tw:py-5 tw:text-faint-foreground">
        {kind === 'cast'
          ? translate('characters.nobody', 'Characters appear here as you write them.')
          : translate('contents.no-scenes', 'Scenes appear here as you write them.')}
      </p>
    )
  // A column with its own render keeps it. Others show their text through toLocaleString, which
  // groups the digits of numbers, and the optional call lets a row without a value through. text
  // is taken out of the column so that it isn't passed on to the table.
  return (
    <ReportTable
      data={rows}
      caption={reportNames(translate)[kind]}
      columns={columns.map(({ text, render, ...column }) => ({
        ...column,
        render: render ?? ((row) => text(row)?.toLocaleString()),
      }))}
      joinChildRows
      scrolls
      striped
      className={look}
    />
  )
})

/** Which columns the table has. */
const Columns = view<{ kind: ReportKind }>('production/report-columns', ({ kind }, { subscribe, translate }) => (
  <UiDropdown
    align="end"
    keepOpen
    icon="phosphor/columns"
    tooltip={translate('reports.columns', 'Columns')}
    items={tables[kind](subscribe, translate).columns.map(({ key, label }) => {
      // The flag says that a column is hidden, so the check mark is its inverse, and a flag never
      // set means shown. A column without a key has no flag: it stays checked, can't be switched
      // off, and goes by its label as the key.
      const flag = key && columnFlag(kind, key)
      return {
        key: key ?? label,
        label,
        checked: !flag || subscribe('ui-flag-open?', flag) !== true,
        disabled: !flag,
        ...(flag && { event: event('toggle-ui-flag', { key: flag }) }),
      }
    })}
  />
))

/** The scripts of a series are read by the server. */
const Loading = view('production/loading', (_props, { subscribe, dispatch, translate }) => {
  const projectId = subscribe('current-project-id') ?? ''
  // The state is looked up under the same query and parameters that the retry fetches with; if the
  // two differed, a retry wouldn't clear the message. force asks for the fetch although this query
  // was already tried.
  const failed = subscribe('fetch-state', 'project-report-data', { projectId })?.failed
  return (
    <div className="tw:grid tw:h-full tw:place-content-center tw:justify-items-center tw:gap-4">
      {failed ? (
        <UiRetry
          text={translate('reports.failed', "The scripts of this series couldn't be read.")}
          onRetry={() =>
            dispatch(event('remote-query-fetch', { ...remoteQuery('project-report-data', { projectId }), force: true }))
          }
        />
      ) : (
        <>
          <p role="status">{translate('reports.loading', 'Loading Bible report...')}</p>
          <LoadingDots size={32} />
        </>
      )}
    </div>
  )
})

/** What the open script holds, counted: its scenes, its places, who is in them, and who speaks how much. */
export const ScriptReports = view('production/script-reports', (_props, { subscribe, translate }) => {
  const tab = subscribe('reports-tab') ?? 'cast'
  // Only a series waits. The report of a single script is never held back here, since the first
  // condition is then false.
  const loading = subscribe('series-bible?') && !subscribe('series-report')
  // The order of the keys is the order of the tabs, so characters comes last. The Record type
  // makes a tab without a name a type error.
  const names: Record<ReportsTab, string> = {
    ...reportNames(translate),
    characters: translate('reports.characters', 'Characters'),
  }
  // Gives the button either an event or a reason why it is disabled. The restriction is asked
  // first, so its tooltip wins over the one about the tab.
  const exportOf = (shown: ReportsTab) => {
    if (subscribe('export-restricted?'))
      return { disabled: true, tooltip: translate('export.restricted', 'Export is disabled for this project.') }
    // The characters tab has no table to write, and while loading there are no rows yet. Past this
    // check the tab can only be a report kind, which is what the event takes.
    return shown === 'characters' || loading
      ? { disabled: true, tooltip: translate('reports.no-table', 'A report has to be open') }
      : { event: event('export-script-report', { kind: shown }) }
  }
  return (
    <UiWindowDialog
      title={<span className="tw:sr-only">{translate('nav-bar.reports', 'Reports')}</span>}
      headClassName="tw:h-12 tw:border-b tw:border-border tw:pl-3"
      close={{ event: event('open-script-reports', { open: false }) }}
      tools={
        <>
          <UiTabs
            aria-label={translate('nav-bar.reports', 'Reports')}
            className="tw:h-12 tw:min-w-0 tw:flex-1"
            value={tab}
            items={(Object.keys(names) as ReportsTab[]).map((value) => ({
              value,
              label: names[value],
              event: event('open-script-reports', { tab: value }),
            }))}
          />
          {tab !== 'characters' && !loading && <Columns kind={tab} />}
          <UiKitButton variant="outline" size="sm" label={translate('reports.export', 'Export')} {...exportOf(tab)} />
        </>
      }
    >
      <div className="tw:min-h-0 tw:flex-1">
        {loading ? <Loading /> : tab === 'characters' ? <Characters /> : <ReportPage kind={tab} />}
      </div>
    </UiWindowDialog>
  )
})
