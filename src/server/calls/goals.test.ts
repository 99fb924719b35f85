/*
 * Checks how the writing month counts words, with two people writing in the same script over real
 * connections. The total is that of the script's text, whoever wrote it, while the days hold only
 * what the asking account added or removed since the month began.
 */
import { expect, test } from 'vitest'
import { newId } from '#domain/ids'
import type { ParagraphOp } from '#domain/operations'
import type { Draft, Topic, WritingMonth } from '#protocol'
import type { TestClient } from '../testing/client'
import { invite } from '../testing/people'
import { testServer } from '../testing/server'

const server = testServer()

async function writer(client: TestClient, draftId: string) {
  await client.connect()
  const topic: Topic = ['drafts', draftId]
  const { data } = await client.send('open-draft', { topic, requestId: newId() })
  const { document, versionId } = data[0]![1] as Draft
  let baseId = versionId
  // Each message names the version it builds on, and the answer brings the next one. So sends of
  // one writer must be awaited in turn.
  const send = async (...ops: ParagraphOp[]) => {
    ;({ newBaseId: baseId } = await client.send('ops-message', { id: newId(), topic, baseId, ops: [ops] }))
  }
  return { id: document.order[0]!, send }
}

test('the words of the chosen script count from then on, and each writer’s own for their figures', async () => {
  const ida = await server.signUp('ida@example.com')
  const { scriptId, draftId } = await ida.newScript()
  const { id, send } = await writer(ida, draftId)
  await send(['change-content', { id, textOps: [{ pos: 0, insert: 'High water at six.' }] }])
  await ida.request('mark-writing-month-document', { scriptId })
  expect(await ida.query('writing-month')).toMatchObject({ name: 'Writing Month', scriptId, total: 4, days: {} })

  const note = { id: newId(), kind: 'action' as const, content: { text: 'Not of the script.' } }
  await send(['insert-paragraphs-after', { paragraphs: [note], orderPath: ['document', 'stash'] }])
  // Position 17 is just before the full stop, which makes it "High water at six or seven." with
  // six words. The stashed note adds none.
  await send(['change-content', { id, textOps: [{ pos: 17, insert: ' or seven' }] }])
  const sam = await server.signUp('sam@example.com')
  await invite(ida, { scriptId }, sam, 'author')
  const his = await writer(sam, draftId)
  await his.send(['change-content', { id, textOps: [{ pos: 0, insert: 'Not before a very ' }] }])
  // This is based on the first writer's own version, without the other's words in front, so
  // position 0 still means "High ".
  await send(['change-content', { id, textOps: [{ pos: 0, delete: 'High ' }] }])
  const { total, days } = await ida.query<WritingMonth>('writing-month')
  // Six words, four more by the second writer and one deleted: 9. The first writer's own are two
  // added and one deleted: 1.
  expect(total).toBe(9)
  expect(Object.values(days).reduce((sum, { words }) => sum + words, 0)).toBe(1)
})
