import type { ComponentType } from 'react'
import type { Document } from '#domain/document'
import type { Id, Time } from '#domain/ids'
import type { AppEvent, Events, NoParams, Topic, ViewContext } from '#page/core'
import type { MenuItem } from '#page/kit'
import type { Answered, Refused } from '#page/sync'
import type { HistoryChanges, Snapshot, StateValues, Version } from '#protocol'

/** Which changes are marked in the version on show. */
export type ChangeRange = 'none' | 'this-version' | 'this-revision' | 'since-version'

/** What a history view shows, beside the marked document. */
export interface VersionView {
  /** Absent: what the draft says now. */
  newerId?: Id
  /** Absent: nothing is marked. */
  olderId?: Id
  /** The draft as it was when this view was made: what reverting rests on. */
  current?: { document: Document; versionId: Version }
  /** Others have changed the draft since. */
  isChanged?: boolean
  /** It is read again; until then there is no `current` that anything could rest on. */
  isStale?: boolean
  changes?: HistoryChanges
  /** Snapshots whose changes are marked. */
  spanned: ReadonlySet<Id>
}

export interface DraftPlace {
  draftId: Id
}

export interface VersionPlace extends DraftPlace {
  snapshotId: Id
}

/** Events that a version is all they need. */
export type VersionEvent = { [K in keyof Events]: VersionPlace extends Events[K] ? K : never }[keyof Events]

export interface SnapshotRequest {
  description?: string
  /** The name where the version has none yet. */
  fallbackName?: string
  startTracking?: boolean
  /** The dialog proposes to file it as a revision. */
  asRevision?: boolean
  /** What goes on with the version. */
  next?: VersionEvent
}

/** An entry in a menu of drafts or of versions. */
interface PlaceMenuEntry<Place> {
  /** Lower ones come first. */
  order: number
  item: (context: ViewContext, place: Place) => MenuItem | undefined
}

declare module '#page/core' {
  interface Registries {
    /** Ways to begin a copy of a draft, under "New Branch Copy". */
    copyMenu: Record<string, PlaceMenuEntry<DraftPlace>>
    /** What can be done with a draft, in the menu of its card and, for a copy, above the sheet. */
    draftMenu: Record<string, PlaceMenuEntry<DraftPlace>>
    /** Buttons on the card of the open draft. */
    draftActions: Record<string, ComponentType<DraftPlace>>
    /** What can be done with a stored version, beside looking at it and comparing it. */
    versionMenu: Record<string, PlaceMenuEntry<VersionPlace>>
  }
  interface AppDb {
    /** Who changed what, between an older version and a newer one, or the text of now. */
    historyChanges?: Readonly<Record<Id, Readonly<Record<Id | 'now', HistoryChanges>>>>
  }
  interface UiState {
    versionView?: VersionView
    /** What the drafts panel shows. */
    draftsPanel?: { fullHistory?: boolean; allDrafts?: boolean }
  }
  interface Subscriptions {
    'version-view': () => VersionView | undefined
    'drafts-panel': () => NonNullable<UiState['draftsPanel']>
    'drafts-panel-state': () => UiState['draftsPanel']
    'script-drafts': (scriptId: Id) => { ids: readonly Id[] } | undefined
    'draft-snapshot-records': (draftId: Id) => { byId: Readonly<Record<Id, Snapshot>> } | undefined
    /** Newest first. */
    'draft-snapshots': (draftId: Id) => readonly Snapshot[]
    /** The one that a history view is of. */
    'shown-snapshot': () => Snapshot | undefined
    'shown-version-title': () => string | undefined
    /** In their order: the main draft, then its copies. */
    'script-draft-ids': () => readonly Id[]
  }
  interface Events {
    'version-records-came': NoParams
    /** Asks for what the open history view needs, and shows it once all of it is there. */
    'load-version': NoParams
    'read-current-draft': NoParams
    'current-draft-changed': NoParams
    'current-draft-read': { topic: Topic; response?: { versionId: Version; data: StateValues } }
    'version-not-loaded': { topic: Topic } & Refused
    /** Leads to its draft. */
    'version-gone': { topic: Topic }
    'change-drafts-panel': NonNullable<UiState['draftsPanel']>

    /** Shows a stored version with its changes marked; which, unless said otherwise, since the named one before it. */
    'open-version': VersionPlace & { range?: ChangeRange; newWindow?: boolean }
    /** Marks what changed since a version, in the draft as it is now. */
    'compare-to-current': VersionPlace
    /** How a draft ended that nobody writes in any more. */
    'open-last-version': DraftPlace
    /** The named version before the one on show, or after it. */
    'open-neighbour-version': { later?: boolean }
    'back-to-current-version': { newWindow?: boolean }

    /** Once the server has all that was written here. */
    'once-sent': { topic: Topic; next: AppEvent; otherwise?: AppEvent; deadline?: Time }
    /** Files the open draft as it is; then the dialog asks for a name, unless something else follows. */
    'take-snapshot': SnapshotRequest
    'send-snapshot': SnapshotRequest
    'snapshot-taken': { topic: Topic } & Pick<SnapshotRequest, 'next' | 'asRevision'> & Answered<VersionPlace>
    'snapshot-refused': Refused
    'snapshot-added': { draftId: Id; snapshotId: Id; snapshot?: Snapshot; newRevision?: boolean; requestId?: Id }

    'rename-draft': DraftPlace
    'save-draft-name': DraftPlace
    'set-draft-archived': DraftPlace & { archived: boolean }
    'publish-draft': DraftPlace
  }
}
