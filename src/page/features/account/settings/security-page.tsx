/*
 * Draws the security settings: password, two-factor authentication, connected providers and the
 * other signed-in sessions. The page works out one locked value from the time until which the
 * settings are unlocked and hands it to its sections, which disable their changing controls with
 * it. Nothing is changed here directly: the views read subscriptions, and their buttons carry
 * events that handlers elsewhere answer. Spinners come from the request-state subscription, looked
 * up by the name of the call, with an id or provider added where several rows could run the same
 * call. The two dialogs are mounted at the end of the page and take no props, since state kept
 * elsewhere opens them.
 */
import { event, view } from '#page/core'
import { relativeTimePhrase, SettingsRow, UiDropdown, UiKitButton } from '#page/kit'
import type { CallName, Session } from '#protocol'
import { providerNames } from '../providers'
import { LockBanner, useUnlocked } from './lock-banner'
import { PasswordDialog } from './password-dialog'
import { TwoFactorDialog } from './two-factor-dialog'

/**
 * Both the subscription that reads the flag and the event that toggles it use this key; if they
 * differed, the button would no longer open the list.
 */
const sessionsFlag = 'settings-sessions'

/**
 * One row for each other session. The request-state key contains the session id, so for ids "a"
 * and "b" the rows watch "end-session a" and "end-session b", and signing one out doesn't make the
 * other spin.
 */
const SessionRow = view<{ session: Session; locked: boolean }>('account/session-row', (props, context) => {
  const { session, locked } = props
  const { subscribe, translate } = context
  const ago = (time: number) => relativeTimePhrase(time, { translate, threshold: 1 })
  return (
    <SettingsRow
      label={translate('security.signed-in', 'Signed in %1 ago', [ago(session.signedInAt)])}
      description={translate('security.last-active', 'Last active %1 ago', [ago(session.lastActiveAt)])}
    >
      <UiKitButton
        variant="outline"
        size="sm"
        disabled={locked}
        loading={subscribe('request-state', `end-session ${session.id}`)?.loading}
        label={translate('security.sign-out', 'Sign out')}
        event={event('end-session', { sessionId: session.id })}
      />
    </SettingsRow>
  )
})

/**
 * The summary row stays visible in every state, while the rows beneath it are drawn on demand. Its
 * button depends on the count and not on the lock, so sessions can be looked at while the settings
 * are locked; the lock is passed down to disable the sign-out buttons.
 */
const Sessions = view<{ locked: boolean }>('account/sessions', ({ locked }, context) => {
  const { subscribe, translate } = context
  // Until the subscription has a value, list is undefined, which is kept apart from an empty list:
  // the first means loading, the second that there are no other sessions.
  const { list } = subscribe('other-sessions') ?? {}
  const count = list?.length ?? 0
  // The flag alone isn't enough. When the last session goes, count drops to 0 and the section
  // folds up even though the flag is still set; should a session appear later, it unfolds again
  // without a click.
  const open = subscribe('ui-flag-open?', sessionsFlag) === true && count > 0
  // The missing list has to be tested first, because count is 0 in that case too and would
  // otherwise read as "No other active sessions". One session has its own sentence, and from two
  // on the number fills %1.
  const description = !list
    ? translate('security.loading-sessions', 'Loading sessions…')
    : count === 0
      ? translate('security.no-sessions', 'No other active sessions')
      : count === 1
        ? translate('security.one-session', '1 other active session')
        : translate('security.sessions', '%1 other active sessions', [count])
  // The div with the id is rendered even when folded, so that aria-controls always points to an
  // existing element.
  return (
    <section>
      <SettingsRow label={translate('security.other-sessions', 'Other signed-in sessions')} description={description}>
        <UiKitButton
          variant="outline"
          size="sm"
          disabled={count === 0}
          trailingIcon={open ? 'phosphor/caret-up' : 'phosphor/caret-down'}
          aria-expanded={open}
          aria-controls="settings-security-sessions"
          label={open ? translate('security.hide', 'Hide') : translate('security.view', 'View')}
          event={event('toggle-ui-flag', { key: sessionsFlag })}
        />
      </SettingsRow>
      <div id="settings-security-sessions" className="tw:pl-4">
        {open && list?.map((session) => <SessionRow key={session.id} session={session} locked={locked} />)}
      </div>
    </section>
  )
})

/**
 * One button serves both directions. When two-factor is off it starts the set-up at once; when it
 * is on it opens a prompt, and the removal is dispatched as that prompt's okEvent, so a single
 * click removes nothing.
 */
const TwoFactor = view<{ locked: boolean }>('account/two-factor', ({ locked }, context) => {
  const { subscribe, translate } = context
  // Comparing with true makes a missing account count as off, so the row offers "Set up" until the
  // account is there.
  const on = subscribe('current-account')?.twoFactor === true
  // The CallName type lets the compiler reject a misspelt key, which would otherwise just never
  // show a spinner.
  const loading = (key: CallName) => subscribe('request-state', key)?.loading
  // The link for a lost authenticator appears only while two-factor is on and the settings are
  // locked, when the remove button is disabled. It therefore must not take the locked value as its
  // own disabled state.
  return (
    <>
      <SettingsRow
        label={translate('security.two-factor', 'Two-factor authentication')}
        description={
          on
            ? translate('security.two-factor-on', 'Enabled · Verification required when signing in.')
            : translate('security.two-factor-off', 'Add a verification code when you sign in.')
        }
      >
        <UiKitButton
          variant="outline"
          size="sm"
          disabled={locked}
          loading={loading('start-two-factor') || loading('remove-two-factor')}
          label={on ? translate('security.remove', 'Remove…') : translate('security.set-up', 'Set up')}
          event={
            on
              ? event('open-prompt', {
                  severity: 'warn',
                  message: translate('security.remove-two-factor', 'Remove two-factor authentication?'),
                  info: translate('security.remove-two-factor-text', 'Your password alone will open your account.'),
                  okLabel: translate('security.remove-ok', 'Remove'),
                  okEvent: event('remove-two-factor'),
                })
              : event('set-up-two-factor')
          }
        />
      </SettingsRow>
      {on && locked && (
        <UiKitButton
          variant="link"
          size="sm"
          className="tw:self-start"
          loading={loading('request-two-factor-reset')}
          label={translate('code.lost-app', 'Lost access to your authenticator?')}
          event={event('request-two-factor-reset')}
        />
      )}
    </>
  )
})

/** Accounts elsewhere that open this one. Those that the server doesn't know stay only while they are connected. */
const ConnectedAccounts = view<{ locked: boolean }>('account/connected-accounts', ({ locked }, context) => {
  // Each provider gets either a menu to disconnect or a button to connect, and both watch the same
  // "provider …" key, so the spinner carries over whichever control is shown. Disconnecting needs
  // a password on the account; without one the menu item is disabled and its description says why.
  const { subscribe, translate } = context
  const facts = subscribe('sign-in-facts')
  // The empty default keeps includes from failing before the providers are known; until then only
  // the connected ones can show.
  const { list: offered = [] } = subscribe('sign-in-providers') ?? {}
  // The order is fixed by this array, not by the server's. With offered = ["google"] and Apple
  // connected, both are shown; once Apple is disconnected, only Google is left.
  const shown = (['google', 'apple'] as const).filter((provider) => facts?.[provider] || offered.includes(provider))
  // Without the facts it can't be told whether a provider is connected, so the whole section,
  // heading included, stays away. This check also lets the code below read facts without a
  // question mark.
  if (!facts || shown.length === 0) return null
  return (
    <section>
      <h3 className="tw:pb-1 tw:font-semibold">{translate('security.connected', 'Connected accounts')}</h3>
      {shown.map((provider) => (
        <SettingsRow
          key={provider}
          label={translate('session.sign-in-with', 'Sign in with %1', [providerNames[provider]])}
          description={
            facts[provider]
              ? translate('security.is-connected', 'Connected · Available for sign-in')
              : translate('security.not-connected', 'Not connected')
          }
        >
          {facts[provider] ? (
            <UiDropdown
              tooltip={translate('security.connection', 'Connection options')}
              align="end"
              loading={subscribe('request-state', `provider ${provider}`)?.loading}
              disabled={locked}
              items={[
                {
                  label: translate('security.disconnect', 'Disconnect'),
                  event: event('disconnect-provider', { provider }),
                  disabled: !facts.hasPassword,
                  description: facts.hasPassword
                    ? undefined
                    : translate('security.password-first', 'Set a password before disconnecting.'),
                },
              ]}
            />
          ) : (
            <UiKitButton
              variant="outline"
              size="sm"
              disabled={locked}
              loading={subscribe('request-state', `provider ${provider}`)?.loading}
              label={translate('security.connect', 'Connect')}
              event={event('connect-provider', { provider })}
            />
          )}
        </SettingsRow>
      ))}
    </section>
  )
})

/** How one signs in, and where one is signed in. */
export const SecurityPage = view('account/security-page', (_props, { subscribe, translate }) => {
  // Worked out once here, so that all the sections switch between locked and unlocked together.
  // Before the sign-in facts arrive, the hook is given undefined.
  const locked = !useUnlocked(subscribe('sign-in-facts')?.unlockedUntil)
  const hasPassword = subscribe('current-account')?.hasPassword
  // The password button only fills the change-password form with open: true; the dialog at the end
  // of the page isn't addressed directly.
  return (
    <div className="tw:flex tw:flex-col tw:gap-4">
      <p className="tw:text-muted-foreground">
        {translate('security.hint', 'Manage how you sign in and protect your account.')}
      </p>
      <LockBanner purpose="security" />
      <SettingsRow
        label={translate('security.password', 'Password')}
        description={
          hasPassword
            ? translate('security.has-password', 'A password is set for your account.')
            : translate('security.no-password', 'Add a password to sign in with your email.')
        }
      >
        <UiKitButton
          variant="outline"
          size="sm"
          disabled={locked}
          label={hasPassword ? translate('security.change', 'Change') : translate('security.set', 'Set password')}
          event={event('fill-form', { form: 'change-password', values: { open: true } })}
        />
      </SettingsRow>
      <TwoFactor locked={locked} />
      <ConnectedAccounts locked={locked} />
      <Sessions locked={locked} />
      <PasswordDialog />
      <TwoFactorDialog />
    </div>
  )
})
