import { view } from '#page/core'
import { UiKitButton } from '#page/kit'

/** What is left when nothing else can be drawn; there is always a way on from here. */
export const ErrorScreen = view('editor.root/error-screen', (_props, { subscribe, dispatch, translate }) => {
  const error = subscribe('fatal-error')
  return (
    <main className="tw:grid tw:h-dvh tw:place-items-center tw:bg-container tw:p-6" role="alert">
      <div className="tw:flex tw:w-full tw:max-w-128 tw:flex-col tw:gap-4">
        <h1 className="tw:text-xl tw:font-semibold">{error?.title ?? translate('error.title', 'Error')}</h1>
        <p className="tw:text-muted-foreground">
          {error?.text ??
            translate('error.text', 'An error occurred. Please contact support if you require assistance.')}
        </p>
        {error?.message && (
          <details className="tw:text-faint-foreground">
            <summary>{translate('error.details', 'Details')}</summary>
            <p className="tw:mt-2 tw:break-words">{error.message}</p>
          </details>
        )}
        <div className="tw:flex tw:gap-2">
          {error?.blocked ? (
            <UiKitButton
              variant="primary"
              label={translate('error.download', 'Download App')}
              onClick={() => dispatch(['open-url', { url: '/download' }])}
            />
          ) : (
            <UiKitButton
              variant="primary"
              label={translate('error.desk', 'Back to Desk')}
              onClick={() => window.location.assign('/desk')}
            />
          )}
        </div>
      </div>
    </main>
  )
})
