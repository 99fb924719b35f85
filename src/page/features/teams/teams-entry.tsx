import { view } from '#page/core'
import { cn } from '#page/kit'
import { teamsLabel } from './groups'
import { PlaceLink } from './pages/place-link'

interface EntryProps {
  /** Draws the way to the page of the desk with this name; `current` while that, or a team without an entry, is open. */
  render: (label: string, current: boolean) => React.ReactNode
}

/** The way to the account's teams, and those that it keeps at hand. Who has none sees nothing of it. */
export const TeamsEntry = view<EntryProps>('teams/teams-entry', ({ render }, { subscribe, translate }) => {
  const groups = subscribe('team-groups')
  const pinned = subscribe('pinned-team-ids')
  const [, section, id] = subscribe('topic')
  if (groups.length === 0) return null
  const openId =
    section === 'assignments' ? subscribe('assignment-entries').find((entry) => entry.id === id)?.classroomId : id
  const isInside = section === 'teams' || section === 'assignments'
  return (
    <>
      {render(teamsLabel(groups, translate), isInside && !pinned.has(openId ?? ''))}
      {groups
        .flatMap(({ teams }) => teams)
        .filter(({ teamId }) => pinned.has(teamId))
        .map(({ teamId, name }) => {
          const isHere = isInside && openId === teamId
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
