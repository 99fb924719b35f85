import { defineSubscriptions } from '#page/core'
import { remoteQuery } from '#protocol'
import { scopeOf } from './scope'

export const subscriptions = defineSubscriptions({
  'share-target': () => ['ui', 'shareTarget'],
  'share-role': () => (subscribe) => {
    const target = subscribe('share-target')
    if (target?.kind === 'project') return subscribe('project-by-id', target.id)?.role
    return subscribe('topic-role')
  },
  members: (kind, id) => remoteQuery('members', scopeOf({ kind, id })),
  membership: (id) => ['memberships', id],
  invitation: (id) => ['invitations', id],
  'invitation-by-token': (token) => ['invitationsByToken', token],
  'account-record': (id) => remoteQuery('accounts', id),
  'account-by-id': (id) => (subscribe) => {
    const account = subscribe('account-record', id)
    if (!account?.id) return undefined
    const colored = Object.values(subscribe('memberships') ?? {}).find(
      (membership) => membership?.accountId === id && membership.color !== undefined,
    )
    return { ...account, color: colored?.color }
  },
})
