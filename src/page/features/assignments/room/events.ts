/*
 * Handles what the room's views ask for: creating an assignment, starting it, submitting work, and
 * changing its members, title and works. A handler reads the page's state and returns effects,
 * such as further events or a backend request, and returns undefined where nothing is to be done.
 * Dialogs keep their input in named forms, so an opening event fills a form and a later one reads
 * it back. Changes to an existing assignment go through `save` and end in `assignment-updated`, on
 * success as on failure. Where a prompt has to be answered first, its answer leads back to the
 * same handler with a mark that it was confirmed.
 */
import type { Id } from '#domain/ids'
import { roleAtLeast } from '#domain/roles'
import {
  type AppEvent,
  answeredName,
  defineEvents,
  type EffectsMap,
  type EventContext,
  event,
  formState,
} from '#page/core'
import type { DataRequest, RequestKey } from '#page/sync'
import { type AssignmentEntry, type AssignmentTemplate, remoteQuery } from '#protocol'
import { keepAddresses, typedAddresses } from '../../teams'
import { startingKey } from '../starting'
import type { AssignmentAction, NamedWork, NewAssignment, WorkKind } from '../types'
import { newcomersTo, readStudents, studentKey, studentsOf, typedStudents } from './students'
import { done, failure, unknownAccounts, warn } from './tell'

/** Everything that is changed of one assignment waits for the change before. */
export const savingKey = (assignmentId: Id): RequestKey => `assignment ${assignmentId}`
/**
 * One key for the whole page, unlike the key above that is made for each assignment, so only one
 * submission runs at a time.
 */
export const submittingKey = 'submit-assignment-work'
/**
 * The dialog reads the state of this key to lock itself, and opening the dialog clears what an
 * earlier try left there.
 */
export const creatingKey = 'create-assignment'

/**
 * Compared with true, so a key without any request state counts as not busy.
 */
const isBusy = ({ read }: EventContext, requestKey: RequestKey) => read('request-state', requestKey)?.loading === true

/**
 * Prefills the title of a new assignment. An unnamed or unknown work gives the empty string, which
 * creation doesn't accept as a title.
 */
const titleOf = ({ db, read }: EventContext, { scriptId, projectId }: NamedWork): string =>
  (projectId && db.projects?.[projectId]?.name) || (scriptId && read('known-script', scriptId)?.title) || ''

/** Owners count as administrators everywhere. */
export const administers = (read: EventContext['read'], { scriptId, projectId }: NamedWork): boolean =>
  roleAtLeast(projectId ? read('project-record', projectId)?.role : read('script-role', scriptId ?? ''), 'admin')

/** What belongs to somebody else stays theirs when an administrator hands it in. */
export const owns = (read: EventContext['read'], { scriptId, projectId }: NamedWork): boolean =>
  (projectId ? read('project-record', projectId)?.role : read('script-role', scriptId ?? '')) === 'owner'

/** The classroom that is on show, for those who teach it. */
function classroomHere({ db, read }: EventContext): Id | undefined {
  // At ['desk', 'teams', T] the id is the class itself, while at ['desk', 'assignments', A] it has
  // to be looked up through the entry of A.
  const [kind, section, id] = db.topic
  if (kind !== 'desk') return undefined
  const assignment = section === 'assignments' ? read('assignment-entries').find((entry) => entry.id === id) : undefined
  // Where no entry was found the id from the topic is used as it stands.
  const shown = assignment?.classroomId ?? id
  // Requiring a matching team that the account administers, and that is a classroom, means any
  // other id ends as undefined and leaves the choice to the dialog.
  return db.currentAccount?.teams.find(({ teamId, admin, classroom }) => teamId === shown && admin && classroom)?.teamId
}

/** A script has one draft that the copies are made of; nothing where no template was chosen. */
function templateOf({ read }: EventContext, form: Partial<NewAssignment>): AssignmentTemplate | undefined {
  const { projectId, scriptId, draftId, includeNotes, includeSynopsis, includeScript } = form
  // A project is copied as a whole, so the three choices of parts don't go with it.
  if (projectId) return { projectId }
  const mainDraftId = scriptId && read('known-script', scriptId)?.mainDraftId
  if (!scriptId || !mainDraftId) return undefined
  const parts = { includeNotes, includeSynopsis, includeScript }
  // The draft that was open when the menu was used comes first, and the main draft is used where
  // the form names none. The three flags were set to true when the dialog opened, which the cast
  // relies on.
  return { scriptId, draftId: draftId ?? mainDraftId, ...(parts as Required<typeof parts>) }
}

/**
 * Reduces a form or an event to the one id that names the work, with the project first if both are
 * there. Undefined means that no work was chosen, and the handlers below test for that.
 */
const chosenWork = ({ scriptId, projectId }: NamedWork): { scriptId: Id } | { projectId: Id } | undefined =>
  projectId ? { projectId } : scriptId ? { scriptId } : undefined

/** What a student has begun is linked as well, and waits to be handed in. */
export const isHandedIn = ({ workIds, begunIds }: AssignmentEntry, workId: Id): boolean =>
  workIds.includes(workId) && !begunIds?.includes(workId)

/** One change of an assignment; what comes of it is told in one place. */
function save(assignmentId: Id, action: AssignmentAction, request: DataRequest['request']): EffectsMap {
  // One event for both outcomes: `assignment-updated` tells them apart by whether an error came
  // with it, and uses the action to decide what to tidy up.
  const ended = event('assignment-updated', { assignmentId, action })
  return {
    backendRequests: [
      { request, requestKey: savingKey(assignmentId), onSuccess: ended, onFailure: ended } as DataRequest,
    ],
  }
}

/**
 * Where to go after a start. A project comes before a draft, and an answer with neither leads
 * nowhere.
 */
const open = (place: { projectId?: Id; draftId?: Id }): AppEvent[] => {
  if (place.projectId) return [event('switch-topic', { topic: ['desk', 'projects', place.projectId] })]
  return place.draftId ? [event('switch-topic', { topic: ['drafts', place.draftId] })] : []
}

/**
 * Opening fills the form, creating turns it into a request, and the answer clears it.
 */
const creating = defineEvents({
  'open-create-assignment': (context, { teamId, ...work }) => {
    // While a creation is under way its form must not be filled anew, as the request's outcome is
    // still going to act on it.
    if (isBusy(context, creatingKey)) return undefined
    return {
      dispatch: [
        event('clear-request-state', { requestKey: creatingKey }),
        event('fill-form', {
          form: 'new-assignment',
          values: {
            open: true,
            id: context.newId(),
            ...work,
            given: chosenWork(work) !== undefined,
            title: titleOf(context, work),
            classroomId: teamId ?? classroomHere(context),
            includeNotes: true,
            includeSynopsis: true,
            includeScript: true,
            step: 'assignment',
          },
        }),
      ],
    }
  },
  'create-assignment': (context) => {
    const { db, read, translate } = context
    // Read from the state and not from the event, which lets the same event be sent again after a
    // sync without carrying anything.
    const form = formState(db, 'new-assignment')
    if (!form.open || isBusy(context, creatingKey)) return undefined
    // The id was made when the dialog opened, so a second try after a failure sends the same one
    // again.
    const { id, title = '', classroomId, selected } = form
    if (!title.trim()) return { dispatch: [warn(translate('assignments.no-title', 'Assignment title is required.'))] }
    // The class is checked against the account's teams once more, because the membership may have
    // changed since it was chosen.
    if (!classroomId || !db.currentAccount?.teams.some(({ teamId }) => teamId === classroomId))
      return { dispatch: [warn(translate('assignments.no-classroom', 'Choose a classroom.'))] }
    const template = templateOf(context, form)
    // Only a script template has a draft id, so a project never waits here. Another draft than the
    // open one doesn't wait either.
    const isOpenHere = template && 'draftId' in template && read('current-draft-id') === template.draftId
    // The copies are made from what the server has, so the latest edits of the open draft have to
    // arrive there first.
    if (isOpenHere && !read('synced?')) {
      const text = translate('assignments.reconnect', 'Reconnect to sync this script before creating the assignment.')
      // Offline there is no sync to wait for: the mark is sent without a value, so it no longer
      // locks the dialog, and the warning says why nothing was created.
      if (!read('online?'))
        return { dispatch: [event('set-form-field', { form: 'new-assignment', field: 'waiting' }), warn(text)] }
      // Online the dialog is locked by the mark and this handler runs again after the sync, going
      // through every check from the top.
      return {
        dispatch: [event('set-form-field', { form: 'new-assignment', field: 'waiting', value: true })],
        whenSynced: { event: event('create-assignment') },
      }
    }
    const classroom = db.teams?.[classroomId]
    // Without its list the whole class would be nobody.
    if (!selected && !classroom) return undefined
    // Without a selection everybody in the class is taken, just as the checkboxes show it. An
    // empty set is kept as it is, so the typed addresses can be the only students.
    const students = selected ?? new Set(studentsOf(classroom).map(studentKey))
    // Keys from the checkboxes and typed addresses are read by the same function, so both kinds
    // end up in one request.
    const people = readStudents([...students, ...typedStudents(typedAddresses(db, newcomersTo(classroomId)))])
    return {
      backendRequests: [
        {
          request: [
            'create-assignment',
            { ...(id && { id }), title: title.trim(), classroomId, ...people, ...(template && { template }) },
          ],
          requestKey: creatingKey,
          onSuccess: event('assignment-created', { classroomId }),
          errorNotice: {
            text: translate('assignments.not-created', 'Could not create the assignment. Please try again.'),
          },
          onFailure: event('set-form-field', { form: 'new-assignment', field: 'waiting' }),
        },
      ],
    }
  },
  'assignment-created': ({ translate }, { classroomId, response }) => ({
    ...keepAddresses(newcomersTo(classroomId), ''),
    dispatch: [
      event('clear-form', { form: 'new-assignment' }),
      done(translate('assignments.created', 'Assignment created')),
      ...unknownAccounts(translate, response?.notFound),
    ],
  }),
})

/**
 * Asks for the kind and sends `start-assignment` again with it, so the second request can say what
 * the first answer wanted to know.
 */
const startDialog = ({ translate }: EventContext, assignmentId: Id): AppEvent => {
  const start = (kind: WorkKind) => event('start-assignment', { assignmentId, kind })
  return event('open-prompt', {
    message: translate('assignments.choose-kind', 'What do you want to create for this assignment?'),
    okLabel: translate('assignments.create-script', 'Create Script'),
    okEvent: start('script'),
    buttons: [{ label: translate('assignments.create-project', 'Create Project'), event: start('project') }],
  })
}

const working = defineEvents({
  'load-assignment': ({ db }, { assignmentId }) => {
    // An id in the event wins over the topic. Without either the desk is fetched afresh, but only
    // if the desk is what's on show.
    const [kind, section, id] = db.topic
    const shown = assignmentId ?? (kind === 'desk' && section === 'assignments' ? id : undefined)
    if (shown === undefined) return kind === 'desk' ? { dispatch: [event('fetch-desk', { maxAge: 0 })] } : undefined
    // Forced, because this event asks for news of an assignment that may already be held.
    return { remoteFetches: [{ ...remoteQuery('assignments', shown), force: true }] }
  },
  /** What the teacher sent is taken up like every other invitation. */
  'start-assignment': (context, { assignmentId, kind }) => {
    const { read, translate } = context
    // The key is made for each assignment, so starting one doesn't hold up another.
    if (isBusy(context, startingKey(assignmentId))) return undefined
    // An open invitation has to be accepted and not passed by: a start request here would leave
    // the teacher's template unused.
    const offer = read('assignment-offer', assignmentId)
    if (offer) return { dispatch: [event('accept-invitation', { token: offer.token })] }
    // The kind is left out unless it was chosen, and the answer then either names what to open or
    // asks for the choice.
    return {
      backendRequests: [
        {
          request: ['start-assignment', { assignmentId, ...(kind && { kind }) }],
          requestKey: startingKey(assignmentId),
          onSuccess: event('assignment-started', { assignmentId }),
          errorNotice: {
            text: translate('assignments.not-started', 'Could not start the assignment. Please try again.'),
          },
        },
      ],
    }
  },
  'assignment-started': (context, { assignmentId, response = {} }) => ({
    dispatch: response.chooseKind ? [startDialog(context, assignmentId)] : open(response),
  }),

  'open-assignment-submission': (context, { assignmentId, ...work }) => {
    // Reached in three ways: from a work's menu with just the work, from the assignment's page
    // with just the assignment, and from a row of that page with both.
    const { read } = context
    const entries = read('assignments-as-student')
    const isGiven = chosenWork(work) !== undefined
    const asked = entries.find(({ id }) => id === assignmentId)
    // With a work in hand there must be some assignment to submit to and administration of the
    // work. Without one, the named assignment must be among those held as a student.
    const fits = isGiven ? entries.length > 0 && administers(read, work) : asked !== undefined
    if (!fits || isBusy(context, submittingKey)) return undefined
    // The work decides the kind if there is one, then the assignment's own wish, and a script
    // where neither says anything.
    const kind = work.projectId ? 'project' : work.scriptId ? 'script' : (asked?.kind ?? 'script')
    return {
      dispatch: [
        event('fill-form', {
          form: 'submission',
          values: { open: true, ...work, given: isGiven, kind, ...(assignmentId && { assignmentId }) },
        }),
        event('fetch-desk', { maxAge: 0 }),
      ],
    }
  },
  'submit-assignment-work': (context) => {
    // The checks go from the cheapest to the one that asks the user: the form, the assignment, the
    // work, the role and then the open offer.
    const { db, read, translate } = context
    const form = formState(db, 'submission')
    const { assignmentId, confirmed } = form
    if (!form.open || isBusy(context, submittingKey)) return undefined
    const refuse = (text: string) => ({ dispatch: [warn(text)] })
    // Looked up again among the open assignments held as a student, since it may have been closed
    // while the dialog was open.
    const entry = read('assignments-as-student').find(({ id }) => id === assignmentId)
    if (!entry) return refuse(translate('assignments.choose', 'Select an assignment where you are a student.'))
    const work = chosenWork(form)
    if (!work) return refuse(translate('assignments.choose-work', 'Select a script or project to submit.'))
    if (!administers(read, work))
      return refuse(translate('assignments.admin-needed', 'Admin access is required to submit this work.'))
    // Submitting other work gives up the template that was sent, so it needs a confirmation. That
    // sets `confirmed` before sending this event again; in the other order the prompt would come
    // back.
    if (read('assignment-offer', entry.id) && !confirmed)
      return {
        dispatch: [
          event('open-prompt', {
            severity: 'warn',
            message: translate('assignments.offer-waits', 'You were sent a template for this assignment.'),
            info: owns(read, work)
              ? translate(
                  'assignments.drop-offer',
                  'If you submit existing work instead, the template copy will be deleted and ownership of the submitted script or project will transfer to the teacher. Continue?',
                )
              : translate(
                  'assignments.drop-offer-shared',
                  'If you submit existing work instead, the template copy will be deleted. Continue?',
                ),
            okLabel: translate('assignments.submit', 'Submit'),
            okEvent: event('confirm-submission'),
          }),
        ],
      }
    // Work that was only begun passes this test, since handing it in is what the student wants;
    // only work already handed in is refused.
    if (isHandedIn(entry, 'scriptId' in work ? work.scriptId : work.projectId))
      return refuse(translate('assignments.linked', 'This work is already linked to this assignment.'))
    // The id sent is that of the entry found above, and the work goes along as exactly one of
    // script id or project id.
    return {
      backendRequests: [
        {
          request: ['submit-assignment-work', { assignmentId: entry.id, ...work }],
          requestKey: submittingKey,
          onSuccess: event('assignment-work-submitted'),
          errorNotice: {
            text: translate('assignments.not-submitted', 'Could not submit this work. Please try again.'),
          },
        },
      ],
    }
  },
  'confirm-submission': () => ({
    dispatch: [
      event('set-form-field', { form: 'submission', field: 'confirmed', value: true }),
      event('submit-assignment-work'),
    ],
  }),
  'assignment-work-submitted': ({ translate }) => ({
    dispatch: [
      event('clear-form', { form: 'submission' }),
      done(translate('assignments.submitted', 'Work submitted to assignment.')),
    ],
  }),
})

/**
 * Changes to an assignment that exists. Opening a dialog starts from an empty selection or an
 * unset choice, so nothing carries over from an assignment that was open before.
 */
const managing = defineEvents({
  'open-assignment-members': (_context, { assignmentId }) => ({
    dispatch: [
      event('fill-form', {
        form: 'assignment-members',
        values: { open: true, assignmentId, selected: new Set() },
      }),
      event('load-assignment', { assignmentId }),
    ],
  }),
  'add-assignment-members': (context) => {
    // The typed text is stored under the assignment's id, which keeps it apart from what was typed
    // for a class in the creation dialog.
    const { assignmentId = '' } = formState(context.db, 'assignment-members')
    const typed = typedAddresses(context.db, assignmentId)
    // Blank text would make a request without students, and a second one while another change is
    // under way is dropped.
    if (!typed.trim() || isBusy(context, savingKey(assignmentId))) return undefined
    return save(assignmentId, 'add-members', [
      'add-assignment-members',
      { assignmentId, ...readStudents(typedStudents(typed)) },
    ])
  },
  'set-assignment-teacher': (_context, { assignmentId, memberId, teacher }) =>
    save(assignmentId, 'set-teacher', ['set-assignment-teacher', { assignmentId, memberId, teacher }]),
  'remove-assignment-members': ({ db, translate }, { assignmentId, memberIds, confirmed }) => {
    // Ids given by the event win over the checked ones, so a single member can be removed without
    // touching the selection.
    const chosen = new Set(memberIds ?? formState(db, 'assignment-members').selected)
    const { members = [], awaited = [], ownerId } = db.assignments?.[assignmentId] ?? {}
    // The owner is left out by account id, so no selection can remove them. Those in `awaited` can
    // be removed like members.
    const students = [...members.filter(({ accountId }) => accountId !== ownerId), ...awaited]
    // Keeps only ids that the assignment still has. With 1, 2 and 9 chosen, 1 being the owner's
    // entry and 9 gone, [2] remains.
    const removed = students.filter(({ id }) => chosen.has(id)).map(({ id }) => id)
    if (removed.length === 0) return undefined
    // The prompt carries the ids worked out so far, so a selection changed in the meantime doesn't
    // alter what was confirmed.
    if (!confirmed)
      return {
        dispatch: [
          event('open-prompt', {
            severity: 'warn',
            message: translate('assignments.remove-members', 'Remove the selected members?'),
            info: translate(
              'assignments.remove-members-text',
              'Their work will be unlinked from this assignment, but will not be deleted. Existing script and project sharing will stay unchanged.',
            ),
            okLabel: translate('assignments.remove', 'Remove'),
            okEvent: event('remove-assignment-members', { assignmentId, memberIds: removed, confirmed: true }),
          }),
        ],
      }
    // The confirmed round has filtered the ids again, so anybody who left while the prompt was
    // open is no longer named.
    return save(assignmentId, 'remove-members', ['remove-assignment-members', { assignmentId, memberIds: removed }])
  },
  'ask-rename-assignment': ({ read, translate }, { assignmentId }) => ({
    dispatch: [
      event('open-prompt', {
        message: translate('assignments.rename', 'Rename assignment'),
        inputs: [
          {
            label: translate('assignments.title', 'Assignment title'),
            valueKey: 'assignment-title',
            default: read('assignment-entries').find(({ id }) => id === assignmentId)?.title ?? '',
          },
        ],
        okLabel: translate('desk.rename-ok', 'Rename'),
        okEvent: event('rename-assignment', { assignmentId }),
      }),
    ],
  }),
  'rename-assignment': ({ db, read, translate }, { assignmentId }) => {
    // The present title is needed twice: for reading the answer and for noticing that nothing was
    // changed, which spares a request.
    const now = read('assignment-entries').find(({ id }) => id === assignmentId)?.title
    const title = answeredName(db, 'assignment-title', now)
    if (!title) return { dispatch: [warn(translate('assignments.no-title', 'Assignment title is required.'))] }
    if (title === now) return undefined
    return save(assignmentId, 'rename', ['rename-assignment', { assignmentId, title }])
  },
  'open-work-removal': (_context, { assignmentId, workId }) => ({
    dispatch: [
      event('fill-form', {
        form: 'work-removal',
        values: { open: true, assignmentId, workId, removeTeacher: false },
      }),
    ],
  }),
  'remove-assignment-work': (context) => {
    // The defaults cover a form that isn't filled, though a form that isn't open ends at the next
    // check anyway.
    const { db, read, translate } = context
    const { open, assignmentId = '', workId = '', removeTeacher = false } = formState(db, 'work-removal')
    if (!open || isBusy(context, savingKey(assignmentId))) return undefined
    const assignment = db.assignments?.[assignmentId]
    const work = assignment?.submissions.find(({ id }) => id === workId)
    // A teacher may remove every work of the assignment, anybody else only their own.
    if (!work || !(assignment?.teacher || work.accountId === db.currentAccount?.id))
      return {
        dispatch: [warn(translate('assignments.not-removable', 'You cannot remove this work from the assignment.'))],
      }
    // Taking away the collaborators changes the sharing of the work itself, so it asks for
    // administration of that work on top of the right to unlink it.
    if (removeTeacher && !administers(read, work))
      return {
        dispatch: [warn(translate('assignments.admin-to-remove', 'Admin access is required to remove collaborators.'))],
      }
    return save(assignmentId, 'remove-work', ['remove-assignment-work', { assignmentId, workId, removeTeacher }])
  },
  'assignment-updated': ({ translate }, { assignmentId, action, response, error, told }) => {
    // Success and failure share this handler, and the absence of an error is what marks success.
    const isDone = error === undefined
    // The response differs by action, so the list is read with a cast and is empty where the
    // answer has none.
    const notFound = (response as { notFound?: string[] } | undefined)?.notFound ?? []
    const text = translate('assignments.not-updated', 'Could not update the assignment. Please try again.')
    // After adding members the field keeps only the addresses that weren't found, one on each
    // line, ready to be corrected. If two of five were unknown, those two stay. In every other
    // case the spread adds nothing and the text is left alone.
    return {
      ...(isDone && action === 'add-members' && keepAddresses(assignmentId, notFound.join('\n'))),
      dispatch: [
        ...(isDone && action === 'add-members' ? [event('focus-element', { id: 'assignment-add-members' })] : []),
        ...(isDone && action === 'remove-members'
          ? [event('set-form-field', { form: 'assignment-members', field: 'selected', value: new Set() })]
          : []),
        ...(isDone && action === 'remove-work'
          ? [event('clear-form', { form: 'work-removal' }), done(translate('assignments.removed', 'Work removed'))]
          : []),
        ...(isDone ? unknownAccounts(translate, notFound) : failure({ error, ...(told && { told }) }, text)),
        // The answer brought all that changed; whatever is refused may be news of something that was here before.
        ...(isDone ? [] : [event('load-assignment', { assignmentId })]),
      ],
    }
  },
})

/**
 * The three groups must not share an event name, because a later spread would replace the earlier
 * handler without notice.
 */
export const events = { ...creating, ...working, ...managing }
