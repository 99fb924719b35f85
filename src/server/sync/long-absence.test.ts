/*
 * Lets two accounts write on one draft over a real connection, with so much between them that the
 * quick way in `isQuick` does not apply. What a client would have on its screen is worked out with
 * `after`: the old document, its own operations, then those that the server answered with. That
 * has to equal the draft as it is read from the server.
 */
import { expect, test } from 'vitest'
import type { Document } from '#domain/document'
import { newId } from '#domain/ids'
import { applyOps, type Batches, type ParagraphOp } from '#domain/operations'
import type { Draft, Topic } from '#protocol'
import { invite } from '../testing/people'
import { testServer } from '../testing/server'

const server = testServer()

async function writers() {
  const mara = await server.signUp('mara@example.com')
  const jonas = await server.signUp('jonas@example.com')
  const { scriptId, draftId } = await mara.newScript()
  await invite(mara, { scriptId }, jonas, 'author')
  await Promise.all([mara.connect(), jonas.connect()])
  const topic: Topic = ['drafts', draftId]
  const draft = () => mara.query<Draft>('drafts', draftId)
  return { mara, jonas, topic, draft }
}

/** Letters that can't be joined to one piece. */
const letters = (id: string, letter: string, count: number): ParagraphOp[] =>
  Array.from({ length: count }, (_, index) => [
    'change-content',
    { id, textOps: [{ pos: index % 7 === 0 ? 0 : index, insert: letter }] },
  ])

const after = (document: Document, ...lists: Batches[]) => applyOps({ document }, lists.flat(2)).document

test('two who wrote much at once end with the same text, also when the answer got lost', async () => {
  const { mara, jonas, topic, draft } = await writers()
  const { document, versionId: baseId } = await draft()
  const [id] = document.order
  // 300 operations here against 300 from the other side make 90,000 pairs, past the 10,000 of
  // `quickWork`.
  await mara.send('ops-message', { id: newId(), topic, baseId, ops: [letters(id!, 'm', 300)] })
  const message = { id: newId(), topic, baseId, ops: [letters(id!, 'j', 300)] }
  const first = await jonas.send('ops-message', message)
  // This change lands behind the one whose answer counts as lost, so the second answer has to
  // bring changes from both sides of it.
  await mara.send('ops-message', { id: newId(), topic, baseId: first.newBaseId, ops: [letters(id!, 'n', 3)] })
  // The same id and the same old base: the message must be recognised and not written twice, or
  // the letters j would stand in the draft two times.
  const again = await jonas.send('ops-message', { ...message, resend: true })
  const now = await draft()
  expect(again.newBaseId).toBe(now.versionId)
  expect(after(document, message.ops, again.ops)).toEqual(now.document)
})

test('a window that missed a thousand changes gets all of them', async () => {
  const { mara, jonas, topic, draft } = await writers()
  const { document, versionId: baseId } = await draft()
  const [id] = document.order
  // Each base is named before any answer has come. This counts on versions that rise by one and on
  // messages that are taken in the order they were sent.
  await Promise.all(
    letters(id!, 'm', 1100).map((op, index) =>
      mara.send('ops-message', { id: newId(), topic, baseId: baseId + index, ops: [[op]] }),
    ),
  )
  const joined = await jonas.send('resume-topic', { topic, baseId })
  const now = await draft()
  expect(joined.newBaseId).toBe(now.versionId)
  expect(after(document, joined.ops)).toEqual(now.document)
  // Still made on the first base, which is no longer among the changes in memory.
  const late = await jonas.send('ops-message', { id: newId(), topic, baseId, ops: [letters(id!, 'j', 2)] })
  expect(after(document, [letters(id!, 'j', 2)], late.ops)).toEqual((await draft()).document)
  // This draft never had the version before its first, so there is nothing to catch up from.
  await expect(jonas.send('resume-topic', { topic, baseId: baseId - 1 })).rejects.toMatchObject({
    body: { code: 'outdated' },
  })
})
