/*
 * Shows an export job in a modal dialog, from its first step to its outcome. ExportDialog passes
 * the job down to Content, which lists the steps while the job is active and shows the outcome
 * once it isn't; the note and the buttons in the footer follow from the same job. Nothing is
 * stored here: the job comes from a subscription, and the buttons answer with events.
 */
import { event, type Translate, view } from '#page/core'
import { cn, DialogTitle, type IconId, LoadingDots, ModalHost, UiDialogContent, UiIcon, UiKitButton } from '#page/kit'
import { GeneratingProgress } from './progress'
import { keepOpenText, offlineText, placeOf, type StepName, steps, titleOf } from './texts'
import type { ExportJob } from './types'

/**
 * ModalHost is labelled by this id, so just one title may carry it at a time: the one in the
 * header until the recording is ready, then the one in Outcome, as the header is gone.
 */
const titleId = 'table-read-export-title'
const mark = 'tw:grid tw:size-6 tw:shrink-0 tw:place-items-center tw:rounded-full'

function stepTitle(step: StepName, translate: Translate): string {
  // Two steps are named and the last line answers for whatever is left, so a name added to
  // StepName needs its own case above it.
  if (step === 'prepare') return translate('recording.step-prepare', 'Prepare script')
  if (step === 'voices') return translate('recording.step-voices', 'Generate voices')
  return translate('recording.step-mp3', 'Create MP3')
}

function stepDetail(step: StepName, job: ExportJob, translate: Translate): string | undefined {
  const place = placeOf(step, job)
  if (place === 'next') return translate('recording.next', 'Up next')
  // A finished step other than prepare shows the number of lines, so a total of 120 reads as 120
  // lines ready; an unknown total shows 0.
  if (place === 'done')
    return step === 'prepare'
      ? translate('recording.prepared', 'Ready for recording')
      : `${job.totalLines ?? 0} ${translate('recording.lines-ready', 'lines ready')}`
  // From here on the step is the current one. While voices are generated, GeneratingProgress
  // stands below the step's title, so no text is needed.
  if (job.state === 'generating') return undefined
  return job.state === 'creating-mp3'
    ? translate('recording.joining-step', 'Putting your Table Read together…')
    : titleOf(job, translate)
}

const ExportStep = view<{ step: StepName; job: ExportJob }>('table-read/recording-step', ({ step, job }, context) => {
  const { subscribe, translate } = context
  const place = placeOf(step, job)
  // The loading dots stand for work that is going on. A current step that is offline or waiting
  // for a review gets a still icon in their place.
  const isBusy = place === 'current' && subscribe('online?') && job.state !== 'reviewing'
  // The mp3 step draws no connecting line and no padding below, which fits only as long as it
  // comes last in steps.
  return (
    <li aria-current={place === 'current' ? 'step' : undefined} className="tw:flex tw:gap-3">
      <div className="tw:flex tw:flex-col tw:items-center tw:gap-1">
        <span
          className={cn(
            mark,
            place === 'done' && 'tw:bg-success-wash tw:text-success',
            place === 'next' && 'tw:bg-light-ui-off',
            place === 'current' && !isBusy && 'tw:bg-primary-wash tw:text-mark',
          )}
        >
          {place === 'done' && <UiIcon icon="phosphor/check" size={12} />}
          {isBusy && <LoadingDots size={20} className="tw:text-mark" />}
          {place === 'current' && !isBusy && <UiIcon icon="phosphor/dots-three" size={16} />}
        </span>
        {step !== 'mp3' && <span className="tw:w-0.5 tw:flex-1 tw:bg-border" />}
      </div>
      <div className={cn('tw:grid tw:flex-1 tw:content-start', step !== 'mp3' && 'tw:pb-5')}>
        <b
          className={cn(
            'tw:leading-6',
            place === 'next' ? 'tw:font-normal tw:text-muted-foreground' : 'tw:font-semibold',
          )}
        >
          {stepTitle(step, translate)}
        </b>
        <span className="tw:text-xs tw:text-faint-foreground">{stepDetail(step, job, translate)}</span>
        {step === 'voices' && job.state === 'generating' && <GeneratingProgress job={job} />}
      </div>
    </li>
  )
})

const Outcome = view<{ job: ExportJob }>('table-read/recording-outcome', ({ job }, { translate }) => {
  // readyLines counts as 0 when missing, so progress appears under a failed export only if at
  // least one line was finished.
  const { state, reason, message, readyLines = 0 } = job
  const isReady = state === 'ready'
  // Icon and tone use the same order of checks: ready, then stopped, then a warning for whatever
  // else went wrong. A new reason needs a case in both, or it shows as a warning.
  const icon = isReady ? 'phosphor/check' : reason === 'stopped' ? 'phosphor/stop' : 'phosphor/warning-circle'
  const tone = isReady
    ? 'tw:bg-success-wash tw:text-success'
    : reason === 'stopped'
      ? 'tw:bg-light-ui-off'
      : 'tw:bg-warn-wash tw:text-warn'
  return (
    <div className={cn('tw:grid tw:justify-items-center tw:gap-2 tw:text-center', isReady && 'tw:pt-4')}>
      <span className={cn(mark, 'tw:size-10', tone)}>
        <UiIcon icon={icon} size={20} />
      </span>
      <DialogTitle {...(isReady && { id: titleId })}>{titleOf(job, translate)}</DialogTitle>
      {!isReady && (
        <p className="tw:text-muted-foreground">
          {message
            ? translate('server.refused', message)
            : translate('recording.try-again', 'Please try the export again.')}
        </p>
      )}
      {!isReady && readyLines > 0 && (
        <div className="tw:mt-2 tw:w-full">
          <GeneratingProgress job={job} />
        </div>
      )}
    </div>
  )
})

function noteOf({ state, isActive, counter }: ExportJob, isOnline: boolean, translate: Translate): [IconId, string] {
  // Being offline comes first but counts just for an active job; a finished one keeps its own
  // note.
  if (isActive && !isOnline) return ['phosphor/wifi-slash', offlineText(translate)]
  if (state === 'ready')
    return [
      'phosphor/download-simple',
      translate('recording.again', 'You can download this recording again from Table Read → Exports.'),
    ]
  if (state === 'failed')
    return ['phosphor/info', translate('recording.saved', 'Your saved audio will be reused when you retry.')]
  if (state === 'reviewing')
    return ['phosphor/info', translate('recording.review-text', 'Review your character voices to continue the export.')]
  // The remaining states are told apart by the counter: without one keepOpenText is shown, with
  // one the window may be closed and an email is promised.
  if (!counter) return ['phosphor/info', keepOpenText(translate)]
  const later = 'You can keep writing or close this window. We’ll email you when your recording is ready.'
  return ['phosphor/envelope-simple', translate('recording.email', later)]
}

const Buttons = view<{ job: ExportJob }>('table-read/recording-buttons', ({ job }, context) => {
  const { subscribe, translate } = context
  const { state, isActive, exportId } = job
  const isOffline = !subscribe('online?')
  // Serves both as the outlined Close button and, under another label, as the main button of a
  // running export.
  const close = { label: translate('dialog.close', 'Close'), event: event('close-export-dialog') }
  const again = { disabled: isOffline, event: event('start-export') }
  // A ready job without an exportId has nothing to download, so main is falsy and only Close is
  // left. In the states not named here the main button closes the dialog while the export runs on.
  const main =
    state === 'ready'
      ? exportId && {
          icon: 'phosphor/download-simple' as const,
          label: translate('recording.download', 'Download MP3'),
          event: event('download-recording', { exportId }),
        }
      : state === 'failed'
        ? { label: translate('recording.retry-export', 'Retry export'), ...again }
        : state === 'reviewing'
          ? { label: translate('recording.reviewing', 'Review character voices'), ...again }
          : { ...close, label: translate('recording.keep-writing', 'Keep writing') }
  // Stopping is offered to those who may edit, and is held back while the job is being submitted
  // or the page is offline. Close appears only where the main button does something else, so that
  // the footer never shows two buttons that close.
  return (
    <>
      {isActive && subscribe('can-edit-topic?') && (
        <UiKitButton
          variant="outline"
          label={translate('recording.stop', 'Stop export')}
          disabled={isOffline || state === 'submitting'}
          event={event('stop-export')}
        />
      )}
      {['ready', 'failed', 'reviewing'].includes(state) && <UiKitButton variant="outline" {...close} />}
      {main && <UiKitButton {...main} />}
    </>
  )
})

const Content = view<{ job: ExportJob }>('table-read/recording-dialog-content', ({ job }, { subscribe, translate }) => {
  // An empty title falls back to the word for untitled too, which ?? would not do.
  const title = subscribe('current-script')?.title || translate('script.untitled', 'Untitled')
  const { state, totalLines } = job
  const isReady = state === 'ready'
  const [icon, note] = noteOf(job, subscribe('online?'), translate)
  return (
    <UiDialogContent
      header={
        isReady ? null : (
          <div className="tw:flex tw:items-center tw:justify-between">
            <DialogTitle id={titleId}>{translate('recording.start', 'Export table read')}</DialogTitle>
            <UiKitButton
              variant="quiet"
              size="sm"
              icon="phosphor/x"
              tooltip={translate('recording.close', 'Close export progress')}
              event={event('close-export-dialog')}
            />
          </div>
        )
      }
      footer={
        <>
          <p
            role="status"
            className={cn(
              'tw:mb-2 tw:flex tw:w-full tw:gap-2 tw:text-xs tw:text-muted-foreground',
              isReady && 'tw:justify-center',
            )}
          >
            <UiIcon icon={icon} size={16} className="tw:shrink-0 tw:text-icon" />
            {note}
          </p>
          <Buttons job={job} />
        </>
      }
      bodyClassName="tw:grid tw:gap-5 tw:pb-6"
    >
      {!isReady && (
        <div className="tw:flex tw:items-center tw:gap-3">
          <span className="tw:grid tw:size-6 tw:place-items-center tw:text-icon">
            <UiIcon icon="phosphor/waveform" size={20} />
          </span>
          <div className="tw:min-w-0">
            <b className="tw:block tw:truncate tw:written tw:font-normal" title={title}>
              {title}
            </b>
            <span className="tw:text-xs tw:text-faint-foreground">
              {translate('recording.full', 'Full script')}
              {totalLines !== undefined && ` · ${totalLines} ${translate('recording.lines', 'lines')}`}
              {' · MP3'}
            </span>
          </div>
        </div>
      )}
      <div role="status">
        {job.isActive ? (
          <ol>
            {steps.map((step) => (
              <ExportStep key={step} step={step} job={job} />
            ))}
          </ol>
        ) : (
          <Outcome job={job} />
        )}
      </div>
    </UiDialogContent>
  )
})

/** Over the page while somebody wants to see it; the recording goes on without it. */
export const ExportDialog = view('table-read/recording-dialog', (_props, { subscribe }) => {
  // Without a job the dialog stays closed even if the export-dialog? flag is set, and Content
  // never has to handle a missing job.
  const job = subscribe('export-job')
  return (
    <ModalHost
      open={job !== undefined && subscribe('export-dialog?')}
      closeEvent={event('close-export-dialog')}
      aria-labelledby={titleId}
    >
      {job && <Content job={job} />}
    </ModalHost>
  )
})
