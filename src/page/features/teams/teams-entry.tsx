import { view } from '#page/core'
import { cn } from '#page/kit'
import { teamsLabel } from './groups'
import { PlaceLink } from './pages/place-link'

interface EntryProps {
  /** Draws the way to the page of the desk with this name; `current` while that, or a team without an entry, is open. */
  render: (label: string, current: boolean) => React.ReactNode
}

/** The way to the account's teams, those that it keeps at hand, and the open one. Who has none sees nothing of it. */
export const TeamsEntry = view<EntryProps>('teams/teams-entry', ({ render }, { subscribe, translate }) => {
  const groups = subscribe('team-groups')
  const pinned = subscribe('pinned-team-ids')
  const [, section, id] = subscribe('topic')
  if (groups.length === 0) return null
  const openId =
    section === 'assignments' ? subscribe('assignment-entries').find((entry) => entry.id === id)?.classroomId : id
  const isInside = section === 'teams' || section === 'assignments'
  const teams = groups.flatMap((group) => group.teams)
  const openTeam = isInside ? teams.find(({ teamId }) => teamId === openId) : undefined
  return (
    <>
      {render(teamsLabel(groups, translate), isInside && !openTeam)}
      {teams
        .filter((team) => pinned.has(team.teamId) || team === openTeam)
        .map((team) => {
          const { teamId, name } = team
          const isHere = team === openTeam
          const topic = ['desk', 'teams', teamId] as const
          return (
            <PlaceLink
              key={teamId}
              topic={topic}
              aria-current={isHere ? 'page' : undefined}
              className={cn(
                'tw:written tw:block tw:truncate tw:rounded-md tw:py-1 tw:pr-3 tw:pl-9.5 tw:hover:text-foreground',
                isHere ? 'tw:bg-light-ui-off tw:text-foreground' : 'tw:text-muted-foreground',
              )}
            >
              {name}
            </PlaceLink>
          )
        })}
    </>
  )
})
