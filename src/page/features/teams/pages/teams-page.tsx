import { event, view } from '#page/core'
import { stepThrough, UiDropdown, UiEmptyState, UiIcon, UiKitButton } from '#page/kit'
import type { AccountTeam } from '#protocol'
import { groupLabel, teamsLabel } from '../groups'
import { teamAdminTitle } from '../titles'
import { PlaceLink } from './place-link'
import { Row } from './row'

const heading = 'tw:text-xl tw:font-semibold tw:tracking-tight'
const subheading = 'tw:pb-2 tw:text-base tw:font-semibold'

/** What features show of a team's work; without a team, what belongs to none of the account's. */
const Sections = view<{ team?: AccountTeam }>('teams/sections', ({ team }, { system }) =>
  Object.entries(system.registry('teamSections')).map(([name, { view: Section }]) => (
    <Section key={name} team={team} />
  )),
)

const TeamMenu = view<{ team: AccountTeam }>('teams/team-menu', ({ team }, { subscribe, translate }) => {
  const { teamId, admin, classroom } = team
  const pinned = subscribe('pinned-team-ids').has(teamId)
  return (
    <UiDropdown
      tooltip={translate('desk.more', 'More actions')}
      align="end"
      items={[
        {
          icon: pinned ? 'phosphor/push-pin-slash' : 'phosphor/push-pin',
          label: pinned ? translate('desk.unpin', 'Unpin') : translate('desk.pin', 'Pin'),
          event: event('toggle-pin-team', { teamId }),
        },
        admin && {
          icon: 'phosphor/users-three',
          label: classroom
            ? translate('team-admin.classrooms', 'Classroom management')
            : translate('team-admin.teams', 'Team management'),
          event: event('open-team-admin', { teamId }),
        },
      ]}
    />
  )
})

const TeamPage = view<{ team: AccountTeam }>('teams/team-page', ({ team }, { subscribe, translate }) => {
  const { teamId, name, classroom } = team
  const hasProjects = (subscribe('desk-data')?.projectIds ?? []).some(
    (id) => subscribe('project-record', id)?.teamId === teamId,
  )
  const hasAssignments = subscribe('assignment-entries').some(({ classroomId }) => classroomId === teamId)
  return (
    <>
      <header className="tw:flex tw:items-center tw:gap-2">
        <h1 className="tw:written tw:min-w-0 tw:flex-1 tw:truncate tw:text-xl">{name}</h1>
        <TeamMenu team={team} />
      </header>
      <Sections team={team} />
      {!hasProjects && !hasAssignments && (
        <UiEmptyState
          className="tw:pt-24"
          title={
            classroom
              ? translate('assignments.empty-classroom', 'No assignments/projects yet')
              : translate('projects.none', 'No projects yet')
          }
        />
      )}
    </>
  )
})

const TeamList = view<{ teams: readonly AccountTeam[] }>('teams/team-list', ({ teams }, { subscribe, translate }) => {
  const pinned = subscribe('pinned-team-ids')
  return (
    <ul className="tw:border-t tw:border-border tw:pt-1" onKeyDown={stepThrough('a', ['ArrowUp', 'ArrowDown'])}>
      {teams.map((team) => (
        <Row
          key={team.teamId}
          icon="phosphor/users-three"
          title={team.name}
          topic={['desk', 'teams', team.teamId]}
          mark={
            pinned.has(team.teamId) && (
              <UiIcon
                icon="phosphor/push-pin"
                size={12}
                label={translate('desk.is-pinned', 'Pinned')}
                className="tw:text-icon"
              />
            )
          }
          menu={<TeamMenu team={team} />}
        />
      ))}
    </ul>
  )
})

/** Whoever makes a class isn't in it by that. */
const WayToAdministered = view('teams/way-to-administered', (_props, { subscribe, translate }) => {
  const [teams, organizations] = [subscribe('administered-teams'), subscribe('administered-organizations')]
  return teams.length + organizations.length === 0 ? null : (
    <UiKitButton
      variant="outline"
      label={teamAdminTitle(translate, teams, organizations)}
      event={event('open-team-admin', {})}
    />
  )
})

/** The teams and classrooms of the account, or the one that the address names. */
export const TeamsPage = view('teams/teams-page', (_props, { subscribe, translate }) => {
  const [, , teamId] = subscribe('topic')
  const groups = subscribe('team-groups')
  const teams = groups.flatMap((group) => group.teams)
  const team = teams.find((each) => each.teamId === teamId)
  if (team) return <TeamPage team={team} />
  const isAssigned = subscribe('assignments-without-class').length > 0
  const title =
    isAssigned && teams.length === 0
      ? translate('assignments.assignments', 'Assignments')
      : teamsLabel(groups, translate)
  return (
    <>
      <h1 className={heading}>
        {teamId === undefined ? title : <PlaceLink topic={['desk', 'teams']}>{title}</PlaceLink>}
      </h1>
      {teamId !== undefined ? (
        <p className="tw:pt-6 tw:text-muted-foreground">{translate('teams.not-found', 'Team not found')}</p>
      ) : teams.length === 0 && !isAssigned ? (
        <UiEmptyState
          className="tw:pt-24"
          icon="phosphor/users-three"
          title={translate('teams.none', "You don't belong to any teams yet")}
          content={<WayToAdministered />}
        />
      ) : (
        <>
          {groups.map((group) => (
            <section key={group.key} className="tw:pt-4">
              {groups.length > 1 && <h2 className={subheading}>{groupLabel(group, translate)}</h2>}
              <TeamList teams={group.teams} />
            </section>
          ))}
          <Sections />
        </>
      )}
    </>
  )
})
