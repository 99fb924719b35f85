import { event, view } from '#page/core'
import { modalTitleId, ReportTable, UiDialogContent, UiKitButton, UiTabs } from '#page/kit'
import { Characters } from './characters'
import { reportNames, tables } from './tables'
import type { ReportKind, ReportsTab } from './types'

/** Rows as in a ledger: close to each other, and as wide as the dialog. */
const look = [
  'tw:min-w-240 tw:table-fixed tw:text-sm tw:[&_tr>*]:px-4 tw:[&_tr>:first-child]:pl-8 tw:[&_tr>:last-child]:pr-8',
  'tw:[&_th]:h-10 tw:[&_th]:text-sm tw:[&_th]:text-muted-foreground tw:[&_thead_tr]:border-b-0',
  'tw:[&_td]:h-7 tw:[&_td]:truncate tw:[&_td]:py-0 tw:[&_td]:leading-7',
].join(' ')

const ReportPage = view<{ kind: ReportKind }>('production/report-page', ({ kind }, { subscribe, translate }) => {
  const { columns, rows } = tables[kind](subscribe, translate)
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

/** What the open script holds, counted: its scenes, its places, who is in them, and who speaks how much. */
export const ScriptReports = view('production/script-reports', (_props, { subscribe, translate }) => {
  const tab = subscribe('reports-tab') ?? 'cast'
  const names: Record<ReportsTab, string> = {
    ...reportNames(translate),
    characters: translate('reports.characters', 'Characters'),
  }
  return (
    <UiDialogContent
      className="tw:h-[90dvh] tw:max-w-[90vw] tw:phone:h-full tw:phone:max-w-full"
      header={null}
      bodyClassName="tw:flex tw:flex-col tw:overflow-hidden tw:p-0"
    >
      <header className="tw:flex tw:h-12 tw:shrink-0 tw:items-center tw:gap-2 tw:border-b tw:border-border tw:pr-2.5 tw:pl-5">
        <h2 id={modalTitleId} className="tw:sr-only">
          {translate('nav-bar.reports', 'Reports')}
        </h2>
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
        <UiKitButton
          variant="outline"
          size="sm"
          label={translate('reports.export', 'Export')}
          {...(tab === 'characters'
            ? { disabled: true, tooltip: translate('reports.no-table', 'A report has to be open') }
            : { event: event('export-script-report', { kind: tab }) })}
        />
        <UiKitButton
          variant="quiet"
          size="sm"
          icon="phosphor/x"
          tooltip={translate('dialog.close', 'Close')}
          event={event('open-script-reports', { open: false })}
        />
      </header>
      <div className="tw:min-h-0 tw:flex-1">{tab === 'characters' ? <Characters /> : <ReportPage kind={tab} />}</div>
    </UiDialogContent>
  )
})
