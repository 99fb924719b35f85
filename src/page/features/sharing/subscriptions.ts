import type { Id } from '#domain/ids'
import { effectiveMembership, roleAtLeast } from '#domain/roles'
import { at, defineSubscriptions, type Subscribe, stable } from '#page/core'
import { type Membership, remoteQuery } from '#protocol'
import { scopeOf } from './scope'

/** Whether a share reaches what is open. */
function isHere(subscribe: Subscribe, share: Membership): boolean {
  if ('projectId' in share) return share.projectId === subscribe('current-project-id')
  if ('scriptId' in share) return share.scriptId === subscribe('current-script-id')
  return share.draftId === subscribe('current-draft-id')
}

export const subscriptions = defineSubscriptions({
  'share-target': () => at('ui', 'shareTarget'),
  'share-role': () => (subscribe) => {
    const target = subscribe('share-target')
    if (target?.kind === 'project') return subscribe('project-by-id', target.id)?.role
    return subscribe('topic-role')
  },
  members: (kind, id) => remoteQuery('members', scopeOf({ kind, id })),
  // Others may have ended some since the list was fetched.
  'open-invitations': (kind, id) =>
    stable((subscribe) =>
      (subscribe('members', kind, id)?.invitationIds ?? []).filter((each) => subscribe('invitation', each)?.data),
    ),
  'shares-by-person': (kind, id) => (subscribe) => {
    const people = new Map<Id, Membership[]>()
    for (const membershipId of subscribe('members', kind, id)?.membershipIds ?? []) {
      const membership = subscribe('membership', membershipId)
      if (!membership || membership.removedAt !== undefined) continue
      people.set(membership.accountId, [...(people.get(membership.accountId) ?? []), membership])
    }
    return Array.from(people.values(), (shares) => {
      const deciding = effectiveMembership(shares, kind, id) ?? shares[0]!
      // A copy may be shared beside its script; of the rest only what allows more says anything.
      const adds = (share: Membership) => 'draftId' in share || !roleAtLeast(deciding.role, share.role)
      return [deciding.id, shares.filter((share) => share !== deciding && adds(share)).map(({ id }) => id)] as const
    })
  },
  'people-of-script': (scriptId) =>
    stable((subscribe) => {
      const listed = subscribe('members', 'script', scriptId)?.membershipIds ?? []
      const projectId = subscribe('known-script', scriptId)?.projectId
      // Whoever came since the list was fetched is known by their share alone.
      const late = Object.values(subscribe('memberships') ?? {}).filter(
        (share) =>
          share &&
          (('scriptId' in share && share.scriptId === scriptId) ||
            ('projectId' in share && share.projectId === projectId)),
      )
      const shares = [...listed.map((id) => subscribe('membership', id)), ...late]
      return [...new Set(shares.flatMap((share) => (share && share.removedAt === undefined ? share.accountId : [])))]
    }),
  'known-people': () =>
    stable((subscribe) => {
      const projectId = subscribe('current-project-id')
      // Asks for them, so that all of the project can be found by name.
      if (projectId) subscribe('members', 'project', projectId)
      const own = subscribe('current-account')?.id
      const ids = new Set(Object.values(subscribe('memberships') ?? {}).flatMap((share) => share?.accountId ?? []))
      return [...ids].flatMap((accountId) => {
        const account = accountId === own ? undefined : subscribe('account-by-id', accountId)
        return account?.name ? [{ ...account, name: account.name, accountId }] : []
      })
    }),
  'group-ids': (projectId) => remoteQuery('project-groups', projectId),
  'distribution-group': (id) => at('distributionGroups', id),
  'project-groups': (projectId) => (subscribe) => {
    const fetched = subscribe('group-ids', projectId)
    // What colleagues add or take away changes the project, and comes with it.
    const ids = subscribe('project-by-id', projectId)?.groupIds
    return fetched && ids?.flatMap((id) => subscribe('distribution-group', id) ?? [])
  },
  membership: (id) => at('memberships', id),
  invitation: (id) => at('invitations', id),
  'invitation-by-token': (token) => at('invitationsByToken', token),
  'account-record': (id) => remoteQuery('accounts', id),
  'account-by-id': (id) => (subscribe) => {
    // What nobody wrote, such as a scene that came with a file, has an author without an id.
    const account = id ? subscribe('account-record', id) : undefined
    if (!account) return undefined
    const shares = Object.values(subscribe('memberships') ?? {}).filter((share) => share?.accountId === id)
    // The same person may have another colour in another script.
    const open = subscribe('current-script-id')
    const here = open === undefined ? shares : shares.filter((share) => share && isHere(subscribe, share))
    return { ...account, color: here.find((share) => share?.color !== undefined)?.color }
  },
})
