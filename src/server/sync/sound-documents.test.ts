import { expect, test } from 'vitest'
import type { ParagraphOp } from '#domain/operations'
import type { Draft } from '#protocol'
import { refusal, testServer } from '../testing/server'

const server = testServer()

test('an operation that would leave a document nobody can open is refused, and the draft stays as it was', async () => {
  const mara = await server.signUp('mara@example.com')
  const { draftId } = await mara.newScript()
  await mara.connect()
  const before = await mara.query<Draft>('drafts', draftId)
  const ops: ParagraphOp[] = [['set-fields', { old: {}, new: { paragraphs: undefined } }]]
  const sent = mara.send('apply-ops', { topic: ['drafts', draftId], baseId: before.versionId, ops })
  await expect(sent).rejects.toMatchObject(refusal('invalid'))
  expect(await mara.query<Draft>('drafts', draftId)).toEqual(before)
})
