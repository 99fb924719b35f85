/*
 * Bundles the room's events with its four dialogs, each under the overlay name that opens it, and
 * passes on the views that other features place in their own pages.
 */
import { defineFeature } from '#page/core'
import { CreateDialog } from './create-dialog'
import { events } from './events'
import { MembersDialog } from './members-dialog'
import { RemovalDialog } from './removal-dialog'
import { SubmissionDialog } from './submission-dialog'

export { AssignmentPage } from './assignment-page'
export { Inbox } from './inbox'
export { TeamAssignments } from './of-team'

export const room = defineFeature({
  name: 'assignments-room',
  events,
  overlays: {
    'create-assignment': CreateDialog,
    'submit-to-assignment': SubmissionDialog,
    'remove-assignment-work': RemovalDialog,
    'assignment-members': MembersDialog,
  },
})
