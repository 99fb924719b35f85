/*
 * Runs the history of a draft against a test server: snapshots, going back, tracked changes,
 * revision marks and the list of edits. Mara owns the script and Jonas joins as an author, so the
 * tests can tell apart who did what. The variables below are filled anew before each test, which
 * then starts from one paragraph reading 'INT. HALL'. The helpers read the draft through Mara's
 * client, also when Jonas is the one who writes.
 */
import { beforeEach, expect, test } from 'vitest'
import { revertAllOps } from '#domain/compare'
import type { Document, Paragraph } from '#domain/document'
import { defaultRevisionOrder } from '#domain/history'
import { newId } from '#domain/ids'
import type { ParagraphOp } from '#domain/operations'
import type { Draft, HistoryChanges, Id, Script, Snapshot, SnapshotDocument, Topic } from '#protocol'
import type { TestClient } from '../testing/client'
import { invite } from '../testing/people'
import { testServer } from '../testing/server'

const server = testServer()
let mara: TestClient
let jonas: TestClient
let topic: Topic
let draftId: Id
let first: Id

const open = async (): Promise<Draft> => {
  // Every opening gets a new request id, so it counts as a request of its own and not as a
  // repeated one.
  const { data } = await mara.send('open-draft', { topic, requestId: newId() })
  return data[0]![1] as Draft
}
/**
 * Goes by `order`, as the record of paragraphs says nothing about their sequence. Two paragraphs
 * come out as 'INT. HALL / New.'.
 */
const text = ({ paragraphs, order }: Document) => order.map((id) => paragraphs[id]!.content!.text).join(' / ')
const typing = (id: Id, pos: number, insert: string): ParagraphOp => [
  'change-content',
  { id, textOps: [{ pos, insert }] },
]
const action = (content: string): Paragraph => ({ id: newId(), kind: 'action', content: { text: content } })

/**
 * The version is read right before sending, so positions in the operations refer to the newest
 * text. A test that needs an older base calls 'apply-ops' itself.
 */
async function write(client: TestClient, ...ops: ParagraphOp[]): Promise<void> {
  await client.send('apply-ops', { topic, ops, baseId: (await open()).versionId })
}
const snapshots = async () =>
  Object.values((await mara.query<{ byId: Record<Id, Snapshot> }>('draft-snapshots', draftId)).byId)
/**
 * Without a description the field is left out, not sent as undefined: that is how a snapshot taken
 * again keeps its name.
 */
const take = (description?: string) =>
  mara.send('take-snapshot', { topic, requestId: newId(), ...(description !== undefined && { description }) })

beforeEach(async () => {
  mara = await server.signUp('mara@example.com')
  jonas = await server.signUp('jonas@example.com')
  ;({ draftId } = await mara.newScript())
  topic = ['drafts', draftId]
  await invite(mara, { draftId }, jonas, 'author')
  await mara.connect()
  await jonas.connect()
  // The positions used in the tests count on this text of 9 characters: an insert at 0 goes before
  // it, one at 9 after it.
  first = (await open()).document.order[0]!
  await write(mara, typing(first, 0, 'INT. HALL'))
}, 30_000)

test('a snapshot is announced to whoever asked by the name of the request, and keeps its name when it is taken again', async () => {
  await jonas.send('watch-topic', { topic })
  const requestId = newId()
  const { snapshotId } = await mara.send('take-snapshot', { topic, requestId, description: 'First' })
  expect(await mara.nextPush('snapshot-added')).toMatchObject({ requestId, snapshotId })
  const heard = await jonas.nextPush('snapshot-added')
  expect(heard).toMatchObject({ snapshotId, snapshot: { description: 'First' } })
  // The request id goes only to the one who asked; Jonas hears of the snapshot without it.
  expect(heard.requestId).toBeUndefined()
  // Nothing was written in between, so the same snapshot comes back instead of a second one.
  expect((await take()).snapshotId).toBe(snapshotId)
  await mara.send('take-snapshot', { topic, requestId: newId(), revisionColor: 'blue' })
  expect((await snapshots()).find(({ id }) => id === snapshotId)).toMatchObject({
    description: 'First',
    revisionColor: 'blue',
  })
})

test('a change that is reverted leaves what others have written since', async () => {
  const [kept, gone] = [action('The old tide turns.'), action('Gulls.')]
  await write(mara, ['insert-paragraphs-after', { after: first, paragraphs: [kept, gone] }])
  const { snapshotId } = await take('White')
  // Makes 'The very old tide turns.' of the first paragraph, 19 characters grown to 24, and takes
  // the second away.
  await write(mara, typing(kept.id, 4, 'very '), ['remove-paragraphs-after', { paragraphs: [gone] }])
  const { document, versionId } = await open()
  const { document: white } = await mara.query<SnapshotDocument>('snapshots', snapshotId, draftId)
  // Worked out before Jonas writes, and sent below with the version from before his edit, so the
  // server has to fit them to his text.
  const ops = revertAllOps(white, document, [kept.id, gone.id])
  // Position 24 is the end of the paragraph while 'very ' is still in it. Once that is reverted, '
  // Slowly.' has to follow at 19.
  await write(jonas, typing(kept.id, 24, ' Slowly.'), typing(first, 0, 'EXT/'))
  await mara.send('apply-ops', { topic, ops, baseId: versionId })
  // 'EXT/' stays because the first paragraph wasn't among those to revert.
  expect(text((await open()).document)).toBe('EXT/INT. HALL / The old tide turns. Slowly. / Gulls.')
})

test('before a whole version comes back, the present one is filed in the same step', async () => {
  const { snapshotId } = await take('White')
  // Changes the text and locks pages after White, to show below that going back undoes the first
  // and leaves the second.
  await write(mara, typing(first, 9, ' - DAY'), ['set-fields', { old: {}, new: { pageLock: { lockCount: 1 } } }])
  const params = { topic, snapshotId, requestId: newId(), description: 'Before White came back' }
  const { newBaseId } = await mara.send('reset-to-snapshot', params)
  const { document, versionId } = await open()
  expect([text(document), document.pageLock, versionId]).toEqual(['INT. HALL', { lockCount: 1 }, newBaseId])
  const filed = (await snapshots()).find(({ description }) => description === params.description)!
  expect(text((await mara.query<SnapshotDocument>('snapshots', filed.id, draftId)).document)).toBe('INT. HALL - DAY')

  // The same request id again gets the first answer, so a repeated request doesn't reset twice.
  expect(await mara.send('reset-to-snapshot', params)).toMatchObject({ newBaseId })
  // A new request id is a new wish, but the draft already equals White, so there is nothing to do
  // and the version stays.
  expect(await mara.send('reset-to-snapshot', { ...params, requestId: newId() })).toMatchObject({ unchanged: true })
  expect((await open()).versionId).toBe(newBaseId)
}, 60_000)

test('every version knows who changed what since another one', async () => {
  const { snapshotId: white } = await take('White')
  await write(jonas, typing(first, 0, 'x'))
  const { snapshotId: blue } = await take('Blue')
  const added = action('New.')
  await write(mara, ['insert-paragraphs-after', { after: first, paragraphs: [added] }])
  // Counted from White, the changes of both people show up, each with its owner, although Blue was
  // taken between them.
  await mara.send('set-tracking-base', { draftId, snapshotId: white })
  const { changeRecord } = await open()
  expect(changeRecord?.paragraphChanges).toMatchObject({
    [first]: { kind: 'change', owner: jonas.accountId },
    [added.id]: { kind: 'insert', owner: mara.accountId },
  })
  // Mara's paragraph came after Blue, so only the change by Jonas lies between the two.
  const between = await mara.query<HistoryChanges>('history-changes', draftId, white, blue)
  expect(Object.keys(between.paragraphChanges)).toEqual([first])
  expect((await snapshots()).find(({ id }) => id === blue)?.summary.sizeByKind).toEqual({ change: 1 })
})

test('what was marked as revised counts until changes are told from another version on', async () => {
  const { snapshotId } = await take('White')
  // Marks the first four characters, 'INT.', without changing the text.
  const revised = { pos: 0, retain: 4, attrs: { 'revised-mark': 'owner' } }
  await write(mara, ['change-content', { id: first, textOps: [revised] }])
  await mara.send('set-tracking-base', { draftId, snapshotId })
  const { document, trackingBaseId } = await open()
  // The content equals bare text, so the mark is gone along with its range.
  expect([document.paragraphs[first]!.content, trackingBaseId]).toEqual([{ text: 'INT. HALL' }, snapshotId])
})

test('a revision that was filed too early is in work again, with its marks', async () => {
  const { scriptId } = await open()
  const revisionOrder = defaultRevisionOrder()
  // The order has to be in the script first, as `file` names its entries by their ids.
  await mara.request('update-script', { scriptId, changes: [[['settings', 'revisionOrder'], revisionOrder]] })
  const locked = async () => {
    const { settings } = await mara.query<Script>('scripts', scriptId)
    return Object.values(settings.revisionOrder!.entries).flatMap((entry) => (entry.locked ? entry.color : []))
  }
  const file = (revisionColor: string) => {
    const entry = Object.values(revisionOrder.entries).find(({ color }) => color === revisionColor)!
    const revision = { revisionColor, revisionEntryId: entry.id }
    return mara.request('save-snapshot', { draftId, description: revisionColor, ...revision, markChanges: true })
  }
  const { snapshotId: white } = await file('white')
  await write(mara, typing(first, 0, 'x'))
  const { snapshotId } = await file('blue')
  // Filing a revision moves the tracking base to it, so changes are counted from Blue on.
  expect((await open()).trackingBaseId).toBe(snapshotId)
  expect(await locked()).toEqual(['white', 'blue'])
  // The fields are sent as undefined to clear them, which differs from leaving them out.
  const nothing = { description: undefined, revisionColor: undefined, revisionEntryId: undefined }
  await mara.request('save-snapshot', { draftId, snapshotId, ...nothing })
  const { trackingBaseId, changeRecord } = await open()
  // With Blue no longer a revision, White is the base again, and the 'x' written after it counts
  // as a change once more.
  expect([trackingBaseId, Object.keys(changeRecord?.paragraphChanges ?? {})]).toEqual([white, [first]])
  expect(await locked()).toEqual(['white'])
})

test('what was marked as revised goes out once, whatever snapshots are taken before', async () => {
  // Undefined when the paragraph has no ranges, which is how a removed mark shows.
  const marked = async () => (await open()).document.paragraphs[first]!.content!.ranges?.[0]?.attrs['revised-mark']
  const file = (description: string, revisionColor?: string, more = {}) =>
    mara.request('save-snapshot', { draftId, description, revisionColor, markChanges: true, ...more })
  await file('White', 'white')
  const revised = { pos: 0, retain: 4, attrs: { 'revised-mark': 'owner' } }
  await write(mara, ['change-content', { id: first, textOps: [revised] }])
  // Has no colour, so it isn't a revision and leaves the mark for the next one.
  await file('Only a snapshot')
  expect(await marked()).toBe('owner')
  await write(jonas, ['insert-paragraphs-after', { after: first, paragraphs: [action('New.')] }])
  const { snapshotId } = await file('Blue', 'blue')
  expect(await marked()).toBeUndefined()
  // Taking the colour away undoes the filing, and the mark comes back as it was, with 'owner' and
  // not 'blue'.
  await mara.request('save-snapshot', { draftId, snapshotId, revisionColor: undefined })
  expect(await marked()).toBe('owner')
  // With `keepMarks` the mark stays in the text and takes the colour of the revision.
  await file('Blue', 'blue', { keepMarks: true })
  expect(await marked()).toBe('blue')
})

test('a long history comes in parts, from the oldest edit on', async () => {
  await take('White')
  // 23 characters ten thousand times make 230,000 for an edit, so the five below come to
  // 1,150,000, too much for one part.
  const sentence = 'She waits at the door. '.repeat(10_000)
  for (let edit = 0; edit < 5; edit++) await write(mara, typing(first, 0, sentence))
  const { snapshotId } = await take('Blue')
  const load = (from: number) => mara.request('load-edit-history', { snapshotId, draftId, single: true, from })
  const ids: string[] = []
  let parts = 0
  // `next` says where the following part starts and is undefined after the last one. The count
  // goes up after every part, that one included.
  for (let from: number | undefined = 0; from !== undefined; parts++) {
    const part: Awaited<ReturnType<typeof load>> = await load(from)
    ids.push(...part.entries.map(({ id }) => id))
    from = part.next
  }
  expect(parts).toBeGreaterThan(1)
  // No edit is lost or repeated where parts meet, and the one from the setup, made before White,
  // isn't among them.
  expect(ids).toHaveLength(5)
  expect(ids.map(Number)).toEqual(ids.map(Number).sort((a, b) => a - b))
})

test('the draft as it was after an edit is filed between the snapshots around it, and keeps its name', async () => {
  const before = await take('White')
  await write(mara, typing(first, 9, ' - DAY'))
  // Mara's edit made the text 15 characters long, so this lands at its end.
  await write(jonas, typing(first, 15, ', RAIN'))
  const after = await take('Blue')
  const place = { snapshotId: after.snapshotId, draftId, single: true }
  const { entries } = await mara.request('load-edit-history', place)
  // The oldest edit comes first, so this is Mara's, and the draft filed under it ends before the
  // rain.
  const changeId = Number(entries[0]!.id)
  const { snapshotId } = await mara.request('save-snapshot', { draftId, changeId, description: 'Dry' })
  // Asking for the same edit without a name finds the snapshot that is there, and 'Dry' stays.
  expect(await mara.request('save-snapshot', { draftId, changeId })).toMatchObject({ snapshotId })
  const filed = (await snapshots()).sort((a, b) => a.changeId - b.changeId).slice(-3)
  // Blue followed White until now; the new snapshot takes its place between them, and Blue points
  // to it.
  expect(filed.map(({ id, description, previousId }) => [id, description, previousId]).slice(1)).toEqual([
    [snapshotId, 'Dry', before.snapshotId],
    [after.snapshotId, 'Blue', snapshotId],
  ])
  // Mara's edit now belongs to 'Dry', which leaves Jonas as the only author since then.
  expect([...filed[2]!.summary.authors]).toEqual([jonas.accountId])
  const { document } = await mara.query<SnapshotDocument>('snapshots', snapshotId, draftId)
  expect(text(document)).toBe('INT. HALL - DAY')
})

test('what was kept by itself has an author as soon as somebody names it', async () => {
  await mara.send('resume-topic', { topic, baseId: (await open()).versionId })
  await mara.send('leave-topic', { topic })
  // The snapshot may come after the answer to leaving, so it is waited for. Of the two, one has no
  // author.
  await expect.poll(async () => (await snapshots()).length).toBe(2)
  expect((await snapshots()).filter(({ authorId }) => authorId === undefined)).toHaveLength(1)
  const { snapshotId } = await mara.request('save-snapshot', { draftId, description: 'Kept' })
  expect((await snapshots()).find(({ id }) => id === snapshotId)).toMatchObject({ authorId: mara.accountId })
  // Still two: naming took up the snapshot that was there instead of adding a third.
  expect(await snapshots()).toHaveLength(2)
})
