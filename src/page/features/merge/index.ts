import { defineFeature, event } from '#page/core'
import { lazyPart } from '#page/kit'
import { commands } from './commands'
import { enterMerge } from './entering'
import { draftMenu, MergeButton } from './menus'
import { subscriptions } from './subscriptions'
import './types'

const MergeScreen = lazyPart(async () => (await import('./views/merge-screen')).MergeScreen)

/** A copy comes home into its main draft: what it changed is reviewed, decided on and merged. */
export const merge = defineFeature({
  name: 'merge',
  laterEvents: async () => (await import('./later-events')).events,
  subscriptions,
  enterTopic: { merge: enterMerge },
  topicOnline: { merge: () => ({ dispatchAfter: [event('merge/load')] }) },
  screens: { merge: MergeScreen },
  draftMenu,
  draftActions: { merge: MergeButton },
  workspaceParts: { merge: { place: 'tool-row-start', order: 20, view: MergeButton } },
  commandContexts: {
    'merge-review': (read) => read('merge-status') === 'ready',
    'mergeable-copy': (read) => read('current-draft')?.mainDraft === false,
  },
  commands: { merge: commands },
})
