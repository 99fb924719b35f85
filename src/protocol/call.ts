import type { ErrorBody } from './errors'
import type { Id, StateValues, Version } from './terms'

/** What a call or command takes, and what its answer holds beside `DataAnswer`. */
export interface Call<Params extends object = object, Answer extends object = object> {
  params: Params
  answer: Answer
}

/** A call that a file comes with: its request is form data. */
export interface Upload<Params extends object = object, Answer extends object = object> extends Call<Params, Answer> {
  file: true
}

export const largestPicture = 20 * 1024 * 1024

/** What follows the name of a query, and the value that it puts into the page's state. */
export interface Read<Args extends readonly unknown[], Value> {
  args: Args
  value: Value
}

export interface DataAnswer {
  /** Each replaces what is there; what was removed is there with `undefined`. */
  queryResults?: StateValues
  /** What came into being or changed, the new thing first; `kind` is its branch of the page's state. */
  changed?: { kind: string; id: Id }[]
  /** Laid into the success event. */
  extraParams?: Record<string, unknown>
}

export type ClientFrame = { call: number; command: readonly [name: string, params: object] }

export type ServerFrame =
  | { call: number; answer: object }
  | { call: number; error: ErrorBody }
  | { push: readonly [name: string, params: object] }

/** The first frame of a socket; nothing secret stands in the socket's address. */
export interface Hello {
  appVersion: string
  csrfToken: string
  token?: string
  /** Whose page it is. */
  accountId?: Id
  /** Of the draft that it shows. */
  version?: Version
}

export interface HelloAnswer {
  accountId?: Id
  connectionId: Id
  /** The server's data took the place of newer data, in which this account or version was. */
  wentBack?: true
  /** The server says something at least as often, in milliseconds: whoever hears nothing for longer has a dead line. */
  longestSilence?: number
}

/** An answer that nobody waits for: the server only says that it is there. */
export const signOfLife: ServerFrame = { call: -1, answer: {} }

export interface NewBase {
  newBaseId: Version
}
