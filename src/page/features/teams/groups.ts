import type { Translate } from '#page/core'
import type { AccountTeam } from '#protocol'

export interface TeamGroup {
  key: 'teams' | 'classrooms'
  teams: readonly AccountTeam[]
}

/** What people work in together, by its kind. */
export function groupTeams(teams: readonly AccountTeam[]): TeamGroup[] {
  const groups: TeamGroup[] = [
    { key: 'teams', teams: teams.filter(({ classroom }) => !classroom) },
    { key: 'classrooms', teams: teams.filter(({ classroom }) => classroom) },
  ]
  return groups.filter((group) => group.teams.length > 0)
}

export const groupLabel = ({ key }: TeamGroup, translate: Translate): string =>
  key === 'teams' ? translate('teams.teams', 'Teams') : translate('teams.classrooms', 'Classrooms')

/** What stands over the groups together. */
export function teamsLabel(groups: readonly TeamGroup[], translate: Translate): string {
  const [first, second] = groups
  if (second) return translate('teams.both', 'Teams & Classrooms')
  return first ? groupLabel(first, translate) : translate('teams.teams', 'Teams')
}
