import { event, view } from '#page/core'
import { UiKitButton, useClock } from '#page/kit'
import { clockText } from './clock-text'

const lengths = [5, 30]

/** Lies over the page until one writes on; it is dark by day, too. */
export const BreakScreen = view('goals/break-screen', (_props, { subscribe, dispatch, translate }) => {
  const now = useClock()
  const { since = now, until } = subscribe('sprint')?.break ?? {}
  const isOver = until !== undefined && until <= now
  const title =
    until === undefined
      ? translate('goals.take-break', 'Take a break')
      : isOver
        ? translate('goals.break-since', "You've been on break for %1", [clockText((now - since) / 1000)])
        : translate('goals.break-left', 'You are on break for another %1', [clockText((until - now) / 1000)])
  const goOn = () => dispatch(event('continue-writing'))
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the button in it does the same
    <div
      role="presentation"
      className="tw:dark dark-mode tw:fixed tw:inset-0 tw:z-(--z-toast) tw:grid tw:place-content-center tw:justify-items-center tw:gap-4 tw:bg-container tw:text-foreground"
      onClick={goOn}
    >
      <h2 className="tw:max-w-100 tw:text-center tw:text-xl tw:font-semibold tw:text-balance tw:tabular-nums">
        {title}
      </h2>
      {until === undefined && (
        // biome-ignore lint/a11y/noStaticElementInteractions: a press between the buttons is none beside them
        <div role="presentation" className="tw:flex tw:gap-2" onClick={(press) => press.stopPropagation()}>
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
      <button
        type="button"
        // biome-ignore lint/a11y/noAutofocus: what one types during a break isn't for the script
        autoFocus
        className="tw:text-muted-foreground tw:outline-none"
      >
        {translate('goals.click-to-continue', 'Click to continue writing')}
      </button>
    </div>
  )
})
