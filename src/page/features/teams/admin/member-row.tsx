/*
 * Shows one member of a team with a menu of what can be done about them. `menuItems` puts the menu
 * together from the member's state: their role, whether they have joined, and whether the team
 * owns their account. Owned accounts get the entries of `ownedItems`, all others the single entry
 * of `removeItem`. The entries carry events only; prompts, requests and the check for a recent
 * authentication follow when these are handled.
 */
import { event, type ViewContext, view } from '#page/core'
import { type MenuItems, UiBadge, UiDropdown } from '#page/kit'
import type { Team } from '#protocol'
import { useUnlocked } from './unlocked'

type Member = Team['members'][number]

/** What can be done with an account that the team owns. */
function ownedItems({ subscribe, translate }: ViewContext, team: Team, accountId: string, unlocked: boolean) {
  const { id: teamId, settings } = team
  // Admins cannot delete the account they are using themselves, though releasing it stays
  // possible.
  const isOwn = subscribe('current-account')?.id === accountId
  // Only a hint: both entries can be chosen while locked, because `team-account-action` then asks
  // for the authentication and goes on with the chosen action.
  const description = unlocked ? undefined : translate('teams.locked', 'Requires re-authentication')
  const act = (mode: 'release' | 'delete') => event('team-account-action', { teamId, accountId, mode })
  return [
    {
      label: settings.classroom
        ? translate('teams.move-student-menu', 'Manage in another classroom/group...')
        : translate('teams.move-member-menu', 'Manage in another team/group...'),
      disabled: subscribe('move-targets', teamId).length === 0,
      event: event('move-team-account', { teamId, accountId }),
    },
    { separator: true },
    { label: translate('teams.release', 'Release account'), description, event: act('release') },
    {
      label: translate('teams.delete-account', 'Delete account'),
      description,
      destructive: true,
      disabled: isOwn,
      event: act('delete'),
    },
  ]
}

/**
 * Takes the member out of this team only; the prompt says so, because the account itself lives on.
 */
function removeItem({ subscribe, translate }: ViewContext, team: Team, { email, accountId }: Member) {
  const { id: teamId, settings } = team
  const question = settings.classroom
    ? translate(
        'teams.remove-student-sure',
        'This will only remove the account from this classroom and revoke classroom access. It will not delete the account or release it from school ownership.',
      )
    : translate(
        'teams.remove-member-sure',
        'This will only remove the account from this team and revoke team access. It will not delete the account or release it from team ownership.',
      )
  // Used for the menu entry and again for the confirming button, so both name the action alike.
  const label = settings.classroom
    ? translate('teams.remove-student', 'Remove from this classroom')
    : translate('teams.remove-member', 'Remove from team')
  return {
    label,
    disabled: accountId !== undefined && subscribe('current-account')?.id === accountId,
    event: event('open-prompt', {
      message: question,
      okLabel: label,
      okEvent: event('remove-member', { teamId, email }),
    }),
  }
}

/**
 * Names the role that a click would give, not the present one: an admin of a classroom reads "Make
 * student", and the event that goes with it sends `admin: false`.
 */
function roleLabel({ translate }: ViewContext, { settings }: Team, admin: boolean): string {
  if (settings.classroom)
    return admin ? translate('teams.make-student', 'Make student') : translate('teams.make-teacher', 'Make teacher')
  return admin ? translate('teams.make-member', 'Make member') : translate('teams.make-admin', 'Make admin')
}

function menuItems(context: ViewContext, team: Team, member: Member, unlocked: boolean): MenuItems {
  const { subscribe, translate } = context
  const { id: teamId, settings } = team
  const { email, admin, onboarded, accountId, ownerTeamId } = member
  const account = subscribe('current-account')
  // A member may have no account yet, and the current account may not be known. Without the first
  // check two undefined ids would be equal, and the row would pass for the admin's own.
  const isOwn = accountId !== undefined && account?.id === accountId
  // An account owned by another team is not enough; here it can only be removed from the team. The
  // first check also narrows `accountId` to a string for `ownedItems`.
  const isOwned = accountId !== undefined && ownerTeamId === teamId
  // Entries that do not apply become `false` or undefined. Inviting again and resetting the
  // password exclude each other through `onboarded`. An onboarded student whose account the team
  // does not own gets three entries: the role, the reset and the removal. Changing one's own role
  // is barred, except for a site admin.
  return [
    {
      label: roleLabel(context, team, admin),
      disabled: isOwn && !account?.siteAdmin,
      event: event('set-team-admin', { teamId, email, admin: !admin }),
    },
    !onboarded && {
      label: settings.classroom
        ? translate('teams.reinvite-student', 'Re-invite student')
        : translate('teams.reinvite-member', 'Re-invite member'),
      event: event('re-invite-member', { teamId, email }),
    },
    settings.classroom &&
      onboarded && {
        label: translate('teams.reset', 'Send password reset email'),
        event: event('send-password-reset', { teamId, email }),
      },
    ...(isOwned ? ownedItems(context, team, accountId, unlocked) : [removeItem(context, team, member)]),
  ]
}

export const MemberRow = view<{ team: Team; member: Member }>('teams/member-row', ({ team, member }, context) => {
  const { subscribe, translate } = context
  const { name, email, admin, mail } = member
  // Called here for every row and passed down, since `ownedItems` runs only for some members and a
  // hook must not be called conditionally.
  const unlocked = useUnlocked(context)
  // Without a name the email comes first and spans both columns, and the menu's tooltip uses it
  // too. The busy state belongs to the team, so one pending request shows on the menus of all its
  // rows.
  return (
    <div className="tw:flex tw:min-h-8 tw:items-center tw:gap-3 tw:rounded-md tw:px-2 tw:hover:bg-light-ui-off">
      <span className="tw:grid tw:min-w-0 tw:flex-1 tw:items-baseline tw:gap-x-4 tw:py-1 tw:@xl:grid-cols-[200px_minmax(0,1fr)]">
        {name && (
          <b className="tw:truncate tw:font-medium" title={name}>
            {name}
          </b>
        )}
        <span
          title={email}
          className="tw:written tw:truncate tw:text-sm tw:text-muted-foreground tw:first:col-span-full"
        >
          {email}
        </span>
      </span>
      {mail === 'failed' && (
        <span className="tw:text-xs tw:text-destructive">
          {translate('teams.never-arrived', 'The email never arrived')}
        </span>
      )}
      {admin && (
        <UiBadge>
          {team.settings.classroom ? translate('teams.teacher', 'Teacher') : translate('teams.admin', 'Admin')}
        </UiBadge>
      )}
      <UiDropdown
        tooltip={translate('teams.member-actions', 'Actions for %1', [name ?? email])}
        align="end"
        loading={subscribe('team-busy?', team.id)}
        spinning={false}
        items={menuItems(context, team, member, unlocked)}
      />
    </div>
  )
})
