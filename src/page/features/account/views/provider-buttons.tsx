import { event, view } from '#page/core'
import { type IconId, UiKitButton } from '#page/kit'
import type { SignInProvider } from '#protocol'
import { providerNames } from '../providers'

export const providerIcons: Record<SignInProvider, IconId> = {
  google: 'phosphor/google-logo',
  apple: 'phosphor/apple-logo',
}

/** The ways in through somebody else's account; nothing where the server knows none. */
export const ProviderButtons = view<{ signUp?: boolean }>('account/provider-buttons', (props, context) => {
  const { subscribe, translate } = context
  const { list = [] } = subscribe('sign-in-providers') ?? {}
  if (list.length === 0) return null
  return (
    <div className="tw:flex tw:flex-col tw:gap-3">
      <span className="tw:flex tw:items-center tw:gap-3 tw:text-xs tw:text-faint-foreground tw:before:h-px tw:before:flex-1 tw:before:bg-border tw:after:h-px tw:after:flex-1 tw:after:bg-border">
        {translate('session.or', 'or')}
      </span>
      {list.map((provider) => (
        <UiKitButton
          key={provider}
          variant="outline"
          size="lg"
          fullWidth
          icon={providerIcons[provider]}
          label={
            props.signUp
              ? translate('session.sign-up-with', 'Sign up with %1', [providerNames[provider]])
              : translate('session.sign-in-with', 'Sign in with %1', [providerNames[provider]])
          }
          event={event('oauth-sign-in', { provider })}
        />
      ))}
    </div>
  )
})
