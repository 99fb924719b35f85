import { newId } from '#domain/ids'
import type { Id } from '#protocol'
import { type Mail, type MailCarrier, Undeliverable } from '../adapters/mail'
import { logger } from '../log'
import { eachInTurn } from '../pace'
import type { Seal } from '../seal'
import type { MailRow } from '../store/rows'
import type { Store } from '../store/store'
import { Turns } from '../turns'

const log = logger('mail')

const minute = 60_000
const day = 24 * 60 * minute
/** Mail servers that turn somebody away for the moment want to be asked ever more seldom. */
const longestPause = day / 4
/** How often the ones that were turned away are looked through. */
const oftenEnough = minute / 4
/** A mail server may hesitate over one address for minutes. */
const longestTurn = minute / 4
const pauseAfter = (tries: number): number => Math.min(minute * 2 ** tries, longestPause)

/** A clock that was set back leaves tries for a time that is far off. */
const due = 'failedAt IS NULL AND nextTryAt NOT BETWEEN ? AND ? ORDER BY rowid'

const reportWaiting = (error: unknown) => log.error('emails have to wait', error)

/** Emails lie in the database until somebody has taken them, whatever happens to this server meanwhile. */
export class Mailer {
  private readonly turns: Turns
  /** Being tried, or waiting for their turn. */
  private readonly underWay = new Map<Id, Promise<void>>()
  /** Nobody may get them again, also where a full disk still holds them. */
  private readonly taken = new Set<Id>()
  /** Written since the last way to the disk began. */
  private fresh: { onDisk?: Promise<void>; ids: Id[] } = { ids: [] }
  private timer?: NodeJS.Timeout
  private hasEnded = false

  constructor(
    private readonly store: Store,
    private readonly seal: Seal,
    private readonly carrier: MailCarrier,
  ) {
    this.turns = new Turns(carrier.atOnce, longestTurn)
  }

  /** They stay on this machine; people are told so. */
  get isOutbox(): boolean {
    return this.carrier.isOutbox === true
  }

  /** Stored with all else that the work at hand writes, and on its way when that is on the disk. `state` knows it by the answer. */
  send(mail: Mail, worthFor = 4 * day): Id {
    const [id, createdAt] = [newId(), Date.now()]
    // What it says opens accounts.
    const sealed = this.seal.close(Buffer.from(JSON.stringify(mail)))
    this.store.insert('mails', {
      id,
      sealed,
      createdAt,
      worthUntil: createdAt + worthFor,
      tries: 0,
      nextTryAt: createdAt,
    })
    this.leave(id)
    return id
  }

  /** Nothing where somebody has taken it. */
  state(id: Id): 'waiting' | 'failed' | undefined {
    const row = this.taken.has(id) ? undefined : this.store.find('mails', id)
    return row && (row.failedAt === undefined ? 'waiting' : 'failed')
  }

  /** Goes on with those that the last start left behind, and tries again what was turned away. */
  begin(): void {
    const look = () => {
      for (const id of this.taken) this.forget(id)
      const now = Date.now()
      return this.tryEach(this.store.column('mails', 'id', due, now + 1, now + longestPause))
    }
    const lookSafely = () => void Promise.resolve().then(look).catch(reportWaiting)
    this.timer = setInterval(lookSafely, oftenEnough)
    lookSafely()
  }

  /** Settled when none is half out of the house; the others leave after the next start. */
  async end(): Promise<void> {
    this.hasEnded = true
    clearInterval(this.timer)
    await Promise.all(this.underWay.values())
  }

  /** What it tells of has to be there when it's read. */
  private leave(id: Id): void {
    const onDisk = this.store.onDisk()
    if (onDisk !== this.fresh.onDisk) {
      const { ids } = (this.fresh = { onDisk, ids: [] })
      onDisk.then(() => this.tryEach(ids)).catch(reportWaiting)
    }
    this.fresh.ids.push(id)
  }

  private async tryEach(ids: readonly Id[]): Promise<void> {
    await eachInTurn(ids, (id) => {
      if (this.underWay.has(id) || this.taken.has(id)) return
      const trying = this.turns.take(() => this.tryOne(id)).catch(reportWaiting)
      this.underWay.set(id, trying)
      void trying.then(() => this.underWay.delete(id))
    })
  }

  private async tryOne(id: Id): Promise<void> {
    const row = this.hasEnded || this.store.isClosed ? undefined : this.store.find('mails', id)
    if (!row) return
    if (row.worthUntil < Date.now()) return this.giveUp(row, 'nobody took it in time')
    // Noted first: what can't be noted, as on a full disk, would leave again and again.
    this.store.update('mails', id, { tries: row.tries + 1, nextTryAt: Date.now() + pauseAfter(row.tries) })
    try {
      await this.carrier.carry({ ...row, ...this.read(row) })
    } catch (error) {
      const { message } = error as Error
      if (error instanceof Undeliverable) this.giveUp(row, message)
      else if (!this.hasEnded) log.warn(`an email is tried again later: ${message}`)
      return
    }
    this.taken.add(id)
    this.forget(id)
    await this.store.onDisk()
  }

  private read({ sealed }: MailRow): Mail {
    try {
      return JSON.parse(this.seal.open(sealed).toString())
    } catch {
      throw new Undeliverable('it was closed with another key')
    }
  }

  private addressee(row: MailRow): string {
    try {
      return `the email to ${this.read(row).to}`
    } catch {
      return 'an email'
    }
  }

  private forget(id: Id): void {
    if (this.store.isClosed) return
    this.store.remove('mails', 'id = ?', id)
    this.taken.delete(id)
  }

  /** Whoever sent it can see that; what it said is gone. */
  private giveUp(row: MailRow, reason: string): void {
    if (this.store.isClosed) return
    log.error(`${this.addressee(row)} never arrived: ${reason}`)
    this.store.update('mails', row.id, { failedAt: Date.now(), sealed: '' })
  }
}
