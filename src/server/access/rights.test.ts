/*
 * Starts a server on a temporary folder, fills it with one world of people and records, and puts
 * the rows of three tables to it: queries, addresses and calls. From the right that a row names,
 * refusals derives what each unentitled person should be told, and whoMay picks the person who
 * should succeed. The world is built once in beforeAll and shared by the tests, with closed and
 * archived holding ids that should no longer work or are none of somebody's business. Order
 * counts: the round of successes stands last, since calls that succeed can change the records that
 * the others rely on.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import Database from 'better-sqlite3'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { newId } from '#domain/ids'
import { roleAtLeast, roles } from '#domain/roles'
import {
  type Administration,
  type Assignment,
  type DataAnswer,
  decode,
  type ErrorBody,
  encode,
  type Id,
} from '#protocol'
import { CallTable } from '../call'
import { calls, queries } from '../calls'
import { allRoutes } from '../http/all-routes'
import { type RunningServer, startServer } from '../main'
import { classroomOf } from '../testing/classrooms'
import type { Refused, TestClient } from '../testing/client'
import { confirmAddress, mails } from '../testing/mail'
import { organizationOf } from '../testing/organizations'
import { gather, invite, membershipOf, offer, type People, unlock, type Works } from '../testing/people'
import {
  callRows,
  callSheet,
  comment,
  copy,
  queryRows,
  type Right,
  type Row,
  reviewRequest,
  routeRows,
  type World,
} from '../testing/rights'
import { refusal } from '../testing/server'

/**
 * Beside the roles stand people whose claim is partial, lost or absent. Each name is also a key of
 * World, which is how the tests get from a person to the client that asks.
 */
const cast = [...roles, 'helper', 'former', 'draftOnly', 'stranger', 'visitor', 'expired'] as const
type Person = (typeof cast)[number]
const signedOut = { visitor: 'account-needed', expired: 'session-expired' } as const

/** What everybody else is told. */
function refusals({ right }: Row, ofProject: boolean): Partial<Record<Person, string>> {
  // Gives the same code to a list of people. Somebody who is missing from the final record isn't
  // expected to be refused, and the refusal test doesn't ask as them.
  const all = (people: readonly Person[], code: string) => Object.fromEntries(people.map((person) => [person, code]))
  const others = cast.filter((person) => person !== 'owner')
  switch (right) {
    case 'anyone':
    case 'token':
      return {}
    case 'session':
      return all(others, 'account-needed')
    case 'account':
      return signedOut
    case 'unlocked':
      // Later spreads win: cast includes visitor and expired, so signedOut must come last, or
      // those two would be expected to hear 'locked' instead of being sent to sign in.
      return { ...all(cast, 'locked'), ...signedOut }
    case 'staff':
      return { ...all(cast, 'forbidden'), ...signedOut }
    case 'own':
      return { ...all(others, 'not-found'), ...signedOut }
    // Having any share is enough here, so draftOnly and helper are left out, though draftOnly is
    // refused where a role is wanted.
    case 'reached':
      return { ...all(['former', 'stranger'], 'not-found'), ...signedOut }
    default:
      // The slice takes the roles listed after the wanted one, which are the weaker ones. The
      // helper reads the project but is an author in one script: for the right 'author', a project
      // row expects 'forbidden' from them, while a script row expects no refusal. The people
      // without a share hear 'not-found', so that the answer doesn't tell them that the record
      // exists.
      return {
        ...all(roles.slice(roles.indexOf(right) + 1), 'forbidden'),
        ...(roleAtLeast(ofProject ? 'readonly' : 'author', right) ? {} : { helper: 'forbidden' }),
        ...all(['former', 'draftOnly', 'stranger'], 'not-found'),
        ...signedOut,
      }
  }
}

/** Whether it takes a role in the project, since it names no script of it, or is done in its name. */
function isOfProject({ ask, forProject }: Row): boolean {
  const { scriptId, projectId, folderId, contactId, groupId, keyId, membershipId, invitationId } = world
  // The parameters are searched as encoded text, so an id is found however deep it is nested. A
  // request with folderId alone counts as the project's; one that also has scriptId counts as the
  // script's, unless the row sets forProject.
  const asked = encode(ask?.(world))
  const hanging = [projectId, folderId, contactId, groupId, keyId, membershipId, invitationId]
  return forProject === true || (hanging.some((id) => asked.includes(id)) && !asked.includes(scriptId))
}

/** The weakest one who may. */
function whoMay(right: Right): keyof World | undefined {
  // No one in the cast is staff, so there is nobody to succeed, and the round of successes skips
  // these rows.
  if (right === 'staff') return undefined
  if (right === 'unlocked') return 'unlocked'
  if (right === 'own' || right === 'session') return 'owner'
  if (right === 'reached') return 'draftOnly'
  if (right === 'account') return 'newcomer'
  // What is left is a role, and World keeps a client under the name of each role that a row can
  // ask for.
  return right === 'anyone' || right === 'token' ? 'visitor' : right
}

/** Asks, and says what came of it: 'done', or the code of the refusal. */
type Ask = (client: TestClient, world: World, name: string, row: Row, open: boolean) => Promise<string>

/**
 * Both handlers sit in one then on purpose: the second doesn't catch what the first throws. An
 * answer with a secret in it therefore fails the test, instead of passing for a refusal with 'no
 * code'.
 */
const outcome = (asked: Promise<unknown>): Promise<string> =>
  asked.then(
    (answer) => {
      expect(encode(answer), 'secrets in an answer').not.toMatch(/scrypt\$|tokenHash|keyHash|passwordHash/)
      return 'done'
    },
    ({ body }: Refused) => body.code ?? 'no code',
  )

const askCall: Ask = (client, world, name, { ask, file }, open) => {
  const params = ask!(world)
  // A row with a file goes by post even when open is set; the others then go through send, over
  // the connection that the client holds.
  if (open && !file) return outcome(client.send(name as never, params as never))
  return outcome(client.post('/data', { request: [name, params] }, file?.()))
}

/**
 * A query takes its arguments by position, so what ask returns is spread behind the name; without
 * ask the name goes alone.
 */
const answerTo = (client: TestClient, world: World, name: string, { ask }: Row) =>
  client.post<DataAnswer>('/data', { query: [name, ...((ask?.(world) as unknown[]) ?? [])] })

const askQuery: Ask = (client, world, name, row) => outcome(answerTo(client, world, name, row))

const askRoute: Ask = async (client, world, name, { ask, file }) => {
  // A row is named by method and pattern, such as 'POST /some/path'. Where it has no ask, the
  // pattern itself serves as the path, which works only if it has no parameters in it.
  const [method, pattern = ''] = name.split(' ')
  const [path, body] = (ask?.(world) as [string, object?]) ?? [pattern]
  // These answer people, with a page.
  if (/^\/(password_reset|auth|oauth)\//.test(path)) {
    // A page carries no error code to decode, so its status stands in for one: a row that expects
    // a refusal here names a number, such as '404', as its answer. The form is posted empty.
    const { status } = await client.fetch(path, method === 'POST' ? { method, body: new URLSearchParams() } : {})
    return status === 200 ? 'done' : String(status)
  }
  if (method === 'POST') return outcome(client.post(path, body, file?.()))
  // A failed fetch doesn't reject as a post does, so the code has to be read from the body here.
  const response = await client.fetch(path)
  return response.ok ? 'done' : ((decode(await response.text()) as ErrorBody).code ?? 'no code')
}

/** All that hangs on a project. */
async function fill(owner: TestClient, projectId: Id, reader: TestClient) {
  const [folderId, contactId, groupId] = [newId(), newId(), newId()]
  await owner.request('create-folder', { id: folderId, projectId, name: 'Drafts' })
  await owner.request('create-project-contact', { id: contactId, projectId })
  await owner.request('create-distribution-group', { id: groupId, projectId, name: 'Crew' })
  await owner.request('create-api-key', { projectId, enable: true })
  const { keyIds } = await owner.query<{ keyIds: Id[] }>('project-api-keys', { projectId })
  // The reader joins only to provide a membership whose id can be used up. Were it one of the
  // cast, a call that revokes it would take away a role that other rows need.
  await invite(owner, { projectId }, reader, 'readonly')
  const membershipId = await membershipOf(owner, { projectId }, reader)
  // Two separate offers: openToken belongs to one without an address, invitationId to one that is
  // bound to an address. The id and the token returned below therefore don't name the same
  // invitation.
  const { token: openToken } = await offer(owner, { projectId }, 'readonly')
  const { id: invitationId } = await offer(owner, { projectId }, 'readonly', 'lost@example.com')
  return { projectId, folderId, contactId, groupId, keyId: keyIds[0]!, membershipId, invitationId, openToken }
}

/** All that hangs on a draft. */
async function use(owner: TestClient, draftId: Id) {
  // The cast hides that only draftId is filled in. It suffices as long as comment reads no other
  // id from the world it is given.
  const there = { draftId } as World
  const { snapshotId } = await owner.request('save-snapshot', { draftId })
  const { distributionId } = await owner.request('create-distribution', { draftId, kind: 'script', title: 'Blue' })
  const { commentId } = await owner.request('create-draft-comment', comment(there) as never)
  const { tagId: commentTagId } = await owner.request('create-comment-tag', { draftId, name: 'Tone' })
  // The snapshot has to exist by now, since the request for a review names it.
  const { reviewId, shareToken } = await owner.request('create-review-request', reviewRequest({ draftId, snapshotId }))
  return { draftId, snapshotId, distributionId, commentId, commentTagId, reviewId, reviewToken: shareToken! }
}

/** An admin of the project had a share in it for a while, and gave away a link of their own. */
async function privateCopy({ owner, admin, copyId: draftId }: People & Works): Promise<Partial<World>> {
  const used = await use(owner, draftId)
  await invite(owner, { draftId }, admin, 'author')
  // The admin has to make this link while the share still holds; the owner takes the share away
  // only afterwards. What is left is a link whose giver has lost the draft.
  const { shareToken } = await admin.request('create-review-request', reviewRequest(used))
  const { membershipIds } = await owner.query<{ membershipIds: Id[] }>('members', { draftId })
  // Takes the last membership listed for that of the admin, who was invited last. If the list came
  // in another order, somebody else would lose their share.
  await owner.request('revoke-membership', { membershipId: membershipIds.at(-1)! })
  // The later keys matter: sharedCopyId points rows that ask for a shared copy at this private
  // one, and the admin's token replaces the owner's, which use had put there.
  return { ...used, sharedCopyId: draftId, reviewToken: shareToken! }
}

/** What only time brings about. */
function change(statement: string, ...values: unknown[]): void {
  // Opens a second connection to the database that the running server uses. The timeout lets it
  // wait up to ten seconds for a lock, and fileMustExist makes a wrong path fail instead of
  // creating an empty database.
  const database = new Database(join(folder, 'velmora.sqlite'), { fileMustExist: true, timeout: 10_000 })
  database.prepare(statement).run(...values)
  database.close()
}

/** Whoever proved yesterday who they are has to do it again. */
const proveYesterday = ({ accountId }: TestClient) =>
  change('UPDATE sessions SET unlockedUntil = ? WHERE accountId = ?', Date.now() - 24 * 3_600_000, accountId)

let folder: string
let running: RunningServer
let world: World
/** What is over, or none of somebody's business, by its ids. */
let closed: Record<'project' | 'script' | 'copy' | 'review' | 'invitation' | 'office' | 'class', Partial<World>>
let archived: Partial<World>[]
/** Of an invitation that waited for its inviter's address to be confirmed. */
let revokedToken: string

beforeAll(async () => {
  folder = mkdtempSync(join(tmpdir(), 'velmora-rights-'))
  running = await startServer({ dataFolder: folder })
  const people = await gather(running.url)
  const { owner, projectId, stranger } = people
  const unlocked = await owner.another('unlocked@example.com')
  // A second login with the same address, so that this account has more than one session when the
  // list is read below.
  const other = await owner.another('unlocked@example.com', 'logIn')
  await confirmAddress(unlocked, folder)
  await unlock(unlocked)
  const { list } = await unlocked.query<{ list: { id: Id }[] }>('sessions')
  await other.greet()

  const [sharedCopyId, templateId, callSheetTemplateId] = [newId(), newId(), newId()]
  await owner.request('create-branch-copy', { ...copy(people as World), id: sharedCopyId })
  await owner.request('create-call-sheet-template', { ...callSheet(people as World), templateId: callSheetTemplateId })
  await owner.request('create-template', { id: templateId, name: 'Mine', kind: 'notes' })
  const { scriptId: spareScriptId } = await owner.newScript('Spare')
  await owner.request('move-script', { scriptId: spareScriptId, projectId })

  // Offered and revoked before confirmAddress below, because it has to be still waiting at that
  // moment. If the confirmation sent it out all the same, the last test would find the mail among
  // those to the stranger.
  const revoked = await offer(owner, { projectId }, 'author', 'stranger@example.com')
  await owner.request('revoke-invite', { invitationId: revoked.id })
  revokedToken = revoked.token
  await confirmAddress(owner, folder)
  const organizationId = await organizationOf(owner, 'owner@example.com', folder)
  await owner.request('create-organization-team', { organizationId, name: 'Room' })
  const { teams } = await owner.query<Administration>('account-teams')
  const { scriptId: strangersId, draftId: strangersDraftId } = await stranger.newScript('Elsewhere')
  const { snapshotId } = await stranger.request('save-snapshot', { draftId: strangersDraftId })
  const asked = await stranger.request(
    'create-review-request',
    reviewRequest({ draftId: strangersDraftId, snapshotId }),
  )
  // The owner takes up a review of somebody else's draft before having any share in it, which
  // gives a review that is theirs as reviewer only.
  await owner.request('start-review', { shareToken: asked.shareToken! })
  const recipients = [{ email: 'owner@example.com' }]
  await stranger.request('send-invitations', { scriptId: strangersId, role: 'author', recipients })
  // Read before the next invitation is made, so that the first id is that of the one still
  // pending. The invitation after it is the source of ownMembershipId.
  const { invitationIds } = await owner.query<{ invitationIds: Id[] }>('desk')
  await invite(stranger, { scriptId: strangersId }, owner, 'author')

  const [leaving, newcomer, teacher, helper] = (await Promise.all(
    ['leaving', 'newcomer', 'teacher', 'helper'].map((name) => owner.another(`${name}@example.com`)),
  )) as [TestClient, TestClient, TestClient, TestClient]
  // These two roles are the ones that refusals assumes for the helper, 'readonly' in the project
  // and 'author' in the script. A change here needs the same change there.
  await invite(owner, { projectId }, helper, 'readonly')
  await invite(owner, { scriptId: people.scriptId }, helper, 'author')
  // Sets up a classroom with both people and an assignment from the first to the second. It runs
  // twice, so that the owner is once the one who gives and once the one who takes.
  const give = async (by: TestClient, to: TestClient) => {
    const classroomId = classroomOf(folder, [by, to])
    const asked = { title: 'x', classroomId, emails: [], accountIds: [to.accountId] }
    const { assignmentId } = await by.request('create-assignment', asked)
    return { classroomId, assignmentId, members: (await by.query<Assignment>('assignments', assignmentId)).members }
  }
  const { classroomId, assignmentId, members } = await give(owner, newcomer)
  const taken = await give(teacher, owner)
  // Starting the assignment is what produces a submission, and assignmentWorkId below takes the id
  // of the first.
  await owner.request('start-assignment', { assignmentId: taken.assignmentId, kind: 'script' })
  const { submissions } = await owner.query<Assignment>('assignments', taken.assignmentId)
  // Later keys replace earlier ones of the same name, so the explicit ids after the three spreads
  // have the last word.
  world = {
    ...people,
    ...(await fill(owner, projectId, leaving)),
    ...(await use(owner, people.draftId)),
    sharedCopyId,
    spareScriptId,
    templateId,
    callSheetTemplateId,
    organizationId,
    classroomId,
    assignmentId,
    assignmentMemberId: members[0]!.id,
    takenAssignmentId: taken.assignmentId,
    assignmentWorkId: submissions[0]!.id,
    homeworkId: (await owner.newScript('Homework')).scriptId,
    teamId: teams[0]!.id,
    ownReviewId: asked.reviewId,
    ownInvitationId: invitationIds[0]!,
    ownMembershipId: await membershipOf(stranger, { scriptId: strangersId }, owner),
    sessionId: list[0]!.id,
    newcomer,
    helper,
    unlocked,
  }
  for (const client of [
    people.admin,
    people.author,
    people.comment,
    people.readonly,
    stranger,
    people.draftOnly,
    world.newcomer,
  ])
    await client.connect()
  await owner.connect()

  const deletedId = newId()
  await owner.request('create-project', { id: deletedId, name: 'Gone' })
  // Filled first and deleted after, so that these ids were real once. With invented ids a refusal
  // would only show that unknown records aren't found, not that a deletion reaches what hung on
  // the project.
  const project = await fill(owner, deletedId, leaving)
  await owner.request('delete-project', { projectId: deletedId })
  const copyOf = await privateCopy(people)
  const { reviewId, shareToken: reviewToken } = await owner.request('create-review-request', reviewRequest(people))
  await owner.request('archive-review', { reviewId })
  const { scriptId, draftId: goneId } = await owner.newScript('Gone')
  await owner.request('move-script', { scriptId, projectId })
  // The one deleted script also stands in for the spare and the homework, so rows that ask with
  // those keys are tried on it too. Its draft is put to use before the deletion, as that of the
  // project was.
  const script = { ...(await use(owner, goneId)), scriptId, spareScriptId: scriptId, homeworkId: scriptId }
  const { id: invitationId, token: openToken } = await offer(owner, { projectId }, 'readonly', 'nobody@example.com')
  await owner.request('delete-script', { scriptId })
  // Only what never arrived is sent again.
  change(`INSERT INTO mails (id, sealed, createdAt, worthUntil, tries, nextTryAt, failedAt)
    VALUES ('lost', '', 0, 0, 1, 0, 1)`)
  // Reaches every invitation with an address, the live one in world as well as the one revoked
  // next. Sending again can then succeed for the first, and a refusal for the second isn't owed to
  // a mail that had arrived.
  change("UPDATE invitations SET mailId = 'lost' WHERE email IS NOT NULL")
  await owner.request('revoke-invite', { invitationId })
  // The entries differ in kind. Those under office and class still exist and work for the right
  // people; they are closed only to the person whom the test pairs with them. In class, teamId
  // holds the classroom, so that calls for teams are tried on it.
  closed = {
    project,
    script,
    copy: copyOf,
    review: { reviewId, reviewToken: reviewToken! },
    invitation: { invitationId, openToken },
    office: {
      reviewId: world.reviewId,
      distributionId: world.distributionId,
      groupId: world.groupId,
      keyId: world.keyId,
      invitationId: world.invitationId,
    },
    class: { assignmentId, assignmentMemberId: members[0]!.id, teamId: classroomId },
  }
  const { draftId: copyId } = await owner.request('create-branch-copy', copy(world))
  await owner.request('set-draft-archived', { draftId: copyId, archived: true })
  const shelved = await owner.newScript('Shelved')
  await owner.request('set-script-archived', { scriptId: shelved.scriptId, archived: true })
  // Two ways to be archived: the copy is archived itself, while the second draft belongs to an
  // archived script. Both ids stand under sharedCopyId too, for rows that ask with that key.
  archived = [copyId, shelved.draftId].map((draftId) => ({ draftId, sharedCopyId: draftId }))
  // The new time lies 24 × 3,600,000 = 86,400,000 ms before now, so the proof has run out. It is
  // set for each session of the account, and these two then hear 'locked' like those who never
  // gave a proof.
  for (const client of [owner, people.author]) proveYesterday(client)
}, 120_000)

afterAll(async () => {
  // The server stops before its folder goes. The question mark covers a start that failed and left
  // running unset.
  await running?.close()
  rmSync(folder, { recursive: true })
})

const tables: [string, Record<string, Row>, Ask, () => string[]][] = [
  ['query', queryRows, askQuery, () => queries.map(({ name }) => name)],
  [
    'address',
    routeRows,
    askRoute,
    () =>
      allRoutes(new CallTable([], []), { dataFolder: folder, edition: 'velmorapro', takesReports: true }).map(
        ({ method, path }) => `${method} ${path}`,
      ),
  ],
  ['call', callRows, askCall, () => calls.map(({ name }) => name)],
]

test.each(tables)('every %s says here who may use it', (_, rows, _ask, offered) => {
  // Fails in both directions: for something on offer without a row, and for a row whose name is no
  // longer offered. The Set folds names that are offered more than once.
  expect(Object.keys(rows).sort()).toEqual([...new Set(offered())].sort())
})

// Signing out is among the things that a visitor tries.
beforeEach(async () => {
  await world.visitor.greet()
})

test.each(tables)('nobody without the right gets anything: each %s', async (_, rows, ask) => {
  // Mismatches are collected, so one run names them all, as in 'some-call by stranger: done, not
  // not-found'.
  const wrong: string[] = []
  for (const [name, row] of Object.entries(rows)) {
    for (const [person, code] of Object.entries(refusals(row, isOfProject(row))) as [Person, string][]) {
      // Whoever lost the right tries it through the window that was open before.
      const came = await ask(world[person], world, name, row, person === 'former')
      if (came !== code) wrong.push(`${name} by ${person}: ${came}, not ${code}`)
    }
  }
  expect(wrong).toEqual([])
})

/** What somebody is not refused where a row names these instead: all of them, or each beside what is open to them. */
async function leftIn(
  person: 'owner' | 'admin' | 'readonly' | 'newcomer',
  ids: Partial<World>,
  refused: (row: Row) => boolean,
) {
  const left: string[] = []
  // Puts the id into the world and looks whether the row's request then contains it. A row that
  // doesn't use this key is left out, since its success would say nothing about the id.
  const asks = ({ ask }: Row, [key, id]: [string, unknown]) =>
    encode(ask?.({ ...world, [key]: id })).includes(id as string)
  for (const [, rows, ask] of tables)
    for (const [name, row] of Object.entries(rows)) {
      if (!refused(row)) continue
      // A row that names two of the ids is asked three times: with both replaced, then with each
      // alone beside a valid other. The single rounds catch a check that looks at only one of
      // them. With one id it is asked once, with none not at all.
      const named = Object.entries(ids).filter((one) => asks(row, one))
      const single = named.length > 1 ? named.map((one) => [one]) : []
      for (const some of named.length > 0 ? [named, ...single] : []) {
        const there = { ...world, ...Object.fromEntries(some) }
        const came = await ask(world[person], there, name, row, row.socket === true)
        // What counts as getting through is the answer that the row expects of those who may. The
        // entry joins the replaced keys, as in 'some-call: projectId,folderId'.
        if (came === (row.answer ?? 'done')) left.push(`${name}: ${some.map(([key]) => key).join()}`)
      }
    }
  return left
}

/** These ask for nothing that anybody could lack, or say no more than that it is over. */
const idle = [
  'leave-topic: draftId',
  'mark-comments-read: commentId',
  'selection-broadcast: draftId',
  'unwatch-topic: draftId',
]

// The last column lists what still gets through, and it is compared exactly. A new leak fails the
// test, and so does a listed entry that no longer succeeds, so the lists have to follow each
// change of behaviour.
test.each<[string, keyof typeof closed, 'owner' | 'admin' | 'readonly' | 'newcomer', string[]]>([
  [
    'a deleted project is gone for its owner, too, with all that hung on it',
    'project',
    'owner',
    ['invitations-by-token: openToken', 'project-report-data: projectId'],
  ],
  [
    'a deleted script is gone for its owner, too, with all that hung on it',
    'script',
    'owner',
    [...idle, 'reviews-pre: reviewToken', 'scene-pages: scriptId'],
  ],
  [
    "a private copy isn't there for those who manage its script",
    'copy',
    'admin',
    [...idle, 'reviews-pre: reviewToken'],
  ],
  ['an archived review is over', 'review', 'owner', ['reviews-pre: reviewToken']],
  [
    'whoever reads a project hears nothing of its papers, reviews and keys',
    'office',
    'readonly',
    ['reviews-pre: reviewId'],
  ],
  [
    'whoever learns in a class changes nothing in it',
    'class',
    'newcomer',
    [
      'assignments: assignmentId',
      'assignments: assignmentMemberId',
      'assignments: teamId',
      'current-account: teamId',
      'desk: assignmentId',
      'desk: teamId',
      'teams: teamId',
    ],
  ],
  [
    'a revoked invitation opens nothing, and no email leaves for it',
    'invitation',
    'owner',
    ['invitations-by-token: openToken', 'revoke-invite: invitationId'],
  ],
])('%s', async (_, what, person, open) => {
  const ids = closed[what]
  // Where a success reads like a refusal nothing can be told from it.
  const isTelling = ({ answer = '' }: Row) => !['not-found', 'account-needed', 'forbidden'].includes(answer)
  const found = await leftIn(person, ids, isTelling)
  // What is asked about all else doesn't name it either.
  for (const [name, row] of Object.entries(queryRows)) {
    // Asked with the ordinary world this time, to see whether an answer mentions a closed id
    // unprompted. A refused query becomes an empty answer and so tells nothing.
    const { queryResults = [] } = await answerTo(world[person], world, name, row).catch((): DataAnswer => ({}))
    const told = encode(queryResults.at(-1)?.[1])
    for (const [key, id] of Object.entries(ids)) if (told.includes(id as Id)) found.push(`${name}: ${key}`)
  }
  // Both passes can report the same entry, hence the Set; sorting makes the order of the tables
  // irrelevant.
  expect([...new Set(found)].toSorted()).toEqual(open.toSorted())
})

test('nobody opens an archived copy, or the drafts of an archived script, or writes in them', async () => {
  // The owner asks because no role stands in their way: what refuses them here is the archiving.
  for (const ids of archived) expect(await leftIn('owner', ids, ({ opens }) => opens === true)).toEqual([])
})

test('an invitation is worth nothing when it was revoked or its project is gone', async () => {
  // The newcomer belongs to neither side, and both tokens get the same 'expired', whether the
  // invitation was revoked or its project deleted.
  for (const token of [revokedToken, closed.project.openToken!])
    await expect(world.newcomer.request('accept-invitation', { token })).rejects.toMatchObject(refusal('expired'))
})

test.each(tables)('whoever has the right has a success, and nobody else hears of it: each %s', async (_, rows, ask) => {
  const outsiders = [world.former, world.watcher, world.stranger]
  // Emptied first, so that what is found below was pushed during this round and not while the
  // world was set up.
  for (const { pushes } of outsiders) pushes.length = 0
  const wrong: string[] = []
  for (const [name, row] of Object.entries(rows)) {
    const person = whoMay(row.right)
    if (!person) continue
    // Rows marked socket are sent over the open connection, the rest by post.
    const came = await ask(world[person] as TestClient, world, name, row, row.socket === true)
    if (came !== (row.answer ?? 'done')) wrong.push(`${name} by ${person}: ${came}, not ${row.answer ?? 'done'}`)
  }
  expect(wrong).toEqual([])
  const heard = (client: TestClient, secret: string) => encode(client.pushes).includes(secret)
  // Looks for bare ids in whatever was pushed, so even a notice without content counts as
  // something heard.
  for (const secret of [world.projectId, world.scriptId, world.draftId])
    expect(outsiders.map((client) => heard(client, secret))).toEqual([false, false, false])
  const greeting = /^Subject: Confirm your email address$/m
  // The mail that confirms an address goes to these people for their own accounts, so it is set
  // aside before the check.
  const toOutsiders = mails(folder).filter((mail) => /^To: (former|stranger)@/.test(mail) && !greeting.test(mail))
  expect(toOutsiders).toEqual([])
  // A draft is shared with draftOnly, so they aren't among the outsiders and may hear of some
  // things. For them only this one sentence is ruled out.
  expect(heard(world.draftOnly, 'Nobody leaves the island.')).toBe(false)
})
