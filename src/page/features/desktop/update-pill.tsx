/*
 * Floats a small status over the page while an update downloads, and a restart button once it is
 * complete. It keeps no state of its own: it reads 'update-state', and its buttons send events
 * that change that state or start the installation.
 */
import { event, view } from '#page/core'
import { UiKitButton, UiProgressRing } from '#page/kit'

/** A newer version is on its way while one writes on, or waits until the writer has a moment for it. */
export const UpdatePill = view('desktop/update-pill', (_props, { subscribe, translate, env }) => {
  const { percent = 0, downloaded, dismissed } = subscribe('update-state') ?? {}
  // At 0 percent there is nothing to show yet, so the pill comes with the first progress above
  // that. A finished download shows whatever the percent.
  if (dismissed || (percent === 0 && !downloaded)) return null
  return (
    <div
      role="status"
      className="tw:fixed tw:bottom-4 tw:left-4 tw:z-(--z-panel) tw:flex tw:items-center tw:gap-2 tw:rounded-lg tw:bg-popover tw:py-1 tw:pr-1 tw:pl-3 tw:shadow-tool"
    >
      {downloaded ? (
        <UiKitButton
          variant="quiet"
          size="sm"
          tooltip={translate('upgrade.restart', 'Restart %1', [env.appName])}
          label={translate('updates.available', 'Update available')}
          event={event('install-update')}
        />
      ) : (
        <>
          <UiProgressRing fraction={percent / 100} radius={9} noLabel />
          {translate('updates.updating', 'Updating...')}
        </>
      )}
      <UiKitButton
        variant="quiet"
        size="sm"
        icon="phosphor/x"
        aria-label={translate('updates.hide', 'Hide')}
        event={event('dismiss-update-progress')}
      />
    </div>
  )
})
