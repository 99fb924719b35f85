import { event, view } from '#page/core'
import { UiAccountAvatar, UiDropdown } from '#page/kit'
import { teamAdminTitle, teamsLabel } from '../../teams'

/** Whose desk it is, and the way out. `short`: below a small window, where it also leads to what has no place in the bar. */
export const AccountMenu = view<{ short?: boolean }>('desk/account-menu', ({ short }, context) => {
  const { subscribe, translate, system } = context
  const account = subscribe('current-account')
  if (!account) return null
  const runsTeams = account.teamAdmin || account.organizationAdmin
  const settings = system.registry('events')['open-settings'] !== undefined
  const groups = subscribe('team-groups')
  return (
    <UiDropdown
      flagKey="desk-account-menu"
      caret={!short}
      className="tw:h-9 tw:w-fit tw:max-w-full tw:text-foreground"
      label={
        <span className="tw:flex tw:items-center tw:gap-2">
          <UiAccountAvatar account={account} size="sm" />
          {!short && <span className="tw:truncate">{account.name ?? account.email}</span>}
        </span>
      }
      items={[
        short &&
          groups.length > 0 && {
            icon: 'phosphor/users-three',
            label: teamsLabel(groups, translate),
            event: event('switch-topic', { topic: ['desk', 'teams'] }),
          },
        settings && {
          icon: 'phosphor/user-circle',
          label: translate('desk.account-settings', 'Account Settings'),
          event: event('open-settings', { page: 'account' }),
        },
        runsTeams && {
          icon: 'phosphor/users-three',
          label: teamAdminTitle(translate, subscribe('administered-teams'), subscribe('administered-organizations')),
          event: event('open-team-admin', {}),
        },
        (settings || runsTeams) && { separator: true },
        {
          icon: 'phosphor/sign-out',
          label: translate('desk.sign-out', 'Sign out'),
          event: event('logout', { ask: true }),
        },
      ]}
    />
  )
})
