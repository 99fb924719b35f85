import type { Batches } from '#domain/operations'
import type { Id, Time, Topic, Version } from './terms'

/** Command 'ops-message': one client's latest work, made on the document at `baseId`. */
export interface OpsMessage {
  id: Id
  topic: Topic
  baseId: Version
  ops: Batches
  /** Sent again after a lost connection: joins the topic too. */
  resend?: true
}

/** Answer to an `OpsMessage`. */
export interface OpsAck {
  id: Id
  topic: Topic
  /** What others did since `baseId`, rewritten to follow the message. */
  ops: Batches
  newBaseId: Version
  joined?: true
  participants?: Participant[]
  /** With `joined`. */
  trackingBaseId?: Id
  revision?: unknown
  reportRequested?: true
}

/** Push 'remote-ops-message' */
export interface RemoteOps {
  topic: Topic
  ops: Batches
  baseId: Version
  newBaseId: Version
  sender?: Id
}

/** Answer to the command 'resume-topic' */
export interface TopicJoined {
  topic: Topic
  ops: Batches
  baseId: Version
  newBaseId: Version
  participants: Participant[]
  /** The document must not be shown now: it is being restored. */
  locked: boolean
  scriptId: Id
  /** The version since which changes are marked; copies on the client's machine may know another. */
  trackingBaseId?: Id
  revision?: unknown
}

export interface Participant {
  accountId: Id
  connectionId: Id
  color?: string
}

/** What the page keeps of the topic that is open. */
export interface SyncSession {
  baseId?: Version
  pending: Batches
  inFlight?: OpsMessage
  lastAckAt?: Time
}

/** What the page knows of work that the server hasn't confirmed. */
export interface LocalWork {
  unconfirmed?: boolean
  writeToken?: Id
  writeBuffer: Batches
  dirty?: boolean
  storedId?: Id
  writes: { writeId: Id; reason: string; time: Time }[]
}
