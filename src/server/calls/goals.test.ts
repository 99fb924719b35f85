import { expect, test } from 'vitest'
import { newId } from '#domain/ids'
import type { ParagraphOp } from '#domain/operations'
import type { Draft, Topic, WritingMonth } from '#protocol'
import { testServer } from '../testing/server'

const server = testServer()

test('the words of the chosen script count from then on, and each writer’s own for their figures', async () => {
  const ida = await server.signUp('ida@example.com')
  const { scriptId, draftId } = await ida.newScript()
  await ida.connect()
  const topic: Topic = ['drafts', draftId]
  const { data } = await ida.send('open-draft', { topic, requestId: newId() })
  const { document, versionId } = data[0]![1] as Draft
  let baseId = versionId
  const id = document.order[0]!
  const send = async (...ops: ParagraphOp[]) => {
    ;({ newBaseId: baseId } = await ida.send('ops-message', { id: newId(), topic, baseId, ops: [ops] }))
  }
  await send(['change-content', { id, textOps: [{ pos: 0, insert: 'High water at six.' }] }])
  await ida.request('mark-writing-month-document', { scriptId })
  const before = await ida.query('writing-month')
  expect(before).toMatchObject({ name: 'Writing Month', scriptId, before: 4, totals: {} })

  const note = { id: newId(), kind: 'action' as const, content: { text: 'Not of the script.' } }
  await send(['insert-paragraphs-after', { paragraphs: [note], orderPath: ['document', 'stash'] }])
  await send(['change-content', { id, textOps: [{ pos: 17, insert: ' or seven' }] }])
  await send(['change-content', { id, textOps: [{ pos: 0, delete: 'High ' }] }])
  const { totals } = await ida.query<WritingMonth>('writing-month')
  expect(Object.values(totals)).toEqual([5])
})
