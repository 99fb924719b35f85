import { type Choose, pick, seededChoices } from '#domain/choices'
import { currentMigration, type Document } from '#domain/document'
import { newId } from '#domain/ids'
import {
  freshNames,
  type Hand,
  type Names,
  randomDocument,
  randomEdit,
} from '#domain/operations/simulation/random-edits'
import { damages, normalForm, sameDocument } from '#domain/operations/simulation/sound'
import { DraftLogs } from '#server/sync/draft-logs'
import { Clock } from './clock'
import { emptyDisks } from './disk'
import { House } from './house'
import { Letters, lettersIn } from './letters'
import type { Weather } from './line'
import { Machine } from './machine'

/**
 * What writers do decides what can be said of their letters in the end. Where two delete a text and both take that back,
 * a letter may return with more than one paragraph.
 */
const manners = {
  typing: { keepsText: true },
  deleting: {},
  anything: { setsTexts: true },
} as const

/** How long what is typed may be in one page alone. */
const longestAlone = 2_500

/** Pages give other ids to paragraphs whose ids can't be any. */
const namesOf = (author: string): Names => ({ ...freshNames(author), id: newId })

interface Seat {
  machine: Machine
  hand: Hand
}

type Act = (storm: Storm, seat: Seat, choose: Choose) => string | Promise<string | undefined> | undefined

const fine = (choose: Choose): Weather => ({ delay: () => 1 + choose(30), isSilent: false })

const acts: readonly (readonly [weight: number, act: Act])[] = [
  [
    60,
    async (storm, { machine, hand }, choose) => {
      const { db } = machine
      if (!machine.writes || !db?.document) return undefined
      const ops = randomEdit(db, { ...hand, choose })
      storm.letters.type(ops, storm.clock.now)
      storm.letters.takeAway(db, ops)
      await machine.edit(ops)
      return `writes ${JSON.stringify(ops)}`
    },
  ],
  [
    5,
    async ({ manner }, { machine }, choose) => {
      if (manner !== 'anything' || !machine.writes) return undefined
      const stack = pick(choose, ['undo', 'undo', 'redo'] as const)
      await machine.send(stack, {})
      return stack
    },
  ],
  [
    5,
    (_storm, { machine }, choose) => {
      if (!machine.line) return undefined
      const notices = { page: choose(4) > 0, server: choose(2) === 0 }
      machine.line.cut(notices)
      return `loses the line, and ${notices.page ? '' : 'not '}notices`
    },
  ],
  [
    5,
    (_storm, { machine }) => {
      machine.isOffline = !machine.isOffline
      if (machine.isOffline) machine.line?.cut({ page: true, server: false })
      return machine.isOffline ? 'is offline' : 'is online'
    },
  ],
  [
    4,
    async (storm, { machine }, choose) => {
      if (machine.system) await storm.kill(machine, choose)
      else await machine.start()
      return machine.system ? 'starts' : 'is killed'
    },
  ],
  [
    2,
    ({ house, clock }, _seat, choose) => {
      if (!house.isUp) return undefined
      house.kill(choose(4) > 0)
      clock.after(choose(3_000), () => house.start(), clock)
      return 'finds the server killed'
    },
  ],
]

/** The first place at which two documents differ. */
function difference(one: unknown, other: unknown, place = ''): string {
  const [a, b] = [one, other].map((value) => normalForm(value) as Record<string, unknown> | undefined)
  const keys = [a, b].every((value) => typeof value === 'object') ? Object.keys({ ...a, ...b }) : []
  const key = keys.find((each) => !sameDocument(a![each] as Document, b![each] as Document))
  return key ? difference(a![key], b![key], `${place}/${key}`) : `${place}: ${JSON.stringify(a)}, ${JSON.stringify(b)}`
}

const wholeWeight = acts.reduce((sum, [weight]) => sum + weight, 0)

function anyAct(choose: Choose): Act {
  let chance = choose(wholeWeight)
  return acts.find(([weight]) => (chance -= weight) < 0)![1]
}

/** Mostly the next thing follows soon, now and then after a while. */
const pauses = [0, 0, 5, 20, 50, 100, 300, 1_000, 4_000, 12_000]

export interface Case {
  seed: number
  /** Which steps are taken; all unless said otherwise. */
  steps?: readonly number[]
}

export const allSteps = Array.from({ length: 60 }, (_, index) => index)

/** Real pages and a real server in one process, with time, lines and disks that the case decides about. */
class Storm {
  readonly clock: Clock
  readonly house: House
  readonly letters = new Letters()
  readonly manner: keyof typeof manners
  readonly seats: readonly Seat[]
  readonly road: string[] = []

  constructor(private readonly seed: number) {
    const choose = seededChoices(seed)
    this.clock = new Clock(seededChoices(seed ^ 0x5bd1e995))
    this.clock.install()
    emptyDisks()
    this.house = new House(this.clock)
    this.manner = pick(choose, ['typing', 'deleting', 'anything'] as const)
    const document: Document = { ...randomDocument({ choose, names: namesOf('A') }), migration: currentMigration }
    this.letters.begin(document)
    const people = 2 + choose(2)
    const writers = this.house.settle(people, document)
    this.seats = Array.from({ length: people + choose(2) }, (_, index): Seat => {
      const name = String.fromCodePoint('B'.codePointAt(0)! + index)
      const machine = new Machine(name, writers[index % people]!, this.clock, this.house, () => fine(choose))
      return { machine, hand: { choose, names: namesOf(name), ...manners[this.manner] } }
    })
  }

  async run(steps: readonly number[]): Promise<string | undefined> {
    for (const { machine } of this.seats) await machine.start()
    await this.clock.pass(500)
    for (const step of steps) {
      const choose = seededChoices(Math.imul(this.seed, 0x9e3779b1) + step)
      const seat = pick(choose, this.seats)
      const done = await anyAct(choose)(this, seat, choose)
      if (done) this.road.push(`${step}: ${seat.machine.name} ${done}`)
      await this.clock.pass(pick(choose, pauses))
    }
    return (await this.settle()) ?? this.problem()
  }

  /** What the page alone knew may be lost, if it was typed in the last moment. */
  async kill(machine: Machine, choose: Choose): Promise<void> {
    const { syncSession, ui } = machine.db!
    const unsent = new Set(lettersIn([syncSession?.inFlight?.ops, syncSession?.pending, ui.localWork?.writeBuffer]))
    machine.kill(() => choose(2) === 0)
    const stored = new Set(lettersIn((await machine.storedWork())?.syncSession))
    const { typed, mayBeLost } = this.letters
    for (const letter of unsent)
      if (!stored.has(letter) && typed.get(letter)! > this.clock.now - longestAlone) mayBeLost.add(letter)
  }

  /** Everybody comes back, the lines hold, and it stays so until nothing moves any more. */
  async settle(): Promise<string | undefined> {
    const { clock, house, seats } = this
    for (let round = 0, quiet = 0; round < 200; round++) {
      house.start()
      for (const { machine } of seats) {
        machine.isOffline = false
        if (machine.db?.ui.syncError?.shown) await this.kill(machine, () => 0)
        if (!machine.system) await machine.start()
      }
      await clock.pass(1_000)
      // What was the last to arrive is still told to the others.
      quiet = seats.every(({ machine }) => machine.rests) ? quiet + 1 : 0
      if (quiet === 2) return undefined
    }
    return seats.find(({ machine }) => !machine.rests)!.machine.unrest
  }

  problem(): string | undefined {
    const { house, seats, letters } = this
    for (const { machine } of seats) {
      const [report] = machine.reports.filter(({ kind }) => /fork|crash|failed|invalid|error/.test(kind))
      if (report) return `${machine.name} reports ${report.kind}: ${report.error}`
      if (machine.db?.fatalError) return `${machine.name}: ${machine.db.fatalError.message}`
      if (!sameDocument(machine.db?.document, house.document))
        return `${machine.name} has another document: ${difference(machine.db?.document, house.document)}`
    }
    if (house.faults[0]) return house.faults[0]
    if (!sameDocument(new DraftLogs(house.store).document(house.draftId), house.document))
      return 'the server has stored another document'
    if (house.document.order.length === 0) return 'the script has no line to write in'
    const wrongLetter = this.manner === 'anything' ? undefined : letters.problem(house.document)
    return damages(house.document)[0] ?? wrongLetter
  }

  end(): void {
    this.house.close()
    this.clock.uninstall()
  }
}

export interface Outcome {
  problem?: string
  /** What happened, step by step. */
  road: readonly string[]
}

export async function tryCase({ seed, steps = allSteps }: Case): Promise<Outcome> {
  const storm = new Storm(seed)
  try {
    return { problem: await storm.run(steps), road: storm.road }
  } catch (error) {
    return { problem: error instanceof Error ? error.stack : String(error), road: storm.road }
  } finally {
    storm.end()
  }
}

/** The shortest road to a fault that leaving steps out leads to. */
export async function shortest(seed: number): Promise<Outcome> {
  let steps = allSteps
  let found = await tryCase({ seed, steps })
  for (let size = steps.length >> 1; size > 0; size >>= 1)
    for (let place = 0; place < steps.length; ) {
      const fewer = steps.toSpliced(place, size)
      const outcome = await tryCase({ seed, steps: fewer })
      if (outcome.problem) [steps, found] = [fewer, outcome]
      else place += size
    }
  return found
}
