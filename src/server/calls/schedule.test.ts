/*
 * Exercises a project's schedule against a test server: creating it, copying and restoring it,
 * naming it after the script it belongs to, and publishing versions of a script onto its boards.
 * Each test signs up its own people and sends the same requests that clients send, then reads the
 * stored records back through queries. Changes to a draft go through `apply-ops` and need a
 * connected client and the draft's current version as their base, so the helpers `write` and
 * `addScene` read the draft anew before they send.
 */
import { expect, test } from 'vitest'
import { newParagraph, paragraphsOfOrder } from '#domain/document'
import { newId } from '#domain/ids'
import { documentDiffOps } from '#domain/operations'
import type { Draft, Id, Project, Script, SnapshotDocument, Topic } from '#protocol'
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
  // An author may make the schedule, though a reader was refused just before. The owner's second
  // request makes nothing new and answers with the same two ids.
  const { scheduleId, draftId } = await jonas.request('create-schedule', { projectId })
  expect(await mara.request('create-schedule', { projectId })).toMatchObject({ scheduleId, draftId })
  expect(await reader.query<Project>('projects', projectId)).toMatchObject({ scheduleId })
  // Whoever took it along would leave the project without one for ever.
  await expect(mara.request('move-script', { scriptId: scheduleId })).rejects.toMatchObject(refusal('forbidden'))

  await jonas.connect()
  const topic: Topic = ['drafts', draftId]
  // Reads the draft afresh at each call, so a result taken before a change can be compared with
  // one taken after it.
  const open = (id: Id) => jonas.query<Draft>('drafts', id)
  // The base is looked up for each write. With a `versionId` kept from an earlier read, the second
  // write would build on a version that the first one has replaced.
  const write = async (...ops: ReturnType<typeof documentDiffOps>) =>
    jonas.send('apply-ops', { topic, ops, baseId: (await open(draftId)).versionId })
  // The strip is put into the inbox of a board that the same write inserts, so the board's
  // operation has to come first.
  const [strip, board] = [newParagraph('schedule/strip'), newParagraph('schedule/board', { days: [], inbox: [] })]
  await write(
    ['insert-paragraphs-after', { orderPath: ['document', 'production', 'boards'], paragraphs: [board] }],
    ['insert-paragraphs-after', { id: board.id, field: 'inbox', paragraphs: [strip] }],
  )
  // Saved while the strip is still in the inbox. The move further down must come after it, or
  // there would be nothing to restore.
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
  // A snapshot is asked for by its own id together with that of its draft.
  const stored = await jonas.query<SnapshotDocument>('snapshots', snapshotId, draftId)
  // The operations lead from the first document to the second, so the present one comes first and
  // the stored one second. Restoring is thus an ordinary write, and the strip goes from `days`
  // back to `inbox`.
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
  // The copy holds what the schedule held, except for `migration`, which may differ but must be
  // there: `expect.anything()` accepts neither null nor undefined.
  expect((await open(copy.draftId)).document).toMatchObject({ ...before, migration: expect.anything() })
})

test('a schedule is called after its film, and hears of its new name', async () => {
  const mara = await server.signUp('mara@example.com')
  const projectId = newId()
  await mara.request('create-project', { id: projectId, name: 'Estuary' })
  const { scheduleId } = await mara.request('create-schedule', { projectId })
  const [first, second] = [await mara.newScript(), await mara.newScript()]
  await mara.request('move-script', { scriptId: first.scriptId, projectId })
  // A change is a pair of a path and the new value at that path.
  const changes = [[['title'], 'Slack Water']] as const
  const { queryResults } = await mara.request('update-script', { scriptId: first.scriptId, changes })
  // The answer to a change of the script brings the schedule's record too, under its own topic.
  expect(queryResults).toContainEqual([
    ['scripts', scheduleId],
    expect.objectContaining({ ownerTitle: 'Slack Water' }),
    expect.anything(),
  ])
  // With a second script in the project, the title of the first no longer serves as the
  // schedule's. The check passes whether `ownerTitle` is missing or has another value.
  await mara.request('move-script', { scriptId: second.scriptId, projectId })
  expect(await mara.query<Script>('scripts', scheduleId)).not.toHaveProperty('ownerTitle', 'Slack Water')
})

test('a version is published once, onto the schedule as it is in that moment', async () => {
  const mara = await server.signUp('mara@example.com')
  await mara.connect()
  const { scriptId, draftId } = await mara.newScript()
  // Shared by all publishing requests here. `addScene` replaces the made-up snapshot id with that
  // of a snapshot it has really saved.
  const alone = { draftId, snapshotId: newId(), description: '', today: '2026-05-04', archivedSuffix: ' - old' }
  const none = { kind: 'none' } as const
  await expect(mara.request('publish-script-version', { ...alone, board: none })).rejects.toMatchObject(
    refusal('invalid'),
  )
  const projectId = newId()
  await mara.request('create-project', { id: projectId, name: 'Estuary', scriptId })

  const topic: Topic = ['drafts', draftId]
  const open = (id: Id) => mara.query<Draft>('drafts', id)
  // Appends a scene behind the last paragraph, saves a snapshot of the result and returns the
  // parameters for publishing just that snapshot.
  const addScene = async (heading: string) => {
    const { document, versionId: baseId } = await open(draftId)
    const paragraphs = [newParagraph('scene', { content: { text: heading } })]
    const after = document.order.at(-1)
    await mara.send('apply-ops', { topic, baseId, ops: [['insert-paragraphs-after', { after, paragraphs }]] })
    const { snapshotId } = await mara.request('save-snapshot', { draftId })
    return { ...alone, snapshotId }
  }
  const first = await addScene('INT. TOLL HOUSE - DAY')
  // Both hear of success, and there is one schedule with one version of the script.
  const [one, other] = await Promise.all([
    mara.request('publish-script-version', { ...first, board: none }),
    mara.window().request('publish-script-version', { ...first, board: none }),
  ])
  // Two windows of one account published the same snapshot at once, and both were given the same
  // version.
  expect(one.versionId).toBe(other.versionId)
  // Counted before another scene is added, since the later board is expected to have exactly one
  // more.
  const firstScenes = (await open(draftId)).document.order.length
  const scheduleId = (await mara.query<Project>('projects', projectId)).scheduleId!
  const schedule = (await mara.query<Script>('scripts', scheduleId)).mainDraftId
  const boards = async () => {
    const { document } = await open(schedule)
    return paragraphsOfOrder({ document }, ['document', 'production', 'boards'])
  }
  expect(await boards()).toMatchObject([
    { title: { text: 'Main Schedule' }, main: true, inbox: { length: firstScenes } },
  ])

  // The suffix ' - old' from `alone` goes to the board that is replaced, which turns 'Main
  // Schedule' into 'Main Schedule - old', while the new board takes over the plain title.
  await mara.request('publish-script-version', {
    ...(await addScene('EXT. HARBOUR WALL - NIGHT')),
    description: 'Blue pages',
    episode: 3,
    board: { kind: 'update' },
  })
  expect(await boards()).toMatchObject([
    { title: { text: 'Main Schedule - old' }, archived: true },
    { title: { text: 'Main Schedule' }, inbox: { length: firstScenes + 1 } },
  ])
  // `toMatchObject` also compares the length of arrays, so the archived board must not be listed
  // here.
  expect(await mara.query('schedule-info', projectId, draftId)).toMatchObject({
    scriptCount: 1,
    episodes: { [scriptId]: 3 },
    boards: [{ label: 'Main Schedule', main: true }],
  })
})
