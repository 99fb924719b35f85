import { defineFeature } from '#page/core'
import * as boards from './board-updates'
import { PublishDialogView } from './dialog'
import { events } from './events'
import * as newVersion from './new-version'
import { subscriptions } from './state'
import './types'

/** A version of the script goes to the schedule of its project, and from there onto its boards. */
export const publishing = defineFeature({
  name: 'publishing',
  events: { ...events, ...boards.events, ...newVersion.events },
  subscriptions: { ...subscriptions, ...boards.subscriptions },
  onDocOps: boards.followBoard,
  modals: { 'publish-version': PublishDialogView, 'new-schedule-version': newVersion.NewVersionDialog },
  workspaceParts: {
    'board-updates': { for: 'schedule', place: 'tool-row-start', order: 20, view: boards.BoardUpdates },
  },
})
