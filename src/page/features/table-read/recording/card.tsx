/*
 * Draws the state of the export job as a card, or nothing when there is no job or the card isn't
 * wanted. The job's state picks the title, progress, message and buttons, while the note below
 * also depends on the connection. The buttons only dispatch events; the card keeps no state of its
 * own.
 */
import { event, view } from '#page/core'
import { LoadingDots, UiKitButton } from '#page/kit'
import { GeneratingProgress } from './progress'
import { keepOpenText, offlineText, titleOf } from './texts'

/** In the panel: how far the recording is. */
export const ExportCard = view('table-read/recording-card', (_props, { subscribe, translate }) => {
  const job = subscribe('export-job')
  if (!job || !subscribe('export-card?')) return null
  const { state, isActive, counter, exportId, message } = job
  const isOnline = subscribe('online?')
  // Only a job that is ready or failed can be dismissed.
  const isOver = state === 'ready' || state === 'failed'
  // The order matters: an active job that is offline says so whatever its state, and a review
  // needs no note because the link at the bottom asks for it. After that the counter decides: with
  // one the user may go on writing, without one keepOpenText is shown.
  const note = !isActive
    ? undefined
    : !isOnline
      ? offlineText(translate)
      : state === 'reviewing'
        ? undefined
        : counter
          ? translate('recording.keep-writing-text', 'You can keep writing while we finish.')
          : keepOpenText(translate)
  // Retrying, reviewing voices and viewing progress share one event, start-export, under different
  // labels. Of these, just the retry is blocked while offline.
  return (
    <section role="status" className="tw:grid tw:justify-items-start tw:gap-1.5">
      <div className="tw:flex tw:w-full tw:items-center tw:gap-2">
        <h3 className="tw:font-semibold">{titleOf(job, translate)}</h3>
        {isActive && isOnline && state !== 'reviewing' && <LoadingDots size={16} />}
        {isOver && (
          <UiKitButton
            variant="quiet"
            size="xs"
            icon="phosphor/x"
            className="tw:ml-auto"
            aria-label={translate('recording.dismiss-name', 'Dismiss export status')}
            tooltip={translate('recording.dismiss', 'Dismiss')}
            event={event('dismiss-export-status')}
          />
        )}
      </div>
      {state === 'generating' && (
        <div className="tw:w-full">
          <GeneratingProgress job={job} />
        </div>
      )}
      {state === 'failed' && message && (
        <p className="tw:text-xs tw:text-muted-foreground">{translate('server.refused', message)}</p>
      )}
      {note && <p className="tw:text-xs tw:text-muted-foreground">{note}</p>}
      {state === 'ready' && exportId && (
        <UiKitButton
          variant="outline"
          size="sm"
          icon="phosphor/download-simple"
          label={translate('recording.download', 'Download MP3')}
          event={event('download-recording', { exportId })}
        />
      )}
      {state === 'failed' && (
        <UiKitButton
          variant="outline"
          size="sm"
          label={translate('recording.retry', 'Retry')}
          disabled={!isOnline}
          event={event('start-export')}
        />
      )}
      {isActive && (
        <UiKitButton
          variant="link"
          label={
            state === 'reviewing'
              ? translate('recording.reviewing', 'Review character voices')
              : translate('recording.view', 'View progress')
          }
          event={event('start-export')}
        />
      )}
    </section>
  )
})
