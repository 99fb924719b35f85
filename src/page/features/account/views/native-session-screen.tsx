import { event, type Forms, view } from '#page/core'
import { UiKitButton } from '#page/kit'
import { providerNames } from '../providers'
import { CustomConfigNotice } from './custom-config-notice'
import { UiLegalDisclaimer } from './legal-disclaimer'
import { providerIcons } from './provider-buttons'
import { SessionPage } from './session-page'

/** The visitor types address and password here, and not in the browser. */
export const passwordFlag = 'session-by-password'

/** The installed program lets the browser sign people in: there they are signed in already, or know how. */
export const NativeSessionScreen = view('account/native-session-screen', (_props, context) => {
  const { subscribe, translate, env, system } = context
  const { error, submitting = false } = (subscribe('form-state', 'login') ?? {}) as Partial<Forms['login']>
  const { list: providers = [] } = subscribe('sign-in-providers') ?? {}
  const isCustom = system.components.clientConfig.isOverridden
  return (
    <SessionPage title={translate('session.continue-to', 'Continue to %1', [env.appName])}>
      {error && (
        <p role="alert" className="tw:text-destructive">
          {error}
        </p>
      )}
      <CustomConfigNotice />
      <UiKitButton
        size="lg"
        fullWidth
        loading={submitting}
        label={translate('session.log-in', 'Log in')}
        event={event('sign-in-by-browser', {})}
      />
      {!isCustom && (
        <UiKitButton
          variant="outline"
          size="lg"
          fullWidth
          disabled={submitting}
          label={translate('session.sign-up', 'Sign up')}
          event={event('sign-in-by-browser', { signUp: true })}
        />
      )}
      {!isCustom &&
        providers.map((provider) => (
          <UiKitButton
            key={provider}
            variant="outline"
            size="lg"
            fullWidth
            disabled={submitting}
            icon={providerIcons[provider]}
            label={translate('session.continue-with', 'Continue with %1', [providerNames[provider]])}
            event={event('sign-in-by-browser', {})}
          />
        ))}
      <UiKitButton
        variant="quiet"
        label={translate('session.by-password', 'Use email and password')}
        event={event('toggle-ui-flag', { key: passwordFlag })}
      />
      {!isCustom && <UiLegalDisclaimer />}
    </SessionPage>
  )
})
