import type { TextMovePair } from '#domain/comments'
import type { Id, Time } from '#domain/ids'
import type * as protocol from '#protocol'
import type { AppEvent } from './types'

/** What the page notes in a cached answer, beside the answer's own fields. */
export interface CacheMarks {
  inFlight?: boolean
  waiting?: boolean
  fetchedAt?: Time
  receivedAt?: Time
  failed?: boolean
  loaded?: boolean
  callbacks?: readonly AppEvent[]
}

/** Until it has come from the server it has these marks alone: ask for its `id` before its other fields. */
export type Cached<T> = T & CacheMarks
type ById<T> = Readonly<Record<Id, Cached<T> | undefined>>

type RecordBranches = { [Branch in keyof protocol.Records]?: ById<protocol.Records[Branch]> }

declare module './types' {
  /** Records that the server sent, under the names of the protocol. */
  interface AppDb extends RecordBranches {
    currentAccount?: Cached<protocol.Account>
    authToken?: string
    csrfToken?: string
    deskData?: Cached<protocol.DeskData>
    scriptsById?: Cached<{ ids: readonly Id[] }>
    scriptDrafts?: ById<{ ids: readonly Id[] }>
    draftSnapshots?: ById<{ byId: Readonly<Record<Id, protocol.Snapshot>> }>
    draftComments?: ById<{ ids: readonly Id[]; textMoves: readonly TextMovePair[] }>
    members?: ById<{ membershipIds: readonly Id[]; invitationIds: readonly Id[]; hiddenForIds: readonly Id[] }>
    invitationsByToken?: ById<protocol.Invitation>
    notificationState?: Cached<{ ids: readonly Id[] }>
    sessions?: Cached<{ list: readonly protocol.Session[] }>
    emailPreferences?: Cached<protocol.EmailPreferences>
    statusHistory?: ById<{ entries: readonly protocol.StatusHistoryEntry[] }>
    auditLog?: ById<{ entries: readonly protocol.AuditLogEntry[] }>
    knownTags?: Cached<{ tags: readonly string[] }>
    templateLists?: Cached<{ outline: readonly Id[]; notes: readonly Id[]; format: readonly Id[] }>
  }
}
