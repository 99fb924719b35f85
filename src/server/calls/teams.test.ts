import { join } from 'node:path'
import Database from 'better-sqlite3'
import { expect, test } from 'vitest'
import { newId } from '#domain/ids'
import {
  type Account,
  type Administration,
  type Assignment,
  type DeskData,
  encode,
  type Id,
  type Invitation,
  type Project,
  type PublicAccount,
  type Team,
} from '#protocol'
import { classroomOf } from '../testing/classrooms'
import { TestClient } from '../testing/client'
import { confirmAddress, mails } from '../testing/mail'
import { organizationOf } from '../testing/organizations'
import { invite, unlock } from '../testing/people'
import { refusal, testServer } from '../testing/server'

const server = testServer()

const head = 'head@harbour.example'

/** A school with one classroom, and its administrator. */
async function school() {
  const admin = await server.signUp(head)
  await confirmAddress(admin, server.dataFolder)
  const organizationId = await organizationOf(admin, head, server.dataFolder, { isSchool: true })
  const create = async (name: string, group = false): Promise<Id> => {
    await admin.request('create-organization-team', { organizationId, name, group })
    const { teams } = await admin.query<Administration>('account-teams')
    return teams.find((team) => team.name === name)!.id
  }
  return { admin, organizationId, create, teamId: await create('Radio drama') }
}

/** The token of the last email that asked this address to join. */
const tokenFor = (email: string): string =>
  mails(server.dataFolder)
    .filter((mail) => mail.startsWith(`To: ${email}\n`))
    .flatMap((mail) => /\/invites\/(\S+)/.exec(mail)?.[1] ?? [])
    .at(-1)!

async function signUpByMail(email: string): Promise<TestClient> {
  const client = new TestClient(server.running.url)
  const { csrfToken, account } = await client.post<{ csrfToken: string; account: Account }>('/signup', {
    email,
    invitationToken: tokenFor(email),
  })
  Object.assign(client, { csrfToken, accountId: account.id })
  await client.request('set-up-account', { name: email.split('@')[0]!, password: 'correct horse' })
  return client
}

const members = async (admin: TestClient, teamId: Id) => (await admin.query<Team>('teams', teamId)).members

test('a list with a wrong address adds all others and names the wrong one', async () => {
  const { admin, teamId } = await school()
  const add = (...emails: string[]) => admin.request('add-members', { teamId, emails })
  expect(await add('una@kyst.example', 'vidar.kyst.example', 'UNA@kyst.example', 'mo@kyst.example')).toMatchObject({
    classroom: true,
    added: ['una@kyst.example', 'mo@kyst.example'],
    invalid: ['vidar.kyst.example'],
    present: [],
    overCapacity: false,
  })
  expect(await add('una@kyst.example')).toMatchObject({ added: [], present: ['una@kyst.example'] })
  expect(await members(admin, teamId)).toMatchObject([{ onboarded: false }, { onboarded: false }])
})

test('whoever signs up by the invitation is in the team, has its templates, and belongs to it', async () => {
  const { admin, teamId } = await school()
  await admin.request('create-template', { name: 'One page a week', kind: 'format' })
  const [template] = (await admin.query<DeskData>('desk')).templates.format
  await admin.request('add-team-template', { teamId, templateId: template!.id })
  await admin.request('add-members', { teamId, emails: ['una@kyst.example'] })

  const una = await signUpByMail('una@kyst.example')
  expect(await una.query<Account>('current-account')).toMatchObject({
    confirmed: true,
    teams: [{ teamId, admin: false }],
    ownerTeam: { teamName: 'Radio drama', organizationName: 'Harbour', classroom: true },
  })
  const templates = async () => (await una.query<DeskData>('desk')).templates.format.map(({ name }) => name)
  expect(await templates()).toEqual(['One page a week'])
  // What is chosen for everybody later is for those who are there, too.
  await admin.request('create-template', { name: 'Two pages a week', kind: 'format' })
  const [, second] = (await admin.query<DeskData>('desk')).templates.format
  await admin.request('add-team-template', { teamId, templateId: second!.id })
  expect(await templates()).toEqual(['One page a week', 'Two pages a week'])
  expect(await members(admin, teamId)).toMatchObject([{ name: 'una', onboarded: true, ownerTeamId: teamId }])

  // Only its team can end such an account, and nobody gets another one by the same invitation.
  await unlock(una)
  await expect(una.request('delete-own-account', {})).rejects.toMatchObject(refusal('forbidden'))
  await expect(signUpByMail('una@kyst.example')).rejects.toMatchObject(refusal('email-taken'))
})

test('whoever has an account is asked, and stays their own', async () => {
  const { admin, teamId } = await school()
  const jonas = await server.signUp('jonas@example.com')
  await confirmAddress(jonas, server.dataFolder)
  await admin.request('add-members', { teamId, emails: ['jonas@example.com', 'late@example.com'] })
  const [asked] = await members(admin, teamId)
  expect(asked).toEqual(expect.objectContaining({ email: 'jonas@example.com', onboarded: false, name: undefined }))
  expect(await jonas.query<Account>('current-account')).toMatchObject({ teams: [] })

  const { invitationIds } = await jonas.query<DeskData>('desk')
  expect(invitationIds).toHaveLength(1)
  await jonas.request('accept-invitation', { token: tokenFor('jonas@example.com') })
  expect(await jonas.query<Account>('current-account')).toMatchObject({ teams: [{ teamId }], ownerTeam: undefined })

  // Nobody comes by the invitation of somebody who was taken off the list.
  const token = tokenFor('late@example.com')
  await admin.request('remove-member', { teamId, email: 'late@example.com' })
  const late = await server.signUp('late@example.com')
  await expect(late.request('accept-invitation', { token })).rejects.toMatchObject(refusal('expired'))
  expect((await late.query<Invitation>('invitations-by-token', token)).data).toBeUndefined()
})

test('an assignment waits for those who were asked into the class, and is there when they come', async () => {
  const [admin, jonas] = [await server.signUp('teacher@example.com'), await server.signUp('pupil@example.com')]
  for (const each of [admin, jonas]) await confirmAddress(each, server.dataFolder)
  const classroomId = classroomOf(server.dataFolder, [admin])
  const emails = ['pupil@example.com', 'first-day@example.com', 'never@example.com']
  await admin.request('add-members', { teamId: classroomId, emails })
  const { scriptId, draftId } = await admin.newScript('Platform')
  const { assignmentId, notFound } = await admin.request('create-assignment', {
    title: 'Eleven minutes',
    classroomId,
    emails: [...emails, 'nobody@example.com'],
    accountIds: [],
    template: { scriptId, draftId },
  })
  expect(notFound).toEqual(['nobody@example.com'])
  const assignment = () => admin.query<Assignment>('assignments', assignmentId)
  const { members: none, awaited = [] } = await assignment()
  expect([none, awaited.map(({ email }) => email)]).toEqual([[], emails])

  await jonas.request('accept-invitation', { token: tokenFor('pupil@example.com') })
  const newcomer = await signUpByMail('first-day@example.com')
  for (const each of [jonas, newcomer])
    expect(await each.request('start-assignment', { assignmentId })).toHaveProperty('draftId')
  await admin.request('remove-assignment-members', { assignmentId, memberIds: [awaited[2]!.id] })
  const { members: both, awaited: last } = await assignment()
  expect([both.map(({ email }) => email), last]).toEqual([emails.slice(0, 2), []])
})

test('released accounts keep their work, deleted ones take it along; both need a fresh proof', async () => {
  const { admin, teamId, create } = await school()
  const emails = ['una@kyst.example', 'mo@kyst.example', 'ida@kyst.example']
  await admin.request('add-members', { teamId, emails })
  const [una, mo, ida] = await Promise.all(emails.map(signUpByMail))
  const { scriptId } = await una!.newScript('Slack Water')
  await mo!.newScript('Bell Weather')

  const release = () => admin.request('release-account', { teamId, accountId: una!.accountId })
  await expect(release()).rejects.toMatchObject(refusal('locked'))
  const shutDown = () => admin.request('shut-down-team', { teamId, mode: 'delete' })
  await expect(shutDown()).rejects.toMatchObject(refusal('locked'))
  await unlock(admin)
  await release()
  expect(await una!.query<Account>('current-account')).toMatchObject({ ownerTeam: undefined, teams: [{ teamId }] })

  // A class goes on with a student who is managed by another group.
  const groupId = await create('First years', true)
  await admin.request('move-account', { teamId, accountId: ida!.accountId, targetTeamId: groupId })
  expect(await members(admin, groupId)).toMatchObject([{ email: 'ida@kyst.example', ownerTeamId: groupId }])
  expect(await members(admin, teamId)).toHaveLength(3)

  expect(await admin.request('team-shutdown-preview', { teamId, mode: 'delete' })).toMatchObject({
    accounts: 1,
    memberships: 3,
    scripts: 1,
    sharedScripts: 0,
  })
  await shutDown()
  await expect(mo!.query('current-account')).rejects.toMatchObject({ body: { code: expect.anything() } })
  expect((await una!.query<DeskData>('desk')).scriptIds).toEqual([scriptId])
  expect(await ida!.query<Account>('current-account')).toMatchObject({ ownerTeam: { teamId: groupId } })
  await expect(admin.query('teams', teamId)).rejects.toMatchObject(refusal('not-found'))
})

test('two administrators see at once what the other one does', async () => {
  const { admin, organizationId, teamId } = await school()
  const other = await server.signUp('second@harbour.example')
  await confirmAddress(other, server.dataFolder)
  const emails = ['second@harbour.example', 'third@harbour.example', 'nobody']
  expect(await admin.request('add-organization-admins', { organizationId, emails })).toMatchObject({
    added: emails.slice(0, 2),
    invalid: ['nobody'],
  })
  await other.connect()
  await admin.request('add-members', { teamId, emails: ['una@kyst.example'] })
  for (;;) {
    const { queryResults } = await other.nextPush('records-changed')
    const found = queryResults.find(([[branch]]) => branch === 'teams')
    if (!found) continue
    expect(found[1]).toMatchObject({ members: [{ email: 'una@kyst.example' }] })
    break
  }
  const third = await server.signUp('third@harbour.example')
  expect((await third.query<Administration>('account-teams')).organizations).toEqual([])
  await confirmAddress(third, server.dataFolder)
  expect((await third.query<Administration>('account-teams')).organizations).toMatchObject([{ id: organizationId }])

  await unlock(other)
  const remove = (email: string) => other.request('remove-organization-admin', { organizationId, email })
  await remove('third@harbour.example')
  await remove(head)
  // Without them nobody could release its accounts.
  await expect(remove('second@harbour.example')).rejects.toMatchObject(refusal('forbidden'))
  await expect(other.request('delete-own-account', {})).rejects.toMatchObject(refusal('forbidden'))
})

test('a project of a class belongs to its teacher, and stays there when they go', async () => {
  const { admin, teamId } = await school()
  const emails = ['una@kyst.example', 'tom@kyst.example', 'tea@kyst.example']
  await admin.request('add-members', { teamId, emails })
  const [una, tom, tea] = await Promise.all(emails.map(signUpByMail))
  const promote = (email: string, on = true) => admin.request('set-team-admin', { teamId, email, admin: on })
  await promote('tom@kyst.example')

  const projectId = newId()
  const { scriptId } = await una!.newScript('Slack Water')
  await una!.request('create-project', { id: projectId, name: 'Spring showing', teamId })
  await una!.request('move-script', { scriptId, projectId })
  const project = (client: TestClient) => client.query<Project>('projects', projectId)
  expect(await project(tom!)).toMatchObject({ ownerId: tom!.accountId, role: 'owner', teamId })
  expect(await project(una!)).toMatchObject({ role: 'admin' })
  expect(await tom!.query('scripts', scriptId)).toMatchObject({ ownerId: tom!.accountId })

  // Nobody takes a script by bringing it there.
  const { scriptId: teasId } = await tea!.newScript('Bell Weather')
  await invite(tea!, { scriptId: teasId }, una!, 'admin')
  await una!.request('move-script', { scriptId: teasId, projectId })
  expect(await tea!.query('scripts', teasId)).toMatchObject({ ownerId: tea!.accountId })
  await una!.request('move-script', { scriptId: teasId })

  await promote('tea@kyst.example')
  expect(await project(tea!)).toMatchObject({ role: 'admin' })
  await promote('tom@kyst.example', false)
  expect(await project(tea!)).toMatchObject({ ownerId: tea!.accountId })
  await expect(project(tom!)).rejects.toMatchObject(refusal('not-found'))

  await promote('tom@kyst.example')
  await unlock(admin)
  await admin.request('delete-account', { teamId, accountId: tea!.accountId })
  expect(await project(una!)).toMatchObject({ ownerId: tom!.accountId, scriptIds: [scriptId] })
  const stranger = await server.signUp('stranger@example.com')
  const theirs = { name: 'Mine', teamId }
  await expect(stranger.request('create-project', theirs)).rejects.toMatchObject(refusal('not-found'))
})

test('what people brought to a project of their class is theirs again when its only teacher goes', async () => {
  const [ines, alva] = await Promise.all(['ines', 'alva'].map((name) => server.signUp(`${name}@example.com`)))
  const teamId = classroomOf(server.dataFolder, [ines!, alva!])
  const { scriptId, draftId } = await alva!.newScript('Slack Water')
  const projectId = newId()
  await alva!.request('create-project', { id: projectId, name: 'Spring showing', teamId })
  await alva!.request('move-script', { scriptId, projectId })
  await unlock(ines!)
  expect((await ines!.request('review-account-deletion', {})).works).toMatchObject([{ id: projectId }])
  const { id, name } = await alva!.query<PublicAccount>('accounts', ines!.accountId)
  await ines!.request('delete-own-account', {})
  // What they said to others stays under their name.
  expect(await alva!.query('accounts', ines!.accountId)).toEqual({ id, name })
  expect(await alva!.query('scripts', scriptId)).toMatchObject({ ownerId: alva!.accountId })
  await alva!.query('drafts', draftId)
})

test('a teacher who is put out leaves the class its assignments, and reads nothing more', async () => {
  const { admin, teamId } = await school()
  const emails = ['tom@kyst.example', 'una@kyst.example']
  await admin.request('add-members', { teamId, emails })
  const [tom, una] = (await Promise.all(emails.map(signUpByMail))) as [TestClient, TestClient]
  const promote = (on: boolean) => admin.request('set-team-admin', { teamId, email: emails[0]!, admin: on })
  await promote(true)
  const { assignmentId } = await tom.request('create-assignment', {
    title: 'Eleven minutes',
    classroomId: teamId,
    emails: emails.slice(1),
    accountIds: [],
  })
  const projectId = newId()
  const { scriptId } = await una.newScript('Slack Water')
  await una.request('create-project', { id: projectId, name: 'Spring showing', scriptId })
  await una.request('submit-assignment-work', { assignmentId, projectId })
  expect(await tom.query('scripts', scriptId)).toMatchObject({ ownerId: tom.accountId })

  await promote(false)
  for (const [branch, id] of Object.entries({ assignments: assignmentId, projects: projectId, scripts: scriptId }))
    await expect(tom.query(branch as 'scripts', id)).rejects.toMatchObject(refusal('not-found'))
  for (const reader of [admin, una])
    expect(await reader.query('scripts', scriptId)).toMatchObject({ ownerId: admin.accountId })
  expect(await una.query('assignments', assignmentId)).toMatchObject({ ownerId: admin.accountId })
})

test('an administrator who is put out of a school keeps nothing of its classes', async () => {
  const { admin, organizationId, teamId } = await school()
  const other = await server.signUp('second@harbour.example')
  await confirmAddress(other, server.dataFolder)
  await admin.request('add-organization-admins', { organizationId, emails: ['second@harbour.example'] })
  await admin.request('add-members', { teamId, emails: ['una@kyst.example'] })
  const una = await signUpByMail('una@kyst.example')
  const asked = { title: 'Eleven minutes', classroomId: teamId, emails: ['una@kyst.example'], accountIds: [] }
  const { assignmentId } = await other.request('create-assignment', asked)
  const { draftId } = await una.request('start-assignment', { assignmentId, kind: 'script' })
  await other.query('drafts', draftId!)

  await admin.request('remove-organization-admin', { organizationId, email: 'second@harbour.example' })
  for (const [branch, id] of Object.entries({ assignments: assignmentId, drafts: draftId! }))
    await expect(other.query(branch as 'drafts', id)).rejects.toMatchObject(refusal('not-found'))
  expect(await una.query('assignments', assignmentId)).toMatchObject({ ownerId: admin.accountId })
  await admin.query('drafts', draftId!)
})

test('when the only teacher of a class deletes their account, the school has its assignments and invitations', async () => {
  const { admin, teamId } = await school()
  const [tom, una] = await Promise.all(['tom@example.com', 'una@example.com'].map((email) => server.signUp(email)))
  for (const each of [tom!, una!]) await confirmAddress(each, server.dataFolder)
  await admin.request('add-members', { teamId, emails: ['tom@example.com'], teachers: true })
  await tom!.request('accept-invitation', { token: tokenFor('tom@example.com') })
  await tom!.request('add-members', { teamId, emails: ['una@example.com', 'late@example.com'] })
  await una!.request('accept-invitation', { token: tokenFor('una@example.com') })
  const { assignmentId } = await tom!.request('create-assignment', {
    title: 'Eleven minutes',
    classroomId: teamId,
    emails: ['una@example.com'],
    accountIds: [],
  })
  const { scriptId } = await una!.newScript('Slack Water')
  await una!.request('submit-assignment-work', { assignmentId, scriptId })

  await unlock(tom!)
  await tom!.request('delete-own-account', {})
  expect(await una!.query('assignments', assignmentId)).toMatchObject({ submissions: [{ scriptId }] })
  expect(await admin.query('scripts', scriptId)).toMatchObject({ ownerId: admin.accountId })
  const late = await signUpByMail('late@example.com')
  expect(await late.query<Account>('current-account')).toMatchObject({ teams: [{ teamId }] })
})

test('a class that is deleted with its accounts leaves none of their work behind', async () => {
  const { admin, teamId } = await school()
  const emails = ['tom@kyst.example', 'una@kyst.example']
  await admin.request('add-members', { teamId, emails })
  const tom = await signUpByMail(emails[0]!)
  const una = await signUpByMail(emails[1]!)
  await admin.request('set-team-admin', { teamId, email: emails[0]!, admin: true })
  const asked = { title: 'Eleven minutes', classroomId: teamId, emails: emails.slice(1), accountIds: [] }
  const { assignmentId } = await tom.request('create-assignment', asked)
  await una.request('start-assignment', { assignmentId, kind: 'script' })
  const counted = await admin.request('team-shutdown-preview', { teamId, mode: 'delete' })
  expect(counted).toMatchObject({ accounts: 2, scripts: 1, sharedScripts: 1 })
  await unlock(admin)
  await admin.request('shut-down-team', { teamId, mode: 'delete' })
  expect((await admin.query<DeskData>('desk')).scriptIds).toEqual([])
})

test('invitations to a team end with the account of its only administrator', async () => {
  const ines = await server.signUp('ines@example.com')
  const late = await server.signUp('late@example.com')
  for (const each of [ines, late]) await confirmAddress(each, server.dataFolder)
  await ines.request('add-members', { teamId: classroomOf(server.dataFolder, [ines]), emails: ['late@example.com'] })
  await late.connect()
  await unlock(ines)
  await ines.request('delete-own-account', {})
  expect(await late.nextPush('records-changed')).toMatchObject({
    queryResults: expect.arrayContaining([
      [['deskData'], expect.objectContaining({ invitationIds: [] }), expect.any(Number)],
    ]),
  })
  const token = tokenFor('late@example.com')
  await expect(late.query('invitations-by-token', token)).rejects.toMatchObject(refusal('not-found'))
})

test('one invitation brings one person, and an administrator has one place under all addresses', async () => {
  const { admin, organizationId, teamId } = await school()
  const jonas = await server.signUp('jonas@example.com')
  await confirmAddress(jonas, server.dataFolder)
  await admin.request('add-members', { teamId, emails: ['una@kyst.example'], teachers: true })
  await jonas.request('accept-invitation', { token: tokenFor('una@kyst.example') })
  const una = await signUpByMail('una@kyst.example')
  expect(await una.query<Account>('current-account')).toMatchObject({ teams: [], ownerTeam: undefined })
  // Who came in her place is seen, teaches nobody, and can be put out.
  expect(await members(admin, teamId)).toMatchObject([{ email: 'jonas@example.com', admin: false }])

  const name = (email: string) => admin.request('add-organization-admins', { organizationId, emails: [email] })
  await name('jonas@example.com')
  await unlock(jonas)
  await jonas.request('send-email-code', { email: 'jonas@harbour.example' })
  const code = /\b\d{6}\b/.exec(mails(server.dataFolder).findLast((text) => text.includes('To: jonas@harbour'))!)![0]
  await jonas.request('confirm-email-code', { code })
  expect(await name('jonas@harbour.example')).toMatchObject({ added: [], present: ['jonas@harbour.example'] })
})

test('an account that is released while its team is deleted keeps its work', async () => {
  const { admin, teamId } = await school()
  const database = new Database(join(server.dataFolder, 'velmora.sqlite'), { timeout: 10_000 })
  const columns = 'id, email, createdAt, settings, info, ownerTeamId'
  const insert = database.prepare(`INSERT INTO accounts (${columns}) VALUES (?, ?, 1, ?, ?, ?)`)
  // So many that others have their turns in between.
  database.transaction(() => {
    for (let count = 0; count < 1000; count++)
      insert.run(newId(), `${count}@kyst.example`, encode({}), encode({}), teamId)
  })()
  database.close()
  await admin.request('add-members', { teamId, emails: ['una@kyst.example'] })
  const una = await signUpByMail('una@kyst.example')
  const { draftId } = await una.newScript('Slack Water')
  await unlock(admin)
  const succeeds = (work: Promise<unknown>) =>
    work.then(
      () => true,
      () => false,
    )
  const deleting = admin.request('shut-down-team', { teamId, mode: 'delete' })
  const isReleased = await succeeds(admin.request('release-account', { teamId, accountId: una.accountId }))
  await deleting
  expect(await succeeds(una.query('drafts', draftId))).toBe(isReleased)
})
