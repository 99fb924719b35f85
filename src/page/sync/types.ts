import type { Id, Time } from '#domain/ids'
import type { AppEvent, EffectsMap, EventContext, NoParams, RemoteSubscription, Topic } from '#page/core'
import type {
  CallName,
  Calls,
  CommandName,
  Commands,
  DataAnswer,
  ErrorBody,
  LocalErrorCode,
  LocalWork,
  Participant,
  RemoteSelection,
  SyncSession,
  TopicKind,
} from '#protocol'
import type { LocalDbQuery } from './local-db'

/**
 * The name of the call; behind it what it is about, where several can be on their way. Calls of which only one at a time
 * may change a thing share the name of the thing.
 */
export type RequestKey = CallName | `${CallName | 'assignment' | 'comment' | 'provider' | 'team'} ${string}`

/** One call through "/data". Its state is under `requestKey`, the operation's name unless said otherwise. */
export type DataRequest = {
  [C in CallName]: { request: readonly [call: C, params: Calls[C]['params']] } & RequestOptions
}[CallName]

export interface RequestOptions {
  requestKey?: RequestKey
  file?: Blob
  /** A notice while it runs; true says "Working...". */
  workingNotice?: boolean | string
  /** The toast of a failure that brings no text of its own. */
  errorNotice?: { text: string }
  /** Show the server's own sentence when it fails. */
  notifyError?: boolean
  /** Dispatched with `response` and the answer's `extraParams` added. */
  onSuccess?: AppEvent
  /** Dispatched with `response` and `error` added. */
  onFailure?: AppEvent
  /** Its place among the kept changes. */
  keptId?: Id
}

export interface RequestError {
  code?: ErrorBody['code'] | LocalErrorCode
  message?: string
}

export type RequestState = { loading?: true; done?: true; error?: RequestError } & Record<string, unknown>

/** What success events receive beside their own parameters. */
export interface Answered<A extends object = Record<string, unknown>> {
  response?: DataAnswer & A
}
/** What failure events receive beside their own parameters. */
export interface Refused {
  response?: { status: number; body?: ErrorBody }
  error?: RequestError
  /** The writer has seen the reason already. */
  told?: boolean
}

/** Nobody waits for what becomes of these: the newest one makes the earlier ones worthless. */
type UnansweredCommand = 'selection-broadcast' | 'chat-typing'

/** A command over the socket; it ends exactly once, by one of its events. */
export type ChannelMessage = {
  [C in CommandName]: {
    command: readonly [name: C, params: Commands[C]['params']]
    /** Dispatched with `response` added. */
    onSuccess?: AppEvent
    /** Milliseconds until it counts as failed; 30 seconds unless said otherwise. */
    timeout?: number
  } & (C extends UnansweredCommand
    ? { onFailure?: AppEvent }
    : {
        /** Dispatched with `response` and `error` added. */
        onFailure: AppEvent
      })
}[CommandName]

export interface WebRequest {
  method?: 'GET' | 'POST'
  /** A path of the server, or with `external` a whole address. */
  path: string
  params?: object
  file?: Blob
  /** Somebody else's address: it gets none of our headers. */
  external?: true
  headers?: Readonly<Record<string, string>>
  /** What the answer is made into; a record unless said otherwise. An empty answer is no file, and a failure. */
  responseType?: 'blob' | 'text' | 'file'
  /** Milliseconds until it counts as failed. */
  timeout?: number
  /** Dispatched with `response` added. */
  onSuccess?: AppEvent
  /** Dispatched with `response` and `error` added. */
  onFailure?: AppEvent
}

export interface RemoteFetch extends RemoteSubscription {
  force?: boolean
  timeout?: number
  onSuccess?: AppEvent
  onFailure?: AppEvent
}

/** A question to the local database; the success event gets the answer as `value`. */
export interface LocalDbRequest {
  query: LocalDbQuery
  onSuccess?: AppEvent
  onFailure?: AppEvent
}

/** The message whose acknowledgement the stall check waits for. */
export interface StallCheck {
  id: Id
  /** The connection was renewed and still nothing came. */
  warned?: boolean
}

/** Why nothing more can be synced or stored; the page covers the document and offers a way out. */
export interface SyncError {
  title: string
  text?: string
  diskError?: boolean
  /** The browser had paused the page; loading it again is all it takes. */
  standby?: boolean
  shown?: boolean
}

/** How a kind of topic takes part in the window's connection. */
export type ConnectionEffects = (context: EventContext) => EffectsMap | undefined

declare module '#page/core' {
  interface AppDb {
    syncSession?: SyncSession
  }
  interface SessionState {
    /** The session has ended and is being renewed; until then only the calls that renew it go out. */
    reauthPending?: boolean
    /** Unsent work is being saved before the session ends. */
    loggingOut?: boolean
    signInCount?: number
  }
  interface Environment {
    connected?: boolean
    /** Of this window's connection. */
    connectionId?: Id
    localDb?: { up: boolean; closing?: boolean; attempt?: number }
  }
  interface UiState {
    requestStates?: Readonly<Record<string, RequestState>>
    syncMirror?: { inFlight?: boolean; inFlightSince?: Time; lastAckAt?: Time }
    localWork?: LocalWork
    /** The disk has the open document as the server knows it, and so many steps that came after. Nothing: it hasn't. */
    recordSteps?: number
    /** In the document's place on the disk lies, or may lie, work that this page didn't take up: it must stay there. */
    diskTaken?: boolean
    /** The server has confirmed the open topic. */
    joined?: boolean
    /** Local changes could not be reconciled. */
    forked?: boolean
    /** … since the server's data went back to an older copy. */
    lostHistory?: boolean
    /** The document must not be shown now. */
    locked?: boolean
    revision?: unknown
    participants?: readonly Participant[]
    remoteSelections?: Readonly<Record<Id, RemoteSelection>>
    /** Selections in a text that comes with the next answer. */
    comingSelections?: Readonly<Record<Id, RemoteSelection>>
    /** The writer's own selection. Others hear of it when they have the text that it is in, and again after each join. */
    ownSelection?: { topic: Topic; selection: RemoteSelection; isTold?: boolean }
    syncError?: SyncError
    syncStallCheck?: StallCheck
  }
  interface Effects {
    backendRequests: readonly DataRequest[]
    channelMessages: readonly ChannelMessage[]
    /** 'connect' renews a connection that stands. */
    channel: 'connect' | 'disconnect'
    webRequest: WebRequest
    remoteFetches: readonly RemoteFetch[]
    localDb: readonly LocalDbRequest[]
    localDbOpen: true
  }
  interface Registries {
    /** What happens to an open topic of a kind when the window is connected … */
    topicOnline: Partial<Record<TopicKind, ConnectionEffects>>
    /** … and when it no longer is. */
    topicOffline: Partial<Record<TopicKind, ConnectionEffects>>
  }
  interface Subscriptions {
    'request-state': (requestKey: RequestKey) => RequestState | undefined
    'online?': () => boolean
    joined: () => boolean | undefined
    'forked?': () => boolean | undefined
    'topic-blocked?': () => boolean | undefined
    'sync-error': () => SyncError | undefined
    'sync-session': () => SyncSession | undefined
    'sync-mirror': () => UiState['syncMirror']
    /** Work lies on the disk that the server hasn't confirmed. */
    'unconfirmed-work?': () => boolean | undefined
    'write-buffer': () => LocalWork['writeBuffer'] | undefined
    /** The server has all that was typed. */
    'synced?': () => boolean
    'local-write-token': () => Id | undefined
    /** The disk is taking the work just now. */
    'storing-work?': () => boolean
    'disk-taken?': () => boolean | undefined
    /** The disk stands in for the server while that can't be reached. */
    'disk-usable?': () => boolean
  }
  interface Events {
    'data-request': DataRequest
    'data-request-succeeded': { asked: DataRequest; noticeId?: Id } & Answered
    'data-request-failed': { asked: DataRequest; noticeId?: Id } & Refused
    'clear-request-state': { requestKey: RequestKey }
    /** Puts a picture beside a script; the answer has its `imageKey` and `imageSize`. */
    'upload-to-script': Calls['upload-image']['params'] & { file: Blob; onSuccess: AppEvent; onFailure: AppEvent }

    'connect-channel': NoParams
    'disconnect-channel': NoParams
    'channel-connected': { accountId?: Id; connectionId: Id; wentBack?: true }
    'channel-disconnected': NoParams

    'rejoin-topic': NoParams
    'write-wip': { topic: Topic; reason: string; diskWorksAgain?: boolean }
    'end-local-work': { topic: Topic; rejoin?: boolean; recordGone?: boolean }
  }
}
