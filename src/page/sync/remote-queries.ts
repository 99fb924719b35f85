import type { Time } from '#domain/ids'
import type { PathOp } from '#domain/operations'
import { keyText, type Path, valueAt } from '#domain/paths'
import {
  type AppDb,
  type AppEvent,
  anyPlace,
  at,
  type DelayedEvent,
  defineEffects,
  defineEvents,
  defineSubscriptions,
  type EffectsMap,
  event,
  set,
} from '#page/core'
import { type Account, type Query, queryPath, type StateValues } from '#protocol'
import { whenAgain, withParams } from './answers'
import { heldRecords } from './holding-back'
import { recordsBeingChanged } from './kept-changes'
import type { Answered, Refused, RemoteFetch } from './types'

/** How it stands with the asking for a value. It lies beside the value, which is whole or not there. */
export interface FetchState {
  /** First the disk is asked for a copy … */
  waiting?: boolean
  /** … and then the server. */
  inFlight?: boolean
  /** When the last question ended, by an answer or without one. */
  fetchedAt?: Time
  failed?: boolean
  /** The server said no: asking in the next second gets no other answer. */
  refused?: boolean
  /** A view's question that the server could not answer then; whoever else asks is told. */
  missed?: RemoteFetch
  /** When the value came last, also unasked. */
  receivedAt?: Time
  /** What follows for those who wait, and what if there is no answer. */
  callbacks?: readonly AppEvent[]
  failureCallbacks?: readonly AppEvent[]
}

declare module '#page/core' {
  interface AppDb {
    /** By the places of the values. */
    fetchStates?: Readonly<Record<string, FetchState>>
    /** When the server read what stands here, since this page is connected. */
    readTimes?: Readonly<Record<string, number>>
  }
  interface UiState {
    /** What the server said of records while changes to them were on their way. */
    recordsToCome?: StateValues
  }
  interface Subscriptions {
    'fetch-state': (...query: [...Query]) => FetchState | undefined
  }
  interface Events {
    'remote-query-cached': RemoteFetch & { value?: unknown }
    'remote-query-answered': { asked: RemoteFetch } & Answered
    'remote-query-failed': { asked: RemoteFetch } & Refused
    /** Stores what the server sent, wherever it came from. */
    'remote-query-result': {
      results: StateValues
      cachePath?: Path
      onSuccess?: AppEvent
      noOfflineCache?: boolean
    }
    /** Pushed to everyone who has the records open. */
    'records-changed': { queryResults: StateValues }
    'run-events': { events: readonly AppEvent[] }
  }
}

const usualTimeout = 60_000

const longestRest = 1250
/** Views that failed together don't ask again in the same instant. */
const failureRest = () => longestRest - Math.floor(Math.random() * 500)
const refusalRest = 60_000

/** The same question, for nobody but those who look at the answer. */
const againOf = ({ onSuccess: _done, onFailure: _failed, ...asked }: RemoteFetch): RemoteFetch => asked

/** Asked again once the line is back, unless somebody has an answer by then. */
export const missedQuestions = ({ fetchStates = {} }: AppDb): DelayedEvent[] =>
  Object.values(fetchStates).flatMap(({ missed }) =>
    missed
      ? {
          event: event('remote-query-fetch', { ...missed, force: false, maxAge: 2 * longestRest }),
          delayMs: longestRest,
        }
      : [],
  )

/** How long ago, also when the clock was put back since. */
const age = ({ fetchedAt = Number.NEGATIVE_INFINITY }: FetchState, now: number) => Math.abs(now - fetchedAt)

const stateOf = (db: AppDb, path: Path): FetchState => db.fetchStates?.[keyText(path)] ?? {}

const isOutdated = ({ readTimes = {} }: AppDb, [path, , readAt]: StateValues[number]) =>
  readAt !== undefined && readAt < (readTimes[keyText(path)] ?? 0)

const changeState = (db: AppDb, path: Path, changes: FetchState): PathOp =>
  set(['fetchStates', keyText(path)], { ...stateOf(db, path), ...changes })

export const isAwaited = (db: AppDb, path: Path): boolean => {
  const { waiting, inFlight } = stateOf(db, path)
  return waiting === true || inFlight === true
}

function fetchNow(db: AppDb, asked: RemoteFetch): EffectsMap {
  return {
    dbUpdates: [changeState(db, asked.cachePath, { inFlight: true, waiting: false })],
    webRequest: {
      method: 'POST',
      path: '/data',
      params: { query: asked.query, topic: db.topic },
      timeout: asked.timeout ?? usualTimeout,
      onSuccess: event('remote-query-answered', { asked }),
      onFailure: event('remote-query-failed', { asked }),
    },
  }
}

const alsoWaiting = ({ callbacks = [], failureCallbacks = [] }: FetchState, { onSuccess, onFailure }: RemoteFetch) => ({
  callbacks: onSuccess ? [...callbacks, onSuccess] : callbacks,
  failureCallbacks: onFailure ? [...failureCallbacks, onFailure] : failureCallbacks,
})

export const events = defineEvents({
  'remote-query-fetch': ({ db, now }, asked) => {
    const { cachePath, maxAge = 0, force, onSuccess, onFailure } = asked
    const state = stateOf(db, cachePath)
    if (force) return fetchNow(db, asked)
    if (isAwaited(db, cachePath)) return { dbUpdates: [changeState(db, cachePath, alsoWaiting(state, asked))] }
    // It came unasked since this page is connected, and so does all that changes in it.
    const isKnown = db.readTimes?.[keyText(cachePath)] !== undefined && valueAt(db, cachePath) !== undefined
    if (isKnown && state.fetchedAt === undefined && !onSuccess)
      return { dbUpdates: [changeState(db, cachePath, { fetchedAt: now, receivedAt: now })] }
    const isGone = !state.failed && valueAt(db, cachePath) === undefined
    if (isGone || state.fetchedAt === undefined)
      return {
        dbUpdates: [changeState(db, cachePath, { waiting: true })],
        localDb: [
          {
            query: ['db/read-cache', { path: cachePath }],
            onSuccess: event('remote-query-cached', asked),
            onFailure: event('remote-query-cached', asked),
          },
        ],
      }
    if (state.failed && age(state, now) < (state.refused ? refusalRest : failureRest()))
      return onFailure && { dispatch: [onFailure] }
    if (state.failed || age(state, now) > maxAge) return fetchNow(db, asked)
    return onSuccess && { dispatch: [onSuccess] }
  },
  /** A copy of an earlier visit stands in until the server has answered, and wherever the server can't be reached. */
  'remote-query-cached': ({ db }, { value, ...asked }) => {
    const { cachePath } = asked
    if (!stateOf(db, cachePath).waiting) return undefined
    const { dbUpdates = [], ...fetching } = fetchNow(db, asked)
    // Another answer may have brought the value meanwhile.
    const copy = value !== undefined && valueAt(db, cachePath) === undefined ? [set(anyPlace(cachePath), value)] : []
    return { ...fetching, dbUpdates: [...copy, ...dbUpdates] }
  },
  'remote-query-answered': (_context, { asked, response }) => ({
    dispatchAfter: [
      event('remote-query-result', {
        results: response?.queryResults ?? [],
        cachePath: asked.cachePath,
        onSuccess: asked.onSuccess,
        noOfflineCache: asked.noOfflineCache,
      }),
    ],
  }),
  'remote-query-result': ({ db, now }, { results: news, cachePath, onSuccess, noOfflineCache }) => {
    // What was held back is older than any answer.
    const { heldRecords: held, recordsToCome = [] } = db.ui
    const known = [...(held?.results ?? []), ...recordsToCome, ...news].filter((value) => !isOutdated(db, value))
    const changing = recordsBeingChanged(db)
    const isToCome = ([path, value]: StateValues[number]) =>
      value !== undefined && changing.has(keyText(path)) && valueAt(db, path) !== undefined
    const toCome = known.filter(isToCome)
    const results = known.filter((value) => !isToCome(value))
    const waiting = [...((cachePath && stateOf(db, cachePath).callbacks) ?? []), ...(onSuccess ? [onSuccess] : [])]
    const account = results.find(([path]) => path.length === 1 && path[0] === 'currentAccount')?.[1]
    const complete = (account as Partial<Account> | undefined)?.complete === true
    const fetchedOnce = results.filter(([path]) => db.fetchStates?.[keyText(path)])
    // What this browser kept of somebody who signs out may be forgotten already, and stays so.
    const isLeaving = db.sessionState.loggingOut === true
    return {
      dbUpdates: [
        ...results.map(([path, value]) => set(anyPlace(path), value)),
        ...known.flatMap(([path, , readAt]) => (readAt ? [set(['readTimes', keyText(path)], readAt)] : [])),
        ...(toCome.length + recordsToCome.length > 0 ? [set(['ui', 'recordsToCome'], toCome)] : []),
        ...(held ? [set(['ui', 'heldRecords'], undefined)] : []),
        ...fetchedOnce.map(([path]) => changeState(db, path, { receivedAt: now })),
        ...(cachePath ? [set(['fetchStates', keyText(cachePath)], { fetchedAt: now, receivedAt: now })] : []),
      ],
      localDb:
        noOfflineCache || isLeaving
          ? undefined
          : [{ query: ['db/set-cache', { entries: results.map(([path, value]) => [path, value]) }] }],
      storage: complete && !isLeaving ? { current: { 'current-account': account } } : undefined,
      dispatchAfter:
        waiting.length > 0
          ? [event('run-events', { events: waiting.map((event) => withParams(event, { results: known })) })]
          : [],
    }
  },
  'remote-query-failed': ({ db, now }, { asked, response, error }) => {
    const { failureCallbacks = [], failed, receivedAt } = stateOf(db, asked.cachePath)
    const unserved = asked.onFailure ? [asked.onFailure, ...failureCallbacks] : failureCallbacks
    const isTold = asked.onSuccess !== undefined || asked.onFailure !== undefined
    const again = whenAgain(error)
    const missed = isTold || again === 'never' ? undefined : asked
    return {
      dbUpdates: [
        set(['fetchStates', keyText(asked.cachePath)], {
          failed: true,
          refused: again === 'never',
          fetchedAt: now,
          receivedAt,
          missed,
        }),
      ],
      dispatch: [
        ...unserved.map((event) => withParams(event, { response, error })),
        // What is on show would stay empty until it is drawn anew.
        ...(failed || again === 'never' || (again === 'connected' && !db.env.connected)
          ? []
          : [{ event: event('remote-query-fetch', againOf(asked)), delayMs: longestRest }]),
      ],
    }
  },
  'records-changed': ({ db, now }, { queryResults }) =>
    heldRecords(db, now, queryResults) ?? {
      dispatchAfter: [event('remote-query-result', { results: queryResults })],
    },
  'run-events': (_context, { events }) => ({ dispatch: events }),
})

export const subscriptions = defineSubscriptions({
  'fetch-state': (...query) => at('fetchStates', keyText(queryPath(query))),
})

export const effects = defineEffects({
  remoteFetches: (system, fetches) => {
    for (const fetch of fetches) system.dispatch(event('remote-query-fetch', fetch))
  },
})
