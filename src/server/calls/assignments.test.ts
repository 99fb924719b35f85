import { expect, test } from 'vitest'
import type { Document } from '#domain/document'
import { newId } from '#domain/ids'
import type {
  Assignment,
  CreateScriptAnswer,
  DeskData,
  Draft,
  Id,
  Invitation,
  OpsMessage,
  Project,
  Script,
} from '#protocol'
import { classroomOf } from '../testing/classrooms'
import type { TestClient } from '../testing/client'
import { confirmAddress } from '../testing/mail'
import { invite, membershipOf, unlock } from '../testing/people'
import { refusal, testServer } from '../testing/server'

const server = testServer()

async function people(...names: readonly string[]): Promise<TestClient[]> {
  const all = await Promise.all(names.map((name) => server.signUp(`${name}@example.com`)))
  for (const each of all) await confirmAddress(each, server.dataFolder)
  return all
}

const document: Document = {
  order: ['scene', 'line'],
  notes: ['note'],
  outline: { beats: ['beat'] },
  paragraphs: {
    scene: { id: 'scene', kind: 'scene', content: { text: 'INT. PLATFORM' }, beatId: 'beat' },
    line: { id: 'line', kind: 'action', content: { text: 'Eleven minutes.' } },
    note: { id: 'note', kind: 'document/note', title: { text: 'For me alone' }, content: { text: '' } },
    beat: { id: 'beat', kind: 'outline/beat', title: { text: 'The wait' }, content: { text: 'Nobody comes.' } },
  },
}
const newTemplate = (client: TestClient) =>
  client.post<CreateScriptAnswer>('/scripts', { edition: 'velmorapro', meta: { title: 'Platform' }, document })

const assignmentOf = (client: TestClient, id: Id) => client.query<Assignment>('assignments', id)
const textsOf = async (client: TestClient, draftId: Id) => {
  const { order, notes, outline, paragraphs } = (await client.query<Draft>('drafts', draftId)).document
  const beat = paragraphs[outline?.beats?.[0] ?? '']
  const text = order.map((id) => paragraphs[id]!.content!.text).join(' ')
  return { text, notes, beat: [beat?.title?.text, beat?.content?.text] }
}

async function write(client: TestClient, draftId: Id, text: string): Promise<void> {
  const { versionId: baseId } = await client.query<Draft>('drafts', draftId)
  const topic = ['drafts', draftId] as const
  await client.connect()
  await client.send('resume-topic', { topic, baseId })
  const ops = [[['change-content', { id: 'line', textOps: [{ pos: 0, insert: text }] }]]] satisfies OpsMessage['ops']
  await client.send('ops-message', { id: newId(), topic, baseId, ops })
}

async function offerTo(client: TestClient): Promise<Invitation> {
  const { queryResults } = await client.post<{ queryResults: [string[], Invitation][] }>('/data', { query: ['desk'] })
  return queryResults.find(([[branch], value]) => branch === 'invitations' && value?.data?.assignmentId)![1]
}

test('each student gets a copy of the template as it stood when they were added, and nobody sees that of another', async () => {
  const [ines, alva, oda, stranger] = (await people('ines', 'alva', 'oda', 'stranger')) as [TestClient, ...TestClient[]]
  const classroomId = classroomOf(server.dataFolder, [ines, alva!, oda!])
  const template = await newTemplate(ines)
  const { assignmentId, notFound } = await ines.request('create-assignment', {
    title: ' Eleven minutes ',
    classroomId,
    emails: ['ALVA@example.com', 'nobody@example.com', 'stranger@example.com'],
    accountIds: ['who is this', stranger!.accountId],
    template: { ...template, includeNotes: false, includeSynopsis: false },
  })
  // Of somebody outside the class a teacher learns nothing, not even that they are here.
  expect(notFound).toEqual(['nobody@example.com', 'stranger@example.com', 'who is this', stranger!.accountId])
  await write(ines, template.draftId, 'Late! ')
  await ines.request('add-assignment-members', { assignmentId, emails: ['oda@example.com'], accountIds: [] })

  const works: CreateScriptAnswer[] = []
  for (const student of [alva!, oda!]) {
    await student.request('accept-invitation', { token: (await offerTo(student)).token })
    const { submissions, members, ...seen } = await assignmentOf(student, assignmentId)
    expect(seen).toMatchObject({ title: 'Eleven minutes', teacher: false, classroomName: 'Writing', ownerName: 'Ines' })
    expect([submissions.length, members.length]).toEqual([1, 1])
    const { scriptId } = submissions[0] as { scriptId: Id }
    expect((await student.query<Script>('scripts', scriptId)).writtenBy).toMatch(/Alva|Oda/)
    works.push((await student.request('start-assignment', { assignmentId })) as CreateScriptAnswer)
  }
  const [first, second] = works as [CreateScriptAnswer, CreateScriptAnswer]
  expect(await textsOf(alva!, first.draftId)).toEqual({
    text: 'INT. PLATFORM Eleven minutes.',
    notes: [],
    beat: ['The wait', ''],
  })
  expect(await textsOf(oda!, second.draftId)).toMatchObject({ text: 'INT. PLATFORM Late! Eleven minutes.' })

  const { submissions } = await assignmentOf(ines, assignmentId)
  expect(submissions).toMatchObject([{ accountId: alva!.accountId }, { accountId: oda!.accountId }])
  expect(await textsOf(ines, first.draftId)).toMatchObject({ notes: [] })
  for (const other of [oda!, stranger!])
    await expect(other.query('drafts', first.draftId)).rejects.toMatchObject(refusal('not-found'))
  await expect(assignmentOf(stranger!, assignmentId)).rejects.toMatchObject(refusal('not-found'))
  // The copy that all others are made from is on nobody's desk.
  expect((await ines.query<DeskData>('desk')).scriptIds).toHaveLength(3)
})

test('an assignment that is given again is the same one, and who has begun hasn’t handed in', async () => {
  const [ines, alva, oda] = (await people('ines', 'alva', 'oda')) as [TestClient, TestClient, TestClient]
  const asked = {
    id: newId(),
    title: 'Eleven minutes',
    classroomId: classroomOf(server.dataFolder, [ines, alva, oda]),
    emails: [],
    accountIds: [alva.accountId],
    template: await newTemplate(ines),
  }
  await ines.request('create-assignment', asked)
  // The answer was lost, and meanwhile the teacher has thought of somebody else.
  const { assignmentId } = await ines.request('create-assignment', {
    ...asked,
    accountIds: [oda, alva].map((each) => each.accountId),
  })
  const entryOf = async (client: TestClient) => (await client.query<DeskData>('desk')).assignments
  expect(await entryOf(ines)).toMatchObject([{ id: assignmentId, students: 2, handedIn: 0, begun: 0 }])
  for (const student of [alva, oda]) expect((await student.query<DeskData>('desk')).invitationIds).toHaveLength(1)

  await alva.request('start-assignment', { assignmentId })
  const [{ workIds: [scriptId] = [], begunIds } = {}] = (await entryOf(alva)) ?? []
  expect(begunIds).toEqual([scriptId])
  expect(await entryOf(ines)).toMatchObject([{ handedIn: 0, begun: 1 }])
  await alva.request('submit-assignment-work', { assignmentId, scriptId: scriptId! })
  expect(await entryOf(ines)).toMatchObject([{ handedIn: 1, begun: 0 }])
  expect((await assignmentOf(ines, assignmentId)).submissions).toMatchObject([{ handedInAt: expect.any(Number) }])
  // A whole class calls it the same.
  expect((await ines.query<Script>('scripts', scriptId!)).student).toBe('Alva')
  expect((await alva.query<Script>('scripts', scriptId!)).student).toBeUndefined()
  await unlock(alva)
  await alva.request('delete-own-account', {})
  expect(await ines.query<Script>('scripts', scriptId!)).toMatchObject({ student: 'Alva' })
})

test('handing in makes the teacher the owner, once, and drops what waited for the student', async () => {
  const [ines, samuel, alva] = (await people('ines', 'samuel', 'alva')) as [TestClient, TestClient, TestClient]
  const classroomId = classroomOf(server.dataFolder, [ines, samuel, alva])
  const { assignmentId } = await ines.request('create-assignment', {
    title: 'Eleven minutes',
    classroomId,
    emails: [],
    accountIds: [samuel.accountId, alva.accountId],
    template: await newTemplate(ines),
  })
  const { members } = await assignmentOf(ines, assignmentId)
  const memberId = members.find(({ accountId }) => accountId === samuel.accountId)!.id
  await ines.request('set-assignment-teacher', { assignmentId, memberId, teacher: true })

  const { scriptId, draftId } = await alva.newScript('Late')
  const handingIn = { assignmentId, scriptId }
  await alva.request('submit-assignment-work', handingIn)
  await expect(alva.request('submit-assignment-work', handingIn)).rejects.toMatchObject(refusal('invalid'))
  expect((await alva.query<DeskData>('desk')).invitationIds).toEqual([])
  for (const reader of [ines, samuel, alva]) await textsOf(reader, draftId)
  expect(await alva.query<Script>('scripts', scriptId)).toMatchObject({ ownerId: ines.accountId })

  // Who doesn't teach any more sees the work of others no longer.
  await ines.request('set-assignment-teacher', { assignmentId, memberId, teacher: false })
  await expect(samuel.query('drafts', draftId)).rejects.toMatchObject(refusal('not-found'))

  const workId = (await assignmentOf(alva, assignmentId)).submissions[0]!.id
  await expect(
    samuel.request('remove-assignment-work', { assignmentId, workId, removeTeacher: false }),
  ).rejects.toMatchObject(refusal('not-found'))
  await alva.request('remove-assignment-work', { assignmentId, workId, removeTeacher: true })
  expect((await assignmentOf(ines, assignmentId)).submissions).toEqual([])
  for (const reader of [ines, alva]) await textsOf(reader, draftId)
  // Whoever goes on with the assignment finds the template again.
  expect((await offerTo(alva)).data).toMatchObject({ assignmentId, title: 'Platform' })

  const removedMemberIds = (await assignmentOf(ines, assignmentId)).members.map(({ id }) => id)
  expect(await ines.request('remove-assignment-members', { assignmentId, memberIds: removedMemberIds })).toMatchObject({
    removedMemberIds,
  })
  await expect(assignmentOf(alva, assignmentId)).rejects.toMatchObject(refusal('not-found'))
})

test('a project is handed out whole, and an assignment without a template begins as the student likes', async () => {
  const [ines, alva] = (await people('ines', 'alva')) as [TestClient, TestClient]
  const classroomId = classroomOf(server.dataFolder, [ines, alva])
  const to = { classroomId, emails: [], accountIds: [alva.accountId] }
  const projectId = newId()
  const { scriptId } = await newTemplate(ines)
  await ines.request('create-project', { id: projectId, name: 'Pilot week', scriptId })
  const folderId = newId()
  await ines.request('create-folder', { id: folderId, projectId, name: 'Monday' })
  await ines.request('move-script-to-folder', { scriptId, folderId })
  const whole = await ines.request('create-assignment', { ...to, title: 'Pilot week', template: { projectId } })
  const begun = await alva.request('start-assignment', { assignmentId: whole.assignmentId })
  const project = await alva.query<Project>('projects', begun.projectId!)
  expect(project).toMatchObject({ name: 'Pilot week', ownerId: ines.accountId, role: 'admin' })
  expect([project.scriptIds.length, project.folderIds.length]).toEqual([1, 1])
  expect(await alva.query<Script>('scripts', project.scriptIds[0]!)).toMatchObject({
    title: 'Platform',
    folderId: project.folderIds[0],
  })

  const { assignmentId } = await ines.request('create-assignment', { ...to, title: 'Two people' })
  expect(await alva.request('start-assignment', { assignmentId })).toMatchObject({ chooseKind: true })
  const { draftId } = await alva.request('start-assignment', { assignmentId, kind: 'script' })
  expect(await alva.request('start-assignment', { assignmentId, kind: 'project' })).toMatchObject({ draftId })
  await textsOf(ines, draftId!)
})

test('a script that gets a project is handed in with it, and whoever wrote it goes on there', async () => {
  const [ines, alva] = (await people('ines', 'alva')) as [TestClient, TestClient]
  const { assignmentId } = await ines.request('create-assignment', {
    title: 'Eleven minutes',
    classroomId: classroomOf(server.dataFolder, [ines, alva]),
    emails: [],
    accountIds: [alva.accountId],
    template: await newTemplate(ines),
  })
  const { draftId } = (await alva.request('start-assignment', { assignmentId })) as CreateScriptAnswer
  const { scriptId } = (await assignmentOf(alva, assignmentId)).submissions[0] as { scriptId: Id }
  const projectId = newId()
  await alva.request('create-project', { id: projectId, name: 'Platform', scriptId })
  for (const reader of [ines, alva]) {
    expect((await assignmentOf(reader, assignmentId)).submissions).toMatchObject([{ projectId, title: 'Platform' }])
    expect(await reader.query<Project>('projects', projectId)).toMatchObject({ ownerId: ines.accountId })
    await textsOf(reader, draftId)
  }
})

test('a teacher who goes for good leaves the class its work', async () => {
  const [ines, alva] = (await people('ines', 'alva')) as [TestClient, TestClient]
  const classroomId = classroomOf(server.dataFolder, [ines, alva])
  const to = { title: 'Late', classroomId, emails: [], accountIds: [alva.accountId] }
  const { assignmentId } = await ines.request('create-assignment', { ...to, template: await newTemplate(ines) })
  const { draftId } = await alva.request('start-assignment', { assignmentId })
  await unlock(ines)
  expect((await ines.request('review-account-deletion', {})).works).toMatchObject([{ title: 'Platform' }])
  await ines.request('delete-own-account', {})
  expect(await textsOf(alva, draftId!)).toMatchObject({ text: 'INT. PLATFORM Eleven minutes.' })
  await expect(assignmentOf(alva, assignmentId)).rejects.toMatchObject(refusal('not-found'))
})

test('what was handed in can be archived by its student, and deleted by its owner alone', async () => {
  const [ines, alva] = (await people('ines', 'alva')) as [TestClient, TestClient]
  const to = { classroomId: classroomOf(server.dataFolder, [ines, alva]), emails: [], accountIds: [alva.accountId] }
  const { assignmentId } = await ines.request('create-assignment', { ...to, title: 'Late' })
  const [alone, within] = [await alva.newScript('Alone'), await alva.newScript('Within')]
  const projectId = newId()
  await alva.request('create-project', { id: projectId, name: 'Pilot week', scriptId: within.scriptId })
  await alva.request('submit-assignment-work', { assignmentId, scriptId: alone.scriptId })
  await alva.request('submit-assignment-work', { assignmentId, projectId })

  const told = { body: { code: 'forbidden', message: expect.stringContaining('handed in') } }
  for (const { scriptId } of [alone, within])
    await expect(alva.request('delete-script', { scriptId })).rejects.toMatchObject(told)
  await expect(alva.request('delete-project', { projectId })).rejects.toMatchObject(told)
  await alva.request('set-script-archived', { scriptId: alone.scriptId, archived: true })
  await alva.request('set-project-archived', { projectId, archived: true })
  expect((await assignmentOf(ines, assignmentId)).submissions).toHaveLength(2)
  for (const { draftId } of [alone, within]) await ines.query('drafts', draftId)

  await ines.request('delete-script', { scriptId: alone.scriptId })
  await ines.request('delete-project', { projectId })
  expect((await assignmentOf(ines, assignmentId)).submissions).toEqual([])
})

test('what was handed in stays the teacher’s when it is linked no more, and comes back when they go', async () => {
  const [ines, samuel, alva, oda] = (await people('ines', 'samuel', 'alva', 'oda')) as [
    TestClient,
    TestClient,
    TestClient,
    TestClient,
  ]
  const teamId = classroomOf(server.dataFolder, [ines, samuel, alva, oda])
  await ines.request('set-team-admin', { teamId, email: 'samuel@example.com', admin: true })
  const accountIds = [alva.accountId, oda.accountId]
  const { assignmentId } = await ines.request('create-assignment', {
    title: 'Late',
    classroomId: teamId,
    emails: [],
    accountIds,
  })
  const own = await alva.newScript('Slack Water')
  await alva.request('submit-assignment-work', { assignmentId, scriptId: own.scriptId })
  const within = await oda.newScript('Bell Weather')
  const projectId = newId()
  await oda.request('create-project', { id: projectId, name: 'Pilot week', scriptId: within.scriptId })
  await oda.request('submit-assignment-work', { assignmentId, projectId })

  const workId = (await assignmentOf(alva, assignmentId)).submissions[0]!.id
  await alva.request('remove-assignment-work', { assignmentId, workId, removeTeacher: false })
  await ines.request('remove-member', { teamId, email: 'oda@example.com' })
  await oda.request('move-script', { scriptId: within.scriptId })
  for (const [student, { scriptId }] of [[alva, own] as const, [oda, within] as const])
    await expect(student.request('delete-script', { scriptId })).rejects.toMatchObject(refusal('forbidden'))

  await samuel.query('drafts', own.draftId)
  await ines.request('remove-member', { teamId, email: 'samuel@example.com' })
  await expect(samuel.query('drafts', own.draftId)).rejects.toMatchObject(refusal('not-found'))

  await unlock(ines)
  await ines.request('delete-own-account', {})
  for (const [student, { scriptId }] of [[alva, own] as const, [oda, within] as const])
    expect(await student.query<Script>('scripts', scriptId)).toMatchObject({ ownerId: student.accountId })
  expect(await oda.query<Project>('projects', projectId)).toMatchObject({ ownerId: oda.accountId })
})

test('whoever is put out of a class leaves its assignments', async () => {
  const [ines, alva, oda] = (await people('ines', 'alva', 'oda')) as [TestClient, TestClient, TestClient]
  const teamId = classroomOf(server.dataFolder, [ines, alva, oda])
  const accountIds = [alva, oda].map(({ accountId }) => accountId)
  const { assignmentId } = await ines.request('create-assignment', {
    title: 'Late',
    classroomId: teamId,
    emails: [],
    accountIds,
  })
  const { members } = await assignmentOf(ines, assignmentId)
  const memberId = members.find(({ accountId }) => accountId === oda.accountId)!.id
  await ines.request('set-assignment-teacher', { assignmentId, memberId, teacher: true })
  const { draftId } = await alva.request('start-assignment', { assignmentId, kind: 'script' })
  await oda.query('drafts', draftId!)

  for (const email of ['oda@example.com', 'alva@example.com']) await ines.request('remove-member', { teamId, email })
  for (const gone of [alva, oda]) {
    await expect(assignmentOf(gone, assignmentId)).rejects.toMatchObject(refusal('not-found'))
    await expect(gone.request('start-assignment', { assignmentId })).rejects.toMatchObject(refusal('not-found'))
  }
  for (const reader of [ines, alva]) await reader.query('drafts', draftId!)
  await expect(oda.query('drafts', draftId!)).rejects.toMatchObject(refusal('not-found'))
})

test('an assignment opens nobody else’s work to those who gave it', async () => {
  const [ines, alva, oda, rune] = (await people('ines', 'alva', 'oda', 'rune')) as [
    TestClient,
    TestClient,
    TestClient,
    TestClient,
  ]
  const to = { title: 'Late', classroomId: classroomOf(server.dataFolder, [ines, alva, oda]), emails: [] }
  const { scriptId, draftId } = await newTemplate(rune)
  await invite(rune, { scriptId }, ines, 'admin')
  await invite(rune, { scriptId }, alva, 'admin')

  // Students hand in what they administer, and its owner keeps it.
  const { assignmentId } = await ines.request('create-assignment', {
    ...to,
    accountIds: [alva.accountId],
    template: { scriptId, draftId },
  })
  await alva.request('submit-assignment-work', { assignmentId, scriptId })
  expect(await rune.query<Script>('scripts', scriptId)).toMatchObject({ ownerId: rune.accountId })

  // New students get what the teacher could read last.
  await rune.request('revoke-membership', { membershipId: await membershipOf(rune, { scriptId }, ines) })
  await write(rune, draftId, 'Not for her. ')
  await ines.request('add-assignment-members', { assignmentId, emails: [], accountIds: [oda.accountId] })
  const begun = await oda.request('start-assignment', { assignmentId })
  expect(await textsOf(ines, begun.draftId!)).toMatchObject({ text: 'INT. PLATFORM Eleven minutes.' })
})

test('what a student only administers stays its owner’s, also when that is the teacher', async () => {
  const [ines, samuel, alva, gone] = (await people('ines', 'samuel', 'alva', 'gone')) as [
    TestClient,
    TestClient,
    TestClient,
    TestClient,
  ]
  const teamId = classroomOf(server.dataFolder, [ines, samuel, alva])
  await ines.request('set-team-admin', { teamId, email: 'samuel@example.com', admin: true })
  const { scriptId, draftId } = await newTemplate(ines)
  await invite(ines, { scriptId }, alva, 'admin')
  // What is left of accounts that are gone is erased: nobody's work may come there.
  await gone.newScript()
  await unlock(gone)
  await gone.request('delete-own-account', {})
  const accountIds = [alva.accountId, 'nobody']
  const to = { title: 'Late', classroomId: teamId, emails: [], accountIds }
  const { assignmentId, notFound } = await ines.request('create-assignment', to)
  expect(notFound).toEqual(['nobody'])

  await alva.request('submit-assignment-work', { assignmentId, scriptId })
  const workId = (await assignmentOf(ines, assignmentId)).submissions[0]!.id
  await ines.request('remove-assignment-work', { assignmentId, workId, removeTeacher: true })
  expect(await ines.query<Script>('scripts', scriptId)).toMatchObject({ ownerId: ines.accountId })

  await alva.request('submit-assignment-work', { assignmentId, scriptId })
  await samuel.request('remove-member', { teamId, email: 'ines@example.com' })
  expect(await ines.query<Script>('scripts', scriptId)).toMatchObject({ ownerId: ines.accountId })
  await textsOf(ines, draftId)
})
