/*
 * Registers the assignments feature with the page: its subscriptions, the desk page and sections
 * that show it, two document menu items and the events that bring in the room. The subscriptions
 * form a chain: desk data gives the entries, the entries give those held as a student, and these
 * give the ones still waiting, which decide whether the inbox is shown. The views and the room
 * come through dynamic imports, while the menu items and the start button are exported directly.
 */
import { defineFeature, defineSubscriptions, event, type Subscribe, stable, type ViewContext } from '#page/core'
import { shownWhen, wingView } from '#page/kit'
import { remoteQuery } from '#protocol'
import { assignmentItems } from './menu-items'
import './types'

export { assignmentItems } from './menu-items'
export { assignmentButton } from './starting'

/**
 * Carries no assignment id, so its handler takes the id from the topic on show.
 */
const door = event('load-assignment', {})
const TeamAssignments = wingView(door, async () => (await import('./room')).TeamAssignments)
const AssignmentPage = wingView(door, async () => (await import('./room')).AssignmentPage)
const Inbox = wingView(door, async () => (await import('./room')).Inbox)

/**
 * One shared array, because a fresh one at each read would be a new reference although nothing had
 * changed.
 */
const none = [] as const

const subscriptions = defineSubscriptions({
  // What this browser kept of the desk may be older than its assignments.
  'assignment-entries': () => (subscribe) => subscribe('desk-data')?.assignments ?? none,
  'assignments-without-class': () =>
    stable((subscribe) => {
      // With teams {A} and entries in A, in B and a closed one in C, only the entry in B remains.
      const own = new Set(subscribe('working-teams').map(({ teamId }) => teamId))
      return subscribe('assignment-entries').filter(({ classroomId, closed }) => !closed && !own.has(classroomId))
    }),
  'assignments-as-student': () =>
    stable((subscribe) => subscribe('assignment-entries').filter(({ teacher, closed }) => !teacher && !closed)),
  'waiting-assignments': () =>
    stable((subscribe) => subscribe('assignments-as-student').filter(({ workIds }) => workIds.length === 0)),
  'assignment-offer': (assignmentId) =>
    stable((subscribe) => {
      const ids = subscribe('desk-data')?.invitationIds ?? []
      // An id whose invitation isn't there yields undefined, which passes the first test but fails
      // the match on the assignment.
      const offer = ids
        .map((id) => subscribe('invitation', id))
        .find((each) => each?.acceptedAt === undefined && each?.data?.assignmentId === assignmentId)
      return offer && { invitationId: offer.id, token: offer.token }
    }),
  'assignment-by-id': (id) => remoteQuery('assignments', id),
})

/** Of the open script; schedules and the book of a series stay in their projects. */
function ofScript(context: ViewContext, place: 0 | 1) {
  const { subscribe } = context
  const script = subscribe('current-script')
  if (!script || script.settings.seriesBible) return undefined
  const draftId = subscribe('current-draft-id')
  const admin = ['owner', 'admin'].includes(subscribe('script-role', script.id) ?? '')
  // Only creation names the open draft, so that the copies come from what is on screen; a
  // submission names the script alone.
  const work = { scriptId: script.id, ...(place === 0 && draftId && { draftId }) }
  // The place is an index into the returned items, and an item that is false becomes undefined.
  return assignmentItems(context, work, admin)[place] || undefined
}

const hasWaiting = (subscribe: Subscribe) => subscribe('waiting-assignments').length > 0

/** What teachers give to their classes, and what becomes of it: all of it that the rest of the house knows. */
export const assignments = defineFeature({
  name: 'assignments',
  subscriptions,
  deskPages: { assignments: AssignmentPage },
  teamSections: { assignments: { order: 10, view: TeamAssignments } },
  dashboardSections: { assignments: { order: 40, view: shownWhen(hasWaiting, Inbox) } },
  documentMenu: {
    'create-assignment': { order: 70, item: (context) => ofScript(context, 0) },
    'submit-to-assignment': { order: 80, item: (context) => ofScript(context, 1) },
  },
  wing: {
    doors: [
      'load-assignment',
      'open-create-assignment',
      'open-assignment-submission',
      'open-assignment-members',
      'start-assignment',
    ],
    load: async () => [(await import('./room')).room],
    french: async () => [(await import('./fr-wing')).fr],
  },
})
