import { expect, test } from 'vitest'
import { newId } from '#domain/ids'
import { type Statuses, statusList } from '#domain/statuses'
import type { AuditLogEntry, DataAnswer, Notification, Project, Script } from '#protocol'
import type { TestClient } from '../testing/client'
import { invite } from '../testing/people'
import { refusal, testServer } from '../testing/server'

const server = testServer()

const labels = (lists: Statuses | undefined) => statusList(lists, 'script').map(({ label }) => label)

test("a project's list of statuses begins with the usual ones, and writers of it change it together", async () => {
  const [mara, jonas] = [await server.signUp('mara@example.com'), await server.signUp('jonas@example.com')]
  const projectId = newId()
  const { scriptId } = await mara.newScript()
  await mara.request('create-project', { id: projectId, name: 'Season', scriptId })
  await invite(mara, { projectId }, jonas, 'author')
  const kind = 'script'
  await mara.request('add-status', { projectId, kind, key: 'locked', label: ' Locked ', color: 'red' })
  // The order that Jonas saw had no "Locked" yet.
  await jonas.request('reorder-statuses', { scriptId, kind, order: ['done', 'writing', 'outlining', 'editing'] })
  await jonas.request('update-status', { scriptId, kind, key: 'writing', label: 'Drafting' })
  await mara.request('delete-status', { projectId, kind, key: 'feedback' })
  const { settings } = await jonas.query<Project>('projects', projectId)
  expect(labels(settings.statuses)).toEqual(['Done', 'Drafting', 'Outlining', 'Editing', 'Locked'])

  const stranger = await server.signUp('stranger@example.com')
  await expect(stranger.request('delete-status', { projectId, kind, key: 'done' })).rejects.toMatchObject(
    refusal('not-found'),
  )
})

test('whoever is given a script hears of it, and the log of its project keeps who gave it', async () => {
  const [mara, jonas] = [await server.signUp('mara@example.com'), await server.signUp('jonas@example.com')]
  const projectId = newId()
  const { scriptId, draftId } = await mara.newScript('Lighthouse')
  await mara.request('create-project', { id: projectId, name: 'Season', scriptId })
  await invite(mara, { projectId }, jonas, 'author')
  await mara.request('update-document-status', { scriptId, status: 'writing' })
  await mara.request('enable-audit-log', { projectId })
  const dueDate = '2027-01-07'
  const message = 'Act two is yours.'
  const assignedIds = [jonas.accountId]
  await mara.request('update-document-status', { scriptId, status: 'writing', assignedIds, dueDate, message })
  expect(await jonas.query<Script>('scripts', scriptId)).toMatchObject({ workflow: { assignedIds, dueDate } })
  const { queryResults = [] } = await jonas.post<DataAnswer>('/data', { query: ['notifications'], topic: ['desk'] })
  const news = queryResults.flatMap(([[branch], value]) => (branch === 'notifications' ? [value as Notification] : []))
  expect(news.filter(({ payload }) => payload.data.assigned)).toMatchObject([
    { payload: { kind: 'draft-status-changed', data: { authorName: 'Mara', scriptTitle: 'Lighthouse' } } },
  ])
  await jonas.request('file-exported', { draftId, fileName: 'Lighthouse.fountain' })
  const { entries } = await jonas.query<{ entries: AuditLogEntry[] }>('audit-log', draftId)
  expect(entries).toMatchObject([
    { accountId: jonas.accountId, display: { text: 'Exported', details: 'Lighthouse.fountain' } },
    { accountId: mara.accountId, display: { details: message } },
  ])
  // Whoever can't invite others doesn't get to know their addresses.
  await mara.request('send-invitations', { scriptId, role: 'author', recipients: [{ email: 'vera@example.com' }] })
  const lastAs = async (client: TestClient) =>
    (await client.query<{ entries: AuditLogEntry[] }>('audit-log', draftId)).entries[0]!.display
  expect(await lastAs(mara)).toMatchObject({ text: 'Invited', details: 'vera@example.com' })
  expect(await lastAs(jonas)).toEqual({ text: 'Invited', color: 'blue' })
  // Two who have the same dialog open, each with something else in mind.
  const before = { status: 'writing', assignedIds, dueDate }
  const both = { scriptId, status: 'writing', assignedIds: [...assignedIds, mara.accountId], dueDate, before }
  await mara.request('update-document-status', both)
  await jonas.request('update-document-status', { scriptId, ...before, status: 'editing', before })
  expect((await jonas.query<Script>('scripts', scriptId)).workflow).toEqual({
    status: 'editing',
    assignedIds: [jonas.accountId, mara.accountId],
    dueDate,
  })
})

test('a project whose template is gone begins its scripts without one', async () => {
  const mara = await server.signUp('mara@example.com')
  const [projectId, templateId] = [newId(), newId()]
  await mara.request('create-project', { id: projectId, name: 'Season' })
  await mara.request('create-template', { id: templateId, name: 'Pilot', kind: 'outline', source: {} })
  await mara.request('set-default-template', { projectId, templateId })
  await mara.request('archive-template', { templateId })
  const made = mara.post('/scripts', { edition: 'velmorapro', projectId, templateId, meta: { title: 'One' } })
  expect(await made).toHaveProperty('scriptId')
})
