import { vi } from 'vitest'
import { currentMigration, type Document } from '#domain/document'
import { event } from '#page/core'
import { turn } from '#page/sync/testing/turn'
import { Device } from './device'
import { pick, type Random, seededRandom } from './random'
import { SmallServer } from './small-server'
import { paragraphId, Writer } from './writer'

const ids = [1, 2, 3].map(paragraphId)

const start: Document = {
  order: ids,
  paragraphs: Object.fromEntries(ids.map((id) => [id, { id, kind: 'action', content: { text: '' } }])),
  migration: currentMigration,
}

export interface SimulationOptions {
  seed: number
  /** Nobody deletes, so every letter must be there in the end. */
  keepsAll: boolean
  kills: boolean
  steps?: number
}

const lettersIn = (value: unknown) => new Set(JSON.stringify(value ?? '').match(/[\u4e00-\u9fff]/g))

let simulations = 0

/** Several writers on bad lines, one server, and pages that vanish. Ends when everybody is back and quiet. */
export class Simulation {
  readonly server: SmallServer
  readonly devices: Device[]
  readonly writer: Writer
  /** Letters that were only in the memory of a page when it was killed. */
  readonly lost = new Set<string>()
  readonly #random: Random

  constructor(private readonly options: SimulationOptions) {
    this.#random = seededRandom(options.seed)
    this.writer = new Writer(this.#random, options.keepsAll)
    const script = { id: 'script', title: 'Film', mainDraftId: 'draft' }
    this.server = new SmallServer('draft', start, [[['scripts', 'script'], script]])
    const run = ++simulations
    this.devices = [1, 2, 3].map((number) => new Device(`simulation-${run}-${number}`, this.server))
  }

  async run(): Promise<void> {
    for (const device of this.devices) device.start()
    await this.settle()
    // Every other time the writers begin when the disks have the draft already.
    if (this.options.seed % 2 === 0) await this.#rest(8_000)
    for (let step = 0; step < (this.options.steps ?? 80); step++) await this.#step()
    await this.settle()
  }

  async #step(): Promise<void> {
    const random = this.#random
    const device = pick(random, this.devices)
    const chance = random(100)
    if (chance < 45) this.#type(device)
    else if (chance < 80) device.line?.deliver(pick(random, ['up', 'down']))
    else if (chance < 84) device.line?.cut()
    else if (chance < 87 && this.options.kills) await this.#killOrStart(device)
    else if (chance < 93) await vi.advanceTimersByTimeAsync(random(4_000))
    for (let turns = random(6); turns > 0; turns--) await turn()
  }

  #type(device: Device): void {
    const { db } = device
    if (!device.writes || !db?.document) return
    if (!this.options.keepsAll && this.#random(12) === 0)
      device.system!.dispatch(event(pick(this.#random, ['undo', 'redo'])))
    else device.edit(this.writer.edit(db.document))
  }

  async #killOrStart(device: Device): Promise<void> {
    if (!device.system) {
      device.start()
      return
    }
    const { syncSession, ui } = device.db!
    const { inFlight, pending = [] } = syncSession ?? {}
    const arrives = device.line?.open && device.line.up.length > 0
    const unsent = lettersIn([arrives ? [] : inFlight?.ops, pending, ui.localWork?.writeBuffer])
    device.kill()
    const stored = lettersIn((await device.storedWork())?.syncSession)
    for (const letter of unsent) if (!stored.has(letter)) this.lost.add(letter)
  }

  async #rest(milliseconds: number): Promise<void> {
    for (let passed = 0; passed < milliseconds; passed += 500) {
      await vi.advanceTimersByTimeAsync(500)
      for (let turns = 0; turns < 4; turns++) await turn()
    }
  }

  /** Everybody comes back, the lines hold, and it stays so until nothing moves any more. */
  async settle(): Promise<void> {
    for (let round = 0; round < 400; round++) {
      for (const device of this.devices) if (!device.system) device.start()
      let moved = false
      // What others did is told within a moment.
      await vi.advanceTimersByTimeAsync(50)
      for (const line of this.server.lines) while (line.deliver('up') || line.deliver('down')) moved = true
      for (let turns = 0; turns < 4; turns++) await turn()
      if (!moved && round > 5 && this.devices.every((device) => device.rests)) return
      if (!moved) await vi.advanceTimersByTimeAsync(500)
    }
    throw new Error('the pages never came to rest')
  }
}
