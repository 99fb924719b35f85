import { pageLockCounts } from '#domain/layout'
import { defineFeature, defineSubscriptions, type NoParams } from '#page/core'
import { lazyPart } from '#page/kit'

declare module '#page/core' {
  interface Events {
    /** Every page keeps its number from now on; those that come between two get letters. */
    'lock-pages': { silent?: boolean }
    'unlock-all-pages': NoParams
    /**
     * Before pages are handed out: whoever has them goes by the numbers on them. Scenes that have none get theirs, and
     * so do pages that came in since others were locked, or all of them.
     */
    'settle-numbers': { lockPages?: boolean }
  }
  interface Subscriptions {
    'page-locks': () => ReturnType<typeof pageLockCounts>
  }
}

const none = { times: 0, locked: 0, unlocked: 0 }

const LockedPages = lazyPart(async () => (await import('./settings-page')).LockedPages)

/** Pages that were handed out keep their numbers, whatever is written after that. */
export const lockedPages = defineFeature({
  name: 'locked-pages',
  laterEvents: async () => (await import('./events')).events,
  subscriptions: defineSubscriptions({
    'page-locks': () => (subscribe) => {
      const [document, analysis] = [subscribe('document'), subscribe('paper-analysis')]
      return document && analysis ? pageLockCounts(document, analysis) : none
    },
  }),
  settingsPages: {
    'production/locked-pages': {
      section: 'production',
      label: 'Locked Pages',
      order: 20,
      view: LockedPages,
      when: (subscribe) =>
        !subscribe('prose-edition?') &&
        subscribe('topic')[0] === 'drafts' &&
        subscribe('draft-ready?') &&
        subscribe('can-edit-topic?'),
    },
  },
})
