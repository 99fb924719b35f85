import type { Id, Time } from '#domain/ids'
import { keyText } from '#domain/paths'
import {
  type AppDb,
  type AppEvent,
  at,
  defineEvents,
  type EffectsMap,
  type EventContext,
  event,
  type NoParams,
  set,
} from '#page/core'
import type { CallName, Changes, StateValues } from '#protocol'
import type { CacheEntries } from './local-db'
import type { DataRequest } from './types'

/*
 * What people write outside of documents, such as a title, a name or a setting, is a request. Until the server has
 * answered it lies in the browser's storage: the line may be down, and the page may go right after the last letter. A
 * browser that is killed loses the last minute of its storage, but nothing of its database: so it lies there, too.
 */

interface KeptChange {
  id: Id
  accountId: Id
  /** When it was made: they go out in their order. */
  time: Time
  asked: DataRequest
}

declare module '#page/core' {
  interface Environment {
    /** Changes that the server hasn't confirmed, also from an earlier visit. */
    keptChanges?: readonly KeptChange[]
    /** The database was asked for those that the storage has lost. */
    keptChangesSought?: boolean
  }
  interface UiState {
    /** The one that is on its way. */
    changeUnderWay?: Id
  }
  interface Events {
    'keep-change': { asked: DataRequest }
    'send-kept-changes': NoParams
    'seek-kept-changes': NoParams
    'kept-changes-found': { value?: CacheEntries }
    /**
     * Without the line it stays; else the next one follows. `refused` brings back what was saved before it, `results` is
     * what the server made of it.
     */
    'kept-change-answered': { id: Id; waits?: boolean; refused?: AppEvent; results?: StateValues }
  }
}

/** Each sets a value at its place, so that doing it twice does no harm. */
const keptCalls: ReadonlySet<string> = new Set([
  'change-project-export-settings',
  'edit-breakdown-tag',
  'create-call-sheet-template',
  'edit-chat-description',
  'edit-comment',
  'rename-call-sheet-template',
  'rename-comment-tag',
  'rename-draft',
  'rename-folder',
  'rename-project',
  'rename-template',
  'save-api-key-label',
  'save-call-sheet-template',
  'save-slugline-rule',
  'save-user-settings',
  'skip-merge-suggestions',
  'update-draft-settings',
  'update-profile',
  'update-project-contact',
  'update-script',
  'update-status',
] satisfies CallName[])

export const isKept = (call: string | undefined): boolean => call !== undefined && keptCalls.has(call)

const nextTry = 10_000

const prefix = 'kept-change '
const branch = 'keptChanges'

const keptChanges = ({ env }: AppDb): readonly KeptChange[] =>
  env.keptChanges ??
  Object.entries(env.storedValues ?? {})
    .flatMap(([key, value]) => (key.startsWith(prefix) ? [value as KeptChange] : []))
    .sort((a, b) => a.time - b.time)

const ownChanges = (db: AppDb) => keptChanges(db).filter(({ accountId }) => accountId === db.currentAccount?.id)

export const hasKeptChanges = (db: AppDb): boolean => ownChanges(db).length > 0

/** Where the page shows at once what these calls change: the parameter that names the record, and its places. */
const shownAtOnce: { readonly [Name in CallName]?: readonly [id: string, ...places: (keyof AppDb)[]] } = {
  'update-draft-settings': ['draftId', 'draftInfo'],
  'update-script': ['scriptId', 'scripts', 'deskScriptEntries'],
}

/**
 * Records with changes that the server hasn't confirmed. What it says of them meanwhile may be older than these: it would
 * take away what somebody has just typed, and they would go on from there.
 */
export const recordsBeingChanged = (db: AppDb): ReadonlySet<string> =>
  new Set(
    ownChanges(db).flatMap(({ asked: { request } }) => {
      const [id, ...places] = shownAtOnce[request[0]] ?? ['']
      return places.map((place) => keyText([place, (request[1] as Readonly<Record<string, Id>>)[id]!]))
    }),
  )

/** An earlier page's callers are gone; this one's would be, too. */
const toStore = ({ asked: { request, keptId }, ...kept }: KeptChange) => ({
  ...kept,
  asked: { request, keptId, notifyError: true },
})

/** What other accounts of this machine have yet to save, as it is stored. It stays when somebody signs out. */
export const changesOfOthers = (db: AppDb): Readonly<Record<string, unknown>> =>
  Object.fromEntries(
    keptChanges(db)
      .filter(({ accountId }) => accountId !== db.currentAccount?.id)
      .map((kept) => [prefix + kept.id, toStore(kept)]),
  )

/** What a change is about: whose value, and which. A later one takes the place of one that still waits. */
function targetOf([call, params]: DataRequest['request']): string {
  const parts = Object.entries(params ?? {}).map(([name, value]: [string, unknown]) => {
    if (name === 'changes' && Array.isArray(value)) return value.map(([path]) => path)
    if (typeof value === 'string' && /Id$|^key$|^kind$/.test(name)) return value
    return typeof value === 'object' && value !== null ? [name, ...Object.keys(value)] : name
  })
  return JSON.stringify([call, parts])
}

/** Parameters that name what was read. Where `changes` are fields by name, they don't. */
interface WithRead {
  changes?: Changes | object
  baseText?: string
  layoutText?: string
}

const changesOf = ({ changes }: WithRead) => (Array.isArray(changes) ? (changes as Changes) : undefined)

/**
 * What was read before a change that the next one takes the place of was read before both. Where one is on its way, the
 * next one was made of it: else its writer would count as two people.
 */
function withOwnRead(
  asked: DataRequest,
  replaced: DataRequest | undefined,
  sent: DataRequest | undefined,
): DataRequest {
  const [call, params] = asked.request as [string, WithRead]
  const before = (replaced ?? sent)?.request[1] as WithRead | undefined
  const own = changesOf(params)
  if (!before || !(params.baseText ?? own?.some(([, , read]) => read !== undefined))) return asked
  const changes = own?.map(([path, value, read], index) => {
    const [, earlier, readEarlier] = changesOf(before)?.[index] ?? []
    return [path, value, replaced ? readEarlier : typeof earlier === 'string' && read !== undefined ? earlier : read]
  })
  const read = changes ? { changes } : { baseText: replaced ? before.baseText : before.layoutText }
  return { ...asked, request: [call, { ...params, ...read }] } as DataRequest
}

const isSameTarget = (change: KeptChange, { accountId, asked }: Pick<KeptChange, 'accountId' | 'asked'>) =>
  change.accountId === accountId && targetOf(change.asked.request) === targetOf(asked.request)

const change = (changes: readonly KeptChange[], stored: Readonly<Record<Id, unknown>>): EffectsMap => ({
  dbUpdates: [set(['env', 'keptChanges'], changes)],
  storage: { current: Object.fromEntries(Object.entries(stored).map(([id, value]) => [prefix + id, value])) },
  localDb: [
    { query: ['db/set-cache', { entries: Object.entries(stored).map(([id, value]) => [[branch, id], value]) }] },
  ],
})

/** Whoever would hear of a failure hears that it waits. */
function tellOfWait({ db, translate }: EventContext, { errorNotice, notifyError, onFailure }: DataRequest): AppEvent[] {
  if (db.env.connected || !(errorNotice || notifyError || onFailure)) return []
  const text = translate('sync.change-waits', 'You are offline. Your changes are saved as soon as you are connected.')
  return [event('add-toast', { kind: 'info', text, duration: 6_000, untilOnline: true })]
}

export const events = defineEvents({
  'keep-change': (context, { asked }) => {
    const { db, newId, now } = context
    const accountId = db.currentAccount?.id
    if (accountId === undefined) return undefined
    const id = newId()
    const isReplaced = (other: KeptChange) =>
      other.id !== db.ui.changeUnderWay && isSameTarget(other, { accountId, asked })
    const all = keptChanges(db)
    const replaced = all.filter(isReplaced)
    const sent = all.find((other) => other.id === db.ui.changeUnderWay && isSameTarget(other, { accountId, asked }))
    // What is to come back after a refusal is what was there before all of them.
    const onFailure = replaced[0]?.asked.onFailure ?? asked.onFailure
    const kept: KeptChange = {
      id,
      accountId,
      time: now,
      asked: { ...withOwnRead(asked, replaced[0]?.asked, sent?.asked), ...(onFailure && { onFailure }), keptId: id },
    }
    const gone = replaced.map((other) => [other.id, undefined] as const)
    return {
      ...change([...all.filter((other) => !isReplaced(other)), kept], {
        ...Object.fromEntries(gone),
        [id]: toStore(kept),
      }),
      dispatchAfter: [event('send-kept-changes')],
      dispatch: tellOfWait(context, asked),
    }
  },
  'send-kept-changes': ({ db }) => {
    const [next] = ownChanges(db)
    if (!next || db.ui.changeUnderWay !== undefined) return undefined
    return { dbUpdates: [set(['ui', 'changeUnderWay'], next.id)], dispatchAfter: [event('data-request', next.asked)] }
  },
  'seek-kept-changes': ({ db }) =>
    db.env.localDb?.up && !db.env.keptChangesSought
      ? {
          dbUpdates: [set(['env', 'keptChangesSought'], true)],
          localDb: [
            { query: ['db/hydrate-cache', { branches: [branch] }], onSuccess: event('kept-changes-found', {}) },
          ],
        }
      : undefined,
  'kept-changes-found': ({ db }, { value = [] }) => {
    const known = keptChanges(db)
    const lost = value
      .map(([, change]) => change as KeptChange)
      .filter(({ id }) => !known.some((each) => each.id === id) && !db.env.storedValues?.[prefix + id])
    if (lost.length === 0) return undefined
    return {
      dbUpdates: [
        set(
          ['env', 'keptChanges'],
          [...known, ...lost].sort((a, b) => a.time - b.time),
        ),
      ],
      dispatchAfter: [event('send-kept-changes')],
    }
  },
  'kept-change-answered': ({ db }, { id, waits, refused, results = [] }) => {
    const underWay = set(['ui', 'changeUnderWay'], undefined)
    if (waits) return { dbUpdates: [underWay], dispatch: [{ event: event('send-kept-changes'), delayMs: nextTry }] }
    const all = keptChanges(db)
    const answered = all.find((other) => other.id === id)
    const others = all.filter((other) => other !== answered)
    // A newer value is on its way, and is on screen. Should it be refused as well, what was saved before both comes back.
    const newer = refused && answered && others.find((other) => isSameTarget(other, answered))
    const left = others.map((other) =>
      other === newer ? { ...other, asked: { ...other.asked, onFailure: refused } } : other,
    )
    const { dbUpdates = [], ...storage } = change(left, { [id]: undefined })
    return {
      ...storage,
      dbUpdates: [...dbUpdates, underWay],
      dispatchAfter: [
        ...(refused && !newer ? [refused] : []),
        event('remote-query-result', { results }),
        event('send-kept-changes'),
      ],
    }
  },
})

export const pathWatchers = {
  'kept-changes': { paths: [at('env', 'connected')], event: event('send-kept-changes') },
  'lost-changes': { paths: [at('env', 'localDb')], event: event('seek-kept-changes') },
} as const
