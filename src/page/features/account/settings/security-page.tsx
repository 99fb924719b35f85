import { view } from '#page/core'
import { relativeTimePhrase, SettingsRow, UiKitButton } from '#page/kit'
import type { Session } from '#protocol'
import { LockBanner, useUnlocked } from './lock-banner'
import { PasswordDialog } from './password-dialog'

const sessionsFlag = 'settings-sessions'

const SessionRow = view<{ session: Session; locked: boolean }>(
  'editor.components.settings/session',
  (props, context) => {
    const { session, locked } = props
    const { subscribe, translate } = context
    const ago = (time: number) => relativeTimePhrase(time, { threshold: 1 })
    return (
      <SettingsRow
        label={translate('security.signed-in', 'Signed in %1 ago', [ago(session.signedInAt)])}
        description={translate('security.last-active', 'Last active %1 ago', [ago(session.lastActiveAt)])}
      >
        <UiKitButton
          variant="outline"
          size="sm"
          disabled={locked}
          loading={subscribe('request-state', `end-session-${session.id}`)?.loading}
          label={translate('security.sign-out', 'Sign out')}
          event={['end-session', { sessionId: session.id }]}
        />
      </SettingsRow>
    )
  },
)

const Sessions = view<{ locked: boolean }>('editor.components.settings/sessions', ({ locked }, context) => {
  const { subscribe, translate } = context
  const { list } = subscribe('other-sessions') ?? {}
  const count = list?.length ?? 0
  const open = subscribe('ui-flag-open?', sessionsFlag) === true && count > 0
  const description = !list
    ? translate('security.loading-sessions', 'Loading sessions…')
    : count === 0
      ? translate('security.no-sessions', 'No other active sessions')
      : count === 1
        ? translate('security.one-session', '1 other active session')
        : translate('security.sessions', '%1 other active sessions', [count])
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
          event={['toggle-ui-flag', { key: sessionsFlag }]}
        />
      </SettingsRow>
      <div id="settings-security-sessions" className="tw:pl-4">
        {open && list?.map((session) => <SessionRow key={session.id} session={session} locked={locked} />)}
      </div>
    </section>
  )
})

/** How one signs in, and where one is signed in. */
export const SecurityPage = view('editor.components.settings/security', (_props, { subscribe, translate }) => {
  const locked = !useUnlocked(subscribe('sign-in-facts')?.unlockedUntil)
  const hasPassword = subscribe('current-account')?.hasPassword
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
          event={['fill-form', { form: 'change-password', values: { open: true } }]}
        />
      </SettingsRow>
      <Sessions locked={locked} />
      <PasswordDialog />
    </div>
  )
})
