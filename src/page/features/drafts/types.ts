import type { DocumentKind } from '#domain/document'
import type { Id, Time } from '#domain/ids'
import type { Path } from '#domain/paths'
import type { Role } from '#domain/roles'
import type { AppEvent, ForDocuments, NoParams, Topic } from '#page/core'
import type { FocusState } from '#page/editor'
import type { Answered, FoundWork, Refused } from '#page/sync'
import type { Draft, DraftInfo, StateValues, Version } from '#protocol'

/** How far the open topic is: asked for, in the state, with its script and rights, finished. */
export type DocumentLoading = 'draft-load' | 'document' | 'script' | 'done'

/** What a draft can't be shown without, beside its document. */
export type DraftResource = 'base' | 'script'

/** Exists while a draft is on its way. */
export interface DraftLoad {
  /** Copies of this machine don't count, but for unsent work. */
  fromServer?: boolean
  /** The state cache has answered, with this copy if any. */
  cacheRead?: boolean
  draft?: DraftRecord
  /** The local database has said that there is no unsent work. */
  wipChecked?: boolean
  /** The local database has no record of the draft. */
  notOnDisk?: boolean
  awaited?: readonly DraftResource[]
  /** Unsent work lies on the disk that can't be read, and that the server doesn't have yet. */
  unreadableWork?: boolean
}

/** A draft as the page keeps it: `fresh` once the whole record has come from the server. */
export type DraftRecord = Draft & { fresh?: true }

/** The open draft without its document, with what was found out about it. */
export type DraftMirror = Partial<Omit<DraftRecord, 'document'>> & {
  id: Id
  projectId?: Id
  role?: Role
  mainDraft?: boolean
  branchScope?: DraftInfo['branchScope']
  loadedAt?: Time
}

declare module '#page/core' {
  interface UiState {
    loading?: DocumentLoading
    draftLoad?: DraftLoad
    /** Where somebody wrote as the same draft had to be opened anew. */
    caretBefore?: FocusState
    requestId?: Id
    draft?: DraftMirror
    /** True until the account's role is known. */
    readOnly?: boolean
    wasLoaded?: boolean
    scriptRetry?: boolean
    offlineToken?: Id
    /** It was archived while it was open; the page is about to leave it. */
    archived?: boolean
    /** Dispatched once the draft is loaded. */
    afterLoadEvents?: readonly AppEvent[]
  }
  interface Registries {
    /** Dispatched once a draft is on screen; features add theirs. */
    draftLoaded: Record<string, ForDocuments & { event: AppEvent }>
  }
  interface Subscriptions {
    'draft-info': (draftId: Id) => DraftInfo | undefined
    /** Of the open topic, also when a snapshot shows. */
    'current-draft-id': () => Id | undefined
    'current-draft': () => DraftMirror | undefined
    /** What is open, or about to be; nothing for scripts. */
    'document-kind': () => DocumentKind | undefined
    'document-loading': () => DocumentLoading | undefined
    'draft-ready?': () => boolean
    'script-access-denied?': () => boolean
    'beats-access-denied?': () => boolean
  }
  interface Events {
    'try-install-local-draft': { topic: Topic; cacheRead?: boolean; value?: unknown }
    'read-draft-wip': { topic: Topic }
    'draft-records-listed': { topic: Topic; value?: readonly (Path | number)[] }
    'draft-wip-read': { topic: Topic; value?: FoundWork; scriptSought?: boolean } & Refused
    'script-of-wip-read': { topic: Topic; scriptId: Id; work: FoundWork; value?: unknown } & Refused
    'request-draft': { topic: Topic }
    /** Says why nothing comes while only the server could open the draft. */
    'explain-waiting': { topic: Topic }
    'draft-received': {
      topic: Topic
      requestId: Id
      response?: { requestId: Id; versionId: Version; data: StateValues }
    }
    'draft-request-failed': { topic: Topic; requestId: Id; again?: boolean } & Refused
    'draft-resource-ready': { topic: Topic; ready?: DraftResource; failed?: DraftResource; value?: unknown } & Answered
    'draft-loaded': { topic: Topic }
    'repair-document': NoParams
    'keep-first-line': NoParams
    'finish-draft-load': { topic: Topic }
    /** What the account may do has changed while the draft is open. */
    'refresh-draft-roles': NoParams
    /** The open script was renamed, here or elsewhere. */
    'name-window': NoParams
    'draft-load-failed': { topic: Topic; resource?: DraftResource } & Refused
    /** Unsent work is gone for good, after it was stored elsewhere. */
    'reset-local-changes': {
      draftId: Id
      dropped: number
      /** The server's data went back to an older copy, which lacks this. */
      isLost?: boolean
      /** It was done for a draft that no window had open. */
      job?: Id
      reference?: string
    }
    'cache-draft-offline': { topic: Topic }
  }
}
