import type { TextMovePair } from '#domain/comments'
import type { Id } from '#domain/ids'
import type * as protocol from '#protocol'

type ById<T> = Readonly<Record<Id, T | undefined>>

type RecordBranches = { [Branch in keyof protocol.Records]?: ById<protocol.Records[Branch]> }

declare module './types' {
  /** Records that the server sent, under the names of the protocol. */
  interface AppDb extends RecordBranches {
    currentAccount?: protocol.Account
    authToken?: string
    csrfToken?: string
    deskData?: protocol.DeskData
    scriptDrafts?: ById<{ ids: readonly Id[] }>
    draftSnapshots?: ById<{ byId: Readonly<Record<Id, protocol.Snapshot>> }>
    draftComments?: ById<{ ids: readonly Id[]; textMoves: readonly TextMovePair[] }>
    members?: ById<{ membershipIds: readonly Id[]; invitationIds: readonly Id[]; hiddenForIds: readonly Id[] }>
    invitationsByToken?: ById<protocol.Invitation>
    notificationState?: { ids: readonly Id[] }
    sessions?: { list: readonly protocol.Session[] }
    emailPreferences?: protocol.EmailPreferences
    statusHistory?: ById<protocol.HistoryPart<protocol.StatusHistoryEntry>>
    auditLog?: ById<protocol.HistoryPart<protocol.AuditLogEntry>>
    knownTags?: { tags: readonly string[] }
    templateLists?: { outline: readonly Id[]; notes: readonly Id[]; format: readonly Id[] }
  }
}
