import { newId } from '#domain/ids'
import type { AssignmentTemplate, Id, Time } from '#protocol'
import { administersTeam, administratorsOf } from '../access'
import { newToken } from '../accounts/tokens'
import type { Context, Services } from '../context'
import { notify, withdraw } from '../notifications'
import { forbidden, invalid } from '../refusal'
import { type PreparedWork, prepareWork, scriptsToCopy, storeWork, type Work, workId } from '../scripts/work-copies'
import { addShare } from '../sharing/arrivals'
import { endMembership } from '../sharing/departures'
import type {
  AccountRow,
  AssignmentRow,
  HandoutRow,
  InvitationRow,
  ScopeColumns,
  ScriptRow,
  SubmissionRow,
  TeamRow,
} from '../store/rows'
import type { Store } from '../store/store'
import { type RecordRef, scopeOf } from '../views'

// What students get of an assignment, and what becomes of the work that they link to it: it belongs to the teacher from
// then on, and who else teaches the class has a share in it.

export const workOf = ({ scriptId, projectId }: ScopeColumns): Work =>
  scriptId ? { scriptId } : { projectId: projectId! }

/** Whoever gave it, the teachers of its classroom, and those who were made teachers of it alone. */
const teachersOf = (store: Store, { id, ownerId, classroomId }: AssignmentRow): Set<Id> =>
  new Set([
    ownerId,
    ...store.column('assignmentMembers', 'accountId', 'assignmentId = ? AND isTeacher = 1', id),
    ...store
      .column('teamMembers', 'accountId', 'teamId = ? AND isAdmin = 1', classroomId)
      .flatMap((each) => each ?? []),
  ])

export const studentsOf = (store: Store, { id }: AssignmentRow): Id[] =>
  store.column('assignmentMembers', 'accountId', 'assignmentId = ? AND isTeacher = 0', id)

/** Everybody who sees the assignment, or these students alone with those who teach it. */
export function assignmentChanged(
  context: Context,
  assignment: AssignmentRow,
  students: Iterable<Id> = studentsOf(context.store, assignment),
  ...more: RecordRef[]
): void {
  const people = [...teachersOf(context.store, assignment), ...students]
  context.changed(people, ['assignments', assignment.id], ['deskData'], ...more)
}

// What the template says

/** Which versions a copy would be made from now; nothing when the template is gone. */
function sourceOf({ store, drafts }: Pick<Services, 'store' | 'drafts'>, template: AssignmentTemplate) {
  const work: Work = template
  const scripts = scriptsToCopy({ store }, work).filter(({ deletedAt }) => deletedAt === undefined)
  const project = 'projectId' in template ? store.find('projects', template.projectId) : undefined
  if (project ? project.deletedAt !== undefined : scripts.length === 0) return undefined
  const drafted = (mainDraftId: Id) => ('draftId' in template ? template.draftId : mainDraftId)
  const versions = scripts.map(({ id, lastUpdated, mainDraftId }) =>
    [id, lastUpdated, drafts.version(drafted(mainDraftId))].join(' '),
  )
  return [project?.name, ...versions].join('\n')
}

export interface NextHandout {
  source: string
  /** Nothing where the last one says the same. */
  made?: PreparedWork
}

/** What students who are added now will begin with; nothing where the assignment has no template any more. */
export async function prepareHandout(
  { services, accountId }: Context,
  template: AssignmentTemplate | undefined,
  last?: HandoutRow,
): Promise<NextHandout | undefined> {
  const source = template && sourceOf(services, template)
  if (!template || source === undefined) return undefined
  if (last?.source === source) return { source }
  const { edition, workers } = services
  const parts = 'projectId' in template ? {} : template
  const made = await prepareWork(services, newId(), template, (version) =>
    workers.run(accountId, 'file-handout', { version, edition, parts }),
  )
  return { source, made }
}

export const lastHandout = (store: Store, assignmentId: Id): HandoutRow | undefined =>
  store.first('handouts', 'assignmentId = ? ORDER BY createdAt DESC, rowid DESC LIMIT 1', assignmentId)

function storeHandout({ store, services }: Context, assignment: AssignmentRow, next: NextHandout): void {
  const { source, made } = next
  if (!made) return
  const work = storeWork(services, store.find('accounts', assignment.ownerId)!, made)
  for (const { id } of made.scripts) store.remove('memberships', 'scriptId = ?', id)
  if (made.project) store.remove('memberships', 'projectId = ?', made.id)
  store.insert('handouts', {
    id: newId(),
    assignmentId: assignment.id,
    ...workOf(work),
    source,
    createdAt: Date.now(),
  })
}

const offered = 'assignmentId = ? AND accountId = ?'

function offer({ store }: Context, { id: assignmentId, ownerId }: AssignmentRow, accountId: Id, scope: ScopeColumns) {
  const invitation: InvitationRow = {
    ...scopeOf(scope),
    id: newId(),
    token: newToken(),
    inviterId: ownerId,
    accountId,
    assignmentId,
    createdAt: Date.now(),
    options: { role: 'admin', copy: true },
  }
  store.insert('invitations', invitation)
}

/** The copy of the template that waits for a student. */
export const waitingOffer = (store: Store, assignmentId: Id, accountId: Id): InvitationRow | undefined =>
  store.first(
    'invitations',
    `${offered} AND revokedAt IS NULL AND id NOT IN (SELECT invitationId FROM acceptances)`,
    assignmentId,
    accountId,
  )

function dropOffer({ store }: Context, assignmentId: Id, accountId: Id): void {
  const offer = waitingOffer(store, assignmentId, accountId)
  if (offer) store.update('invitations', offer.id, { revokedAt: Date.now() })
}

function addStudent(context: Context, assignment: AssignmentRow, accountId: Id, handout: HandoutRow | undefined): void {
  const { id: assignmentId } = assignment
  const member = { id: newId(), assignmentId, accountId, isTeacher: 0, createdAt: Date.now() } as const
  context.store.insert('assignmentMembers', member)
  if (handout) offer(context, assignment, accountId, handout)
}

function tell(context: Context, { id: assignmentId, title }: AssignmentRow, accountId: Id): void {
  const data = { assignmentId, assignmentTitle: title }
  const forThem = new Set([accountId])
  notify(context, forThem, `assignment ${assignmentId}`, { kind: 'assignment-received', data }, forThem)
}

/** Those who are in it already stay as they are. Each gets a copy of the template as it stands now. */
export function addStudents(
  context: Context,
  assignment: AssignmentRow,
  accountIds: readonly Id[],
  next: NextHandout | undefined,
): void {
  const { store } = context
  if (next) storeHandout(context, assignment, next)
  const handout = lastHandout(store, assignment.id)
  const members = store.column('assignmentMembers', 'accountId', 'assignmentId = ?', assignment.id)
  const present = new Set([assignment.ownerId, ...members])
  const added = [...new Set(accountIds)].filter((accountId) => !present.has(accountId))
  for (const accountId of added) {
    addStudent(context, assignment, accountId, handout)
    tell(context, assignment, accountId)
  }
  assignmentChanged(context, assignment, added)
}

/** It waits for those who were asked into the class and haven't come yet. Answers who has come since they were looked up. */
export function awaitStudents({ store }: Context, { id: assignmentId }: AssignmentRow, placeIds: readonly Id[]): Id[] {
  const known = new Set(store.column('awaitedStudents', 'placeId', 'assignmentId = ?', assignmentId))
  const places = [...new Set(placeIds)].flatMap((placeId) => store.find('teamMembers', placeId) ?? [])
  for (const { id: placeId, accountId } of places)
    if (accountId === undefined && !known.has(placeId))
      store.insert('awaitedStudents', { id: newId(), assignmentId, placeId })
  return places.flatMap(({ accountId }) => accountId ?? [])
}

/** Somebody has taken their place in the class, and what was given out before is there; or nobody will. */
export function endAwaiting(context: Context, placeId: Id, accountId?: Id): void {
  const { store } = context
  const ids = store.column('awaitedStudents', 'assignmentId', 'placeId = ?', placeId)
  store.remove('awaitedStudents', 'placeId = ?', placeId)
  for (const assignment of ids.flatMap((id) => store.find('assignments', id) ?? [])) {
    const { id, closedAt } = assignment
    if (accountId && closedAt === undefined && !store.first('assignmentMembers', offered, id, accountId))
      addStudent(context, assignment, accountId, lastHandout(store, id))
    assignmentChanged(context, assignment, accountId ? [accountId] : [])
  }
}

// Who has the work

const sharesIn = (store: Store, work: Work) => {
  const [column, id] =
    'scriptId' in work ? (['scriptId', work.scriptId] as const) : (['projectId', work.projectId] as const)
  return store.list('memberships', `${column} = ? AND removedAt IS NULL`, id)
}

/** The works with the shares in them, by which people's pages know what they may do. */
const recordsOf = (store: Store, works: readonly Work[]): RecordRef[] =>
  works.flatMap((work): RecordRef[] => [
    ...sharesIn(store, work).map(({ id }) => ['memberships', id] as const),
    ...('scriptId' in work
      ? ([
          ['scripts', work.scriptId],
          ['deskScriptEntries', work.scriptId],
        ] as const)
      : ([['projects', work.projectId]] as const)),
  ])

/** Whoever had it stays as an administrator. The scripts of a project go with it, as far as they were theirs. */
export function giveTo(store: Store, work: Work, ownerId: Id): void {
  const table = 'scriptId' in work ? 'scripts' : 'projects'
  const before = store.find(table, workId(work))
  if (!before || before.ownerId === ownerId) return
  const shares = sharesIn(store, work)
  for (const { id } of shares.filter(({ role }) => role === 'owner')) store.update('memberships', id, { role: 'admin' })
  const own = shares.find(({ accountId }) => accountId === ownerId) ?? addShare(store, work, ownerId, 'owner')
  store.update('memberships', own.id, { role: 'owner' })
  store.update(table, workId(work), { ownerId })
  if ('scriptId' in work) return
  const theirs = store.column('scripts', 'id', 'projectId = ? AND ownerId = ?', work.projectId, before.ownerId)
  for (const scriptId of theirs) giveTo(store, { scriptId }, ownerId)
}

const belongsTo = (store: Store, work: Work, accountId: Id): boolean =>
  store.find('scriptId' in work ? 'scripts' : 'projects', workId(work))?.ownerId === accountId

/** Whether an account gave its own work away when it handed that in. A student may also hand in what they only administer. */
const wasTheirs = (store: Store, work: Work, accountId: Id): boolean =>
  store.first(
    'handedInWorks',
    '(scriptId = ? OR projectId = ?) AND accountId = ? AND wasTheirs = 1',
    workId(work),
    workId(work),
    accountId,
  ) !== undefined

/** Only whoever owns a work gives it away: an administrator can hand it in, and it stays its owner's. */
function handOver(store: Store, work: Work, fromId: Id, toId: Id): void {
  if (belongsTo(store, work, fromId)) giveTo(store, work, toId)
}

export function shareWithTeachers(store: Store, teachers: Iterable<Id>, work: Work): void {
  const there = new Set(sharesIn(store, work).map(({ accountId }) => accountId))
  for (const accountId of teachers) if (!there.has(accountId)) addShare(store, work, accountId, 'admin')
}

/** Whoever is put out of a project keeps only what they wrote there, not what they were given with it. */
export function takeFrom(context: Context, work: Work, accountId: Id): void {
  const { store } = context
  const given = 'projectId = ? AND mainDraftId NOT IN (SELECT id FROM drafts WHERE creatorId = ?)'
  const scripts = 'projectId' in work ? store.column('scripts', 'id', given, work.projectId, accountId) : []
  for (const each of [work, ...scripts.map((scriptId) => ({ scriptId }))])
    for (const share of sharesIn(store, each))
      if (share.accountId === accountId && share.role !== 'owner') endMembership(context, share)
}

/** Anybody else who deleted what was handed in would take it from those who teach and from whoever wrote it. */
export function demandOwnHandedIn(
  { store, accountId }: Context,
  { id, ownerId, projectId }: Pick<ScriptRow, 'id' | 'ownerId' | 'projectId'>,
): void {
  if (ownerId === accountId) return
  const isHandedIn = (workId: Id) =>
    store.first('handedInWorks', 'scriptId = ? OR projectId = ?', workId, workId) !== undefined
  const isOfOwnProject = () => store.find('projects', projectId!)?.ownerId === accountId
  if (isHandedIn(id) || (projectId && isHandedIn(projectId) && !isOfOwnProject()))
    throw forbidden('This was handed in for an assignment. Only its owner can delete it.')
}

/** With the scripts of a project, which somebody could take out of it. */
function noteHandedIn({ store, accountId }: Context, assignmentId: Id, work: Work): void {
  const wasTheirs = belongsTo(store, work, accountId) ? 1 : 0
  const own = 'projectId = ? AND ownerId = ?'
  const within = 'projectId' in work && wasTheirs ? store.column('scripts', 'id', own, work.projectId, accountId) : []
  for (const each of [work, ...within.map((scriptId) => ({ scriptId }))])
    store.insert('handedInWorks', { id: newId(), assignmentId, accountId, ...each, wasTheirs, createdAt: Date.now() })
}

/**
 * Links a work of the asking account to an assignment; a copy of the template that still waits is dropped. Without
 * `handedInAt` the student has only begun.
 */
function link(context: Context, assignmentId: Id, work: Work, handedInAt?: Time): void {
  const { store, accountId } = context
  const assignment = store.find('assignments', assignmentId)
  if (!assignment) return
  dropOffer(context, assignmentId, accountId)
  store.insert('submissions', { id: newId(), assignmentId, accountId, ...work, createdAt: Date.now(), handedInAt })
  const teachers = teachersOf(store, assignment)
  noteHandedIn(context, assignmentId, work)
  handOver(store, work, accountId, assignment.ownerId)
  shareWithTeachers(store, teachers, work)
  withdraw(context, `assignment ${assignmentId}`, accountId)
  assignmentChanged(context, assignment, [accountId], ...recordsOf(store, [work]))
}

export const beginWork = (context: Context, assignmentId: Id, work: Work): void => link(context, assignmentId, work)

/** Refuses what was handed in before. */
export function handIn(context: Context, assignmentId: Id, work: Work): void {
  const { store } = context
  const linked = 'assignmentId = ? AND (scriptId = ? OR projectId = ?)'
  const begun = store.first('submissions', linked, assignmentId, workId(work), workId(work))
  if (begun?.handedInAt !== undefined) throw invalid('This work is already linked to this assignment.')
  if (begun) {
    store.update('submissions', begun.id, { handedInAt: Date.now() })
    assignmentChanged(context, store.find('assignments', assignmentId)!, [begun.accountId])
  } else link(context, assignmentId, work, Date.now())
}

/** What the asking account handed in as a script is a project from now on. */
export function handInAsProject(context: Context, scriptId: Id, projectId: Id): void {
  const { store, accountId } = context
  const links = store.list('submissions', 'scriptId = ? AND accountId = ?', scriptId, accountId)
  for (const { id, assignmentId, handedInAt } of links) {
    store.remove('submissions', 'id = ?', id)
    link(context, assignmentId, { projectId }, handedInAt)
  }
}

/** The works stay with everybody who has them. Whoever goes on with the assignment can begin once more. */
export function unlink(context: Context, assignment: AssignmentRow, works: readonly SubmissionRow[]): void {
  const { store } = context
  for (const { id, accountId } of works) {
    store.remove('submissions', 'id = ?', id)
    const last = store.first('invitations', `${offered} ORDER BY createdAt DESC LIMIT 1`, assignment.id, accountId)
    const isIn = store.first('assignmentMembers', offered, assignment.id, accountId)
    if (last && isIn && !waitingOffer(store, assignment.id, accountId)) offer(context, assignment, accountId, last)
  }
  assignmentChanged(
    context,
    assignment,
    works.map(({ accountId }) => accountId),
  )
}

/** The owner of a work can't be put out of it: only who owns it may give it back to whoever it was from. */
export function removeTeachers(
  context: Context,
  assignment: AssignmentRow,
  { accountId, ...scope }: SubmissionRow,
): void {
  const { store } = context
  const work = workOf(scope)
  const teachers = teachersOf(store, assignment)
  if (wasTheirs(store, work, accountId)) handOver(store, work, context.accountId, accountId)
  for (const teacher of teachers) if (teacher !== accountId) takeFrom(context, work, teacher)
  context.changed([accountId, ...teachers], ...recordsOf(store, [work]))
}

export function removeMembers(context: Context, assignment: AssignmentRow, memberIds: readonly Id[]): Id[] {
  const { store } = context
  const members = memberIds.flatMap((id) => store.find('assignmentMembers', id) ?? [])
  const removed = members.filter(
    (member) => member.assignmentId === assignment.id && member.accountId !== assignment.ownerId,
  )
  const awaited = memberIds.filter((id) => store.find('awaitedStudents', id)?.assignmentId === assignment.id)
  for (const id of awaited) store.remove('awaitedStudents', 'id = ?', id)
  for (const { id, accountId } of removed) {
    dropOffer(context, assignment.id, accountId)
    store.remove('assignmentMembers', 'id = ?', id)
    store.remove('submissions', offered, assignment.id, accountId)
    withdraw(context, `assignment ${assignment.id}`, accountId)
  }
  assignmentChanged(
    context,
    assignment,
    removed.map(({ accountId }) => accountId),
  )
  for (const { accountId, isTeacher } of removed) if (isTeacher) teachersChanged(context, assignment, accountId)
  return [...removed.map(({ id }) => id), ...awaited]
}

/** Whoever is put out of the class. Those who were never in it, and have an assignment all the same, keep it. */
export function leaveAssignments(context: Context, classroom: TeamRow, accountId: Id): void {
  const { store } = context
  for (const assignment of store.list('assignments', 'classroomId = ?', classroom.id)) {
    const member = store.first('assignmentMembers', offered, assignment.id, accountId)
    if (member) removeMembers(context, assignment, [member.id])
  }
}

// Who teaches

const submissionsTo = (store: Store, { id }: AssignmentRow) => store.list('submissions', 'assignmentId = ?', id)
const handedInFor = (store: Store, { id }: AssignmentRow) => store.list('handedInWorks', 'assignmentId = ?', id)

/** Whoever teaches an assignment has all that is linked to it; who doesn't any more has only what is their own. */
export function teachersChanged(context: Context, assignment: AssignmentRow, accountId: Id): void {
  const { store } = context
  const teaches = teachersOf(store, assignment).has(accountId)
  const works = (teaches ? submissionsTo : handedInFor)(store, assignment)
    .filter((work) => work.accountId !== accountId)
    .map(workOf)
  for (const work of works)
    if (teaches) shareWithTeachers(store, [accountId], work)
    else takeFrom(context, work, accountId)
  assignmentChanged(context, assignment, [accountId], ...(teaches ? recordsOf(store, works) : []))
}

/**
 * The same for all assignments of a classroom: its teachers changed, or somebody left it. What somebody gave who doesn't
 * teach there any more goes to somebody else.
 */
export function classroomTeachersChanged(context: Context, classroom: TeamRow, accountId: Id): void {
  const { store } = context
  const teaches = administersTeam(store, accountId, classroom)
  for (const assignment of store.list('assignments', 'classroomId = ?', classroom.id)) {
    const { ownerId } = assignment
    const next = teaches || ownerId !== accountId ? ownerId : heirOf(context, assignment)
    teachersChanged(context, next === ownerId ? assignment : passOn(context, assignment, next), accountId)
  }
}

const handedOut = (store: Store, handout: HandoutRow): Id[] =>
  scriptsToCopy({ store }, workOf(handout)).map(({ id }) => id)

/** Of assignments that are no more nobody needs what they began with. */
export function forgetHandouts(store: Store): Id[] {
  return store.list('handouts', 'assignmentId IS NULL').flatMap((handout) => {
    const scriptIds = handedOut(store, handout)
    for (const scriptId of scriptIds) store.update('scripts', scriptId, { deletedAt: Date.now() })
    if (handout.projectId) store.update('projects', handout.projectId, { deletedAt: Date.now() })
    store.remove('handouts', 'id = ?', handout.id)
    return scriptIds
  })
}

const nextTeacher = (store: Store, assignment: AssignmentRow): Id | undefined =>
  [...teachersOf(store, assignment)].find((teacher) => teacher !== assignment.ownerId)

const nextAdministrator = (store: Store, { classroomId, ownerId }: AssignmentRow): Id | undefined =>
  administratorsOf(store, store.find('teams', classroomId)!).find((administrator) => administrator !== ownerId)

/** Another teacher, or else whoever put its owner out; those who go by themselves leave it to who is left. */
const heirOf = ({ store, accountId }: Context, assignment: AssignmentRow): Id =>
  nextTeacher(store, assignment) ??
  (accountId === assignment.ownerId ? nextAdministrator(store, assignment) : undefined) ??
  accountId

/** With all that was given away with it, and with what waits for students. What was the teacher's own before stays theirs. */
function passOn(context: Context, assignment: AssignmentRow, ownerId: Id): AssignmentRow {
  const { store } = context
  for (const work of handedInFor(store, assignment))
    if (work.wasTheirs) handOver(store, workOf(work), assignment.ownerId, ownerId)
  for (const work of submissionsTo(store, assignment)) shareWithTeachers(store, [ownerId], workOf(work))
  for (const handout of store.list('handouts', 'assignmentId = ?', assignment.id)) {
    for (const scriptId of handedOut(store, handout)) store.update('scripts', scriptId, { ownerId })
    if (handout.projectId) store.update('projects', handout.projectId, { ownerId })
  }
  for (const id of store.column('invitations', 'id', 'assignmentId = ?', assignment.id))
    store.update('invitations', id, { inviterId: ownerId })
  store.update('assignments', assignment.id, { ownerId })
  const passed = { ...assignment, ownerId }
  assignmentChanged(context, passed)
  return passed
}

/** Their teacher still has to know whose work it was when the account is gone. */
export function signHandedIn({ store }: Context, { id: accountId, name }: AccountRow): void {
  for (const { scriptId, projectId } of store.list('handedInWorks', 'accountId = ? AND wasTheirs = 1', accountId)) {
    const script = scriptId ? store.find('scripts', scriptId) : undefined
    const project = projectId ? store.find('projects', projectId) : undefined
    if (script) store.update('scripts', script.id, { info: { ...script.info, student: name } })
    if (project) store.update('projects', project.id, { info: { ...project.info, student: name } })
  }
}

const got = `wasTheirs = 1 AND accountId != ? AND (scriptId IN (SELECT id FROM scripts WHERE ownerId = ?)
  OR projectId IN (SELECT id FROM projects WHERE ownerId = ?))`

/**
 * Whoever goes for good leaves their assignments to another teacher of the class, or else to an administrator of its
 * organization, with all that was handed in. Where there is none, students get their work back.
 */
export function passOnAssignments(context: Context, accountId: Id): void {
  const { store, services } = context
  for (const assignment of store.list('assignments', 'ownerId = ?', accountId)) {
    const next = nextTeacher(store, assignment) ?? nextAdministrator(store, assignment)
    if (next === undefined) store.remove('assignments', 'id = ?', assignment.id)
    else passOn(context, assignment, next)
  }
  for (const work of store.list('handedInWorks', got, accountId, accountId, accountId))
    giveTo(store, workOf(work), work.accountId)
  const forgotten = forgetHandouts(store)
  context.afterwards(() => {
    for (const scriptId of forgotten) services.pictures.removeAll('scripts', scriptId)
  })
}
