import { view } from '#page/core'

/** Who has the last word about an account that isn't only its writer's. */
export const TeamAccountText = view('account/team-account-text', (_props, { subscribe, translate }) => {
  const owner = subscribe('current-account')?.ownerTeam
  if (!owner) return null
  const { organizationName, teamName, classroom } = owner
  const name = organizationName ? `${organizationName} > ${teamName}` : teamName
  return (
    <p>
      {translate('team-account.owner', 'This account is owned by “%1”.', [name])}{' '}
      {classroom
        ? translate(
            'team-account.classroom-text',
            'This is your classroom account, separate from any personal account. Please use it for your work in class and follow your school’s policies.',
          )
        : translate(
            'team-account.text',
            'This is your team account, separate from any personal account. Please use it for your team’s work and follow your team’s policies.',
          )}
    </p>
  )
})
