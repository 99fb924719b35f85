import { event, type TopicEffects } from '#page/core'
import { remoteQuery } from '#protocol'

/** Asks anew each time: the invitation may have been taken back meanwhile. */
export const enterInvitation: TopicEffects = (_context, topic) => {
  const [, token = ''] = topic
  return {
    navigate: { path: `/collaborate/${token}`, topic },
    remoteFetches: [
      {
        ...remoteQuery('invitations-by-token', token),
        force: true,
        noOfflineCache: true,
        onSuccess: event('invitation-loaded', { token }),
        onFailure: event('invitation-not-loaded', {}),
      },
    ],
  }
}
