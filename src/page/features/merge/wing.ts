import { at, defineFeature, event } from '#page/core'
import { events as applying } from './applying'
import { events as deciding } from './deciding'
import { enterMerge, leaveMerge } from './entering'
import { compareAgain, events as opening } from './opening'
import { keepOrder } from './order-rule'
import { subscriptions } from './subscriptions'
import { MergeScreen } from './views/merge-screen'

/** A copy comes home into its main draft: what it changed is reviewed, decided on and merged. */
export const mergeReview = defineFeature({
  name: 'merge-review',
  events: { ...applying, ...deciding, ...opening },
  subscriptions,
  editRules: { 'merge-order': keepOrder },
  enterTopic: { merge: enterMerge },
  leaveTopic: { merge: leaveMerge },
  // Without a line nobody heard what others decided, or that it is over.
  topicOnline: { merge: () => compareAgain },
  pathWatchers: { 'merge-view': { paths: [at('ui', 'values', 'workspace-view')], event: event('merge/follow-view') } },
  screens: { merge: MergeScreen },
})
