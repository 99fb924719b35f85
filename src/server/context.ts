import { setImmediate as inTurn } from 'node:timers/promises'
import type { Edition, Id, Path, StateValues } from '#protocol'
import type { Sessions, Visitor } from './accounts/sessions'
import { networkOf, type Tries } from './accounts/tries'
import type { Addresses } from './adapters/addresses'
import type { Captcha } from './adapters/captcha'
import type { Forecasts } from './adapters/forecasts'
import type { Models } from './assistant/models'
import type { Exports } from './exports/exports'
import type { FreeSpace } from './free-space'
import { newsFor } from './held-news'
import { logger } from './log'
import type { Mailer } from './mail/mailer'
import { eachInTurn, inPieces } from './pace'
import type { Pictures } from './pictures/pictures'
import type { OutsideSite } from './providers/outside-sites'
import type { Providers } from './providers/providers'
import { Refusal } from './refusal'
import type { Farewells } from './scripts/farewells'
import type { UploadRoom } from './scripts/upload-room'
import type { Seal } from './seal'
import type { Settings } from './settings'
import type { Connection, Connections } from './socket/connections'
import type { AccountRow } from './store/rows'
import type { Store } from './store/store'
import type { DraftLogs } from './sync/draft-logs'
import type { Topics } from './sync/topics'
import { type RecordRef, readRecord, type Viewer } from './views'
import { readingTime } from './views/reading-time'
import type { Clips } from './voices/clips'
import type { Recordings } from './voices/recordings'
import type { Voices } from './voices/voices'
import type { Workers } from './workers/workers'

/** What the whole server shares. */
export interface Services {
  /** Which one people find here; it names the application in emails and pages. */
  edition: Edition
  /**
   * Where links in emails lead. Never to the address that a request names: whoever sends it would get the tokens of
   * whoever opens the email.
   */
  linkUrl: string
  store: Store
  sessions: Sessions
  connections: Connections
  drafts: DraftLogs
  topics: Topics
  farewells: Farewells
  mailer: Mailer
  exports: Exports
  pictures: Pictures
  clips: Clips
  recordings: Recordings
  voices: Voices
  models: Models
  uploadRoom: UploadRoom
  /** Bytes for what each account has sent that became no part of a script. */
  recoveryRoom: number
  freeSpace: FreeSpace
  addresses: Addresses
  forecasts: Forecasts
  captcha: Captcha
  providers: Providers
  sites: readonly OutsideSite[]
  seal: Seal
  /** Where long work is done, so that nobody waits for it but who asked. */
  workers: Workers
  /** What the month is called in which people write a whole text. */
  writingMonth: string
  sweepstakes: Settings['sweepstakes']
  /** Emails that one account may send to people it invites. */
  invitationsPerDay: number
  /** People without a part in the sender's works to whom one account may send papers. */
  strangersPerDay: number
  /** Failed tries to sign in or to guess a code. */
  tries: Tries
  /** Emails that an account has sent to an address which may be somebody else's. */
  letters: Tries
  /** People who signed up, by their networks. */
  signups: Tries
  /** Those who came by the link for guests, by link and network. */
  guests: Tries
}

const different = (records: readonly RecordRef[]): RecordRef[] => [
  ...new Map(records.map((record) => [record.join('/'), record])).values(),
]

const log = logger('news')

/** Pages that hear of a change before anything else is done. */
const toldAtOnce = 10

function failuresOf(work: () => void): unknown[] {
  try {
    work()
    return []
  } catch (error) {
    return [error]
  }
}

/**
 * Settled when all that was carried out before is on the disk and has been told. Many may arrive there at once. Each has
 * its answer before the next change is told: a page that still waits for its own would pass over what came after it.
 */
export async function ownTurn({ store }: Pick<Services, 'store'>): Promise<void> {
  await store.onDisk()
  await inTurn()
}

/** One request: who asks, and what it leads to beside its own answer. */
export class Context {
  private readonly records: RecordRef[] = []
  private readonly values: StateValues[number][] = []
  private readonly news: { people: ReadonlySet<Id>; records: readonly RecordRef[] }[] = []
  private readonly followUps: (() => void)[] = []
  private loaded?: AccountRow
  /** Set when the asker gets another session by this request; an empty token takes it away. */
  newSession?: { token: string; days: number; isAccounts?: true }

  constructor(
    readonly services: Services,
    readonly visitor: Visitor,
    readonly from: {
      address: string
      /** As the asker says to reach this server; for links in the answer. */
      url: string
      /** A native shell asks, or another program: it keeps the token of its session, browsers have that in a cookie. */
      isShell?: boolean
      /** Of the account's session that this browser had last, which may be over. */
      lastSession?: string
      /** What an outside program authorises itself with. */
      apiKey?: string
      connection?: Connection
      file?: File
    },
  ) {}

  get store(): Store {
    return this.services.store
  }

  /** Failed tries are counted by this where there is no account. */
  get network(): string {
    return networkOf(this.from.address)
  }

  get accountId(): Id {
    const { session, expiredFor } = this.visitor
    if (session) return session.accountId
    throw expiredFor
      ? new Refusal('session-expired', 'Your session has expired. Please sign in again.', { sessionExpired: true })
      : new Refusal('account-needed', 'Please sign in first.')
  }

  get account(): AccountRow {
    this.loaded ??= this.store.find('accounts', this.accountId)
    if (!this.loaded) throw new Refusal('account-needed')
    return this.loaded
  }

  /** The socket that a command came over; what joins a topic needs one. */
  get connection(): Connection {
    if (!this.from.connection) throw new Refusal('bad-request', 'This can only be asked over the socket.')
    return this.from.connection
  }

  get viewer(): Viewer {
    return this.viewerOf(this.accountId, this.visitor.session?.id)
  }

  /** Sends these records along with the answer, as the asker may see them. */
  include(...records: RecordRef[]): void {
    this.records.push(...records)
  }

  /** Sends values along that were read for the asker already, where reading each record by itself would take long. */
  includeRead(...values: [path: Path, value: unknown][]): void {
    const readAt = readingTime()
    this.values.push(...values.map(([path, value]) => [path, value, readAt] as const))
  }

  /** These records changed: they go along with the answer, and to everybody else of `people` who is there. */
  changed(people: Iterable<Id>, ...records: RecordRef[]): void {
    this.include(...records)
    this.news.push({ people: new Set(people), records })
  }

  /** All of it or nothing, also of what is remembered of drafts. */
  write<T>(work: () => T): T {
    const { store, drafts } = this.services
    let answer: T
    try {
      answer = store.atomically(work)
    } catch (error) {
      drafts.discardUnstored()
      throw error
    }
    drafts.keepStored()
    return answer
  }

  /** Runs when all that was written is on the disk, before the answer leaves. */
  afterwards(work: () => void): void {
    this.followUps.push(work)
  }

  /** What the answer carries beside the call's own fields; whoever isn't signed in sees no records. */
  async answered(): Promise<{ queryResults?: StateValues; changed?: { kind: string; id: Id }[] }> {
    const changed = this.news
      .flatMap(({ records }) => records)
      .flatMap(([kind, id]) => (id === undefined ? [] : [{ kind, id }]))
    const queryResults = this.visitor.session ? [...this.values, ...(await this.readAll())] : []
    return {
      ...(queryResults.length > 0 && { queryResults }),
      ...(changed.length > 0 && { changed }),
    }
  }

  private async readAll(): Promise<StateValues> {
    if (this.records.length === 0) return []
    const { viewer } = this
    return eachInTurn(different(this.records), (record) => readRecord(viewer, record))
  }

  /** All of it is done, also when one part fails: what was written can't be taken back, and sockets may have to close. */
  settle(): void {
    const [failure] = [...this.followUps, () => this.tell()].flatMap(failuresOf)
    if (failure) throw failure
  }

  /** Does beforehand what follows from work that was stored in pieces, while others have their turns. */
  async settleInTurn(): Promise<void> {
    await this.store.onDisk()
    const [failure] = (await eachInTurn(this.followUps.splice(0), failuresOf)).flat()
    if (failure) throw failure
  }

  private tell(): void {
    const listeners = this.news.flatMap(({ people, records }) =>
      [...this.services.connections]
        .filter((connection) => connection !== this.from.connection && people.has(connection.accountId ?? ''))
        .map((connection) => [connection, different(records)] as const),
    )
    for (const listener of listeners.slice(0, toldAtOnce)) this.tellOne(...listener)
    if (listeners.length > toldAtOnce) void this.tellInTurn(listeners.slice(toldAtOnce))
  }

  /** A large house hears of everything: each page is told what holds when its turn comes. */
  private tellInTurn(listeners: readonly (readonly [Connection, readonly RecordRef[]])[]): Promise<void> {
    return inPieces(async (pace) => {
      for (const listener of listeners) {
        if (pace.isOver) await pace.rest()
        for (const failure of failuresOf(() => this.tellOne(...listener))) log.error('a page was not told', failure)
      }
    })
  }

  private tellOne(connection: Connection, records: readonly RecordRef[]): void {
    const { accountId = '', sessionId } = connection
    const viewer = this.viewerOf(accountId, sessionId)
    const tell = (news: readonly RecordRef[]) => {
      if (news.length === 0 || connection.isGone || this.store.isClosed) return
      connection.push('records-changed', { queryResults: news.map((record) => readRecord(viewer, record)) })
    }
    tell(newsFor(connection, records, tell))
  }

  private viewerOf(accountId: Id, sessionId: Id | undefined): Viewer {
    return { store: this.store, services: this.services, accountId, sessionId }
  }
}
