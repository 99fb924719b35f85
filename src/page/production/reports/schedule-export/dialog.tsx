import { useRef } from 'react'
import { equal } from '#domain/equal'
import type { Sheet } from '#domain/layout'
import { layOutPages } from '#domain/reports/pages'
import { type PaperChoice, type PaperSource, paperPages, resourceTable } from '#domain/reports/papers'
import { event, type ViewContext, view } from '#page/core'
import {
  Ledger,
  LedgerIcon,
  LedgerLink,
  ReportTable,
  UiEmptyState,
  UiKitButton,
  UiLoader,
  UiWindowDialog,
} from '#page/kit'
import { PagedPreview } from '../preview/paged-preview'
import type { ScheduleExport, SchedulePaper } from './types'

/** Those that are also sent by letter. */
const sentKinds = new Set<string>(['sides', 'call-sheet', 'oneliner', 'shot-list', 'storyboard'])

const noPages = layOutPages([])

/** Laid out again only when something else goes in. */
function usePages(source: PaperSource | undefined, choice: PaperChoice | undefined) {
  const known = useRef<{ source: PaperSource; choice: PaperChoice; pages: typeof noPages }>(undefined)
  if (!source || !choice) return noPages
  if (known.current?.source !== source || !equal(known.current.choice, choice))
    known.current = { source, choice, pages: paperPages(source, choice) }
  return known.current.pages
}

interface Chosen {
  chosen: ScheduleExport
  paper: SchedulePaper
}

function choiceOf({ subscribe }: ViewContext, { chosen, paper }: Chosen): PaperChoice | undefined {
  const boardId = subscribe('current-board-id')
  const choice = paper.choice(subscribe, chosen)
  return choice && boardId !== undefined ? { kind: chosen.kind, boardId, ...choice } : undefined
}

const Kinds = view<{ current: ScheduleExport['kind'] }>('production/paper-kinds', ({ current }, context) => {
  const { system, dispatch, translate } = context
  const papers = Object.entries(system.registry('schedulePapers')) as [ScheduleExport['kind'], SchedulePaper][]
  return (
    <nav
      aria-label={translate('papers.type', 'Export type')}
      className="tw:w-56 tw:shrink-0 tw:overflow-auto tw:phone:w-full"
    >
      <Ledger className="tw:phone:w-max tw:phone:flex-row tw:phone:py-0">
        {papers.map(([kind, { icon, name }]) => (
          <LedgerLink
            key={kind}
            className="tw:phone:w-auto"
            current={kind === current}
            first={<LedgerIcon icon={icon} />}
            written={<span className="tw:font-ui tw:text-sm">{name(translate)}</span>}
            onClick={() => dispatch(event('schedule-export-set-kind', { kind }))}
          />
        ))}
      </Ledger>
    </nav>
  )
})

const NoMatches = view('production/no-matches', (_props, { translate }) => (
  <UiEmptyState
    title={translate('papers.no-matches', 'No matches')}
    label={translate('papers.no-matches-hint', 'Try clearing the filters to see more results.')}
    content={
      <UiKitButton
        variant="outline"
        label={translate('schedule.clear-filters', 'Clear filters')}
        event={event('schedule-export-clear-filters')}
      />
    }
  />
))

/** The rows of the file as they will stand in it. */
const TablePreview = view<{ choice: PaperChoice }>(
  'production/table-preview',
  ({ choice }, { subscribe, translate }) => {
    const source = subscribe('paper-source')
    const [head = [], ...rows] = source ? resourceTable(source, choice) : []
    return (
      <div className="tw:h-full tw:px-6 tw:select-text">
        <ReportTable
          caption={translate('papers.csv-preview', 'Resources CSV preview')}
          scrolls
          className="tw:bg-page tw:text-xs tw:[&_td]:max-w-60 tw:[&_td]:truncate"
          data={rows.map((cells) => ({ cells }))}
          columns={head.map((label, index) => ({ label: String(label), render: ({ cells }) => cells[index] }))}
        />
      </div>
    )
  },
)

const Preview = view<Chosen & { choice: PaperChoice | undefined; sheets: readonly Sheet[] | undefined }>(
  'production/paper-preview',
  ({ chosen, paper, choice, sheets }, { translate }) => {
    const isFiltered = Object.keys(chosen.relatedIds).length > 0
    const isTable = chosen.kind === 'resources' && chosen.format === 'csv' && choice?.ids?.length
    if (isTable) return <TablePreview choice={choice!} />
    if (!sheets) return <UiLoader />
    return (
      <PagedPreview
        sheets={sheets}
        over={paper.over}
        empty={isFiltered ? <NoMatches /> : paper.empty && <p role="status">{paper.empty(translate)}</p>}
      />
    )
  },
)

const Content = view<Chosen>('production/paper-content', ({ chosen, paper }, context) => {
  const { subscribe, translate } = context
  const choice = choiceOf(context, { chosen, paper })
  const own = usePages(subscribe('paper-source'), choice).sheets
  const sheets = paper.sheetsElsewhere ? paper.sheetsElsewhere(subscribe, chosen) : own
  const isOffline = !subscribe('online?') && chosen.format === 'pdf'
  const isRestricted = subscribe('export-restricted?')
  const why = isRestricted
    ? translate('export.restricted', 'Export is disabled for this project.')
    : isOffline
      ? translate('export.offline', 'You are offline. Such files can be made again once you are connected.')
      : undefined
  // Whoever can't wait for the pages gets their file all the same.
  const hasPages = choice !== undefined && sheets?.length !== 0
  const { head: Head } = paper
  return (
    <UiWindowDialog
      title={translate('export.title', 'Export')}
      close={{ tooltip: translate('papers.close', 'Close export'), event: event('schedule-export-close') }}
      footer={
        <>
          {why && <p className="tw:mr-auto tw:self-center tw:text-muted-foreground">{why}</p>}
          <UiKitButton
            variant="outline"
            label={translate('export.cancel', 'Cancel')}
            event={event('schedule-export-close')}
          />
          {paper.edit && (
            <UiKitButton
              variant="outline"
              label={translate('papers.edit', 'Edit')}
              event={event('schedule-export-edit')}
            />
          )}
          {subscribe('can-edit-topic?') && sentKinds.has(chosen.kind) && (
            <UiKitButton
              variant="outline"
              label={translate('distribution.distribute', 'Distribute')}
              disabled={why !== undefined || !hasPages}
              event={event('schedule-export-distribute')}
            />
          )}
          <UiKitButton
            data-autofocus
            icon="phosphor/download-simple"
            label={translate('export.export', 'Export')}
            disabled={why !== undefined || !hasPages}
            loading={subscribe('exporting?')}
            event={event('schedule-export-run')}
          />
        </>
      }
    >
      <div className="tw:flex tw:min-h-0 tw:flex-1 tw:phone:flex-col">
        <Kinds current={chosen.kind} />
        <div className="tw:flex tw:min-h-0 tw:min-w-0 tw:flex-1 tw:flex-col tw:bg-container">
          {Head && <Head />}
          <section aria-label={translate('papers.preview', 'Export preview')} className="tw:min-h-0 tw:flex-1">
            <Preview {...{ chosen, paper, choice, sheets }} />
          </section>
        </div>
      </div>
    </UiWindowDialog>
  )
})

/** Every paper of the schedule, as it will be printed, while one chooses what goes in. */
export const ScheduleExportDialog = view('production/schedule-export-dialog', (_props, { subscribe, system }) => {
  const chosen = subscribe('schedule-export')
  const paper = chosen && system.registry('schedulePapers')[chosen.kind]
  return paper ? <Content chosen={chosen} paper={paper} /> : null
})
