/*
 * Checks what becomes of work that a page hands to /wips because it couldn't be saved. The tests
 * post such work, look at the list of recoveries and open entries with recover-work, which turns
 * each into a script and takes it off the list. They cover who may open it, what it is called, how
 * often the same work is kept, and how limits on room and disk are applied.
 */
import { expect, test } from 'vitest'
import { newDocument, newParagraph, newSchedule } from '#domain/document'
import { newId } from '#domain/ids'
import type { ParagraphOp } from '#domain/operations'
import type { Draft, Script } from '#protocol'
import { limitedServer, refusal, testServer } from '../testing/server'

const server = testServer()

// The topic names a draft that doesn't exist, so the work has to be found by the account that
// handed it in. Opening uses it up: the second attempt of its own writer fails just as that of a
// stranger does.
test('what a document could not take any more comes back to its writer, and to nobody else', async () => {
  const [ida, otto] = [await server.signUp('ida@example.org'), await server.signUp('otto@example.org')]
  const document = newDocument('velmorapro', [newParagraph('action', { content: { text: 'The last words.' } })])
  const wip = { topic: ['drafts', 'gone'], syncSession: {}, draft: { document } }
  await ida.post('/wips', { accountId: ida.accountId, reason: 'logout', wips: [wip] })
  const { list } = await ida.query<{ list: { id: string }[] }>('recoveries')
  const { id: recoveryId } = list[0]!
  // The stranger goes first, while the entry is still there. Later, not-found would prove nothing
  // about access.
  await expect(otto.request('recover-work', { recoveryId })).rejects.toMatchObject(refusal('not-found'))
  const { draftId } = await ida.request('recover-work', { recoveryId })
  expect(JSON.stringify(await ida.query('drafts', draftId))).toContain('The last words.')
  await expect(ida.request('recover-work', { recoveryId })).rejects.toMatchObject(refusal('not-found'))
})

test('what comes back is called after its copy; a schedule is in its project, with the categories of that', async () => {
  const ida = await server.signUp('ida@example.org')
  const { draftId } = await ida.newScript('Slack Water')
  const copy = { invitees: [], everyone: true, leaveMyselfOut: false, includeComments: false, markChanges: false }
  const { draftId: copyId } = await ida.request('create-branch-copy', {
    ...copy,
    draftId,
    name: 'Night version',
    boardView: false,
  })
  // The schedule needs a project, from which the recovered one takes its place.
  const projectId = newId()
  await ida.request('create-project', { id: projectId, name: 'Estuary' })
  const schedule = await ida.request('create-schedule', { projectId })
  // Each run opens what it has handed in, so the list holds one entry at a time and list[0] is the
  // right one.
  const recovered = async (id: string, document: object) => {
    const wip = { topic: ['drafts', id], syncSession: {}, draft: { document } }
    await ida.post('/wips', { accountId: ida.accountId, reason: 'recovery', wips: [wip] })
    const { list } = await ida.query<{ list: { id: string }[] }>('recoveries')
    const { scriptId } = await ida.request('recover-work', { recoveryId: list[0]!.id })
    return ida.query<Script>('scripts', scriptId)
  }
  // The copy belongs to the script 'Slack Water', but its own name goes before that title.
  expect(await recovered(copyId, newDocument('velmorapro'))).toMatchObject({ title: 'Night version' })
  // Besides the title, the recovered script has to be in the project and still be marked as a
  // schedule.
  expect(await recovered(schedule.draftId, newSchedule())).toMatchObject({
    title: 'Estuary',
    projectId,
    settings: { schedule: true },
  })
})

test('what the server has lost is called as the page knew it, and is kept once, however often it comes', async () => {
  const ida = await server.signUp('ida@example.org')
  // Every call makes a new document, so two of them differ even if the syncSession is the same.
  const hand = (syncSession: object) => {
    const wip = {
      topic: ['drafts', 'lost'],
      title: 'Neap Tide',
      syncSession,
      draft: { document: newDocument('velmorapro') },
    }
    return ida.post('/wips', { accountId: ida.accountId, reason: 'recovery', wips: [wip] })
  }
  const kept = async () => (await ida.query<{ list: { title: string }[] }>('recoveries')).list.map(({ title }) => title)
  // Nothing is pending here, so the work is no more than version 7 of the lost draft, and handing
  // it in twice leaves one entry.
  const settled = { baseId: 7, pending: [] }
  expect(await hand(settled)).toEqual(await hand(settled))
  expect(await kept()).toEqual(['Neap Tide'])
  // Two machines may have written something else after the same version.
  for (const _machine of ['one', 'other']) await hand({ baseId: 7, pending: [[['noop', {}]]] })
  // One entry from the settled work, plus one for each machine with pending changes: 1 + 2 = 3.
  // Equal pending changes don't make them the same.
  expect(await kept()).toHaveLength(3)
  const { list } = await ida.query<{ list: { id: string }[] }>('recoveries')
  for (const { id: recoveryId } of list) await ida.request('recover-work', { recoveryId })
  // The settled work was opened above. When it comes again, it must not be offered a second time.
  await hand(settled)
  expect(await kept()).toEqual([])
})

test('what is kept for an account has its room; opening some of it makes more', async () => {
  const { client: ida } = await limitedServer({ recoveryRoom: 4000 })
  // With 2500 characters of text, one piece of work fits into the room of 4000. Two would need
  // more than 5000, so the second is refused until the first has been opened.
  const document = newDocument('velmorapro', [newParagraph('action', { content: { text: 'x'.repeat(2500) } })])
  const wip = { topic: ['drafts', 'gone'], syncSession: {}, draft: { document } }
  const keep = () => ida.post('/wips', { accountId: ida.accountId, reason: 'logout', wips: [wip] })
  await keep()
  await expect(keep()).rejects.toMatchObject(refusal('too-large'))
  const { list } = await ida.query<{ list: { id: string }[] }>('recoveries')
  await ida.request('recover-work', { recoveryId: list[0]!.id })
  // The same work that was refused before passes now, because opening took the first off the list.
  await keep()
})

test('the last of the disk is for what people type', async () => {
  // No disk has this much left, so the server takes its own for nearly full from the start.
  const { client: ida } = await limitedServer({ diskReserve: Number.MAX_SAFE_INTEGER })
  const { scriptId, draftId } = await ida.newScript()
  const { document, versionId: baseId } = await ida.query<Draft>('drafts', draftId)
  await ida.connect()
  // The insertion goes to the start of the first paragraph. The same baseId serves both attempts,
  // since the refused one changes nothing.
  const type = (insert: string) => {
    const ops: ParagraphOp[] = [['change-content', { id: document.order[0]!, textOps: [{ pos: 0, insert }] }]]
    return ida.send('apply-ops', { topic: ['drafts', draftId], baseId, ops })
  }
  const full = { body: { code: 'fault', message: expect.stringContaining('nearly full') } }
  await expect(type('x'.repeat(1_000_000))).rejects.toMatchObject(full)
  // A single letter still gets through where a million are refused: the reserve is kept for small
  // changes like this one.
  await type('x')
  const long = [{ topic: ['drafts', 'gone'], draft: 'x'.repeat(1_000_000) }]
  await expect(ida.post('/wips', { accountId: ida.accountId, reason: 'logout', wips: long })).rejects.toMatchObject(
    full,
  )
  // For pictures, size makes no difference: a single byte is turned away.
  const picture = new File(['x'], 'dot.png')
  const upload = ida.request('upload-image', { scriptId, purpose: 'paragraph' }, picture)
  await expect(upload).rejects.toMatchObject(full)
})
