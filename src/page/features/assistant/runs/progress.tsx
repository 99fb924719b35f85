/*
 * Shows a strip with the progress of one kind of AI run and a stop button, or, once the run has
 * ended badly, the reason and a button to close it. Everything is derived from the run's record at
 * render time. A run that ended well shows nothing.
 */
import { type AiRunKind, isUnderWay } from '#domain/assistant'
import { event, view } from '#page/core'
import { UiKitButton } from '#page/kit'

interface AiProgressProps {
  kind: AiRunKind
  /** "3 of 12 scenes completed". */
  words: (done: number, total: number) => string
}

/** What went wrong is worth telling as long as somebody may wonder about it. */
const newsFor = 3_600_000

/** How far the assistant is, and the way to stop it; where it came to nothing, why. */
export const AiProgress = view<AiProgressProps>('assistant/progress', ({ kind, words }, { subscribe, translate }) => {
  const run = subscribe('ai-run', kind)
  // The flag carries the run's id, so closing the news of one run does not hide that of the next.
  const isSeen = subscribe('ui-flag-open?', ['ai-run-seen', run?.id ?? '']) === true
  if (!run) return null
  const { done, total, until, error, missed = [] } = run
  const isGoing = isUnderWay(run, Date.now())
  // The server's own error comes first, then the parts that were missed, each named once: "A, B,
  // A" becomes "A, B". A record with no end is called interrupted. That text is also worked out
  // while a run is going, but the strip then shows the progress instead.
  const fault =
    (error && translate('server.refused', error)) ??
    (missed.length > 0
      ? translate('assistant.missed', 'The AI model could do nothing with %1.', [[...new Set(missed)].join(', ')])
      : until === undefined
        ? translate('assistant.interrupted', 'This was interrupted. Please ask again.')
        : undefined)
  // News is dropped an hour after the run's `latest` time: at 59 minutes it still stands, at 61 it
  // is gone.
  if (!isGoing && (!fault || isSeen || Date.now() - run.latest > newsFor)) return null
  return (
    <div
      role="status"
      className="tw:flex tw:shrink-0 tw:items-center tw:gap-2 tw:border-b tw:border-border tw:py-1 tw:pr-2 tw:pl-4 tw:text-xs tw:text-muted-foreground"
    >
      <span className="tw:flex-1">{isGoing ? words(done, total) : fault}</span>
      {isGoing ? (
        subscribe('can-edit-topic?') && (
          <UiKitButton
            variant="quiet"
            size="xs"
            label={translate('assistant.stop', 'Stop')}
            event={event('stop-ai-run', { kind })}
          />
        )
      ) : (
        <UiKitButton
          variant="quiet"
          size="xs"
          icon="phosphor/x"
          tooltip={translate('dialog.close', 'Close')}
          event={event('toggle-ui-flag', { key: ['ai-run-seen', run.id] })}
        />
      )}
    </div>
  )
})
