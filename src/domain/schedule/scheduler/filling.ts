/** Strips that lie on one day, one behind the other. Sets, places and people have numbers here; none is -1. */
export interface Piece {
  /** All that they take, with the ways between them. */
  minutes: number
  /** Day is 1, night 2, by bits: what has both is 3, and what is neither 0. */
  light: number
  firstSet: number
  lastSet: number
  firstPlace: number
  lastPlace: number
  /** How often one goes elsewhere between them. */
  changes: number
  cast: readonly number[]
  /** The days on which all can come; nothing: every one. */
  days: readonly boolean[] | undefined
}

/** What is free on a day. */
export interface Room {
  minutes: number
  /** What lies there already, in front of all that comes. */
  taken: Piece
  /** Nothing does: a strip that is longer than any day may have it. */
  isFree: boolean
}

export interface Film {
  /** What stays together: one piece, or several where it doesn't go into a day. */
  groups: readonly (readonly Piece[])[]
  rooms: readonly Room[]
  dayLength: number
  /** From one set to another, in minutes. */
  ways: readonly (readonly number[])[]
  /** Person → the first and the last day on which they are needed already. */
  engaged: readonly Engagement[]
}

export type Engagement = readonly [from: number, to: number]

export const notEngaged: Engagement = [2 ** 30, -1]

/** What producers pay for. */
export interface Sums {
  days: number
  /** From one place to another, also overnight. */
  changes: number
  /** Of the cast: each one's shooting days from the first to the last. */
  paidDays: number
  /** Days that begin by day after a night, so that nobody has slept. */
  sleepless: number
  /** Groups whose people can't come on any day that is left. */
  lost: number
}

/** Where each list begins when all of them lie in one. */
function startsOf(lists: readonly (readonly unknown[])[]): Int32Array {
  const starts = new Int32Array(lists.length + 1)
  for (const [index, { length }] of lists.entries()) starts[index + 1] = starts[index]! + length
  return starts
}

/** Where a day begins: in front of which group, coming from where and after what light, and the sums up to there. */
interface DayStart {
  day: number
  place: number
  light: number
  changes: number
  sleepless: number
}

const firstStart: DayStart = { day: 0, place: -1, light: 0, changes: 0, sleepless: 0 }

/**
 * Lays the groups of a film into its days: the next one goes on the same day where it fits, else on a later one. The
 * search does so ten thousand times, so all that is walked through lies in flat lists.
 */
export class Filling {
  /** Piece → its day. */
  readonly days: Int32Array
  /** The pieces as they lie one behind the other. */
  readonly sequence: Int32Array
  lost: number[] = []
  sums: Sums = { days: 0, changes: 0, paidDays: 0, sleepless: 0, lost: 0 }

  private readonly pieces: readonly Piece[]
  private readonly firstPiece: Int32Array
  private readonly cast: Int32Array
  private readonly firstOfCast: Int32Array
  private readonly engagedFrom: Int32Array
  private readonly engagedTo: Int32Array
  private readonly from: Int32Array
  private readonly to: Int32Array
  private readonly lastTaken: number
  /** From this day on all are the same. */
  private readonly firstAlike: number
  private readonly hasDates: boolean
  /** Whoever waits longer waits for ever. */
  private readonly lastDate: number

  /** What `run` has found, by the place of the group that begins the day. Nobody was waiting for it. */
  private starts: (DayStart | undefined)[] = []
  private found = this.sums
  private readonly foundFrom: Int32Array
  private readonly foundTo: Int32Array

  private waiting: number[] = []
  private hasWaited = false
  private laid = 0
  private day = 0
  private lastDay = 0
  private left = 0
  private light = 0
  private lightBefore = 0
  private isFree = true
  private set = -1
  private place = -1
  private changes = 0
  private sleepless = 0

  constructor(private readonly film: Film) {
    this.pieces = film.groups.flat()
    this.firstPiece = startsOf(film.groups)
    this.cast = Int32Array.from(this.pieces.flatMap(({ cast }) => cast))
    this.firstOfCast = startsOf(this.pieces.map(({ cast }) => cast))
    this.days = new Int32Array(this.pieces.length)
    this.sequence = new Int32Array(this.pieces.length)
    this.engagedFrom = Int32Array.from(film.engaged, ([from]) => from)
    this.engagedTo = Int32Array.from(film.engaged, ([, to]) => to)
    this.from = new Int32Array(film.engaged.length)
    this.to = new Int32Array(film.engaged.length)
    this.foundFrom = new Int32Array(film.engaged.length)
    this.foundTo = new Int32Array(film.engaged.length)
    this.lastTaken = film.rooms.findLastIndex(({ taken }) => taken.firstPlace >= 0)
    const usual = film.rooms.at(-1)?.minutes
    this.firstAlike = 1 + film.rooms.findLastIndex(({ isFree, minutes }) => !isFree || minutes !== usual)
    this.hasDates = this.pieces.some(({ days }) => days !== undefined)
    this.lastDate = this.pieces.reduce((last, { days }) => Math.max(last, days?.lastIndexOf(true) ?? -1), -1)
  }

  run(order: Int32Array): void {
    this.begin(firstStart)
    this.starts = [this.dayStart()]
    this.layFrom(order, 0, (next) => {
      if (!this.hasWaited) this.starts[next] = this.dayStart()
      return false
    })
    this.sums = this.sumsNow()
    this.found = this.sums
    this.foundFrom.set(this.from)
    this.foundTo.set(this.to)
  }

  /**
   * The sums for an order that differs from the one of the last `run` only from `start` up to `end`. The days before are
   * as they were, and so are those behind as soon as one begins as it did then.
   */
  sumsOfChange(order: Int32Array, start: number, end: number): Sums {
    if (this.found.lost > 0) return this.sumsOf(order)
    let first = Math.max(0, start - 1)
    while (!this.starts[first]) first--
    const begin = start === 0 ? firstStart : this.starts[first]!
    this.begin(begin)
    const known = this.starts[this.layFrom(order, first, (next) => next >= end && this.isAsIn(this.starts[next]))]
    // Where the others of those who work no more have their days isn't known.
    if (!known && this.waiting.length > 0) return this.sumsOf(order)
    const later = known ? this.day - known.day : 0
    for (let person = 0; person < this.to.length; person++) {
      const from = this.foundFrom[person]!
      const to = this.foundTo[person]!
      if (from < begin.day) this.from[person] = from
      else if (known && from >= known.day) this.from[person] = from + later
      if (known && to >= known.day) this.to[person] = to + later
      else if (to < begin.day) this.to[person] = to
    }
    const sums = this.sumsNow()
    if (!known) return sums
    return {
      days: this.found.days + later,
      changes: sums.changes + this.found.changes - known.changes,
      paidDays: sums.paidDays,
      sleepless: sums.sleepless + this.found.sleepless - known.sleepless,
      lost: 0,
    }
  }

  private sumsOf(order: Int32Array): Sums {
    this.begin(firstStart)
    this.layFrom(order, 0, () => false)
    return this.sumsNow()
  }

  private dayStart(): DayStart {
    const { day, place, lightBefore: light, changes, sleepless } = this
    return { day, place, light, changes, sleepless }
  }

  private isAsIn(start: DayStart | undefined): boolean {
    if (!start || this.hasWaited) return false
    const { day, place, light } = start
    const hasSameDays = this.day === day || (!this.hasDates && Math.min(this.day, day) >= this.firstAlike)
    return hasSameDays && this.place === place && this.lightBefore === light
  }

  private begin({ day, place, light, changes, sleepless }: DayStart): void {
    this.from.set(this.engagedFrom)
    this.to.set(this.engagedTo)
    if (this.waiting.length > 0) this.waiting = []
    this.laid = 0
    this.lastDay = this.lastTaken
    this.lightBefore = 0
    this.light = light
    this.place = -1
    this.changes = 0
    this.sleepless = 0
    this.open(day)
    if (day === 0) return
    this.place = place
    this.changes = changes
    this.sleepless = sleepless
  }

  /** Until `isDone` says so, which is asked whenever a group begins a new day. Tells how far it came. */
  private layFrom(order: Int32Array, first: number, isDone: (next: number) => boolean): number {
    for (let next = first; next < order.length; next++) {
      const group = order[next]!
      while (!this.lays(group)) {
        if (this.pieces[this.firstPiece[group]!]!.days?.[this.day] === false || !this.openNext()) {
          this.waiting.push(group)
          break
        }
        if (isDone(next)) return next
      }
    }
    while (this.day < (this.waiting.length > 0 ? Math.max(this.lastDate, this.lastTaken) : this.lastTaken))
      if (!this.openNext()) break
    this.close()
    this.lost = this.waiting
    return order.length
  }

  private sumsNow(): Sums {
    const { lastDay, changes, sleepless } = this
    return { days: lastDay + 1, changes, paidDays: this.paidDays(), sleepless, lost: this.waiting.length }
  }

  /** Where a group begins. */
  dayOf = (group: number): number => this.days[this.firstPiece[group]!]!

  private paidDays(): number {
    let sum = 0
    for (let person = 0; person < this.to.length; person++)
      if (this.to[person]! >= 0) sum += this.to[person]! - this.from[person]! + 1
    return sum
  }

  private close(): void {
    if ((this.lightBefore & 2) !== 0 && (this.light & 1) !== 0) this.sleepless++
    this.lightBefore = this.light
  }

  private open(day: number): boolean {
    const room = this.film.rooms[day]
    if (!room) return false
    this.close()
    this.day = day
    this.left = room.minutes
    this.light = room.taken.light
    this.isFree = room.isFree
    this.set = room.taken.lastSet
    if (room.taken.firstPlace >= 0) this.goTo(room.taken)
    return true
  }

  /** Whoever couldn't come before is the first one. */
  private openNext(): boolean {
    this.hasWaited = this.waiting.length > 0
    if (!this.open(this.day + 1)) return false
    if (this.waiting.length > 0 && this.day <= this.lastDate)
      this.waiting = this.waiting.filter((group) => !this.lays(group))
    return true
  }

  private lays(group: number): boolean {
    const first = this.firstPiece[group]!
    const end = this.firstPiece[group + 1]!
    if (!this.laysPiece(first)) return false
    for (let piece = first + 1; piece < end; piece++)
      while (!this.laysPiece(piece)) if (!this.open(this.day + 1)) return false
    return true
  }

  private laysPiece(index: number): boolean {
    const { day } = this
    const piece = this.pieces[index]!
    if (piece.days?.[day] === false) return false
    const light = this.light | piece.light
    if (light === 3 && this.light !== 3 && piece.light !== 3) return false
    const way = this.set < 0 || piece.firstSet < 0 ? 0 : this.film.ways[this.set]![piece.firstSet]!
    if (piece.minutes + way > this.left && !(this.isFree && piece.minutes > this.film.dayLength)) return false
    this.left -= piece.minutes + way
    this.light = light
    this.isFree = false
    this.set = piece.lastSet
    this.goTo(piece)
    this.days[index] = day
    this.sequence[this.laid++] = index
    if (day > this.lastDay) this.lastDay = day
    const end = this.firstOfCast[index + 1]!
    for (let at = this.firstOfCast[index]!; at < end; at++) {
      const person = this.cast[at]!
      if (this.from[person]! > day) this.from[person] = day
      if (this.to[person]! < day) this.to[person] = day
    }
    return true
  }

  private goTo({ firstPlace, lastPlace, changes }: Piece): void {
    if (this.place !== firstPlace && this.place >= 0) this.changes++
    this.changes += changes
    this.place = lastPlace
  }
}
