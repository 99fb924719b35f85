import { afterEach, beforeEach, expect, vi } from 'vitest'
import { currentMigration, type Document } from '#domain/document'
import { turn } from '#page/sync/testing/turn'
import { Device } from './device'
import { SmallServer } from './small-server'

export const paragraphId = (number: number) => `00000000-0000-4000-8000-${String(number).padStart(12, '0')}`

const first = paragraphId(1)
const document: Document = {
  order: [first],
  paragraphs: { [first]: { id: first, kind: 'action', content: { text: '' } } },
  migration: currentMigration,
}

let devices = 0

/** One server with one draft that holds an empty line, and time that passes when it is told to. */
export class Stage {
  server!: SmallServer

  constructor() {
    beforeEach(() => {
      // With real 'performance' a busy machine would cut a run of events in two.
      vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date', 'performance'] })
      vi.spyOn(console, 'warn').mockReturnValue()
      const script = { id: 'script', title: 'Film', mainDraftId: 'draft' }
      this.server = new SmallServer('draft', document, [[['scripts', 'script'], script]])
    })
    afterEach(() => {
      vi.restoreAllMocks()
      vi.unstubAllGlobals()
      vi.useRealTimers()
    })
  }

  /** Lets everything happen that can happen now: pages, disks and lines. */
  rest = async (): Promise<void> => {
    for (let quiet = 0; quiet < 20; quiet++) {
      for (const line of this.server.lines) while (line.deliver('up') || line.deliver('down')) quiet = 0
      await turn()
    }
  }

  /** Time passes in small steps, since disks work in real time. */
  pass = async (milliseconds: number): Promise<void> => {
    await this.rest()
    for (let passed = 0; passed < milliseconds; passed += 500) {
      await vi.advanceTimersByTimeAsync(500)
      await this.rest()
    }
  }

  device = (): Device => new Device(`device-${++devices}`, this.server)

  /** A page that has the draft open, and has nothing left to do. */
  opened = async (device = this.device()): Promise<Device> => {
    device.start()
    await this.rest()
    expect(device.rests).toBe(true)
    return device
  }

  /** Nobody gets a line until the answer is called. */
  loseLines = (): (() => void) => {
    const lost = vi.spyOn(this.server, 'connect').mockImplementation(() => {
      throw new Error('no line')
    })
    for (const line of this.server.lines) line.cut()
    return () => lost.mockRestore()
  }
}

export const type = (on: Device, pos: number, insert: string): void =>
  on.edit([['change-content', { id: first, textOps: [{ pos, insert }] }]])

export const textOf = ({ paragraphs }: Document = document): string | undefined => paragraphs[first]?.content?.text

export const toasts = ({ db }: Device): string[] => Object.values(db?.ui.toasts ?? {}).map(({ text }) => String(text))
