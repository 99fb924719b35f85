import { defineFeature } from '#page/core'
import { PublishDialogView } from './dialog'
import { events } from './events'
import { subscriptions } from './state'
import './types'

/** A version of the script goes to the schedule of its project. */
export const publishing = defineFeature({
  name: 'publishing',
  events,
  subscriptions,
  modals: { 'publish-version': PublishDialogView },
})
