import { newId } from '#domain/ids'
import { roleAtLeast } from '#domain/roles'
import type { AssignmentTemplate, Id } from '#protocol'
import {
  either,
  flag,
  freshId,
  id,
  list,
  oneOf,
  optional,
  record,
  type Shape,
  textUpTo,
  tuple,
  upTo,
} from '#protocol/shape'
import {
  assignmentFor,
  demandExport,
  draftFor,
  member,
  projectFor,
  scriptFor,
  teachesAssignment,
  teamFor,
} from '../access'
import { accountByEmail } from '../accounts/accounts'
import { call, query } from '../call'
import type { Context } from '../context'
import { name, named } from '../names'
import { eachInTurn } from '../pace'
import { forbidden, invalid, notFound, Refusal } from '../refusal'
import { createScript, firstVersion } from '../scripts/scripts'
import { prepareWork, scriptsToCopy, type Work } from '../scripts/work-copies'
import { type InvitedCopy, noteAcceptance, prepareInvitedCopy, takeInvitedCopy } from '../sharing/invited-copies'
import type { AssignmentRow, SubmissionRow, TeamRow } from '../store/rows'
import {
  addStudents,
  assignmentChanged,
  awaitStudents,
  beginWork,
  handIn,
  lastHandout,
  prepareHandout,
  removeMembers,
  removeTeachers,
  teachersChanged,
  unlink,
  waitingOffer,
  workOf,
} from '../teams/assignments'
import { assignmentView, scopeRole } from '../views'
import { createProject } from './projects'

const teacher = ({ store, accountId }: Context, { assignmentId }: { assignmentId: Id }): AssignmentRow =>
  assignmentFor(store, accountId, assignmentId, 'teacher')

const participant = (context: Context, { assignmentId }: { assignmentId: Id }): AssignmentRow => {
  member(context)
  return assignmentFor(context.store, context.accountId, assignmentId, 'student')
}

const typed = upTo(5000, list(textUpTo(320)))

/**
 * Only who came into the class can be given work there, and for who was asked to come it waits: of others nobody learns
 * by this that they are here, nor puts something on their desks. Whoever teaches hears whom it didn't reach.
 */
async function findPupils(
  { store }: Context,
  classroomId: Id,
  { emails, accountIds }: { emails: string[]; accountIds: string[] },
) {
  const pupils = new Set(store.column('teamMembers', 'accountId', 'teamId = ?', classroomId))
  const places = new Map(
    store
      .list('teamMembers', 'teamId = ? AND accountId IS NULL', classroomId)
      .map(({ id: placeId, email }) => [email.toLowerCase(), placeId]),
  )
  const byEmail = await eachInTurn(emails, (email) => [email, accountByEmail(store, email)?.id] as const)
  const asked = [...byEmail, ...accountIds.map((accountId) => [accountId, accountId] as const)]
  const isPupil = (accountId: Id | undefined) => accountId !== undefined && pupils.has(accountId)
  const others = asked.filter(([, accountId]) => !isPupil(accountId)).map(([text]) => text)
  return {
    found: asked.flatMap(([, accountId]) => (isPupil(accountId) ? accountId! : [])),
    awaited: others.flatMap((text) => places.get(text.toLowerCase()) ?? []),
    notFound: others.filter((text) => !places.has(text.toLowerCase())),
  }
}

const template: Shape<AssignmentTemplate> = either(
  record({
    scriptId: id,
    draftId: id,
    includeNotes: optional(flag),
    includeSynopsis: optional(flag),
    includeScript: optional(flag),
  }),
  record({ projectId: id }),
)

/** Whoever gives copies away has to be able to take the text out of the house. */
function mayHandOut({ store, accountId }: Pick<Context, 'store' | 'accountId'>, asked: AssignmentTemplate): void {
  if ('projectId' in asked) projectFor(store, accountId, asked.projectId, 'admin')
  else {
    scriptFor(store, accountId, asked.scriptId, 'admin')
    if (draftFor(store, accountId, asked.draftId, 'readonly').script.id !== asked.scriptId) throw notFound()
  }
  for (const script of scriptsToCopy({ store }, asked)) demandExport(store, accountId, script)
}

/** What whoever gave the assignment may not hand out any more stays as it was when they last did. */
function templateNow({ store }: Context, { ownerId, data }: AssignmentRow): AssignmentTemplate | undefined {
  try {
    if (data.template) mayHandOut({ store, accountId: ownerId }, data.template)
    return data.template
  } catch (error) {
    if (error instanceof Refusal) return undefined
    throw error
  }
}

const submissionBy = ({ store, accountId }: Context, assignmentId: Id): SubmissionRow | undefined =>
  store.first('submissions', 'assignmentId = ? AND accountId = ? ORDER BY createdAt', assignmentId, accountId)

/** Where the student goes on. */
const placeOf = ({ store }: Context, work: Work): { projectId: Id } | { draftId: Id } =>
  'projectId' in work ? work : { draftId: store.find('scripts', work.scriptId)!.mainDraftId }

/** Students have a copy waiting for them. Teachers who try their own assignment get one as well. */
async function prepareTemplate(context: Context, assignmentId: Id): Promise<InvitedCopy | undefined> {
  const { store, services, accountId } = context
  const offer = waitingOffer(store, assignmentId, accountId)
  if (offer) return prepareInvitedCopy(context, offer)
  const handout = lastHandout(store, assignmentId)
  if (!handout) return undefined
  const copyId = newId()
  const work: Work = handout.projectId ? { projectId: copyId } : { scriptId: copyId }
  const file = (version: Parameters<typeof firstVersion>[2]) => firstVersion(services, accountId, version)
  return { work, prepared: await prepareWork(services, copyId, workOf(handout), file) }
}

function makeEmpty(context: Context, title: string, kind: 'script' | 'project'): Work {
  const { services } = context
  const account = member(context)
  if (kind === 'project') return { projectId: createProject(context, account, { name: title }) }
  const { scriptId } = createScript(services, account, { edition: services.edition, meta: { title } })
  return { scriptId }
}

interface NewAssignment {
  classroomId: Id
  template?: AssignmentTemplate
}

const classroomFor = (context: Context, { classroomId, template }: NewAssignment): TeamRow => {
  const classroom = teamFor(context.store, context.accountId, classroomId)
  if (!classroom.settings.classroom) throw invalid('Choose a classroom.')
  if (template) mayHandOut(context, template)
  return classroom
}

export const assignmentCalls = [
  call('create-assignment', {
    params: record({
      id: optional(freshId),
      title: name,
      classroomId: id,
      emails: typed,
      accountIds: typed,
      template: optional(template),
    }),
    right: classroomFor,
    async prepare(context, { id: assignmentId = newId(), template, ...params }) {
      const last = lastHandout(context.store, assignmentId)
      const handout = await prepareHandout(context, template, last)
      return { assignmentId, handout, ...(await findPupils(context, params.classroomId, params)) }
    },
    // The whole class at once, or nobody: whoever hears nothing of it can ask for the same assignment again.
    run(context, { title, template }, classroom, { assignmentId, handout, found, awaited, notFound }) {
      const { store, accountId } = context
      const known = store.find('assignments', assignmentId)
      if (known && known.ownerId !== accountId) throw forbidden()
      const assignment: AssignmentRow = known ?? {
        id: assignmentId,
        title: named(title),
        classroomId: classroom.id,
        ...(template && { kind: 'projectId' in template ? 'project' : 'script' }),
        ownerId: accountId,
        createdAt: Date.now(),
        data: { template },
      }
      if (!known) store.insert('assignments', assignment)
      const came = awaitStudents(context, assignment, awaited)
      addStudents(context, assignment, [...found, ...came], handout)
      return { assignmentId, notFound }
    },
  }),
  call('add-assignment-members', {
    params: record({ assignmentId: id, emails: typed, accountIds: typed }),
    right: teacher,
    async prepare(context, params, assignment) {
      const last = lastHandout(context.store, assignment.id)
      const handout = await prepareHandout(context, templateNow(context, assignment), last)
      return { handout, ...(await findPupils(context, assignment.classroomId, params)) }
    },
    run(context, _params, assignment, { handout, found, awaited, notFound }) {
      const came = awaitStudents(context, assignment, awaited)
      addStudents(context, assignment, [...found, ...came], handout)
      return { notFound }
    },
  }),
  call('remove-assignment-members', {
    params: record({ assignmentId: id, memberIds: typed }),
    right: teacher,
    run: (context, { memberIds }, assignment) => ({
      removedMemberIds: removeMembers(context, assignment, memberIds),
    }),
  }),
  call('set-assignment-teacher', {
    params: record({ assignmentId: id, memberId: id, teacher: flag }),
    right(context, params) {
      const assignment = teacher(context, params)
      const changed = context.store.find('assignmentMembers', params.memberId)
      if (changed?.assignmentId !== assignment.id) throw notFound()
      return { assignment, changed }
    },
    run(context, { memberId, teacher: isTeacher }, { assignment, changed }) {
      context.store.update('assignmentMembers', memberId, { isTeacher: isTeacher ? 1 : 0 })
      teachersChanged(context, assignment, changed.accountId)
    },
  }),
  call('rename-assignment', {
    params: record({ assignmentId: id, title: name }),
    right: teacher,
    run(context, { title }, assignment) {
      const renamed = { ...assignment, title: named(title) }
      context.store.update('assignments', assignment.id, { title: renamed.title })
      assignmentChanged(context, renamed)
    },
  }),
  call('start-assignment', {
    params: record({ assignmentId: id, kind: optional(oneOf('script', 'project')) }),
    right: participant,
    prepare: (context, { assignmentId }) =>
      submissionBy(context, assignmentId) ? undefined : prepareTemplate(context, assignmentId),
    run(context, { kind }, assignment, copy) {
      // Whoever presses twice, or in two windows, gets the same work.
      const begun = submissionBy(context, assignment.id)
      if (begun) return placeOf(context, workOf(begun))
      const offer = waitingOffer(context.store, assignment.id, context.accountId)
      const wanted = assignment.kind ?? kind
      if (!copy && !wanted) return { chooseKind: true }
      if (copy) takeInvitedCopy(context, copy)
      if (copy && offer) noteAcceptance(context, offer.id)
      const work = copy?.work ?? makeEmpty(context, assignment.title, wanted!)
      beginWork(context, assignment.id, work)
      return placeOf(context, work)
    },
  }),
  call('submit-assignment-work', {
    params: either(record({ assignmentId: id, scriptId: id }), record({ assignmentId: id, projectId: id })) as Shape<
      { assignmentId: Id } & Work
    >,
    right(context, params) {
      const assignment = participant(context, params)
      const { store, accountId } = context
      if (teachesAssignment(store, accountId, assignment))
        throw forbidden('Select an assignment where you are a student.')
      if ('scriptId' in params) scriptFor(store, accountId, params.scriptId, 'admin')
      else projectFor(store, accountId, params.projectId, 'admin')
      return assignment
    },
    run: (context, { assignmentId, ...asked }) => handIn(context, assignmentId, workOf(asked)),
  }),
  call('remove-assignment-work', {
    params: record({ assignmentId: id, workId: id, removeTeacher: flag }),
    right(context, { assignmentId, workId: submissionId, removeTeacher }) {
      const { store, accountId } = context
      const assignment = participant(context, { assignmentId })
      const submission = store.find('submissions', submissionId)
      const isTheirs = submission?.accountId === accountId || teachesAssignment(store, accountId, assignment)
      if (submission?.assignmentId !== assignment.id || !isTheirs) throw notFound()
      if (removeTeacher && !roleAtLeast(scopeRole(store, accountId, submission), 'admin'))
        throw forbidden('Admin access is required to remove collaborators.')
      return { assignment, submission }
    },
    run(context, { removeTeacher }, { assignment, submission }) {
      if (removeTeacher) removeTeachers(context, assignment, submission)
      unlink(context, assignment, [submission])
      return { removedWorkIds: [submission.id] }
    },
  }),
]

export const assignmentQueries = [
  query('assignments', tuple(id), (context, assignmentId) => {
    const assignment = assignmentView(context.viewer, assignmentId)
    if (!assignment) throw notFound()
    return assignment
  }),
]
