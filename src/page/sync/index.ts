/*
 * Puts the page's sync feature together and re-exports what other features may use of it. The
 * modules bring events, subscriptions, effects and path watchers, which are spread into one
 * `defineFeature` call; should two of them use the same name, the later spread wins without a
 * word. State is read through subscriptions on `syncSession`, `ui` and `env`, while edits and
 * handled events come in through the two hooks at the end, which call the modules in a fixed
 * order.
 */
import { at, defineFeature, defineSubscriptions } from '#page/core'
import * as components from './components'
import * as connection from './connection'
import * as dataRequests from './data-requests'
import * as disk from './disk'
import * as forks from './forks'
import * as holdingBack from './holding-back'
import * as joining from './joining'
import * as keptChanges from './kept-changes'
import * as presence from './presence'
import * as publishing from './publishing'
import * as receiving from './receiving'
import * as remoteQueries from './remote-queries'
import { settled } from './session'
import * as stallCheck from './stall-check'
import * as stateReport from './state-report'
import * as storedWork from './stored-work'
import * as topicLead from './topic-lead'
import * as webRequest from './web-request'
import * as whenSynced from './when-synced'

export { whenAgain, withParams } from './answers'
export type { SocketLike } from './channel'
export { type SyncOptions, startSync } from './components'
export { pictureTooLarge } from './data-requests'
export { mayHoldBack } from './holding-back'
export { type DocumentHome, editAtHome, homeOf, isHome } from './home'
export { changesOfOthers, hasKeptChanges } from './kept-changes'
export type { CacheEntries, FoundWork, StoredWork } from './local-db'
export { isAwaited } from './remote-queries'
export { localWork, noLocalWork, sameTopic, settled, syncClean, syncSettled, withNextMessage } from './session'
export {
  canLeaveWork,
  canStoreWork,
  isOfWriter,
  isOwnWork,
  workToStore,
  writtenHere,
} from './stored-work'
export * from './types'
export { isSynced } from './when-synced'
export { holdsWork } from './work-store'

/**
 * Some entries read one path as it stands, others are worked out from entries that they subscribe
 * to by name, so a renamed key has to be changed there, too. `synced?` needs a settled session, no
 * unconfirmed work and an empty write buffer: a missing buffer or one of length 0 passes, one of
 * length 1 doesn't. `disk-usable?` fails for `up === false` or a taken disk; as long as `localDb`
 * is undefined, the disk counts as usable.
 */
const subscriptions = defineSubscriptions({
  'online?': () => (subscribe) => subscribe('env').connected === true,
  joined: () => at('ui', 'joined'),
  'forked?': () => at('ui', 'forked'),
  'topic-blocked?': () => at('ui', 'locked'),
  'sync-error': () => at('ui', 'syncError'),
  'sync-session': () => at('syncSession'),
  'sync-mirror': () => at('ui', 'syncMirror'),
  'unconfirmed-work?': () => at('ui', 'localWork', 'unconfirmed'),
  'write-buffer': () => at('ui', 'localWork', 'writeBuffer'),
  // What is typed while the disk takes the work before it is in no session yet.
  'synced?': () => (subscribe) =>
    settled(subscribe('sync-session')) && !subscribe('unconfirmed-work?') && !subscribe('write-buffer')?.length,
  'local-write-token': () => at('ui', 'localWork', 'writeToken'),
  'storing-work?': () => (subscribe) => subscribe('local-write-token') !== undefined,
  'disk-taken?': () => at('ui', 'diskTaken'),
  'disk-usable?': () => (subscribe) => subscribe('env').localDb?.up !== false && !subscribe('disk-taken?'),
})

/** Everything between the page's state and the server, and the disk that stands in while the server is away. */
export const sync = defineFeature({
  name: 'sync',
  events: {
    ...holdingBack.events,
    ...connection.events,
    ...dataRequests.events,
    ...disk.events,
    ...forks.events,
    ...joining.events,
    ...keptChanges.events,
    ...presence.events,
    ...publishing.events,
    ...receiving.events,
    ...remoteQueries.events,
    ...stallCheck.events,
    ...stateReport.events,
    ...storedWork.events,
  },
  subscriptions: { ...subscriptions, ...dataRequests.subscriptions, ...remoteQueries.subscriptions },
  effects: {
    ...components.effects,
    ...dataRequests.effects,
    ...remoteQueries.effects,
    ...stateReport.effects,
    ...topicLead.effects,
    ...webRequest.effects,
    ...whenSynced.effects,
  },
  editRules: { forked: forks.keepForked },
  pathWatchers: { ...holdingBack.pathWatchers, ...keptChanges.pathWatchers },
  start: components.startSync,
  // Both get the same operations: they are buffered for publishing before the selections are moved
  // along with them.
  onDocOps: (system, ops) => {
    publishing.bufferOps(system, ops)
    presence.followSelections(system, ops)
  },
  // These get the system and no event, so each has to find out from the state whether there is
  // anything to do. Publishing has its turn before the selection is sent, and what waits for the
  // sync comes last.
  afterEvent: (system) => {
    publishing.publishAfterEvent(system)
    presence.sendSelectionAfterEdits(system)
    whenSynced.goOnWhenSynced(system)
  },
})
