import { event, view } from '#page/core'
import { LoadingDots, modalTitleId, UiDialogContent, UiIcon, UiKitButton, UiRetry } from '#page/kit'
import { type InstallerKind, remoteQuery } from '#protocol'
import { installersFor } from './installers'
import { downloadStarted } from './types'

/** What this server has for the machine that somebody is at; then the way into it. */
export const DownloadDialog = view('desktop-app/download-dialog', (_props, { subscribe, dispatch, translate, env }) => {
  const known = subscribe('installers')
  const kinds = installersFor(env, known)
  const hasStarted = subscribe('ui-flag-open?', downloadStarted) === true
  const isMac = env.platform === 'mac'
  const labels: Record<InstallerKind, string> = {
    mac: translate('app.download-intel', 'Download Intel'),
    'mac-arm64': translate('app.download-apple', 'Download Apple Silicon'),
    win: translate('app.download-now', 'Download now'),
    linux: translate('app.download-now', 'Download now'),
  }
  return (
    <UiDialogContent
      titleId={modalTitleId}
      title={translate('app.download-title', 'Download the Desktop App')}
      description={
        known && kinds.length === 0
          ? translate(
              'app.nothing-here',
              'This server has no program for your system. %1 works in your browser, also without a connection.',
              [env.appName],
            )
          : translate(
              'app.recommended',
              'For the best experience with extended offline support, we recommend downloading our app.',
            )
      }
      buttons={[{ label: translate('app.later', 'Maybe later'), variant: 'quiet', event: event('close-modal') }]}
    >
      {!known &&
        (subscribe('fetch-state', 'installers')?.failed ? (
          <UiRetry
            text={translate('app.not-known', 'What there is to download could not be loaded.')}
            onRetry={() => dispatch(event('remote-query-fetch', { ...remoteQuery('installers'), force: true }))}
          />
        ) : (
          <LoadingDots />
        ))}
      {kinds.length > 0 && (
        <div className="tw:flex tw:flex-wrap tw:items-center tw:gap-2">
          {kinds.map((kind) => (
            <UiKitButton
              key={kind}
              variant={hasStarted ? 'outline' : 'primary'}
              label={labels[kind]}
              event={event('download-app', { kind })}
            />
          ))}
          {isMac && (
            <UiKitButton
              variant="link"
              label={translate('app.which', "I'm not sure which I need")}
              event={event('open-url', { url: '/help/intel-or-apple' })}
            />
          )}
        </div>
      )}
      {hasStarted && (
        <section className="tw:mt-4 tw:flex tw:gap-3 tw:rounded-lg tw:bg-light-ui-off tw:p-4">
          <UiIcon icon="phosphor/rocket-launch" className="tw:mt-0.5 tw:text-icon" />
          <div className="tw:flex tw:flex-col tw:items-start tw:gap-3">
            <p>
              {translate(
                'app.after-download',
                'After downloading and installing, click the button below to sign yourself into the app.',
              )}
            </p>
            <UiKitButton
              label={translate('app.launch', 'Launch app & automatically sign in')}
              event={event('open-in-desktop-app', { login: true })}
            />
          </div>
        </section>
      )}
    </UiDialogContent>
  )
})
