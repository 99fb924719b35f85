/*
 * Builds what one viewer gets to see of assignments: the full view of a single one, and short
 * entries for the desk. Both ask `teachesAssignment` how much to show. Whoever teaches gets
 * everybody's works and the awaited students, or on the desk the counts of progress; a student
 * gets their own works. The SQL conditions are put together from pieces of text, and the values
 * passed along must match their placeholders in number and order.
 */
import type { Assignment, AssignmentEntry, AssignmentWork, Id } from '#protocol'
import { administeredTeams, isInAssignment, teachesAssignment } from '../access'
import { places } from '../store/columns'
import type { AssignmentRow } from '../store/rows'
import type { Store } from '../store/store'
import { areColleagues } from './shares'
import type { Viewer } from './viewer'

/**
 * Ends open: a subquery or a list in brackets has to follow.
 */
const present = 'deletedAt IS NULL AND id IN'

/** The works in the order in which they were linked; one that was deleted since isn't among them. */
function linkedWorks(store: Store, assignmentId: Id, of: Id | undefined): AssignmentWork[] {
  // Goes into three queries, each with the same `values`; a placeholder added here needs its value
  // there.
  const linked = `assignmentId = ?${of === undefined ? '' : ' AND accountId = ?'}` as const
  const values = of === undefined ? [assignmentId] : [assignmentId, of]
  const ids = (column: 'scriptId' | 'projectId') =>
    `${present} (SELECT ${column} FROM submissions WHERE ${linked})` as const
  const scripts = store.stored('scripts', ['id', 'title', 'lastUpdated'], ids('scriptId'), ...values)
  const projects = store.stored('projects', ['id', 'name'], ids('projectId'), ...values)
  // Scripts and projects share one map by id. A project's name becomes its title, and only scripts
  // bring `lastUpdated`.
  const works = new Map([
    ...scripts.map(({ id, ...script }) => [id, script] as const),
    ...projects.map(({ id, name }) => [id, { title: name }] as const),
  ])
  return store
    .list('submissions', `${linked} ORDER BY createdAt, rowid`, ...values)
    .flatMap(({ id, accountId, scriptId, projectId, handedInAt }) => {
      // A submission without a `scriptId` must have a `projectId`. Works that are deleted were not
      // loaded, so their submissions drop out here.
      const work = works.get(scriptId ?? projectId!)
      return work
        ? [{ id, accountId, handedInAt, ...work, ...(scriptId ? { scriptId } : { projectId: projectId! }) }]
        : []
    })
}

/**
 * A classroom or an owner that isn't found gives an empty name, so the view can still be shown.
 */
const named = (store: Store, { classroomId, ownerId }: AssignmentRow) => {
  const [classroomName = ''] = store.column('teams', 'name', 'id = ?', classroomId)
  const [ownerName] = store.column('accounts', 'name', 'id = ?', ownerId)
  return { classroomName, ownerName: ownerName ?? '' }
}

/**
 * The address stands with the place in the team, not with the awaited student; once that place is
 * gone, the entry is left out.
 */
const awaitedIn = (store: Store, assignmentId: Id) =>
  store.list('awaitedStudents', 'assignmentId = ? ORDER BY rowid', assignmentId).flatMap(({ id, placeId }) => {
    const [email] = store.column('teamMembers', 'email', 'id = ?', placeId)
    return email === undefined ? [] : [{ id, email }]
  })

/** Students see those who teach it, themselves and what they handed in. */
export function assignmentView({ store, accountId }: Viewer, id: Id): Assignment | undefined {
  const row = store.find('assignments', id)
  // Gives the same for an assignment that doesn't exist and one the viewer isn't in, so the answer
  // doesn't tell which it was.
  if (!row || !isInAssignment(store, accountId, row)) return undefined
  const { title, classroomId, kind, ownerId, createdAt, closedAt } = row
  const teacher = teachesAssignment(store, accountId, row)
  // Used for the members and again within `inIt` for their accounts, so both queries cover the
  // same people and take the same values.
  const seen = teacher ? 'assignmentId = ?' : 'assignmentId = ? AND (isTeacher = 1 OR accountId = ?)'
  const values = teacher ? [id] : [id, accountId]
  const members = store.list('assignmentMembers', `${seen} ORDER BY createdAt, rowid`, ...values)
  const inIt = `id IN (SELECT accountId FROM assignmentMembers WHERE ${seen})` as const
  const pupils = new Set(store.column('teamMembers', 'accountId', 'teamId = ?', classroomId))
  /** Teachers know the addresses of their class; all others are told to whom they work with. */
  const seesAddress = (of: Id) => (teacher && pupils.has(of)) || areColleagues(store, accountId, of)
  const accounts = new Map(
    store.stored('accounts', ['id', 'name', 'email'], inIt, ...values).map((account) => [account.id, account]),
  )
  return {
    id,
    title,
    classroomId,
    ...named(store, row),
    kind,
    ownerId,
    createdAt,
    closed: closedAt === undefined ? undefined : true,
    teacher,
    members: members.map(({ id: memberId, accountId: ofAccount, isTeacher }) => {
      // A member whose account isn't found stays in the list, without a name and with an empty
      // address.
      const account = accounts.get(ofAccount)
      return {
        id: memberId,
        accountId: ofAccount,
        name: account?.name ?? undefined,
        email: account && seesAddress(ofAccount) ? account.email : '',
        teacher: isTeacher === 1,
      }
    }),
    ...(teacher && { awaited: awaitedIn(store, id) }),
    submissions: linkedWorks(store, id, teacher ? undefined : accountId),
  }
}

/**
 * Counts students, not works: whoever handed in one work and still has another open counts as
 * handed in only. With 3 members, of whom 1 handed in and 1 merely began, and 2 awaited students,
 * this gives 5 students, 1 handed in and 1 begun.
 */
function progress(store: Store, id: Id): Pick<AssignmentEntry, 'students' | 'handedIn' | 'begun'> {
  const students = store.column('assignmentMembers', 'accountId', 'assignmentId = ? AND isTeacher = 0', id)
  const among = (condition: '' | ' AND handedInAt IS NOT NULL') => {
    // A set, since a student may have several submissions. Going through `students` below leaves
    // out works of teachers.
    const found = new Set(store.column('submissions', 'accountId', `assignmentId = ?${condition}`, id))
    return students.filter((student) => found.has(student)).length
  }
  const handedIn = among(' AND handedInAt IS NOT NULL')
  const awaited = store.count('awaitedStudents', 'assignmentId = ?', id)
  return { students: students.length + awaited, handedIn, begun: among('') - handedIn }
}

/**
 * One of the two ids has to be there.
 */
const idOf = (work: { scriptId?: Id; projectId?: Id }): Id => work.scriptId ?? work.projectId!

/** What the desk and the menus of a script say of an assignment, without everybody who is in it. */
function entry(store: Store, accountId: Id, row: AssignmentRow): AssignmentEntry {
  const { id, title, kind, classroomId, createdAt, closedAt, data } = row
  // Only the viewer's own works, for teachers too; what the others did shows in the counts of
  // `progress`.
  const own = store.list('submissions', 'assignmentId = ? AND accountId = ?', id, accountId)
  const teacher = teachesAssignment(store, accountId, row)
  return {
    id,
    title,
    kind,
    classroomId,
    ...named(store, row),
    createdAt,
    closed: closedAt === undefined ? undefined : true,
    teacher,
    ...(teacher && { ...progress(store, id), templateId: data.template && idOf(data.template) }),
    workIds: own.map(idOf),
    begunIds: own.filter(({ handedInAt }) => handedInAt === undefined).map(idOf),
  }
}

/**
 * Takes the account's id twice. It has no brackets around it, so it can be extended with OR, but
 * an AND would bind to its last part alone.
 */
const taughtOrTaken = 'id IN (SELECT assignmentId FROM assignmentMembers WHERE accountId = ?) OR ownerId = ?'

/** The newest first. */
export function assignmentsOnDesk({ store, accountId }: Viewer): AssignmentEntry[] {
  // Whoever administers a classroom sees its assignments even without being a member or the owner.
  const taught = administeredTeams(store, accountId).map(({ id }) => id)
  const reached = `${taughtOrTaken} OR classroomId IN (${places(taught)}) ORDER BY createdAt DESC` as const
  // The values follow the placeholders: the account twice for `taughtOrTaken`, then one for each
  // team.
  return store.list('assignments', reached, accountId, accountId, ...taught).map((row) => entry(store, accountId, row))
}
