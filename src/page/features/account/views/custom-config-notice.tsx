import { event, view } from '#page/core'
import { UiAlert, UiKitButton } from '#page/kit'

/** An installed program that was pointed to another server says so before anybody gives it a password. */
export const CustomConfigNotice = view('account/custom-config-notice', (_props, { env, system, translate }) => {
  const source = system.components.clientConfig
  if (!env.native || !source?.isOverridden) return null
  const { server, apiUrl } = source.effective
  return (
    <UiAlert
      icon="phosphor/info"
      title={translate('custom-config.title', 'Custom config')}
      label={
        <>
          {translate('custom-config.to', 'This app is configured to %1', [server.name || new URL(apiUrl).origin])}
          <br />
          {apiUrl}
          <UiKitButton
            variant="outline"
            className="tw:mt-2"
            label={translate('custom-config.reset', 'Use standard Velmora')}
            event={event('use-standard-config')}
          />
        </>
      }
    />
  )
})
