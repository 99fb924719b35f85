// Breakdown, schedule, call sheets, table reads, AI, writing goals and help.

import type { AiRunKind, CheckId, QuickEditId, SelectedWords } from '#domain/assistant'
import type { Respelling } from '#domain/breakdown'
import type { RichText } from '#domain/document'
import type { Sheet } from '#domain/layout'
import type { ScriptReport } from '#domain/reports'
import type { PaperChoice, PaperLanguageId, ScriptSides } from '#domain/reports/papers'
import type { Call, Read } from '../call'
import type {
  BreakdownTag,
  Distribution,
  DistributionKind,
  DistributionLink,
  ExportStatus,
  Forecast,
  HelpArticle,
  InstallerKind,
  SentScriptStyle,
  Voice,
  VoiceProvider,
  WritingMonth,
} from '../records'
import type { Day, Id, Topic, Version } from '../terms'

export interface ScheduleCalls {
  'add-breakdown-tag': Call<{ scriptId: Id; tag: Pick<BreakdownTag, 'id' | 'label' | 'color' | 'createdAt'> }>
  'edit-breakdown-tag': Call<{
    scriptId: Id
    tagId: Id
    changes: Partial<Pick<BreakdownTag, 'label' | 'color' | 'disabled' | 'shortcut'>>
  }>
  'merge-name': Call<{ projectId: Id; tagId: Id; name: string }>
  'skip-merge-suggestions': Call<{ projectId: Id; skip: boolean }>
  'set-paper-language': Call<{ projectId: Id; language: PaperLanguageId }>
  'create-schedule': Call<{ projectId: Id }, { scheduleId: Id; draftId: Id }>
  'publish-script-version': Call<
    {
      draftId: Id
      snapshotId: Id
      description: string
      episode?: number
      /** Where the strips go; without a board it is the main one. */
      board: { kind: 'update' | 'existing' | 'new' | 'none'; boardId?: Id }
      /** The asker's date, on which a new schedule begins. */
      today: Day
      /** Stands behind the name of a board that another one takes the place of. */
      archivedSuffix: string
    },
    { versionId: Id; sheetCount: number }
  >
  'day-forecast': Call<{ lat: number; lng: number; date: Day }, Forecast>
}

export interface ScheduleCommands {
  /** Marks what scenes need, all of them unless said otherwise; it goes on in the document's `aiRuns`. */
  'auto-tag': Call<{ topic: Topic; sceneIds?: Id[] }, { runId: Id }>
  /** Ends when it stands in the scene. */
  'write-scene-synopsis': Call<{ topic: Topic; sceneId: Id }>
}

export interface ScheduleQueries {
  'schedule-info': Read<
    [projectId: Id, draftId: Id],
    {
      scriptCount: number
      episodes: Record<Id, number>
      boards: { id: Id; label: string; main: boolean }[]
      /** Elements that this draft called otherwise when it was published last. */
      respellings: readonly Respelling[]
    }
  >
  /** The pages on which these scenes stand, each script as it was published. */
  'scene-pages': Read<[parts: readonly ScriptSides[], language: PaperLanguageId], { sheets: Sheet[] }>
  /** Of each script of a series. */
  'project-report-data': Read<[{ projectId: Id }], { scripts: (ScriptReport & { title: string })[] }>
}

export interface DistributionCalls {
  'create-distribution-group': Call<{ id?: Id; projectId: Id; name: string }>
  'rename-distribution-group': Call<{ groupId: Id; name: string }>
  'add-group-member': Call<{ groupId: Id; name: string; email: string }>
  'remove-group-member': Call<{ groupId: Id; memberId: Id }>
  'delete-distribution-group': Call<{ projectId: Id; groupId: Id }>
  /** Writes a script, or a paper of its schedule; nobody gets it yet. */
  'create-distribution': Call<
    {
      draftId: Id
      snapshotId?: Id
      kind: DistributionKind
      title: string
      date?: Day
      dayIds?: readonly Id[]
      boardId?: Id
      otherBoardIds?: readonly Id[]
      report?: PaperChoice
      style?: SentScriptStyle
    },
    { distributionId: Id }
  >
  /** Everybody gets a link of their own. Groups are those whom they have now. */
  'send-distribution': Call<{
    distributionId: Id
    subject: string
    message: string
    changelog?: string
    /** Papers of days that are gone. */
    endedIds?: readonly Id[]
    recipients: ({ name?: string; email: string } | { groupId: Id })[]
  }>
  /** One that nobody was sent. */
  'delete-distribution': Call<{ distributionId: Id }>
  /** To those who had it sent already; whom the last email is still on its way to gets no other. */
  'send-distribution-again': Call<{ distributionId: Id; emails: string[] }>
}

export interface DistributionQueries {
  'project-groups': Read<[projectId: Id], { ids: Id[] }>
  /** Newest first. */
  'draft-distributions': Read<[draftId: Id], { distributions: Distribution[] }>
  'distribution-links': Read<[distributionId: Id], { links: DistributionLink[] }>
}

export interface TableReadCalls {
  /** Of each provider the usual narrator stands first. */
  'voice-library-request': Call<object, { voices: Voice[] }>
  /** An address that also programs without a session get the file from, for a while. */
  'fetch-recording': Call<{ exportId: Id }, { url: string }>
  'delete-recording': Call<{ exportId: Id }>
}

export interface TableReadCommands {
  'audio-request': Call<{ topic: Topic; provider: VoiceProvider; paragraphIds: Id[] }>
  'read-through-request': Call<{
    topic: Topic
    token?: string
    provider: VoiceProvider
    pause: number
    paragraphIds: Id[]
  }>
  'stop-export': Call<{ draftId: Id }>
  'refresh-export-status': Call<{ draftId: Id }, { status?: ExportStatus }>
}

export interface TableReadPushes {
  'load-clips': { paragraphIds: Id[]; audioIds: { paragraphId: Id; audioId: string }[]; topic: Topic }
  'server-stopped-reading': { topic: Topic; message: string; paragraphId?: Id; all?: boolean }
  'export-status': ExportStatus
}

export interface AssistantCommands {
  /** Ends when the request stands in the document, where all that becomes of it follows. `caretId`: where its writer is. */
  'ai-task-command': Call<
    {
      topic: Topic
      sessionId?: Id
      command: RichText
      /** Words of the document that it is about. */
      quote?: string
      /** Where that is known; else the model tells what somebody wants. */
      intent?: 'research'
      caretId?: Id
      /** They go through the whole text, or the places that the request names, in a copy. */
      checks?: CheckId[]
    },
    { sessionId: Id }
  >
  /** Ends when the wording stands beside the paragraph. Without an `alternateId` there was nothing to improve. */
  'generate-ai-alternate': Call<
    {
      topic: Topic
      paragraphId: Id
      sessionKey: Id
      /** A wording of the same sitting that is to become another one, or a better one. */
      baseAlternateId?: Id
      improve?: boolean
      presetId?: QuickEditId
      instruction?: string
      checks?: CheckId[]
      /** Only these words become others; it holds for the whole sitting. */
      selection?: SelectedWords
    },
    { alternateId?: Id }
  >
  /** Ends what the asker's assistant is doing under this key: a sitting with a paragraph, or an answer in a thread. */
  'stop-assistant': Call<{ key: Id }>
  /** Translates what nobody has translated yet; it goes on in the document's `aiRuns`. */
  'auto-translate-scene': Call<{ topic: Topic; sceneId: Id; languageId: Id }, { runId: Id }>
  /**
   * What the assistant changed for the asker is `accepted`, or can be looked at beside the version `changeId`, which is the
   * script without it. Without one there was nothing.
   */
  'finish-live-edits': Call<{ topic: Topic; accepted?: true }, { changeId?: Version }>
  /** Ends one of the document's `aiTasks`, whoever has asked for it. */
  'stop-ai-task': Call<{ topic: Topic; taskId: Id }>
  /** Ends what goes on in the document's `aiRuns`, whoever has asked for it. */
  'stop-ai-run': Call<{ topic: Topic; kind: AiRunKind }>
  /**
   * Edits a paragraph that its writer has left; ends when that has other words, by the assistant. `again`: somebody has
   * written there meanwhile, or has the caret there.
   */
  'edit-left-paragraph': Call<
    { topic: Topic; paragraphId: Id; checks: CheckId[] },
    { again?: true; misunderstood?: true }
  >
  /** What comes of it goes on in the document's `outlineAssist`. By the item's id it can be stopped. */
  'ask-outline-question': Call<{ topic: Topic; question: RichText }, { itemId: Id }>
  /** Ends when it stands below the paragraph that it is made of. */
  'generate-paragraph-image': Call<{ topic: Topic; paragraphId: Id }>
  'video-request': Call<{ topic: Topic; paragraphId: Id; noteId: Id }>
}

export interface AssistantQueries {
  /** Which AI model this server asks, and the name of the machine that it runs on, if that is another one. */
  'ai-model': Read<[], { model?: string; host?: string; pictures?: true; videos?: true }>
}

export interface HelpCalls {
  'mark-writing-month-document': Call<{ scriptId: Id }>
}

export interface HelpQueries {
  /** Those of the desktop program that this server has. */
  installers: Read<[], { kinds: InstallerKind[] }>
  'writing-month': Read<[], WritingMonth>
  'help-articles': Read<[], { articles: HelpArticle[] }>
}
