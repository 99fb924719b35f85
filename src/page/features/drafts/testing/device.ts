import type { ParagraphOp } from '#domain/operations'
import { type AppDb, at, core, type ErrorReport, event, type Feature, System, set, uiState } from '#page/core'
import { type Part, testState } from '#page/core/testing/page'
import * as takenText from '#page/editor/state/taken-text'
import { type FoundWork, holdsWork, type SyncOptions, startSync, sync } from '#page/sync'
import { LocalDb } from '#page/sync/local-db'
import { drafts } from '../feature'
import type { Line, SmallServer } from './small-server'

/** The state of a page that has just started in the browser of this account. */
export const startState = (state: Part<AppDb>): AppDb =>
  testState({
    topic: ['desk'],
    csrfToken: 'csrf',
    ...state,
    env: { clientConfig: { apiUrl: 'http://server', socketUrl: 'ws://server' }, ...state.env },
  })

/**
 * What a page needs that has a draft open and goes on with it through everything. Without a window there is no address, no
 * title and no storage.
 */
export function draftFeatures(
  options: (system: System) => SyncOptions,
  reported: (report: ErrorReport) => void,
  rest: Partial<Feature>,
): Feature[] {
  const quiet = () => undefined
  const effects = {
    ...core.effects,
    navigate: quiet,
    windowTitle: quiet,
    storage: quiet,
    reportError: (_system: System, report: ErrorReport) => reported(report),
  }
  return [
    { ...core, effects },
    uiState,
    { ...sync, start: (system) => startSync(system, options(system)) },
    drafts,
    {
      name: 'rest',
      onDocOps: (system, ops, before) => void takenText.noteTaken(system, ops, before),
      afterEvent: takenText.bringBack,
      enterTopic: { desk: () => ({}) },
      ...rest,
      events: {
        ...takenText.events,
        'test-edit': (_context, { ops }) => ({ docOps: ops }),
        'focus-paragraph': () => undefined,
        'fetch-desk': () => undefined,
        ...rest.events,
      },
    },
  ]
}

/** A writer's machine: its disk outlives the page, which can be killed at any moment and started again. */
export class Device {
  system: System | undefined
  line: Line | undefined
  readonly reports: ErrorReport[] = []
  /** Whose pages start on it. */
  accountId = 'account'
  /** The page was told that the browser's session isn't its own. */
  replaced = false
  #offline = false

  constructor(
    readonly name: string,
    private readonly server: SmallServer,
  ) {}

  /** Opens the draft in a new page. */
  start(): void {
    const { accountId } = this
    const features = draftFeatures(
      (system) => ({ openSocket: this.openSocket(system), databaseName: this.name }),
      (report) => this.reports.push(report),
      {
        events: {
          'session-replaced': () => {
            this.replaced = true
            return { channel: 'disconnect', dbUpdates: [set(['sessionState', 'reauthPending'], true)] }
          },
        },
        subscriptions: {
          membership: (id) => at('memberships', id),
          'script-record': (id) => at('scripts', id),
          'script-role': (id) => (subscribe) => subscribe('script-record', id) && subscribe('membership', 'own')?.role,
        },
      },
    )
    const db = startState({
      currentAccount: { id: accountId, complete: true, userSettings: {} },
      memberships: { own: { id: 'own', accountId, scriptId: 'script', role: 'author' } },
    })
    const system = new System({ features, db })
    this.system = system
    system.start()
    system.dispatch(event('switch-topic', { topic: ['drafts', this.server.draftId], init: true }))
  }

  /** The page is gone without a word; what it had asked the disk to do may be done or not. */
  kill(): void {
    const { system } = this
    this.system = undefined
    this.line?.close()
    this.line = undefined
    if (!system) return
    system.process = () => undefined
    system.components.channel.disconnect()
    void system.components.localDb.close()
  }

  /** This machine alone loses its line, until it finds it again. */
  set offline(offline: boolean) {
    this.#offline = offline
    if (offline) this.line?.cut()
  }

  /** What the next page will find on the disk. */
  async storedWork(): Promise<FoundWork | undefined> {
    const work = await this.record()
    return work && holdsWork(work) ? work : undefined
  }

  /** … with or without unsent words. */
  async record(): Promise<FoundWork | undefined> {
    const disk = new LocalDb({ opened: () => undefined, down: () => undefined }, this.name)
    await disk.open()
    const work = await disk.run('db/read-wip', { topic: ['drafts', this.server.draftId] })
    await disk.close()
    return work
  }

  edit(ops: readonly ParagraphOp[]): void {
    this.system?.dispatch(event('test-edit', { ops }))
  }

  get db(): AppDb | undefined {
    return this.system?.db
  }

  get writes(): boolean {
    return this.db?.ui.loading === 'done' && !this.db.ui.readOnly && !this.db.ui.syncError?.shown
  }

  /** Everything is on the server, and the page knows it. */
  get rests(): boolean {
    const { db } = this
    const { syncSession, ui } = db ?? {}
    return ui?.joined === true && !syncSession?.inFlight && !syncSession?.pending.length && !ui.localWork?.unconfirmed
  }

  private openSocket = (system: System) => () => {
    if (this.system !== system) throw new Error('this page is gone')
    if (this.#offline) throw new Error('no line')
    this.line = this.server.connect()
    return this.line
  }
}
