/*
 * Explains that the program has to be upgraded, and shows how far that has come. noticeFor chooses
 * title, text and button from the update state, and the view sets the progress, the given children
 * and a manual download around them. A store build gets neither progress nor manual download,
 * since its upgrade happens in the store.
 */
import type { ReactNode } from 'react'
import { type AppEvent, event, type ViewContext, view } from '#page/core'
import { UiKitButton, UiProgressBar } from '#page/kit'
import type { UpdateState } from './types'

interface Notice {
  title: string
  text: string
  button?: { label: string; event: AppEvent }
}

/**
 * The order of the checks decides: a store build comes before any error, and an error before a
 * finished download.
 */
function noticeFor({ translate, env }: ViewContext, { error, downloaded }: UpdateState): Notice {
  const { appName } = env
  if (env.storeBuild)
    return {
      title: translate('upgrade.store', 'Update %1', [appName]),
      text: translate('upgrade.store-text', 'Please upgrade in the App Store to continue.'),
    }
  // Serves two cases: the finished download, and an error that turns up when the download is
  // already there.
  const restart: Notice['button'] = {
    label: translate('upgrade.restart', 'Restart %1', [appName]),
    event: event('install-update'),
  }
  // With a finished download the button restarts; otherwise it starts a new check.
  if (error)
    return {
      title: translate('upgrade.error', 'Let’s try that again'),
      text: translate(
        'upgrade.error-text',
        'The update couldn’t be downloaded. Try again, or download the latest app manually.',
      ),
      button: downloaded
        ? restart
        : { label: translate('upgrade.try-again', 'Try again'), event: event('check-updates') },
    }
  // The second case also covers an empty state, before any news of an update. It has no button, as
  // one can only wait.
  return downloaded
    ? {
        title: translate('upgrade.ready', 'Ready for a fresh start'),
        text: translate('upgrade.ready-text', 'The latest version is downloaded. Restart %1 to finish upgrading.', [
          appName,
        ]),
        button: restart,
      }
    : {
        title: translate('upgrade.getting', 'Getting %1 ready', [appName]),
        text: translate('upgrade.getting-text', 'We’re upgrading your app to the latest version.'),
      }
}

/** The server can't work with this version of the installed program any more. */
export const UpgradeNotice = view<{ children: ReactNode }>('desktop/upgrade-notice', ({ children }, context) => {
  const { subscribe, translate, env } = context
  const state = subscribe('update-state') ?? {}
  const { title, text, button } = noticeFor(context, state)
  // A finished download counts as 100 even without a percent. The bar is drawn from the same
  // rounded number as the text, so 41.6 gives 42% and a fraction of 0.42.
  const percent = state.downloaded ? 100 : Math.round(state.percent ?? 0)
  return (
    <>
      <h2 className="tw:text-lg tw:font-semibold">{title}</h2>
      <p className="tw:text-muted-foreground">{text}</p>
      {!state.error && !env.storeBuild && (
        <section className="tw:flex tw:flex-col tw:gap-2">
          <p className="tw:flex tw:justify-between tw:tabular-nums">
            {state.downloaded
              ? translate('upgrade.complete', 'Download complete')
              : translate('upgrade.downloading', 'Downloading update')}
            <span>{percent}%</span>
          </p>
          <UiProgressBar
            noLabel
            fraction={percent / 100}
            aria-label={translate('upgrade.download', 'Update download')}
          />
          <p className="tw:text-xs tw:text-faint-foreground">
            {translate('upgrade.will-restart', '%1 will restart to finish the upgrade.', [env.appName])}
          </p>
        </section>
      )}
      <div className="tw:flex tw:gap-2">
        {button && <UiKitButton label={button.label} event={button.event} />}
        {children}
      </div>
      {!env.storeBuild && (
        <p className="tw:flex tw:items-center tw:gap-2 tw:text-xs tw:text-faint-foreground">
          {translate('upgrade.too-long', 'Taking too long? Download the latest app directly.')}
          <UiKitButton
            variant="quiet"
            size="sm"
            label={translate('upgrade.manually', 'Download manually')}
            event={event('offer-app')}
          />
        </p>
      )}
    </>
  )
})
