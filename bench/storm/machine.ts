/*
 * Runs a real page `System` in this process, under a clock that the tests move, with the line,
 * disk and browser it is given. `start` builds the page and hands it to the browser and the clock.
 * After that every event goes in through `send`, which lets the clock act in the page's name.
 * `kill` drops the page while `reports` and the browser stay for the next one. The getters read
 * the page's state afresh, to tell whether it can write, has left or is at rest.
 */
import type { ParagraphOp } from '#domain/operations'
import { type AppDb, at, type ErrorReport, event, System } from '#page/core'
import { drafts } from '#page/features/drafts/feature'
import { draftFeatures, startState } from '#page/features/drafts/testing/device'
import { subscriptions as roles } from '#page/features/sharing/roles'
import { type FoundWork, holdsWork } from '#page/sync'
import { LocalDb } from '#page/sync/local-db'
import type { Browser } from './browser'
import type { Clock } from './clock'
import { isThere, pullPlug, takeAway } from './disk'
import type { House, Writer } from './house'
import type { Line, Weather } from './line'

/**
 * Loaded once on import, so `start` can put these events into a page from the beginning and clear
 * `laterEvents`.
 */
const laterEvents = await drafts.laterEvents!()

/** A page that somebody has open on a machine of theirs. What the machine keeps outlives it. */
export class Machine {
  /**
   * Undefined while no page is open. The storm also finds the machine by it, comparing it with the
   * clock's owner.
   */
  system: System | undefined
  line: Line | undefined
  /**
   * Kept through `kill`, so a crash in an earlier page still counts at the end.
   */
  readonly reports: ErrorReport[] = []
  /** Nobody gets a line from here. */
  isOffline = false
  /** The disk takes some writes and refuses others. */
  refuses = () => false

  /**
   * Two machines that are windows of one browser share `disk` and `browser`, so a change to
   * `longest` slows both.
   */
  constructor(
    readonly name: string,
    readonly writer: Writer,
    private readonly clock: Clock,
    private readonly house: House,
    /** Of the next line. */
    private readonly weather: () => Weather,
    readonly disk: { longest: number; time: () => number },
    readonly browser: Browser,
  ) {}

  get db(): AppDb | undefined {
    return this.system?.db
  }

  /** Opens the draft in a new page. */
  async start(): Promise<void> {
    const { browser, writer } = this
    // A second window goes by its browser's name, not its own. Where `isThere` denies that name,
    // this returns with no page open.
    if (browser.name !== this.name && !isThere(browser.name)) return
    const { accountId, csrfToken, token } = writer
    const features = draftFeatures(
      (system) => ({
        openSocket: () => this.#connect(system),
        openChannel: (name) => browser.openChannel(system, name),
        databaseName: browser.name,
        storage: browser.storage,
      }),
      (report) => void this.reports.push(report),
      {
        events: { 'session-replaced': () => undefined, 'begin-at-writing-place': () => undefined },
        subscriptions: {
          ...roles,
          'current-account': () => at('currentAccount'),
          'known-script': (id) => at('scripts', id),
        },
      },
    ).map((feature) =>
      feature.laterEvents
        ? { ...feature, events: { ...feature.events, ...laterEvents }, laterEvents: undefined }
        : feature,
    )
    const { draftId } = this.house
    const currentAccount = { id: accountId, complete: true, userSettings: { lastEditedDraft: draftId } }
    const db = startState({ currentAccount, csrfToken, authToken: token })
    const system = new System({ features, db })
    // Set before the page runs: its fetches and disk refusals are looked up through this field,
    // and would find no machine.
    this.system = system
    browser.show(system)
    this.clock.diskTimes.set(system, this.disk.time)
    await this.clock.act(system, () => {
      system.start()
      system.dispatch(event('switch-topic', { topic: ['drafts', draftId], init: true }))
    })
  }

  open = (): Promise<void> => this.send('switch-topic', { topic: ['drafts', this.house.draftId] })

  #connect(system: System): Line {
    if (this.isOffline) throw new Error('no line')
    // Each line needs a `Weather` of its own, because `cut` sets `isSilent` on that object for
    // good.
    this.line = this.house.connect(system, this.writer, this.weather())
    return this.line
  }

  /** What the page asks beside its socket. */
  fetch = async (url: string, text: string): Promise<Response> => {
    // Taken before the wait, so the request stays with the page that made it. Whether there is a
    // line is asked after it.
    const { system } = this
    await new Promise((resolve) => setTimeout(resolve, 10))
    // A real `fetch` also rejects with a `TypeError` when the network fails.
    if (!system || this.isOffline || !this.house.isUp) throw new TypeError('no line')
    return this.house.ask(system, this.writer, new URL(url).pathname, text)
  }

  /** The page is gone in the middle of whatever it did. */
  kill(arrives: () => boolean): void {
    const { system, line } = this
    if (!system) return
    // Ends the page's own tasks. Frames it had sent up belong to the house, so they still arrive,
    // and `close` follows behind them.
    this.clock.end(system)
    this.system = this.line = undefined
    line?.close()
    pullPlug(this.browser.name, system, arrives)
    this.browser.lose(system)
  }

  /** Its window goes on without a disk, until it has opened that again. */
  async loseDisk(): Promise<boolean> {
    const { system, browser } = this
    let had = false
    if (system)
      await this.clock.act(system, () => {
        had = takeAway(browser.name, system)
      })
    // Once true it stays true, also when a later call takes nothing.
    browser.hadTrouble ||= had
    return had
  }

  /** What the next page will find on the disk. */
  async storedWork(): Promise<FoundWork | undefined> {
    const disk = new LocalDb(
      { opened: () => undefined, down: () => undefined },
      this.browser.name,
      this.browser.storage,
    )
    let work: FoundWork | undefined
    let isRead = false
    const read = async () => {
      await disk.open()
      work = await disk.run('db/read-wip', { topic: ['drafts', this.house.draftId] })
      await disk.close()
      isRead = true
    }
    // The reading acts under its own `LocalDb`, which is no machine's `system`, so `refuses` isn't
    // asked. The loop moves the shared clock by 1 until it is done, and everybody else goes on
    // meanwhile.
    await this.clock.act(disk, () => void read())
    while (!isRead) await this.clock.pass(1)
    return work && holdsWork(work) ? work : undefined
  }

  async send(...sent: Parameters<typeof event>): Promise<void> {
    const { system } = this
    if (system) await this.clock.act(system, () => system.dispatch(event(...sent)))
  }

  edit(ops: readonly ParagraphOp[]): Promise<void> {
    return this.send('test-edit', { ops })
  }

  /**
   * False without a page too, since `hasLeft` is then true.
   */
  get writes(): boolean {
    const { ui } = this.db ?? {}
    return !this.hasLeft && ui?.loading === 'done' && !ui.readOnly && !ui.syncError?.shown
  }

  /** Everything is on the server, and the page knows it. */
  get rests(): boolean {
    const { syncSession, ui } = this.db ?? {}
    // A dead line comes first: the page may still say `joined` though nothing gets through.
    // Without a page `joined` is undefined, so this is false.
    return (
      !this.line?.isDead &&
      ui?.joined === true &&
      !syncSession?.inFlight &&
      !syncSession?.pending.length &&
      !ui.localWork?.unconfirmed
    )
  }

  /** The page shows the draft no more. */
  get hasLeft(): boolean {
    return this.db?.topic[0] !== 'drafts'
  }

  /** Why it doesn't. */
  get unrest(): string {
    // Needs an open page. Fields that are undefined don't appear in the JSON.
    const { env, ui, syncSession } = this.db!
    const { loading, joined, localWork, recordSteps, forked, diskTaken } = ui
    const { connected, localDb } = env
    const state = {
      connected,
      isDead: this.line?.isDead,
      localDb,
      loading,
      joined,
      localWork,
      recordSteps,
      forked,
      diskTaken,
    }
    return `${this.name} never comes to rest: ${JSON.stringify({ ...state, syncSession })}`
  }
}
