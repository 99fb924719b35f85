import { defineFeature } from '#page/core'
import { PublishDialogView } from './dialog'
import { events } from './events'
import * as newVersion from './new-version'
import { subscriptions } from './state'
import './types'

/** A version of the script goes to the schedule of its project, and from there onto its boards. */
export const publishing = defineFeature({
  name: 'publishing',
  events: { ...events, ...newVersion.events },
  subscriptions,
  modals: { 'publish-version': PublishDialogView, 'new-schedule-version': newVersion.NewVersionDialog },
})
