/*
 * Sends operations that would spoil a document and expects each to be refused with the code of its
 * row, leaving the draft unchanged.
 */
import { expect, test } from 'vitest'
import type { ParagraphOp } from '#domain/operations'
import type { Draft } from '#protocol'
import { refusal, testServer } from '../testing/server'

const server = testServer()

test.each([
  ['no paragraphs at all', { paragraphs: undefined }, 'invalid'],
  ['a paragraph that is nothing', { paragraphs: { y: undefined } }, 'invalid'],
  ['lines so narrow that nothing is seen', { 'format\u001fpage\u001fwidth': -40 }, 'invalid'],
  ['a paragraph that looks like the whole window', { kind: 'action tw:fixed tw:inset-0' }, 'bad-request'],
])('nobody leaves a document behind with %s, and the draft stays as it was', async (_, fields, code) => {
  const mara = await server.signUp('mara@example.com')
  const { draftId } = await mara.newScript()
  await mara.connect()
  const before = await mara.query<Draft>('drafts', draftId)
  // Only the row with a `kind` is aimed at a paragraph; without an id the fields are those of the
  // document itself.
  const id = 'kind' in fields ? { id: before.document.order[0]! } : {}
  const ops: ParagraphOp[] = [['set-fields', { ...id, old: {}, new: fields }]]
  const sent = mara.send('apply-ops', { topic: ['drafts', draftId], baseId: before.versionId, ops })
  await expect(sent).rejects.toMatchObject(refusal(code))
  // The version is compared too, so a refused operation may not even leave an empty change in the
  // log.
  expect(await mara.query<Draft>('drafts', draftId)).toEqual(before)
})
