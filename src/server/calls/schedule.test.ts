import { expect, test } from 'vitest'
import { newParagraph } from '#domain/document'
import { newId } from '#domain/ids'
import { documentDiffOps } from '#domain/operations'
import type { Draft, Id, Project, SnapshotDocument, Topic } from '#protocol'
import { invite } from '../testing/people'
import { refusal, testServer } from '../testing/server'

const server = testServer()

test('a project has one schedule, which is copied and restored like a script', async () => {
  const mara = await server.signUp('mara@example.com')
  const [jonas, reader] = [await server.signUp('jonas@example.com'), await server.signUp('reader@example.com')]
  const projectId = newId()
  await mara.request('create-project', { id: projectId, name: 'Estuary' })
  await invite(mara, { projectId }, jonas, 'author')
  await invite(mara, { projectId }, reader, 'readonly')
  await expect(reader.request('create-schedule', { projectId })).rejects.toMatchObject(refusal('forbidden'))
  const { scheduleId, draftId } = await jonas.request('create-schedule', { projectId })
  expect(await mara.request('create-schedule', { projectId })).toMatchObject({ scheduleId, draftId })
  expect(await reader.query<Project>('projects', projectId)).toMatchObject({ scheduleId })

  await jonas.connect()
  const topic: Topic = ['drafts', draftId]
  const open = (id: Id) => jonas.query<Draft>('drafts', id)
  const write = async (...ops: ReturnType<typeof documentDiffOps>) =>
    jonas.send('apply-ops', { topic, ops, baseId: (await open(draftId)).versionId })
  const [strip, board] = [newParagraph('schedule/strip'), newParagraph('schedule/board', { days: [], inbox: [] })]
  await write(
    ['insert-paragraphs-after', { orderPath: ['document', 'production', 'boards'], paragraphs: [board] }],
    ['insert-paragraphs-after', { id: board.id, field: 'inbox', paragraphs: [strip] }],
  )
  const { snapshotId } = await jonas.request('save-snapshot', { draftId })
  const before = (await open(draftId)).document
  expect(before).toMatchObject({ kind: 'schedule', order: [], paragraphs: { [board.id]: { inbox: [strip.id] } } })

  await write([
    'paragraphs/move',
    {
      ids: [strip.id],
      fromPath: ['document', 'paragraphs', board.id, 'inbox'],
      toPath: ['document', 'paragraphs', board.id, 'days'],
    },
  ])
  const stored = await jonas.query<SnapshotDocument>('snapshots', snapshotId, draftId)
  await write(...documentDiffOps((await open(draftId)).document, stored.document))
  expect((await open(draftId)).document).toEqual(before)

  const copy = await jonas.request('create-branch-copy', {
    draftId,
    name: 'Rain',
    invitees: [],
    everyone: true,
    leaveMyselfOut: false,
    includeComments: false,
    markChanges: false,
    boardView: false,
  })
  expect((await open(copy.draftId)).document).toMatchObject({ ...before, migration: expect.anything() })
})
