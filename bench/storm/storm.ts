import { type Choose, pick, seededChoices } from '#domain/choices'
import type { AnchorCopy } from '#domain/comments'
import { currentMigration, type Document } from '#domain/document'
import { newId } from '#domain/ids'
import type { ParagraphOp } from '#domain/operations'
import { manners } from '#domain/operations/simulation'
import { lettersIn } from '#domain/operations/simulation/private-letters'
import {
  freshNames,
  type Hand,
  type Names,
  randomDocument,
  randomEdit,
} from '#domain/operations/simulation/random-edits'
import { damages, normalForm, sameDocument } from '#domain/operations/simulation/sound'
import { DraftLogs } from '#server/sync/draft-logs'
import { Browser, lendLocks } from './browser'
import { anyGap, type Gap, isMisplaced } from './carets'
import { Clock } from './clock'
import { commentedParagraph, lostComment } from './comments'
import { askDisk, emptyDisks } from './disk'
import { House } from './house'
import { Letters, lettersTyped } from './letters'
import type { Weather } from './line'
import { Machine } from './machine'

/*
 * A storm is one case: several people write in one script, each on a machine (`machine.ts`) with a real page and a disk that
 * outlives it, and the house (`house.ts`) is the real server with its database. Between them are lines (`line.ts`). The clock
 * (`clock.ts`) has all that is to happen, and each task belongs to a page or to the server: whoever is killed loses theirs.
 *
 * A step is one of the `acts` below, on one machine, followed by a pause. It takes its chances from the seed and its own
 * number, so others can be left out without changing it. In the end everybody comes back on good lines, and `problem` says
 * what must be true then. A new kind of trouble is an entry in `acts`.
 */

/** Without them, what was typed between two letters stays between them. */
const isMove = ([kind, params]: ParagraphOp) => kind === 'paragraphs/move' || 'orderOnly' in params

/** How long what is typed may be in one page alone. */
const longestAlone = 2_500

/** Pages give other ids to paragraphs whose ids can't be any. */
const namesOf = (author: string): Names => ({ ...freshNames(author), id: newId })

interface Seat {
  machine: Machine
  hand: Hand
}

type Act = (storm: Storm, seat: Seat, choose: Choose) => string | Promise<string | undefined> | undefined

const calm = (): Weather => ({ delay: () => 5, isSilent: false })

/** Most lines are fast, some take their time, and on a few an answer comes after minutes. */
function anyWeather(choose: Choose): Weather {
  const longest = pick(choose, [30, 30, 30, 1_000, 5_000, 60_000])
  return { delay: () => 1 + choose(longest), isSilent: false }
}

const acts: Readonly<Record<string, readonly [weight: number, act: Act]>> = {
  write: [
    60,
    async (storm, { machine, hand }, choose) => {
      const { db } = machine
      if (!machine.writes || !db?.document) return undefined
      const ops = randomEdit(db, { ...hand, choose })
      if (ops.length === 0) return undefined
      if (storm.isOrdered && ops.some(isMove)) return undefined
      await machine.edit(ops)
      // Others see by that where the writer is.
      storm.carets.delete(machine)
      // While its work is handed over, a page takes nothing.
      if (machine.db?.document === db.document) return undefined
      storm.letters.type(ops, { at: storm.clock.awake, by: machine.name })
      storm.letters.place(db, ops)
      storm.letters.takeAway(db, ops)
      return `writes ${JSON.stringify(ops)}`
    },
  ],
  undo: [
    5,
    async ({ manner }, { machine }, choose) => {
      if (manner !== 'anything' || !machine.writes) return undefined
      const stack = pick(choose, ['undo', 'undo', 'redo'] as const)
      await machine.send(stack, {})
      return stack
    },
  ],
  comment: [
    5,
    (storm, { machine }, choose) => {
      const { document, env } = machine.db ?? {}
      // Comments go out over the line, behind what was written before.
      const anchor = document && env?.connected && machine.rests && commentedParagraph(document, choose)
      if (!anchor) return undefined
      storm.comments.push({ by: machine, anchor })
      return `comments on ${anchor.content.text}`
    },
  ],
  caret: [
    5,
    async (storm, { machine }, choose) => {
      const { db, writer } = machine
      const place = storm.remembersCarets && db?.document && machine.writes && anyGap(db.document, choose)
      // A second machine of theirs has another one.
      const isOnly = storm.seats.every((seat) => seat.machine === machine || seat.machine.writer !== writer)
      if (!place || !isOnly) return undefined
      await machine.send('send-selection', { topic: db.topic, selection: place.selection })
      storm.carets.set(machine, place.gap)
      return `has the caret between ${place.gap.join(' and ')}`
    },
  ],
  cut: [
    5,
    (_storm, { machine }, choose) => {
      if (!machine.line) return undefined
      const notices = { page: choose(4) > 0, server: choose(2) === 0 }
      machine.line.cut(notices)
      return `loses the line, and ${notices.page ? '' : 'not '}notices`
    },
  ],
  offline: [
    5,
    (_storm, { machine }) => {
      machine.isOffline = !machine.isOffline
      if (machine.isOffline) machine.line?.cut({ page: true, server: false })
      return machine.isOffline ? 'is offline' : 'is online'
    },
  ],
  disk: [
    3,
    ({ clock }, { machine }, choose) => {
      const [share, time] = [1 + choose(4), pick(choose, [50, 300, 2_000, 30_000])]
      const end = clock.now + time
      machine.refuses = () => clock.now < end && choose(4) < share
      machine.browser.hadTrouble = true
      return `has a disk that refuses ${share} of 4 writes for ${time} ms`
    },
  ],
  crash: [
    2,
    async (storm, seat, choose) => {
      const { machine } = seat
      if (!machine.writes) return undefined
      machine.line?.cut({ page: true, server: false })
      await storm.clock.pass(10 + 10 * machine.disk.longest)
      machine.browser.hadTrouble = true
      machine.refuses = () => choose(3) === 0
      const [, write] = acts['write']!
      for (let count = 2 + choose(4); count > 0; count--) {
        await write(storm, seat, choose)
        await storm.clock.pass(choose(4))
      }
      await storm.kill(machine, choose)
      machine.refuses = () => false
      return 'writes a little without a line, and is killed while the disk refuses some of it'
    },
  ],
  flicker: [
    4,
    async (storm, seat, choose) => {
      const { machine } = seat
      // So the line is back before the disk has what is to leave.
      machine.disk.longest ||= 200
      const [, write] = acts['write']!
      for (let count = 2 + choose(4); count > 0 && machine.writes; count--) {
        await write(storm, seat, choose)
        machine.line?.cut({ page: true, server: choose(2) === 0 })
        await write(storm, seat, choose)
        await storm.clock.pass(choose(1_000))
      }
      if (!machine.writes) return undefined
      await storm.kill(machine, choose)
      return 'writes with a slow disk while the line comes and goes, and is killed'
    },
  ],
  loseDisk: [1, async (_storm, { machine }) => ((await machine.loseDisk()) ? 'has its disk taken away' : undefined)],
  kill: [
    5,
    async (storm, { machine }, choose) => {
      if (machine.system) await storm.kill(machine, choose)
      else await machine.start()
      return machine.system ? 'starts' : 'is killed'
    },
  ],
  sleep: [
    3,
    ({ clock, windowsOf }, { machine }) => {
      if (!machine.system) return undefined
      for (const { line, system } of windowsOf(machine)) {
        line?.cut({ page: false, server: false })
        if (system) clock.sleep(system)
      }
      return 'falls asleep'
    },
  ],
  killServer: [
    2,
    ({ house, clock }, _seat, choose) => {
      if (!house.isUp) return undefined
      house.kill(choose(4) > 0)
      clock.after(choose(3_000), () => house.start(), clock)
      return 'finds the server killed'
    },
  ],
  powerFailure: [
    2,
    ({ house, clock }, _seat, choose) => {
      if (!house.isUp) return undefined
      house.loseDisk()
      clock.after(choose(10_000), () => house.start(), clock)
      return 'finds the server without power'
    },
  ],
  merge: [
    3,
    async ({ house, manner }, { machine, hand }, choose) => {
      // Whoever decides against a text takes it away.
      if (manner !== 'anything' || !house.isUp) return undefined
      const { writer } = machine
      const { copyId } = house
      if (!copyId) await house.copy(writer)
      else if (choose(3) > 0)
        await house.writeInCopy(writer, copyId, (document) => randomEdit({ document }, { ...hand, choose }))
      else {
        const decide = () => pick(choose, ['keep', 'drop', 'alt', 'alt-master'] as const)
        await house.merge(writer, copyId, { conflict: decide(), other: decide() })
        return 'merges the copy'
      }
      return copyId ? 'writes in the copy' : 'makes a copy'
    },
  ],
  revoke: [
    0.3,
    async (storm, { machine }) => {
      const { house, seats } = storm
      const [owner] = seats
      if (!house.isUp || machine.writer === owner!.machine.writer || house.out.has(machine.writer.accountId))
        return undefined
      await house.revoke(owner!.machine.writer, machine.writer)
      return 'loses the right'
    },
  ],
  hour: [
    0.3,
    async ({ clock }) => {
      await clock.pass(3_600_000)
      return 'waits for an hour'
    },
  ],
  month: [
    0.3,
    ({ clock }) => {
      clock.leap(30 * 24 * 3_600_000)
      return 'comes back after a month, in which all machines slept'
    },
  ],
}

type Climate = readonly (readonly [weight: number, act: Act])[]

/** Each case knows some things that others don't, and some of them happen all the time: so rare ones meet. */
const anyClimate = (choose: Choose): Climate =>
  Object.values(acts).map(([weight, act]) => [weight * pick(choose, [0, 1, 1, 4]) + 0.01, act])

function anyAct(climate: Climate, choose: Choose): Act {
  const whole = climate.reduce((sum, [weight]) => sum + weight, 0)
  let chance = (choose(10_000) / 10_000) * whole
  return climate.find(([weight]) => (chance -= weight) < 0)![1]
}

/** The first place at which two documents differ. */
function difference(one: unknown, other: unknown, place = ''): string {
  const [a, b] = [one, other].map((value) => normalForm(value) as Record<string, unknown> | undefined)
  const keys = [a, b].every((value) => typeof value === 'object') ? Object.keys({ ...a, ...b }) : []
  const key = keys.find((each) => !sameDocument(a![each] as Document, b![each] as Document))
  return key ? difference(a![key], b![key], `${place}/${key}`) : `${place}: ${JSON.stringify(a)}, ${JSON.stringify(b)}`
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
  readonly isOrdered: boolean
  /** A server that has forgotten what was changed last can't say where a caret is that was on its way meanwhile. */
  readonly remembersCarets: boolean
  readonly seats: readonly Seat[]
  readonly road: string[] = []
  comments: { by: Machine; anchor: AnchorCopy }[] = []
  /** Where people were last, who have written nothing since. */
  readonly carets = new Map<Machine, Gap>()
  readonly #climate: Climate
  /** From now on nothing gets in anybody's way. */
  #isOver = false
  readonly #fetch = globalThis.fetch
  readonly #takeLocksBack = lendLocks()

  constructor(private readonly seed: number) {
    const choose = seededChoices(seed)
    this.clock = new Clock(seededChoices(seed ^ 0x5bd1e995))
    this.clock.install()
    emptyDisks(this.clock)
    // Mostly so little that it has to read what somebody missed.
    const memory = pick(choose, [1, 3, 10, 500])
    this.remembersCarets = memory >= 10
    this.house = new House(this.clock, memory, () => pick(choose, [5, 40, 500, 3_000]))
    askDisk(() => this.machineOf(this.clock.owner)?.refuses() ?? false)
    globalThis.fetch = ((path: string, { body }: RequestInit = {}) =>
      this.machineOf(this.clock.owner)!.fetch(path, String(body))) as typeof fetch
    this.#climate = anyClimate(choose)
    this.manner = pick(choose, ['typing', 'deleting', 'anything'] as const)
    this.isOrdered = this.manner === 'typing' && choose(2) === 0
    const document: Document = { ...randomDocument({ choose, names: namesOf('A') }), migration: currentMigration }
    this.letters.begin(document)
    const people = 2 + choose(2)
    const writers = this.house.settle(people, document)
    const browsers: Browser[] = []
    const disks: Machine['disk'][] = []
    this.seats = Array.from({ length: people + choose(2) }, (_, index): Seat => {
      const name = String.fromCodePoint('B'.codePointAt(0)! + index)
      const weather = (): Weather => {
        const { delay } = this.#isOver ? calm() : anyWeather(choose)
        return { delay: () => (this.#isOver ? calm().delay() : delay()), isSilent: false }
      }
      const longest = pick(choose, [0, 0, 0, 10, 100, 1_000])
      const own: Machine['disk'] = { longest, time: () => (this.#isOver ? 0 : choose(own.longest + 1)) }
      // Whoever writes on two machines may as well have two windows.
      const isWindow = index === people && choose(2) === 0
      const browser = isWindow ? browsers[0]! : new Browser(name, this.clock, choose(3) > 0)
      const disk = isWindow ? disks[0]! : own
      browsers.push(browser)
      disks.push(disk)
      const machine = new Machine(name, writers[index % people]!, this.clock, this.house, weather, disk, browser)
      return { machine, hand: { choose, names: namesOf(name), ...manners[this.manner] } }
    })
  }

  isOut = ({ writer }: Machine): boolean => this.house.out.has(writer.accountId)

  /** All that are open in the same browser. */
  windowsOf = ({ browser }: Machine): Machine[] =>
    this.seats.map(({ machine }) => machine).filter((other) => other.browser === browser)

  wake({ system, name }: Machine): void {
    if (system) this.letters.delay(name, this.clock.wake(system))
  }

  /** Another window of the browser has the script instead. */
  isElsewhere = (machine: Machine): boolean =>
    machine.hasLeft && this.windowsOf(machine).some((other) => other !== machine && other.system && !other.hasLeft)

  /**
   * A window without a disk, and without room for a copy, says that it can't keep what it has yet to send, where it must leave
   * the script to another one, or has lost the right.
   */
  hadNoPlace = (machine: Machine): boolean =>
    machine.browser.hadTrouble &&
    !machine.browser.hasStorage &&
    (this.windowsOf(machine).length > 1 || this.isOut(machine))

  machineOf = (owner: object | undefined): Machine | undefined =>
    this.seats?.find(({ machine }) => owner && machine.system === owner)?.machine

  async run(steps: readonly number[]): Promise<string | undefined> {
    for (const { machine } of this.seats) await machine.start()
    await this.clock.pass(500)
    for (const step of steps) {
      const choose = seededChoices(Math.imul(this.seed, 0x9e3779b1) + step)
      const seat = pick(choose, this.seats)
      const { system } = seat.machine
      const isAsleep = system && this.clock.isAsleep(system)
      if (isAsleep) for (const window of this.windowsOf(seat.machine)) this.wake(window)
      const done = isAsleep ? 'wakes' : await anyAct(this.#climate, choose)(this, seat, choose)
      if (done) this.road.push(`${step}: ${seat.machine.name} ${done}`)
      await this.clock.pass(pick(choose, pauses))
    }
    // A page that opens the draft may mend something in it.
    const restless =
      (await this.settle()) ?? (await this.#writeAroundCaret()) ?? (await this.#openAnew()) ?? (await this.settle())
    if (restless) return restless
    // What nobody takes any more lies where it was written, until it can be handed over.
    const left = this.seats.filter(({ machine }) => this.isOut(machine) || machine.browser.hadTrouble)
    const works: unknown[] = []
    for (const { machine } of left) works.push(await machine.storedWork())
    return this.problem(this.house.recoveries + JSON.stringify(works))
  }

  /** Somebody rests while the others write. */
  async #writeAroundCaret(): Promise<string | undefined> {
    const choose = seededChoices(this.seed + 1)
    const [resting, ...others] = [...this.seats].reverse()
    const [[, put], [, write]] = [acts['caret']!, acts['write']!]
    const placed = await put(this, resting!, choose)
    if (!placed) return undefined
    this.road.push(`at last ${resting!.machine.name} ${placed}`)
    for (let count = 6; count > 0; count--) {
      const writer = pick(choose, others)
      this.road.push(`${writer.machine.name} ${await write(this, writer, choose)}`)
      await this.clock.pass(pick(choose, [0, 2, 10]))
    }
    return this.settle()
  }

  /** A machine that has never had the draft gets it as it is. */
  async #openAnew(): Promise<string | undefined> {
    const { writer } = this.seats[0]!.machine
    const disk = { longest: 0, time: () => 0 }
    const fresh = new Machine(
      'fresh',
      writer,
      this.clock,
      this.house,
      calm,
      disk,
      new Browser('fresh', this.clock, true),
    )
    await fresh.start()
    await this.clock.pass(1_000)
    if (!fresh.rests) return fresh.unrest
    return sameDocument(fresh.db?.document, this.house.document) ? undefined : 'a fresh page has another document'
  }

  /** What the page alone knew may be lost, if it was typed in the last moment or the disk had refused to take it. */
  async kill(machine: Machine, choose: Choose): Promise<void> {
    const { syncSession, ui } = machine.db!
    const unsent = new Set(lettersIn([syncSession?.inFlight?.ops, syncSession?.pending, ui.localWork?.writeBuffer]))
    // What it had not sent yet leads the caret there later.
    this.carets.delete(machine)
    // The line of which somebody spoke may have been theirs alone.
    if (!machine.rests) this.comments = this.comments.filter(({ by }) => by !== machine)
    machine.kill(() => choose(2) === 0)
    // While another window is open, nobody but that one reads what lies there.
    const isAlone = this.windowsOf(machine).every(({ system }) => !system)
    const stored = new Set(isAlone ? lettersIn((await machine.storedWork())?.syncSession) : [])
    const { typed, mayBeLost } = this.letters
    const inOrder = lettersTyped([...(syncSession?.inFlight?.ops ?? []), ...(syncSession?.pending ?? [])].flat())
    const last = inOrder.findLastIndex((letter) => stored.has(letter))
    const missing = inOrder.slice(0, last + 1).find((letter) => !stored.has(letter))
    // What came behind a record that the disk refused is handed over alone.
    if (missing && this.manner !== 'anything' && !machine.browser.hadTrouble)
      this.house.faults.push(`${machine.name} has stored what came after ${missing}, but not that`)
    // Where another window's record lies, words have no place before they are sent. Without a line the page says so.
    const safe =
      machine.browser.hadTrouble || ui.diskTaken
        ? Number.NEGATIVE_INFINITY
        : this.clock.awake - longestAlone - 40 * machine.disk.longest
    // The disk may have had no time for what another window had just taken over.
    const late = machine.hasLeft ? this.letters.typedOn(machine.name, safe) : []
    // What was typed in a copy came here with a merge.
    for (const letter of [...unsent, ...late])
      if (!stored.has(letter) && (typed.get(letter)?.at ?? safe) > safe) mayBeLost.add(letter)
  }

  /** Everybody comes back, the lines hold, and it stays so until nothing moves any more. */
  async settle(): Promise<string | undefined> {
    this.#isOver = true
    const { clock, house, seats } = this
    const restless = () =>
      seats.find(({ machine }) => !(this.isOut(machine) ? machine.hasLeft : machine.rests || this.isElsewhere(machine)))
    for (let round = 0, quiet = 0; round < 200; round++) {
      house.start()
      for (const { machine } of seats) {
        machine.isOffline = false
        machine.refuses = () => false
        this.wake(machine)
        if (machine.db?.ui.syncError?.shown) await this.kill(machine, () => 0)
        if (!machine.system) await machine.start()
        // On a line that was too slow the page had given up.
        else if (machine.hasLeft && !this.isOut(machine) && !this.isElsewhere(machine)) await machine.open()
      }
      await clock.pass(1_000)
      // What was the last to arrive is still told to the others.
      quiet = restless() || house.isBusy ? 0 : quiet + 1
      if (quiet === 2) return undefined
    }
    return restless()?.machine.unrest ?? 'something is on its way for ever'
  }

  problem(handedOver: string): string | undefined {
    const { house, seats, letters } = this
    for (const { machine } of seats)
      if (this.hadNoPlace(machine)) for (const letter of letters.typedOn(machine.name, 0)) letters.mayBeLost.add(letter)
    for (const { machine } of seats) {
      if (this.isOut(machine)) continue
      // Of a record that the disk refused only what came after it may be there, and is handed over.
      const isExpected = (kind: string) =>
        machine.browser.hadTrouble && /^drafts--wip-no-(base|draft)-id-crash$/.test(kind)
      const report = machine.reports.find(
        ({ kind }) => /fork|crash|failed|invalid|error/.test(kind) && !isExpected(kind),
      )
      if (report) return `${machine.name} reports ${report.kind}: ${report.error}`
      if (machine.db?.fatalError) return `${machine.name}: ${machine.db.fatalError.message}`
      if (!this.isElsewhere(machine) && !sameDocument(machine.db?.document, house.document))
        return `${machine.name} has another document: ${difference(machine.db?.document, house.document)}`
    }
    if (house.faults[0]) return house.faults[0]
    if (!sameDocument(new DraftLogs(house.store).document(house.draftId), house.document))
      return 'the server has stored another document'
    if (house.document.order.length === 0) return 'the script has no line to write in'
    const wrongLetter =
      this.manner === 'anything' ? undefined : letters.problem(house.document, handedOver, this.isOrdered)
    // Whoever replaces a whole text leaves nothing that a comment could hold on to.
    const comments = this.comments.flatMap(({ by, anchor }) => (this.isOut(by) ? [] : anchor))
    const lost = this.manner === 'anything' ? undefined : lostComment(house, comments)
    return damages(house.document)[0] ?? wrongLetter ?? lost ?? this.#misplacedCaret()
  }

  /** Where somebody takes the text around it away, a caret goes elsewhere, also if the text comes back. */
  #misplacedCaret(): string | undefined {
    if (this.manner !== 'typing') return undefined
    for (const [{ name, writer }, gap] of this.carets)
      for (const { machine } of this.seats) {
        const seen = machine.db?.ui.remoteSelections?.[writer.accountId]
        if (seen && machine.writer !== writer && machine.db?.document && isMisplaced(machine.db.document, gap, seen))
          return `${machine.name} sees the caret of ${name} elsewhere than between ${gap.join(' and ')}: ${JSON.stringify(seen)}`
      }
    return undefined
  }

  end(): void {
    globalThis.fetch = this.#fetch
    this.#takeLocksBack()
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
