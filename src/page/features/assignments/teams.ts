import type { Translate } from '#page/core'
import type { Account, AccountTeam } from '#protocol'

export interface TeamGroup {
  key: 'teams' | 'classrooms'
  teams: readonly AccountTeam[]
}

const byName = (a: AccountTeam, b: AccountTeam) => a.name.toLowerCase().localeCompare(b.name.toLowerCase())

/** What people work in together; groups that an organization only manages accounts by are none of it. */
export function groupTeams(account: Account | undefined): TeamGroup[] {
  const teams = (account?.teams ?? []).filter(({ group, hidden, closed }) => !group && !hidden && !closed).sort(byName)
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
