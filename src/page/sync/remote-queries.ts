import { type PathOp, set } from '#domain/operations'
import { type Path, valueAt } from '#domain/paths'
import { type AppDb, type AppEvent, type CacheMarks, defineEffects, defineEvents, type EffectsMap } from '#page/core'
import type { StateValues } from '#protocol'
import { whenAgain, withParams } from './answers'
import type { Answered, Refused, RemoteFetch } from './types'

declare module '#page/core' {
  interface CacheMarks {
    /** What follows for those who wait when there is no answer. */
    failureCallbacks?: readonly AppEvent[]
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
      raw?: boolean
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

/** The same question, for nobody but those who look at the answer. */
const againOf = ({ onSuccess: _done, onFailure: _failed, ...asked }: RemoteFetch): RemoteFetch => asked

/** How long ago, also when the clock was put back since. */
const age = ({ fetchedAt = Number.NEGATIVE_INFINITY }: CacheMarks, now: number) => Math.abs(now - fetchedAt)

const entryAt = (db: AppDb, path: Path) => (valueAt(db, path) ?? {}) as CacheMarks

const mark = (path: Path, marks: CacheMarks): PathOp[] =>
  Object.entries(marks).map(([key, value]) => set([...path, key], value))

function fetchNow({ topic }: AppDb, asked: RemoteFetch): EffectsMap {
  return {
    dbUpdates: mark(asked.cachePath, { inFlight: true, waiting: false }),
    webRequest: {
      method: 'POST',
      path: '/data',
      params: { query: asked.query, topic },
      timeout: asked.timeout ?? usualTimeout,
      onSuccess: ['remote-query-answered', { asked }],
      onFailure: ['remote-query-failed', { asked }],
    },
  }
}

const alsoWaiting = ({ callbacks = [], failureCallbacks = [] }: CacheMarks, { onSuccess, onFailure }: RemoteFetch) => ({
  callbacks: onSuccess ? [...callbacks, onSuccess] : callbacks,
  failureCallbacks: onFailure ? [...failureCallbacks, onFailure] : failureCallbacks,
})

const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value) && !(value instanceof Set)

const markNames = [
  'inFlight',
  'waiting',
  'fetchedAt',
  'receivedAt',
  'failed',
  'loaded',
  'callbacks',
  'failureCallbacks',
] as const satisfies readonly (keyof CacheMarks)[]

/** The new value under the old entry's marks: who waits for a fetch goes on waiting. */
function prepared(db: AppDb, path: Path, value: unknown, now: number): unknown {
  if (!isRecord(value)) return value
  const old = entryAt(db, path)
  const kept = Object.fromEntries(markNames.flatMap((name) => (old[name] === undefined ? [] : [[name, old[name]]])))
  return { ...value, ...kept, receivedAt: now }
}

function withoutMarks(value: unknown): unknown {
  if (!isRecord(value)) return value
  return Object.fromEntries(Object.entries(value).filter(([key]) => !(markNames as readonly string[]).includes(key)))
}

export const events = defineEvents({
  'remote-query-fetch': ({ db, now }, asked) => {
    const { cachePath, maxAge = 0, force, onSuccess, onFailure } = asked
    const entry = entryAt(db, cachePath)
    if (force) return fetchNow(db, asked)
    if (entry.waiting || entry.inFlight) return { dbUpdates: mark(cachePath, alsoWaiting(entry, asked)) }
    if (entry.fetchedAt === undefined && !entry.loaded)
      return {
        dbUpdates: mark(cachePath, { waiting: true }),
        localDb: [
          {
            query: ['db/read-cache', { path: cachePath }],
            onSuccess: ['remote-query-cached', asked],
            onFailure: ['remote-query-cached', asked],
          },
        ],
      }
    if (entry.failed && age(entry, now) < failureRest()) return onFailure && { dispatch: [onFailure] }
    if (entry.failed || age(entry, now) > maxAge) return fetchNow(db, asked)
    return onSuccess && { dispatch: [onSuccess] }
  },
  /** A copy of an earlier visit stands in until the server has answered, and wherever the server can't be reached. */
  'remote-query-cached': ({ db }, { value, ...asked }) => {
    const entry = entryAt(db, asked.cachePath)
    if (!entry.waiting) return undefined
    const { dbUpdates = [], ...fetching } = fetchNow(db, asked)
    // Another answer may have brought the record meanwhile.
    const copy = isRecord(value) && entry.receivedAt === undefined ? [set(asked.cachePath, { ...value, ...entry })] : []
    return { ...fetching, dbUpdates: [...copy, ...dbUpdates] }
  },
  'remote-query-answered': (_context, { asked, response }) => ({
    dispatchAfter: [
      [
        'remote-query-result',
        {
          results: response?.queryResults ?? [],
          cachePath: asked.cachePath,
          onSuccess: asked.onSuccess,
          raw: asked.raw,
          noOfflineCache: asked.noOfflineCache,
        },
      ],
    ],
  }),
  'remote-query-result': ({ db, now }, { results, cachePath, onSuccess, raw, noOfflineCache }) => {
    const waiting = [...((cachePath && entryAt(db, cachePath).callbacks) ?? []), ...(onSuccess ? [onSuccess] : [])]
    const account = results.find(([path]) => path.length === 1 && path[0] === 'currentAccount')?.[1]
    const complete = isRecord(account) && account['complete'] === true
    return {
      dbUpdates: [
        ...results.map(([path, value]) => set(path, raw ? value : prepared(db, path, value, now))),
        ...(cachePath
          ? mark(cachePath, {
              callbacks: undefined,
              failureCallbacks: undefined,
              inFlight: false,
              waiting: false,
              failed: false,
              receivedAt: now,
              fetchedAt: now,
              loaded: true,
            })
          : []),
      ],
      localDb: noOfflineCache
        ? undefined
        : [{ query: ['db/set-cache', { entries: results.map(([path, value]) => [path, withoutMarks(value)]) }] }],
      storage: complete ? { current: { 'current-account': account } } : undefined,
      dispatchAfter:
        waiting.length > 0 ? [['run-events', { events: waiting.map((event) => withParams(event, { results })) }]] : [],
    }
  },
  'remote-query-failed': ({ db, now }, { asked, response, error }) => {
    const { failureCallbacks = [], failed } = entryAt(db, asked.cachePath)
    const unserved = asked.onFailure ? [asked.onFailure, ...failureCallbacks] : failureCallbacks
    return {
      dbUpdates: mark(asked.cachePath, {
        callbacks: undefined,
        failureCallbacks: undefined,
        inFlight: false,
        waiting: false,
        failed: true,
        fetchedAt: now,
      }),
      dispatch: [
        ...unserved.map((event) => withParams(event, { response, error })),
        // What is on show would stay empty until it is drawn anew.
        ...(failed || whenAgain(error) !== 'later'
          ? []
          : [{ event: ['remote-query-fetch', againOf(asked)] as const, delayMs: longestRest }]),
      ],
    }
  },
  'records-changed': (_context, { queryResults }) => ({
    dispatchAfter: [['remote-query-result', { results: queryResults }]],
  }),
  'run-events': (_context, { events }) => ({ dispatch: events }),
})

export const effects = defineEffects({
  remoteFetches: (system, fetches) => {
    for (const fetch of fetches) system.dispatch(['remote-query-fetch', fetch])
  },
})
