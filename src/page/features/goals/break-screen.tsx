import { event, view } from '#page/core'
import { elapsedSeconds, ModalHost, secondsUntil, UiKitButton, useClock } from '#page/kit'
import { clockText } from './clock-text'
import { shortSprints } from './sprints'

const lengths = [5, 30]
const titleId = 'break-title'

/** Lies over the page until one writes on, so no key reaches the text meanwhile; it is dark by day, too. */
export const BreakScreen = view('goals/break-screen', (_props, { subscribe, dispatch, translate }) => {
  const now = useClock()
  const { since = now, until } = subscribe('sprint')?.break ?? {}
  const isOver = until !== undefined && until <= now
  const title =
    until === undefined
      ? translate('goals.take-break', 'Take a break')
      : isOver
        ? translate('goals.break-since', "You've been on break for %1", [clockText(elapsedSeconds(since, now))])
        : translate('goals.break-left', 'You are on break for another %1', [clockText(secondsUntil(until, now))])
  return (
    <ModalHost
      open
      closeEvent={event('continue-writing')}
      aria-labelledby={titleId}
      className="tw:dark dark-mode tw:text-foreground"
      background="var(--container)"
    >
      {/* biome-ignore lint/a11y/noStaticElementInteractions: the button in it does the same */}
      <div
        role="presentation"
        className="tw:grid tw:size-full tw:place-content-center tw:justify-items-center tw:gap-4"
        onClick={() => dispatch(event('continue-writing'))}
      >
        <h2
          id={titleId}
          className="tw:max-w-100 tw:text-center tw:text-xl tw:font-semibold tw:text-balance tw:tabular-nums"
        >
          {title}
        </h2>
        {until === undefined && (
          // biome-ignore lint/a11y/noStaticElementInteractions: a press between the buttons is none beside them
          <div role="presentation" className="tw:flex tw:gap-2" onClick={(press) => press.stopPropagation()}>
            {subscribe('ui-flag-open?', shortSprints) === true && (
              <UiKitButton variant="outline" label="3s" event={event('start-break', { seconds: 3 })} />
            )}
            {lengths.map((minutes) => (
              <UiKitButton
                key={minutes}
                variant="outline"
                label={translate('goals.minutes-short', '%1min', [minutes])}
                event={event('start-break', { seconds: 60 * minutes })}
              />
            ))}
            <UiKitButton variant="quiet" label={translate('goals.stop', 'Stop')} event={event('stop-sprint')} />
          </div>
        )}
        <button type="button" data-autofocus className="tw:text-muted-foreground tw:outline-none">
          {translate('goals.click-to-continue', 'Click to continue writing')}
        </button>
      </div>
    </ModalHost>
  )
})
