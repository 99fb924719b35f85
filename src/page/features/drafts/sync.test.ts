import 'fake-indexeddb/auto'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { Document } from '#domain/document'
import { Device } from './testing/device'
import { SmallServer } from './testing/small-server'

const document: Document = {
  order: ['a', 'b'],
  paragraphs: {
    a: { id: 'a', kind: 'action', content: { text: '' } },
    b: { id: 'b', kind: 'action', content: { text: '' } },
  },
}

let server: SmallServer
let devices = 0
const device = () => new Device(`device-${++devices}`, server)

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] })
  server = new SmallServer('draft', document, [
    [['scripts', 'script'], { id: 'script', title: 'Film', mainDraftId: 'draft' }],
  ])
})
afterEach(() => void vi.useRealTimers())

const turn = () => new Promise((resolve) => setImmediate(resolve))

/** Lets everything happen that can happen now: pages, disks and lines. */
async function rest() {
  for (let quiet = 0; quiet < 12; quiet++) {
    for (const line of server.lines) while (line.deliver('up') || line.deliver('down')) quiet = 0
    await turn()
  }
}

const type = (on: Device, id: string, pos: number, insert: string) =>
  on.edit([['change-content', { id, textOps: [{ pos, insert }] }]])

const text = ({ paragraphs }: Document = document, id = 'a') => paragraphs[id]?.content?.text

test('a draft opens, and what one types the others see', async () => {
  const [ann, ben] = [device(), device()]
  ann.start()
  ben.start()
  await rest()
  expect(ann.db?.ui.loading).toBe('done')
  expect(ann.rests).toBe(true)
  type(ann, 'a', 0, 'x')
  await rest()
  expect(text(server.document)).toBe('x')
  expect(text(ben.db?.document)).toBe('x')
  expect(ann.rests).toBe(true)
})
