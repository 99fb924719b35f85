import type { Document, Outline, Paragraph } from '#domain/document'
import type { IssuedPage } from '#domain/layout'
import type { ParagraphOp } from '#domain/operations'
import type { Call, NewBase, Read } from '../call'
import type {
  AuditLogEntry,
  BranchScope,
  Draft,
  DraftInfo,
  HiddenChange,
  HistoryChanges,
  HistoryEntry,
  HistoryPart,
  MergeComparison,
  MergeDecision,
  MergeResolution,
  Role,
  Snapshot,
  SnapshotDocument,
} from '../records'
import type { OpsAck, OpsMessage, Participant, RemoteOps, SyncSession, TopicJoined } from '../sync'
import type { Changes, Id, Path, StateValues, Topic, Version } from '../terms'

export interface DraftCommands {
  'open-draft': Call<
    { topic: Topic; requestId: Id },
    { topic: Topic; requestId: Id; versionId: Version; data: StateValues }
  >
  'resume-topic': Call<{ topic: Topic; baseId: Version }, TopicJoined>
  'ops-message': Call<OpsMessage, OpsAck>
  'fork-request': Call<{ topic: Topic; syncSession: SyncSession; draft: unknown }, { reference: string }>
  /** Which of these versions the server has lost since its data went back to an older copy. */
  'find-lost-versions': Call<{ versions: readonly Version[] }, { versions: readonly Version[] }>
  'leave-topic': Call<{ topic: Topic }>
  /** Pushes of the draft without being listed as present. */
  'watch-topic': Call<{ topic: Topic }, { versionId: Version }>
  'unwatch-topic': Call<{ topic: Topic }>
  'take-snapshot': Call<
    { topic: Topic; requestId: Id; description?: string; revisionColor?: string; startTracking?: boolean },
    { snapshotId: Id; draftId: Id }
  >
  /** Tells everybody else in the draft. */
  'tracking-changed': Call<{ topic: Topic }>
  'apply-ops': Call<{ topic: Topic; ops: readonly ParagraphOp[]; baseId: Version }, NewBase>
  /**
   * The whole script as it was, locked pages excepted. What there was is filed in the same step, under `description`
   * unless it has a name already. `unchanged`: nothing differed.
   */
  'reset-to-snapshot': Call<
    { topic: Topic; snapshotId: Id; requestId: Id; description?: string },
    NewBase & { unchanged?: true }
  >
  'merge-compare': Call<{ topic: Topic; mergeId: Id }, MergeComparison>
  /** Kept with the copy; one without an action takes back what was decided. */
  'merge-decisions': Call<{ topic: Topic; decisions: MergeDecision[] }>
  /** An edit of the copy in its review; the version that it makes counts as compared. */
  /** `topic` is the main draft's. `description` names the version that comes of it. */
  'merge-apply': Call<
    {
      topic: Topic
      mergeId: Id
      copyChangeId: Version
      mainChangeId: Version
      resolution: MergeResolution
      /** Those of the copy; it is closed after that. */
      resolveComments?: boolean
      description?: string
    },
    NewBase
  >
}

export interface DraftCalls {
  'create-branch-copy': Call<
    {
      id?: Id
      draftId: Id
      snapshotId?: Id
      name: string
      message?: string
      permission?: Role
      invitees: Id[]
      everyone: boolean
      leaveMyselfOut: boolean
      includeComments: boolean
      markChanges: boolean
      boardView: boolean
      scope?: BranchScope
    },
    { draftId: Id }
  >
  'save-snapshot': Call<
    {
      /** None: a new one. */
      snapshotId?: Id
      /** Files the draft as it was after this change. */
      changeId?: Version
      draftId: Id
      description?: string
      revisionEntryId?: Id
      revisionColor?: string
      markChanges?: boolean
      keepMarks?: boolean
    },
    { snapshotId: Id }
  >
  'set-tracking-base': Call<{ draftId: Id; snapshotId?: Id }>
  /** Whole paragraphs, or ranges of one. */
  'hide-changes': Call<
    { snapshotId: Id; draftId: Id; paragraphIds?: Id[]; paragraphId?: Id; field?: string } & Partial<
      Omit<HiddenChange, 'whole'>
    >
  >
  /** From the oldest entry on; where there is a `next`, more follow when they are asked for from there. */
  'load-edit-history': Call<
    { snapshotId: Id; draftId: Id; single?: boolean; from?: Version },
    { entries: HistoryEntry[]; next?: Version }
  >
  'rename-draft': Call<{ draftId: Id; name: string }>
  'set-draft-archived': Call<{ draftId: Id; archived: boolean }>
  'publish-branch': Call<{ draftId: Id }>
  /** Paths in `DraftSettings`. */
  'update-draft-settings': Call<{ draftId: Id; changes: Changes }>
  /** The page wrote this file by itself; with the version that it was made from, where the file may come back. */
  'file-exported': Call<{ draftId: Id; fileName: string; version?: Version }>
  /** The version that a Final Draft file was made from, whoever did it. */
  'find-exported-version': Call<{ draftId: Id; text: string }, { document?: Document }>
}

export interface DraftPushes {
  'remote-ops-message': RemoteOps
  'snapshot-added': {
    topic: Topic
    draftId: Id
    snapshotId: Id
    snapshot?: Snapshot
    newRevision?: boolean
    /** To the asker only. */
    requestId?: Id
  }
  /** The version since which changes are marked; none: they aren't any more. */
  'tracking-changed': { topic: Topic; trackingBaseId?: Id }
  /** All that the reviewers of a copy have decided until now. */
  'merge-decided': { mergeId: Id; decisions: MergeDecision[] }
  'merge-done': { draftId: Id; mainDraftId: Id; finish: boolean }
  'merge-outdated': { mergeId: Id; copyChangeId: Version; mainChangeId: Version }
}

export interface StoryOutline {
  outline: Outline
  paragraphs: Record<Id, Paragraph>
}

export interface DraftQueries {
  drafts: Read<[id: Id], Draft>
  'draft-info': Read<[id: Id], DraftInfo>
  snapshots: Read<[id: Id, draftId: Id], SnapshotDocument>
  'draft-snapshots': Read<[draftId: Id], { byId: Record<Id, Snapshot> }>
  /** Who changed what from the older snapshot to the newer one, or until now. */
  'history-changes': Read<[draftId: Id, olderId: Id, newerId?: Id], HistoryChanges>
  /** The pages of a finished revision, by their numbers; with `continuedMarks` also by what says that a scene goes on. */
  'issued-pages': Read<[draftId: Id, snapshotId: Id, continuedMarks?: boolean], Record<string, IssuedPage>>
  'script-drafts': Read<[scriptId: Id], { ids: Id[] }>
  'audit-log': Read<[draftId: Id, before?: number], HistoryPart<AuditLogEntry>>
  /** The plan of a story without its pages. */
  outlines: Read<[draftId: Id], StoryOutline>
  /** The oldest entry first; each part can be replayed by itself. */
  'paragraph-history-query': Read<[{ paragraphId: Id; draftId: Id; before?: number }], HistoryPart<HistoryEntry>>
}

/** The caret or selection of somebody who has the same topic open. */
export interface RemoteSelection {
  paragraphId: Id
  /** The content, unless it says otherwise. */
  field?: string
  orderPath: Path
  offset: number
  length: number
  block?: unknown
  anchorId?: Id
  pointerId?: Id
}

export interface PresenceCommands {
  /** `baseId`: the version that the sender's text rests on. */
  'selection-broadcast': Call<{ topic: Topic; selection: RemoteSelection; baseId?: Version }>
}

export interface PresencePushes {
  'remote-selection-received': { topic: Topic; accountId: Id; selection: RemoteSelection }
  participants: { topic: Topic; participants: Participant[] }
}
