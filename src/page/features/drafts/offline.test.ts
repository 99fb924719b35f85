import 'fake-indexeddb/auto'
import { expect, test, vi } from 'vitest'
import { applyOps, type ParagraphOp } from '#domain/operations'
import { event } from '#page/core'
import { LocalDb } from '#page/sync/local-db'
import { encode } from '#protocol'
import { storeOffline } from './leaving'
import type { Device } from './testing/device'
import { Stage, textOf, toasts, type } from './testing/stage'

const stage = new Stage()
const { rest, pass, opened } = stage

/** What the desk does while the script is closed and others have written in it. */
async function makeAvailable({ name }: Device, text: string): Promise<void> {
  const { draftId: id, document } = stage.server
  const ops: ParagraphOp[] = [['change-content', { id: document.order[0]!, textOps: [{ pos: 0, insert: text }] }]]
  const { document: present } = applyOps({ document }, ops)
  const record = { id, document: present!, versionId: 100, scriptId: 'script', complete: true, fresh: true } as const
  const disk = new LocalDb({ opened: () => undefined, down: () => undefined }, name)
  await disk.open()
  const [kind, params] = storeOffline(record).query
  await disk.run(kind, params)
  await disk.close()
}

test.each([
  ['takes the place of an older copy', '', 'new'],
  ['never takes the place of unsent words', 'own', 'own'],
])('a script made available offline %s that a killed page left', async (_, unsent, shown) => {
  const ann = await opened()
  await pass(6_000)
  stage.loseLines()
  await rest()
  if (unsent) type(ann, 0, unsent)
  await pass(1_000)
  ann.kill()
  await makeAvailable(ann, 'new')
  ann.start()
  await pass(1_000)
  expect(ann.db?.ui.loading).toBe('done')
  expect(textOf(ann.db?.document)).toBe(shown)
})

test('what was written in a draft that no window shows goes out as soon as there is a line', async () => {
  const [ann, ben] = [await opened(), await opened()]
  ann.offline = true
  type(ann, 0, 'own ')
  await pass(1_000)
  for (let part = 0; part < 3; part++) type(ann, 4, 'long '.repeat(30_000))
  ann.system!.dispatch(event('switch-topic', { topic: ['desk'] }))
  await pass(1_000)
  type(ben, 0, 'ben ')
  stage.server.refusal = { code: 'fault' }
  ann.offline = false
  await pass(30_000)
  expect(await ann.storedWork()).toBeDefined()
  stage.server.refusal = undefined
  await pass(60_000)
  expect(await ann.storedWork()).toBeUndefined()
  const text = textOf(stage.server.document)!
  expect([text.length, text.includes('own '), text.includes('ben ')]).toEqual([450_008, true, true])
  ann.system!.dispatch(event('switch-topic', { topic: ['drafts', 'draft'] }))
  await pass(1_000)
  expect([ann.rests, textOf(ann.db?.document) === text]).toEqual([true, true])
})

/** Words that were left without a line, and a server that takes them as operations no more; it keeps them once it may. */
async function leftAndRefused() {
  let keep = () => {}
  const kept = new Promise<void>((resolve) => (keep = resolve))
  const fetch = vi.fn(async () => {
    await kept
    return new Response(encode({ references: {} }))
  })
  vi.stubGlobal('fetch', fetch)
  const ann = await opened()
  ann.offline = true
  type(ann, 0, 'own')
  await pass(1_000)
  ann.system!.dispatch(event('switch-topic', { topic: ['desk'] }))
  stage.server.refusal = { code: 'not-found' }
  ann.offline = false
  await pass(20_000)
  expect(fetch).toHaveBeenCalledWith(expect.stringContaining('/wips'), expect.anything())
  return { ann, keep }
}

test('words for a draft that was deleted meanwhile are kept and told of, although no window shows it', async () => {
  const { ann, keep } = await leftAndRefused()
  expect(await ann.storedWork()).toBeDefined()
  keep()
  // An answer is read beside the page, however long that takes.
  await vi.waitFor(async () => expect(await ann.storedWork()).toBeUndefined(), { timeout: 20_000 })
  await pass(1_000)
  expect(toasts(ann)).toEqual([expect.stringContaining('had to reset local changes')])
})

test('whoever opens a draft while its left words are being handed over goes on writing', async () => {
  const { ann, keep } = await leftAndRefused()
  stage.server.refusal = undefined
  ann.system!.dispatch(event('switch-topic', { topic: ['drafts', 'draft'] }))
  await pass(1_000)
  ann.offline = true
  type(ann, 3, ' more')
  keep()
  await pass(1_000)
  ann.kill()
  ann.offline = false
  ann.start()
  await pass(1_000)
  expect(textOf(stage.server.document)).toBe('own more')
})
