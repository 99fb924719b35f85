import type { ReactNode } from 'react'
import { view } from '#page/core'
import { modalTitleId, UiCheckbox, UiDialogContent, UiKitButton, UiSelect, UiTextField, UiToggleGroup } from '#page/kit'
import type { ExportFormat, ExportOptions } from '../types'

type Areas = NonNullable<ExportOptions['area']>

const Line = ({ label, children }: { label: string; children: ReactNode }) => (
  <div className="tw:flex tw:min-h-8 tw:items-center tw:justify-between tw:gap-4">
    <span className="tw:font-medium">{label}</span>
    {children}
  </div>
)

const PageRange = view('editor.components.export/page-range', (_props, { subscribe, dispatch, translate }) => {
  const { fromPage = 1, toPage = 1 } = subscribe('export-options')
  const last = (subscribe('analysis')?.lastPage ?? 0) + 1
  const field = (key: 'fromPage' | 'toPage', label: string, wrong: boolean) => (
    <UiTextField
      id={`export-${key}`}
      label={label}
      type="number"
      min={1}
      max={last}
      value={key === 'fromPage' ? fromPage : toPage}
      error={wrong ? translate('export.page-wrong', 'Pages 1 to %1', [last]) : undefined}
      onChange={(value) => dispatch(['change-export-options', { [key]: Number(value) }])}
    />
  )
  return (
    <div className="tw:grid tw:grid-cols-2 tw:gap-4">
      {field('fromPage', translate('export.from', 'From'), fromPage < 1 || fromPage > Math.min(toPage, last))}
      {field('toPage', translate('export.to', 'To'), toPage < 1 || toPage > last || toPage < fromPage)}
    </div>
  )
})

const PdfOptions = view('editor.components.export/pdf', (_props, { subscribe, dispatch, translate }) => {
  const { area = 'full', titlePage, sceneNumbers, watermark = '' } = subscribe('export-options')
  const areas: Partial<Record<Areas, string>> = {
    full: translate('export.full', 'Full script'),
    pages: translate('export.pages', 'Pages...'),
    selection: translate('export.selection', 'Selected text'),
  }
  return (
    <>
      <Line label={translate('export.area', 'Export area')}>
        <UiSelect
          id="export-area"
          value={area}
          options={Object.entries(areas).map(([value, label]) => ({ value, label }))}
          onChange={(value) => dispatch(['change-export-options', { area: value as Areas }])}
          align="end"
        />
      </Line>
      {area === 'pages' && <PageRange />}
      {area === 'selection' && !subscribe('focus-state')?.length && (
        <p className="tw:text-xs tw:text-faint-foreground">
          {translate('export.no-selection', 'Make selection in script (full script exports otherwise)')}
        </p>
      )}
      <UiCheckbox
        id="export-title-page"
        label={translate('export.title-page', 'Title page')}
        checked={titlePage === true}
        onChange={(checked) => dispatch(['change-export-options', { titlePage: checked }])}
      />
      <UiCheckbox
        id="export-scene-numbers"
        label={translate('export.scene-numbers', 'Scene numbers')}
        checked={sceneNumbers === true}
        onChange={(checked) => dispatch(['change-export-options', { sceneNumbers: checked }])}
      />
      <UiTextField
        id="export-watermark"
        label={translate('export.watermark', 'Watermark')}
        value={watermark}
        onChange={(value) => dispatch(['change-export-options', { watermark: String(value ?? '') }])}
      />
    </>
  )
})

/** The one screen from which the version that is shown becomes a file. */
export const ExportDialog = view('editor.components.export/dialog', (_props, { subscribe, translate }) => {
  const { format = 'pdf' } = subscribe('export-options')
  const prose = subscribe('prose-edition?')
  const restricted = subscribe('export-restricted?')
  const busy = subscribe('exporting?')
  return (
    <UiDialogContent
      titleId={modalTitleId}
      title={translate('export.title', 'Export')}
      bodyClassName="tw:flex tw:flex-col tw:gap-4"
      footer={
        <>
          <UiKitButton
            variant="outline"
            label={translate('export.cancel', 'Cancel')}
            event={['open-export-dialog', { close: true }]}
          />
          {format !== 'pdf' && (
            <UiKitButton
              variant="outline"
              label={translate('export.plain-text', 'Plain Text')}
              disabled={restricted}
              event={['export', { options: { format: 'plain-text' } }]}
            />
          )}
          <UiKitButton
            label={
              format === 'pdf'
                ? translate('export.export', 'Export')
                : prose
                  ? translate('export.markdown', 'Markdown')
                  : translate('export.fountain', 'Fountain')
            }
            loading={busy}
            disabled={restricted}
            event={['export', {}]}
          />
        </>
      }
    >
      <FormatTabs />
      {restricted ? (
        <p>{translate('export.restricted', 'Export is disabled for this project.')}</p>
      ) : format === 'pdf' ? (
        <PdfOptions />
      ) : (
        <p className="tw:text-muted-foreground">
          {translate('export.text-hint', 'A plain text file that other writing programs read, and people too.')}
        </p>
      )}
    </UiDialogContent>
  )
})

const FormatTabs = view('editor.components.export/tabs', (_props, { subscribe, dispatch, translate }) => (
  <UiToggleGroup
    aria-label={translate('export.format', 'Format')}
    value={subscribe('export-options').format}
    disabled={subscribe('export-restricted?')}
    items={[
      { value: 'pdf', label: 'PDF' },
      {
        value: 'fountain',
        label: subscribe('prose-edition?')
          ? translate('export.markdown-text', 'Markdown & Text')
          : translate('export.fountain-text', 'Fountain/Text'),
      },
    ]}
    onChange={(value) => dispatch(['change-export-options', { format: value as ExportFormat }])}
  />
))
