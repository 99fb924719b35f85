import type { ReactNode } from 'react'
import { event, type ParamsOf, type Translate, view } from '#page/core'
import { SessionPage, TeamAccountText } from '#page/features/account'
import { LoadingDots, TopicLink, textLink, UiKitButton } from '#page/kit'
import type { Invitation } from '#protocol'

/** A visitor without an account comes back to the invitation after signing in. */
const SignInFirst = view<{ invitation: Invitation }>('sharing/sign-in-first', (props, context) => {
  const { invitation } = props
  const { token, email } = invitation
  const { dispatch, translate, env } = context
  const isForTeam = 'teamId' in invitation
  const signIn = (screen: 'login' | 'signup', label: string) => (
    <UiKitButton
      size="lg"
      fullWidth
      variant={screen === 'login' ? 'primary' : 'outline'}
      label={label}
      onClick={() => {
        const invitationToken = isForTeam ? token : undefined
        dispatch(event('continue-after-sign-in', { path: `/collaborate/${token}`, invitationToken }))
        if (email)
          dispatch(
            event('set-form-field', {
              form: screen,
              field: 'email',
              value: email,
              sensitive: true,
            } as ParamsOf<'set-form-field'>),
          )
        dispatch(event('switch-topic', { topic: [screen] }))
      }}
    />
  )
  return (
    <>
      {signIn('login', translate('invitation.sign-in', 'Sign in'))}
      {env.invitedOnly && !isForTeam ? (
        <p className="tw:text-muted-foreground">
          {translate(
            'invitation.team-only',
            'Without an account you can’t open it yet: only people whom a team has invited can sign up here. Ask whoever invited you.',
          )}
        </p>
      ) : (
        signIn('signup', translate('invitation.sign-up', 'Sign up'))
      )}
      {isForTeam && (
        <p className="tw:text-muted-foreground">
          {invitation.data?.classroom
            ? translate(
                'invitation.classroom-account',
                'An account that you make here belongs to the classroom, whose teachers manage it.',
              )
            : translate(
                'invitation.team-account',
                'An account that you make here belongs to the team, whose administrators manage it.',
              )}
        </p>
      )}
    </>
  )
})

function acceptLabel({ acceptedAt, data, ...scope }: Invitation, translate: Translate): string {
  if (acceptedAt !== undefined && 'teamId' in scope) return translate('invitation.continue', 'Continue')
  if (acceptedAt !== undefined)
    return 'projectId' in scope
      ? translate('invitation.open-project', 'Open project')
      : translate('invitation.open-document', 'Open document')
  return data?.copy ? translate('invitation.copy', 'Copy Script') : translate('invitation.accept', 'Accept Invitation')
}

/** Whoever has accepted already gets there by the same button. */
const Accept = view<{ token: string; invitation: Invitation }>(
  'sharing/accept',
  ({ token, invitation }, { subscribe, translate }) => {
    if (!subscribe('current-account')) {
      return <SignInFirst invitation={invitation} />
    }
    return (
      <UiKitButton
        size="lg"
        fullWidth
        loading={subscribe('request-state', `accept-invitation ${token}`)?.loading}
        label={acceptLabel(invitation, translate)}
        event={event('accept-invitation', { token })}
      />
    )
  },
)

const WayOn = view('sharing/way-on', (_props, { subscribe, translate }) =>
  subscribe('current-account') ? (
    <TopicLink topic={['desk']} href="/desk" className={textLink}>
      {translate('invitation.desk', 'Return to desk')}
    </TopicLink>
  ) : (
    <TopicLink topic={['login']} href="/login" className={textLink}>
      {translate('invitation.sign-in', 'Sign in')}
    </TopicLink>
  ),
)

/** What somebody sees who follows the link of an invitation. */
export const InvitationScreen = view('sharing/invitation-screen', (_props, { subscribe, translate }) => {
  const [, token = ''] = subscribe('topic')
  const invitation = subscribe('invitation-by-token', token)
  const page = (title: string, children: ReactNode) => <SessionPage title={title}>{children}</SessionPage>

  const { failed, inFlight } = subscribe('fetch-state', 'invitations-by-token', token) ?? {}
  if (!invitation && (inFlight || !failed))
    return <SessionPage>{<LoadingDots size={24} label={translate('invitation.loading', 'Loading')} />}</SessionPage>
  const isAccepted = invitation?.acceptedAt !== undefined
  const accepted = translate('invitation.accepted', 'This invitation has already been accepted.')
  if (!invitation?.data)
    return page(
      isAccepted ? accepted : translate('invitation.invalid', 'This invitation is no longer valid.'),
      <WayOn />,
    )

  if (
    invitation.data.guest &&
    !subscribe('current-account') &&
    !subscribe('request-state', 'open-guest-session')?.error
  )
    return page('', <LoadingDots size={24} label={translate('invitation.opening', 'Opening document...')} />)

  const { inviterName, title, copy, classroom } = invitation.data
  const owner = subscribe('current-account')?.ownerTeam
  if (isAccepted && 'teamId' in invitation && owner?.teamId === invitation.teamId)
    return page(
      owner.classroom
        ? translate('team-account.classroom-welcome', 'Welcome to your classroom account')
        : translate('team-account.welcome', 'Welcome to your team account'),
      <>
        <TeamAccountText />
        <Accept token={token} invitation={invitation} />
      </>,
    )
  const question = copy
    ? translate('invitation.invites-copy', '%1 has invited you to copy this Script', [inviterName])
    : classroom
      ? translate('invitation.invites-classroom', '%1 has invited you to join a classroom', [inviterName])
      : 'teamId' in invitation
        ? translate('invitation.invites-team', '%1 has invited you to join a team', [inviterName])
        : 'projectId' in invitation
          ? translate('invitation.invites-project', '%1 has invited you to collaborate on a project', [inviterName])
          : translate('invitation.invites-document', '%1 has invited you to collaborate on a document', [inviterName])
  return page(
    isAccepted ? accepted : question,
    <>
      <p className="tw:written tw:text-base">{title}</p>
      <Accept token={token} invitation={invitation} />
    </>,
  )
})
