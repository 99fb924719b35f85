import type { Id, Time } from '#domain/ids'
import type { AppEvent, NoParams, RemoteSubscription, Topic } from '#page/core'
import type {
  CommandName,
  Commands,
  DataAnswer,
  ErrorBody,
  LocalErrorCode,
  LocalWork,
  OperationName,
  Operations,
  Participant,
  SyncSession,
} from '#protocol'

/** One call through "/data". Its state is under `requestKey`, the operation's name unless said otherwise. */
export type DataRequest = {
  [O in OperationName]: { request: readonly [operation: O, params: Operations[O]['params']] } & RequestOptions
}[OperationName]

export interface RequestOptions {
  requestKey?: string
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

/** A command over the socket; it ends exactly once, by one of its events. */
export type ChannelMessage = {
  [C in CommandName]: {
    command: readonly [name: C, params: Commands[C]['params']]
    onSuccess?: AppEvent
    onFailure?: AppEvent
    /** Milliseconds until it counts as failed; 30 seconds unless said otherwise. */
    timeout?: number
  }
}[CommandName]

export interface WebRequest {
  method?: 'GET' | 'POST'
  path: string
  params?: object
  file?: Blob
  onSuccess?: AppEvent
  onFailure?: AppEvent
}

export interface RemoteFetch extends RemoteSubscription {
  force?: boolean
  timeout?: number
  onSuccess?: AppEvent
  onFailure?: AppEvent
}

declare module '#page/core' {
  interface AppDb {
    syncSession?: SyncSession
  }
  interface Environment {
    connected?: boolean
    localDb?: { up: boolean; closing?: boolean; attempt?: number }
  }
  interface UiState {
    requestStates?: Readonly<Record<string, RequestState>>
    syncMirror?: { inFlight?: boolean; inFlightSince?: Time; lastAckAt?: Time }
    localWork?: LocalWork
    /** The server has confirmed the open topic. */
    joined?: boolean
    /** Local changes could not be reconciled. */
    forked?: boolean
    /** The document must not be shown now. */
    locked?: boolean
    revision?: unknown
    participants?: readonly Participant[]
    syncError?: { title: string; text?: string; diskError?: boolean; standby?: boolean; shown?: boolean }
    syncStallCheck?: { id: Id; since: Time; warned?: boolean }
  }
  interface Effects {
    backendRequests: readonly DataRequest[]
    channelMessages: readonly ChannelMessage[]
    webRequest: WebRequest
    remoteFetches: readonly RemoteFetch[]
  }
  interface Subscriptions {
    'request-state': (requestKey: string) => RequestState | undefined
    'online?': () => boolean
    joined: () => boolean
    'forked?': () => boolean
    'topic-blocked?': () => boolean
  }
  interface Events {
    'data-request': DataRequest
    'clear-request-state': { requestKey: string }
    'rejoin-topic': NoParams
    'write-wip': { topic: Topic; reason: string }
    'end-local-work': { topic: Topic; rejoin?: boolean }
  }
}
