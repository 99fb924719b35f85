import { defineFeature, event } from '#page/core'
import { events as applying } from './applying'
import { events as deciding } from './deciding'
import { enterMerge } from './entering'
import { events as opening } from './opening'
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
  topicOnline: { merge: () => ({ dispatchAfter: [event('merge/load')] }) },
  screens: { merge: MergeScreen },
})
