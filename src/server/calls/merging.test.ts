import { beforeEach, expect, test } from 'vitest'
import type { Document, Paragraph } from '#domain/document'
import { newId } from '#domain/ids'
import { decideHunk, reviewMerge, sectionHunks } from '#domain/merge'
import type { ParagraphOp } from '#domain/operations'
import type { DataAnswer, Draft, Id, MergeComparison, SnapshotDocument, Topic } from '#protocol'
import type { TestClient } from '../testing/client'
import { refusal, testServer } from '../testing/server'

const server = testServer()
let mara: TestClient
let mainId: Id
let copyId: Id
const [first, second] = [newId(), newId()]

const topicOf = (draftId: Id): Topic => ['drafts', draftId]
const open = (draftId: Id) => mara.query<Draft>('drafts', draftId)
const textOf = ({ paragraphs, order }: Document) => order.map((id) => paragraphs[id]!.content!.text).join(' / ')
const write = async (draftId: Id, ...ops: ParagraphOp[]) =>
  mara.send('apply-ops', { topic: topicOf(draftId), ops, baseId: (await open(draftId)).versionId })
const typing = (id: Id, insert: string): ParagraphOp => ['change-content', { id, textOps: [{ pos: 0, insert }] }]
const action = (id: Id, text: string): Paragraph => ({ id, kind: 'action', content: { text } })

async function compare(): Promise<MergeComparison & { mainChangeId: number; copyChangeId: number }> {
  for (const id of [mainId, copyId]) await mara.send('take-snapshot', { topic: topicOf(id), requestId: newId() })
  const comparison = await mara.send('merge-compare', { topic: ['merge', copyId], mergeId: copyId })
  const [mainChangeId, copyChangeId] = [(await open(mainId)).versionId, (await open(copyId)).versionId]
  return { ...comparison, mainChangeId, copyChangeId }
}

beforeEach(async () => {
  mara = await server.signUp('mara@example.com')
  ;({ draftId: mainId } = await mara.newScript())
  await mara.connect()
  const { order } = (await open(mainId)).document
  const paragraphs = [action(first, 'one'), action(second, 'two')]
  await write(mainId, ['insert-paragraphs-after', { after: order[0]!, paragraphs }], typing(order[0]!, 'HALL'))
  const copy = { name: 'Try', invitees: [], everyone: true, leaveMyselfOut: false, includeComments: false }
  const created = await mara.request('create-branch-copy', {
    ...copy,
    draftId: mainId,
    markChanges: false,
    boardView: false,
  })
  copyId = created.draftId
}, 30_000)

test('a copy comes home as it was decided, and both versions from before stay in the history', async () => {
  await write(mainId, typing(first, 'main '))
  await write(copyId, typing(first, 'copy '), typing(second, 'copy '))
  const { copyVersions, mainVersions, copyChanges, mainChanges, mainChangeId, copyChangeId } = await compare()
  const documentOf = async (id: Id, draftId: Id) =>
    (await mara.query<SnapshotDocument>('snapshots', id, draftId)).document
  const review = reviewMerge({
    base: await documentOf(copyVersions.at(-1)!, copyId),
    main: await documentOf(mainVersions[0]!, mainId),
    copy: await documentOf(copyVersions[0]!, copyId),
    mainChanges,
    copyChanges,
  })
  const [conflict, other, ...rest] = sectionHunks(review, review.sections[0], [])
  expect([conflict?.isConflict, other?.isConflict, rest]).toEqual([true, false, []])
  const decisions = decideHunk(review, conflict!, 'drop')
  await mara.send('watch-topic', { topic: ['merge', copyId] })
  await mara.send('merge-decisions', { topic: ['merge', copyId], decisions })
  expect(await mara.nextPush('merge-decided')).toEqual({ mergeId: copyId, decisions })
  expect((await compare()).decisions).toEqual(decisions)

  const merge = {
    topic: topicOf(mainId),
    mergeId: copyId,
    mainChangeId,
    copyChangeId,
    resolution: { conflict: 'keep', other: 'keep' } as const,
    description: 'Try came home',
  }
  await mara.send('merge-apply', merge)
  expect(await mara.nextPush('merge-done')).toMatchObject({ draftId: copyId, mainDraftId: mainId })
  expect(textOf((await open(mainId)).document)).toBe('HALL / main one / copy two')
  expect(textOf(await documentOf(mainVersions[0]!, mainId))).toBe('HALL / main one / two')
  await expect(mara.send('merge-apply', merge)).rejects.toMatchObject(refusal('forbidden'))

  // Another window was away meanwhile.
  const late = mara.window()
  await late.connect()
  await late.send('resume-topic', { topic: topicOf(copyId), baseId: copyChangeId })
  expect(await late.nextPush('merge-done')).toMatchObject({ draftId: copyId, mainDraftId: mainId })
}, 60_000)

test('what was changed after the comparison has to be looked at first', async () => {
  const { mainChangeId, copyChangeId } = await compare()
  await write(mainId, typing(first, 'x'))
  const resolution = { conflict: 'keep', other: 'keep' } as const
  const merge = { topic: topicOf(mainId), mergeId: copyId, mainChangeId, copyChangeId, resolution }
  await expect(mara.send('merge-apply', merge)).rejects.toMatchObject(refusal('outdated'))
  expect(await mara.nextPush('merge-outdated')).toMatchObject({ mergeId: copyId, copyChangeId })
})

test('a copy of one part takes no edit outside of it, whatever page sends it', async () => {
  const [beat, none] = [newId(), new Set<Id>()]
  const card = { id: beat, kind: 'outline/beat', title: { text: 'Storm' }, content: { text: '' } }
  await write(
    mainId,
    ['insert-paragraphs-after', { orderPath: ['document', 'outline', 'beats'], paragraphs: [card] }],
    ['set-fields', { id: second, old: {}, new: { beatId: beat } }],
  )
  const scope = { scriptVisible: true, beatsVisible: false, shown: true, includedNotes: none, excludedNotes: none }
  const { draftId } = await mara.request('create-branch-copy', {
    ...{ draftId: mainId, name: 'Beat', invitees: [], everyone: false, leaveMyselfOut: false, includeComments: false },
    ...{ markChanges: false, boardView: false },
    scope: { ...scope, removedParagraphs: none, focusedBeat: beat, anchorParagraph: second },
  })
  await write(draftId, typing(second, 'x'))
  const before = action(newId(), 'x')
  const outside = write(draftId, ['insert-paragraphs-after', { paragraphs: [before] }])
  await expect(outside).rejects.toMatchObject(refusal('forbidden'))
  await expect(write(draftId, typing(first, 'x'))).rejects.toMatchObject(refusal('invalid'))
  expect(textOf((await open(draftId)).document)).toBe('xtwo')
})

test('nobody prints the empty pages of a copy that has the beats alone', async () => {
  const none = new Set<Id>()
  const notes = { includedNotes: none, excludedNotes: none, removedParagraphs: none }
  const { draftId } = await mara.request('create-branch-copy', {
    ...{ draftId: mainId, name: 'Beats', invitees: [], everyone: false, leaveMyselfOut: false, includeComments: false },
    ...{ markChanges: false, boardView: false },
    scope: { scriptVisible: false, beatsVisible: true, shown: true, ...notes },
  })
  const print = (exportKind: string) =>
    mara.post(`/drafts/${draftId}/export`, { exportKind, format: 'pdf', name: '', edition: 'velmorapro' })
  await expect(print('document')).rejects.toMatchObject(refusal('invalid'))
  await print('outline')
})

test('what people still talked about in a copy is told when it is compared, and resolved with the merge if asked', async () => {
  await write(copyId, typing(first, 'copy '))
  const commentId = newId()
  await mara.send('create-draft-comment', {
    id: commentId,
    topic: topicOf(copyId),
    visibility: 'public',
    content: { text: 'Too loud?' },
    info: { paragraphs: [] },
  })
  const { openThreads, mainChangeId, copyChangeId } = await compare()
  expect(openThreads).toBe(1)
  const resolution = { conflict: 'keep', other: 'keep' } as const
  const versions = { topic: topicOf(mainId), mergeId: copyId, mainChangeId, copyChangeId }
  await mara.send('merge-apply', { ...versions, resolution, resolveComments: true })
  const { queryResults } = await mara.post<DataAnswer>('/data', { query: ['draft-comments', topicOf(copyId)] })
  const resolved = expect.objectContaining({ resolvedAt: expect.any(Number) })
  expect(queryResults).toContainEqual([['comments', commentId], resolved, expect.any(Number)])
})
