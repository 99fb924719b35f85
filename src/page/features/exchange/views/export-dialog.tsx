/*
 * Draws the export dialog: tabs for the formats, a panel for the chosen format and a footer of
 * buttons. The choices are held in the 'export-options' subscription, which tabs, panel and
 * buttons each read for themselves, so a tab change goes out as an event and no props are handed
 * down. Submitting the form dispatches an export with no options of its own, while the local and
 * the plain text buttons send theirs with the event. Under a restriction a notice replaces the
 * panel, and the tabs and the footer's export buttons are disabled.
 */
import type { FormEvent, ReactNode } from 'react'
import { event, type ViewContext, view } from '#page/core'
import { modalTitleId, UiAlert, UiDialogContent, UiDropdown, UiKitButton, UiTabs } from '#page/kit'
import type { ExportFormat } from '../types'
import { CommentOptions } from './comment-options'
import { OutlineOptions } from './outline-options'
import { FinalDraftMarks, PdfOptions } from './pdf-options'
import { TextOptions } from './text-options'

/** What can be written, in the order of the tabs. */
const formats = ({ translate, appId, subscribe }: ViewContext): { value: ExportFormat; label: string }[] => [
  { value: 'pdf', label: translate('export.pdf', 'PDF') },
  {
    value: 'fountain',
    label:
      appId === 'quorvel'
        ? translate('export.markdown-text', 'Markdown & Text')
        : translate('export.fountain-text', 'Fountain/Text'),
  },
  ...(appId === 'quorvel'
    ? [
        { value: 'word' as const, label: translate('export.word', 'Word') },
        { value: 'epub' as const, label: translate('export.epub', 'ePub') },
      ]
    : [{ value: 'fdx' as const, label: translate('export.final-draft', 'Final Draft') }]),
  ...(appId === 'quorvel' || subscribe('topic')[0] !== 'drafts'
    ? []
    : [
        { value: 'treatment' as const, label: translate('export.outline', 'Outline') },
        { value: 'comments' as const, label: translate('sidebar.comments', 'Comments') },
      ]),
]

/**
 * The hint is hidden by this flag and its link sets the same flag, so both must use one key.
 */
const hintKey = 'export-collaborators'

const CollaboratorHint = view('exchange/collaborator-hint', (_props, context) => {
  const { subscribe, translate, appId } = context
  // The PDF and the Final Draft panel both show this hint, so dismissing it in one hides it in the
  // other as well.
  if (appId === 'quorvel' || subscribe('done-flag?', hintKey)) return null
  return (
    <UiAlert
      role="note"
      title={translate('export.share-hint', 'Want others to edit your script?')}
      label={
        <>
          {translate('export.share-instead', 'Add a collaborator instead.')}{' '}
          <UiKitButton
            variant="link"
            label={translate('export.no-hints', "Don't show these hints again")}
            event={event('set-done-flag', { key: hintKey })}
          />
        </>
      }
      action={
        <UiKitButton
          size="sm"
          variant="outline"
          label={translate('export.share', 'Add collaborator')}
          event={event('open-share-dialog', {})}
        />
      }
    />
  )
})

/** The desktop program can do without the server, though not all that the server can. */
const LocalExport = view('exchange/local-export', (_props, { subscribe, translate }) => {
  // Marks by chosen revisions get no offer of a local export; the other modes, and an unset one,
  // do.
  if (subscribe('export-options').changemarks === 'revision') return null
  return (
    <UiAlert
      role="note"
      title={translate('export.local', 'Local export')}
      label={
        <>
          {!subscribe('online?') && (
            <p>
              {translate('export.local-offline', 'We have detected that something might be wrong or you are offline.')}
            </p>
          )}
          {translate('export.local-text', 'Create PDF locally. This feature is in beta and has certain limitations:')}
          <ul className="tw:list-disc tw:pl-5">
            <li>{translate('export.local-outlines', 'Outlines cannot be exported locally yet')}</li>
            <li>{translate('export.local-pictures', 'No images on title pages yet')}</li>
          </ul>
        </>
      }
      action={
        <UiKitButton
          size="sm"
          variant="outline"
          label={translate('export.export', 'Export')}
          event={event('export', { options: { local: true } })}
          loading={subscribe('exporting?')}
        />
      }
    />
  )
})

const Presets = view('exchange/presets', (_props, { subscribe, translate }) => {
  // Without a current script, or with one that has no presets, the list is empty and the menu
  // below shows one disabled entry instead.
  const presets = subscribe('current-script')?.settings.exportPresets ?? []
  return (
    <div className="tw:mr-auto tw:-ml-3 tw:flex tw:items-center">
      <UiDropdown
        size="default"
        label={translate('export.choose-preset', 'Choose Preset')}
        items={
          presets.length > 0
            ? presets.map(({ id, name }) => ({
                key: id,
                label: name,
                written: true,
                event: event('choose-export-preset', { presetId: id }),
              }))
            : [{ label: translate('export.no-presets', 'No saved presets yet'), disabled: true }]
        }
      />
      {subscribe('can-edit-topic?') && (
        <UiDropdown
          size="default"
          tooltip={translate('export.preset-actions', 'Preset actions')}
          items={[
            {
              icon: 'phosphor/plus',
              label: translate('export.save-preset', 'Save as preset...'),
              event: event('name-export-preset'),
            },
          ]}
        />
      )}
    </div>
  )
})

const Buttons = view('exchange/buttons', (_props, { subscribe, translate, appId }) => {
  const { format = 'pdf' } = subscribe('export-options')
  // Both text formats share this label, and the comparison with it further down decides whether
  // the extra Plain Text button appears.
  const text = appId === 'quorvel' ? translate('export.markdown', 'Markdown') : translate('export.fountain', 'Fountain')
  const labels: Partial<Record<ExportFormat, string>> = {
    treatment: translate('export.export-outline', 'Export Outline'),
    comments: translate('export.export-comments', 'Export Comments'),
    fountain: text,
    'plain-text': text,
  }
  // Formats without an entry, such as pdf, fdx, word and epub, fall back to the general label.
  const label = labels[format] ?? translate('export.export', 'Export')
  // Spread into both export buttons, so they are disabled or loading together, while Cancel stays
  // usable during an export or under a restriction.
  const off = { disabled: subscribe('export-restricted?'), loading: subscribe('exporting?') }
  // Presets appear for PDF alone, and not under a restriction. The Plain Text button sends its
  // format with the event and doesn't submit the form; the last button submits it, so the dialog's
  // choices apply as they stand.
  return (
    <>
      {format === 'pdf' && !off.disabled && <Presets />}
      <UiKitButton
        variant="outline"
        label={translate('export.cancel', 'Cancel')}
        event={event('open-export-dialog', { close: true })}
      />
      {label === text && (
        <UiKitButton
          variant="outline"
          label={translate('export.plain-text', 'Plain Text')}
          event={event('export', { options: { format: 'plain-text' } })}
          {...off}
        />
      )}
      <UiKitButton submit data-autofocus label={label} {...off} />
    </>
  )
})

/** What is chosen for a format, or said of it. */
const FormatPanel = view('exchange/format-panel', (_props, { subscribe, translate }) => {
  const { format = 'pdf' } = subscribe('export-options')
  // The Record type makes a new ExportFormat fail to compile until it has a panel here. The values
  // are functions, so elements are built for the chosen format only.
  const panels: Record<ExportFormat, () => ReactNode> = {
    // The desktop program gets the offer of a local export where a browser gets the advice about
    // pop-up windows.
    pdf: () => (
      <>
        <CollaboratorHint />
        <PdfOptions />
        {subscribe('desktop-app?') ? (
          <LocalExport />
        ) : (
          <p className="tw:text-xs tw:text-faint-foreground">
            {translate('export.pop-up', 'Your export will open in a pop-up window.')}{' '}
            {translate('export.pop-up-blocked', 'Make sure these are not blocked.')}
          </p>
        )}
      </>
    ),
    treatment: () => <OutlineOptions />,
    // Of the options, exportRequest passes just the tags on for comments, so the PDF choices would
    // have no effect here.
    comments: () => <CommentOptions />,
    // The two text formats share one tab and one panel; which of them is written depends on the
    // button pressed in the footer.
    fountain: () => <TextOptions />,
    'plain-text': () => <TextOptions />,
    // The marks have their own controls because finalDraftMarks heeds the options only when
    // changemarks is custom or none. With revision left over from a PDF, for example, it passes an
    // empty object on and the marks follow the screen.
    fdx: () => (
      <>
        <CollaboratorHint />
        <p className="tw:text-muted-foreground">
          {translate('export.fdx-hint', 'For Final Draft, with scene numbers, beats and the title page.')}
        </p>
        <FinalDraftMarks />
      </>
    ),
    // Word and ePub requests carry only the kind, format, name and edition, so there is nothing to
    // choose and a sentence stands in for the controls.
    word: () => (
      <p className="tw:text-muted-foreground">
        {translate(
          'export.word-hint',
          'For Word and other word processors, with headings, lists, footnotes and pictures.',
        )}
      </p>
    ),
    epub: () => (
      <p className="tw:text-muted-foreground">
        {translate('export.epub-hint', 'A book for e-readers, phones and tablets. Each “Heading 1” begins a chapter.')}
      </p>
    ),
  }
  return panels[format]()
})

/** The one screen from which the version that is shown becomes a file. */
export const ExportDialog = view('exchange/export-dialog', (_props, context) => {
  const { subscribe, dispatch, translate } = context
  const { format } = subscribe('export-options')
  // Read here for the tabs and the panel; the footer subscribes to the same value for its own
  // buttons.
  const restricted = subscribe('export-restricted?')
  const submit = (formEvent: FormEvent) => {
    // Without this the browser would submit the form itself and load a page in place of the
    // dialog.
    formEvent.preventDefault()
    dispatch(event('export', {}))
  }
  // The form encloses the footer too, since the main button there works by submitting it. The
  // plain-text format has no tab of its own, so the fountain tab is shown as chosen for it.
  return (
    <form className="tw:contents" onSubmit={submit}>
      <UiDialogContent
        titleId={modalTitleId}
        title={translate('export.title', 'Export')}
        bodyClassName="tw:flex tw:min-h-68 tw:flex-col tw:gap-4"
        footer={<Buttons />}
      >
        <div id="export-dialog-tabs" className="tw:-mx-6 tw:border-b tw:border-border tw:px-3">
          <UiTabs
            aria-label={translate('export.format', 'Format')}
            value={format === 'plain-text' ? 'fountain' : format}
            items={formats(context).map((item) => ({ ...item, disabled: restricted }))}
            onChange={(value) => dispatch(event('change-export-options', { format: value }))}
          />
        </div>
        {restricted ? <p>{translate('export.restricted', 'Export is disabled for this project.')}</p> : <FormatPanel />}
      </UiDialogContent>
    </form>
  )
})
