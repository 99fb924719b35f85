import { expect, test } from 'vitest'
import { newDocument, newParagraph } from '#domain/document'
import { refusal, testServer } from '../testing/server'

const server = testServer()

test('what a document could not take any more comes back to its writer, and to nobody else', async () => {
  const [ida, otto] = [await server.signUp('ida@example.org'), await server.signUp('otto@example.org')]
  const document = newDocument('velmorapro', [newParagraph('action', { content: { text: 'The last words.' } })])
  const wip = { topic: ['drafts', 'gone'], syncSession: {}, draft: { document } }
  await ida.post('/wips', { accountId: ida.accountId, reason: 'logout', wips: [wip] })
  const { list } = await ida.query<{ list: { id: string }[] }>('recoveries')
  const { id: recoveryId } = list[0]!
  await expect(otto.request('recover-work', { recoveryId })).rejects.toMatchObject(refusal('not-found'))
  const { draftId } = await ida.request('recover-work', { recoveryId })
  expect(JSON.stringify(await ida.query('drafts', draftId))).toContain('The last words.')
  await expect(ida.request('recover-work', { recoveryId })).rejects.toMatchObject(refusal('not-found'))
})
