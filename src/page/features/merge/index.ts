/*
 * Registers what merging needs outside the review: events, commands, the menu entry and the
 * button. The review itself is in './wing', with 'merge/open' and the 'merge' topic named as the
 * ways into it.
 */
import { at, defineFeature, defineSubscriptions } from '#page/core'
import { events } from './coming-home'
import { commands } from './commands'
import { draftMenu, MergeButton } from './menus'
import './types'

const subscriptions = defineSubscriptions({
  'merge-status': () => at('ui', 'merge', 'status'),
  'copy-unchanged?': () => (subscribe) => {
    // Edits still pending count as changes, even while the session's base is the version the copy
    // branched from.
    const { baseId, pending } = subscribe('sync-session') ?? {}
    return baseId === subscribe('draft-info', subscribe('current-draft-id') ?? '')?.branchVersion && !pending?.length
  },
})

/** The ways that lead a copy home into its main draft. */
export const merge = defineFeature({
  name: 'merge',
  events,
  subscriptions,
  draftMenu,
  draftActions: { merge: MergeButton },
  workspaceParts: { merge: { place: 'tool-row-start', order: 20, view: MergeButton } },
  commandContexts: {
    'merge-review': (read) => read('merge-status') === 'ready',
    'mergeable-copy': (read) => read('current-draft')?.mainDraft === false,
  },
  commands: { merge: commands },
  wing: {
    doors: ['merge/open'],
    topics: ['merge'],
    // The dynamic import keeps the review's code from being loaded with this module.
    load: async () => [(await import('./wing')).mergeReview],
  },
})
