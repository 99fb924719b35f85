import 'fake-indexeddb/auto'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { currentMigration, type Document } from '#domain/document'
import { encode } from '#protocol'
import { Device } from './testing/device'
import { turn } from './testing/simulation'
import { SmallServer } from './testing/small-server'
import { paragraphId } from './testing/writer'

const first = paragraphId(1)
const document: Document = {
  order: [first],
  paragraphs: { [first]: { id: first, kind: 'action', content: { text: '' } } },
  migration: currentMigration,
}

let server: SmallServer
let devices = 0

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] })
  vi.spyOn(console, 'warn').mockReturnValue()
  const script = { id: 'script', title: 'Film', mainDraftId: 'draft' }
  server = new SmallServer('draft', document, [[['scripts', 'script'], script]])
})
afterEach(() => {
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
  vi.useRealTimers()
})

/** Lets everything happen that can happen now: pages, disks and lines. */
async function rest() {
  for (let quiet = 0; quiet < 12; quiet++) {
    for (const line of server.lines) while (line.deliver('up') || line.deliver('down')) quiet = 0
    await turn()
  }
}

/** Time passes in small steps, since disks work in real time. */
async function pass(milliseconds: number) {
  await rest()
  for (let passed = 0; passed < milliseconds; passed += 500) {
    await vi.advanceTimersByTimeAsync(500)
    await rest()
  }
}

async function opened(): Promise<Device> {
  const device = new Device(`device-${++devices}`, server)
  device.start()
  await rest()
  expect(device.rests).toBe(true)
  return device
}

const type = (on: Device, pos: number, insert: string) =>
  on.edit([['change-content', { id: first, textOps: [{ pos, insert }] }]])

const text = ({ paragraphs }: Document = document) => paragraphs[first]?.content?.text

const toasts = ({ db }: Device) => Object.values(db?.ui.toasts ?? {}).map((toast) => String(toast.text))

test('what one types the others see', async () => {
  const [ann, ben] = [await opened(), await opened()]
  type(ann, 0, 'x')
  await rest()
  expect([text(server.document), text(ben.db?.document)]).toEqual(['x', 'x'])
  expect(ann.rests).toBe(true)
})

test('typed without a line, it survives the page and is sent once', async () => {
  const ann = await opened()
  ann.line!.cut()
  await rest()
  type(ann, 0, 'a')
  type(ann, 1, 'b')
  await rest()
  ann.kill()
  expect(text(server.document)).toBe('')
  ann.start()
  await pass(1_000)
  expect([text(ann.db?.document), text(server.document)]).toEqual(['ab', 'ab'])
  expect(ann.rests).toBe(true)
  expect(await ann.storedWork()).toBeUndefined()
})

test('an acknowledgement that got lost makes nothing double', async () => {
  const ann = await opened()
  type(ann, 0, 'a')
  await turn()
  ann.line!.deliver('up')
  type(ann, 1, 'b')
  await turn()
  ann.line!.cut()
  await pass(1_000)
  expect(text(server.document)).toBe('ab')
  expect(ann.rests).toBe(true)
})

test('while the server is silent, typed text is on the disk after a second; in the end the page says so', async () => {
  const ann = await opened()
  server.silent = true
  type(ann, 0, 'a')
  await pass(1_100)
  type(ann, 1, 'b')
  await rest()
  const { syncSession, buffered } = (await ann.storedWork())!
  expect([syncSession?.inFlight?.ops.length, buffered.length]).toEqual([1, 1])
  const { line } = ann
  await pass(30_000)
  expect(ann.line).not.toBe(line)
  expect(ann.db?.ui.syncError).toBeUndefined()
  await pass(60_000)
  expect(ann.db?.ui.syncError).toMatchObject({ title: 'Sync error', shown: true })
  server.silent = false
  ann.kill()
  ann.start()
  await pass(1_000)
  expect(text(server.document)).toBe('ab')
})

/** Somebody writes without a line, and the disk takes nothing: a notice covers the document. */
async function stuck() {
  const ann = await opened()
  const offline = vi.spyOn(server, 'connect').mockImplementation(() => {
    throw new Error('no line')
  })
  const full = vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError')
  })
  ann.line!.cut()
  type(ann, 0, 'a')
  await pass(3_000)
  expect(ann.db?.ui.syncError).toMatchObject({ diskError: true, shown: true })
  return { ann, offline, full }
}

test('a full disk that has room again lets the writer go on', async () => {
  const { ann, full } = await stuck()
  full.mockRestore()
  await pass(15_000)
  expect(ann.db?.ui.syncError).toBeUndefined()
  expect(text((await ann.storedWork())?.draft?.document)).toBe('a')
})

test('a full disk keeps nobody whose words are all with the server', async () => {
  const { ann, offline } = await stuck()
  offline.mockRestore()
  await pass(30_000)
  expect(text(server.document)).toBe('a')
  expect(ann.db?.ui.syncError).toBeUndefined()
})

test('work that the server refuses is put aside there, and the document opens anew', async () => {
  const ann = await opened()
  server.refusal = 'invalid'
  type(ann, 0, 'odd')
  await rest()
  expect(server.forks).toHaveLength(1)
  expect(text(ann.db?.document)).toBe('')
  expect(ann.rests).toBe(true)
  expect(ann.db?.ui.forked).toBeFalsy()
  expect(toasts(ann)).toEqual([expect.stringContaining('reference')])
  expect(await ann.storedWork()).toBeUndefined()
})

test('a fault of the server only delays', async () => {
  const ann = await opened()
  server.refusal = 'fault'
  type(ann, 0, 'a')
  await rest()
  server.refusal = undefined
  await pass(5_000)
  expect(text(server.document)).toBe('a')
  expect(ann.rests).toBe(true)
})

test('unreadable work is dropped only when the server has it', async () => {
  const answers = [
    async () => Promise.reject(new TypeError('no network')),
    async () => new Response(encode({ references: { 'drafts\u001fdraft': 'R7' } })),
  ]
  vi.stubGlobal(
    'fetch',
    vi.fn(() => answers[0]!()),
  )
  const ann = await opened()
  await ann.system!.components.localDb.run('db/add-wip', { topic: ['drafts', 'draft'], writeId: 'gone', ops: [] })
  ann.kill()
  ann.start()
  await pass(1_000)
  expect(ann.db?.ui.readOnly).toBe(true)
  expect(await ann.storedWork()).toBeDefined()
  answers.shift()
  ann.kill()
  ann.start()
  await pass(1_000)
  expect(ann.db?.ui.readOnly).toBe(false)
  expect(await ann.storedWork()).toBeUndefined()
})

test('leaving keeps unsent work, and a settled draft opens again without the server', async () => {
  const ann = await opened()
  ann.line!.cut()
  type(ann, 0, 'a')
  await turn()
  ann.system!.dispatch(['switch-topic', { topic: ['desk'] }])
  await pass(1_000)
  expect(ann.db?.document).toBeUndefined()
  ann.system!.dispatch(['switch-topic', { topic: ['drafts', 'draft'] }])
  await pass(1_000)
  expect(text(server.document)).toBe('a')
  ann.system!.dispatch(['switch-topic', { topic: ['desk'] }])
  await rest()
  ann.line!.cut()
  ann.system!.dispatch(['switch-topic', { topic: ['drafts', 'draft'] }])
  await rest()
  expect(text(ann.db?.document)).toBe('a')
})

test('a crash keeps the unsent words and leads to the desk', async () => {
  const ann = await opened()
  ann.line!.cut()
  type(ann, 0, 'a')
  await rest()
  ann.system!.dispatch(['crash', { message: 'broken' }])
  await rest()
  expect(ann.db?.topic).toEqual(['desk'])
  ann.kill()
  ann.start()
  await pass(1_000)
  expect(text(server.document)).toBe('a')
})
