import { defineFeature } from '#page/core'
import * as applying from './applying'
import { commands } from './commands'
import * as deciding from './deciding'
import { draftMenu, MergeButton } from './menus'
import * as opening from './opening'
import { subscriptions } from './subscriptions'
import './types'
import { MergeScreen } from './views/merge-screen'

/** A copy comes home into its main draft: what it changed is reviewed, decided on and merged. */
export const merge = defineFeature({
  name: 'merge',
  events: { ...applying.events, ...deciding.events, ...opening.events },
  subscriptions,
  enterTopic: { merge: opening.enterMerge },
  topicOnline: { merge: () => ({ dispatchAfter: [['merge/load']] }) },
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
