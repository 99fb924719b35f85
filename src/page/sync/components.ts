import { type AppEvent, defineEffects, event, logger, type System } from '#page/core'
import { inWordsOfPage, withParams } from './answers'
import { ChangesSince } from './changes-since'
import { Channel, refusal, type SocketLike } from './channel'
import { LocalDb, type LocalDbQuery } from './local-db'
import { sameTopic, wireOps } from './session'
import { TopicLead } from './topic-lead'
import type { LocalDbRequest } from './types'

const log = logger('sync')

declare module '#page/core' {
  interface Components {
    channel: Channel
    localDb: LocalDb
  }
}

/**
 * A push is an event of the same name. Its handler may be among those that come later; what no feature knows then is
 * passed over.
 */
async function receivePush(system: System, name: string, params: object): Promise<void> {
  const isKnown = () => name in system.registry('events')
  if (!isKnown()) await system.complete()
  if (isKnown()) system.dispatch([name, params] as unknown as AppEvent)
  else log.info(`nobody waits for the push '${name}'`)
}

export interface SyncOptions {
  openSocket?: (url: string) => SocketLike
  databaseName?: string
  storage?: Storage
  /** To the other windows of the same browser. */
  openChannel?: (name: string) => BroadcastChannel
}

const browserSocket = (url: string) => new WebSocket(url) as unknown as SocketLike

const browserChannel =
  typeof window === 'undefined' || !window.BroadcastChannel ? undefined : (name: string) => new BroadcastChannel(name)

/** Starts what stands between the event loop and the world: the socket and the local database. */
export function startSync(
  system: System,
  { openSocket = browserSocket, databaseName, storage, openChannel = browserChannel }: SyncOptions = {},
): void {
  const { dispatch } = system
  system.components.localDb = new LocalDb(
    {
      opened: () => dispatch(event('db-opened')),
      down: (message, kind) => dispatch(event('db-down', { message, kind })),
    },
    databaseName,
    storage,
  )
  system.components.changesSince = new ChangesSince()
  system.components.topicLead = new TopicLead(dispatch, () => system.components.localDb.idle(), openChannel)
  system.components.channel = new Channel({
    dispatch,
    openSocket,
    push: (name, params) => void receivePush(system, name, params),
    greeting: () => {
      const { env, csrfToken, authToken, currentAccount, syncSession } = system.db
      if (!env.clientConfig || !csrfToken) return undefined
      // Guests, and accounts that were only begun, end without a trace.
      const accountId = currentAccount?.complete && !currentAccount.guest ? currentAccount.id : undefined
      const version = syncSession?.baseId
      const hello = { appVersion: env.version, csrfToken, token: authToken, accountId, version }
      return { url: `${env.clientConfig.socketUrl}/socket`, hello }
    },
    inWords: (error) => inWordsOfPage(system, error),
    refused: (error) => dispatch(event('connection-refused', { error })),
    neverOpened: () => dispatch(event('look-for-sockets')),
  })
  dispatch(event('open-local-db'))
  dispatch(event('connect-channel'))
  if (typeof window !== 'undefined') listenToWindow(system)
}

function listenToWindow(system: System): void {
  const { dispatch } = system
  // The browser may take minutes to notice that a socket is dead; it knows at once that the network has gone or come.
  window.addEventListener('offline', () => dispatch(event('connect-channel')))
  window.addEventListener('online', () => dispatch(event('connect-channel')))
  document.addEventListener('visibilitychange', () => {
    dispatch(event('page-hidden', { hidden: document.hidden }))
    // A page that is being closed lives to see no timer: what waits in the loop must reach the disk now.
    if (document.hidden) system.flush()
  })
}

/** What would leave on the machine what people read and write. */
const keeps: ReadonlySet<string> = new Set(['db/init-wip', 'db/add-wip', 'db/set-cache'] satisfies LocalDbQuery[0][])

/** Asks the local database; a write that did not happen never counts as done. */
export function askLocalDb(system: System, { query, onSuccess, onFailure }: LocalDbRequest): void {
  const { components, dispatch, db } = system
  const [kind, params] = query
  if (db.env.sessionOnly && keeps.has(kind)) {
    if (onFailure) dispatch(withParams(onFailure, { error: { message: 'nothing is kept of this session' } }))
    return
  }
  // From here on the disk's document and the page's are the same again.
  if (kind === 'db/init-wip' || (kind === 'db/read-wip' && sameTopic(query[1].topic, db.topic)))
    components.changesSince.take()
  components.localDb.run(kind, params as never).then(
    (value) => onSuccess && dispatch(withParams(onSuccess, value === undefined ? {} : { value })),
    (error: unknown) => onFailure && dispatch(withParams(onFailure, { error: { message: String(error) } })),
  )
}

export const effects = defineEffects({
  localDb: (system, requests) => {
    for (const request of requests) askLocalDb(system, request)
  },
  storeStep: (system, { onSuccess, onFailure, ...step }) => {
    const ops = wireOps(system.components.changesSince.take())
    askLocalDb(system, { query: ['db/add-wip', { ...step, ops }], onSuccess, onFailure })
  },
  localDbOpen: ({ components }) => void components.localDb.open(),
  channel: ({ components }, action) => components.channel[action](),
  channelMessages: (system, messages) => {
    const { reauthPending } = system.db.sessionState
    for (const message of messages) {
      if (!reauthPending) system.components.channel.send(message)
      else if (message.onFailure) system.dispatch(refusal(message.onFailure, 'reauth-pending'))
    }
  },
})
