import { event, view } from '#page/core'
import { UiEmptyState, UiKitButton } from '#page/kit'

/** In place of a page whose scripts could not be fetched. */
export const DeskError = view('desk/desk-error', (_props, { subscribe, translate }) => (
  <UiEmptyState
    role="alert"
    className="tw:pt-24"
    media={null}
    title={translate('desk.error', 'Error fetching desk')}
    label={translate('desk.error-hint', 'Check your connection and try again.')}
    content={
      <UiKitButton
        variant="outline"
        label={translate('desk.retry', 'Retry')}
        loading={subscribe('fetch-state', 'desk')?.inFlight}
        event={event('fetch-desk', { force: true })}
      />
    }
  />
))
