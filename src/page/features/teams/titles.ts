import type { Translate } from '#page/core'
import type { AdministeredOrganization, AdministeredTeam } from '#protocol'

/** What whoever administers these calls it. */
export function teamAdminTitle(
  translate: Translate,
  teams: readonly AdministeredTeam[],
  organizations: readonly AdministeredOrganization[],
): string {
  const named = ({ name }: { name: string }) => translate('team-admin.named', '%1 management', [name])
  const [organization, ...others] = organizations
  if (organization) {
    if (others.length === 0) return named(organization)
    return organizations.every(({ kind }) => kind === 'school')
      ? translate('team-admin.schools', 'School management')
      : translate('team-admin.organizations', 'Organization management')
  }
  const [team, ...more] = teams
  if (team && more.length === 0) return named(team)
  return teams.some(({ classroom }) => classroom)
    ? translate('team-admin.classrooms', 'Classroom management')
    : translate('team-admin.teams', 'Team management')
}

/** Groups before teams, each by name. */
export const inOrder = (teams: readonly AdministeredTeam[]): AdministeredTeam[] =>
  teams.toSorted(
    (a, b) =>
      Number(b.group ?? false) - Number(a.group ?? false) || a.name.toLowerCase().localeCompare(b.name.toLowerCase()),
  )
