import { at, defineSubscriptions } from '#page/core'
import type { Participant } from '#protocol'

const nobody: readonly Participant[] = []

export const subscriptions = defineSubscriptions({
  'other-participants': () => (subscribe) => {
    const self = subscribe('current-account')?.id
    const byAccount = new Map(
      (subscribe('participants') ?? nobody)
        .filter(({ accountId }) => accountId !== self)
        .map((participant) => [participant.accountId, participant]),
    )
    return byAccount.size > 0 ? [...byAccount.values()] : nobody
  },
  participants: () => at('ui', 'participants'),
})
