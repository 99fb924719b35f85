import type { AiRun, AiRunKind, AiTask, CheckId, OutlineItem, QuickEditId, SelectedWords } from '#domain/assistant'
import type { Document, RichText } from '#domain/document'
import type { Id } from '#domain/ids'
import type { AppEvent, NoParams } from '#page/core'
import type { Answered, Refused } from '#page/sync'
import type { Commands, Queries } from '#protocol'

/** The paragraph that the assistant is at work on, and the sitting that its wording will be of. */
export interface AiEditState {
  paragraphId: Id
  sessionKey: Id
  /** One request of the sitting: the end of another one, which was stopped, doesn't concern it. */
  requestId: Id
}

type AlternateWish = Omit<Commands['generate-ai-alternate']['params'], 'topic'>

export interface AiTasksState {
  /** The task that the panel shows, and that the next request goes on with. */
  sessionId?: Id
  /** A request is on its way. */
  busy?: boolean
}

/** What the server's assistant does to the open document. */
type AskedCommand =
  | 'ask-outline-question'
  | 'auto-tag'
  | 'auto-translate-scene'
  | 'generate-paragraph-image'
  | 'video-request'
  | 'write-scene-synopsis'
export type AssistantWish = {
  [C in AskedCommand]: readonly [command: C, params: Omit<Commands[C]['params'], 'topic'>]
}[AskedCommand]

declare module '#page/core' {
  interface UiState {
    /** Wishes on their way to the server, by what they are for. */
    aiAsked?: Readonly<Record<string, boolean | undefined>>
    aiEdit?: AiEditState
    /** What was selected when the latest sitting with a paragraph began. */
    aiSelection?: { sessionKey: Id; words: SelectedWords }
    aiTasks?: AiTasksState
  }
  interface UiValues {
    'ai-edit-instruction': string
    'task-request': RichText
    'outline-question': RichText
  }
  interface Modals {
    /** For one paragraph, for all that is written from now on, or for a copy of the whole text. */
    'choose-editor': { paragraphId: Id; sessionKey: Id } | 'live' | 'copy'
  }
  interface Subscriptions {
    /** The writer wants the assistant, and the server has one. Else nothing of it is to be seen. */
    'ai-available?': () => boolean
    /** The same for one of its models: that for words, for pictures or for films. */
    'ai-offers?': (what: 'model' | 'pictures' | 'videos') => boolean
    'ai-model': () => Queries['ai-model']['value'] | undefined
    'ai-edit': () => AiEditState | undefined
    'ai-selection': () => UiState['aiSelection']
    /** What a sitting with a paragraph is about, where that isn't all of it. */
    'ai-selected-text': (paragraphId: Id, sessionKey: Id) => string | undefined
    'ai-asked': () => UiState['aiAsked']
    /** The last run of a kind through the open document. */
    'ai-run': (kind: keyof NonNullable<Document['aiRuns']>) => AiRun | undefined
    /** Something is asked for or done under this key, which may be a kind of run. */
    'ai-busy?': (key: string) => boolean
    /** What was asked about the outline, and what came of it, the oldest first. */
    'outline-assist': () => readonly (readonly [id: Id, item: OutlineItem])[]
    'ai-tasks-ui': () => AiTasksState | undefined
    'ai-task-records': () => Document['aiTasks']
    /** Those of the open document, the newest first. */
    'ai-tasks': () => readonly (readonly [id: Id, task: AiTask])[]
  }
  interface Events {
    /** Brings the assistant's words and views, where some of them are on screen. */
    'enter-assistant': NoParams
    /** Opens an empty set of wordings; with an edit chosen it begins with that. */
    'new-ai-edit-session': { paragraphId?: Id; presetId?: QuickEditId }
    /** What was typed is asked for, unless something else is. */
    'generate-ai-alternate': AlternateWish
    'ai-alternate-made': { edit: AiEditState } & Answered<{ alternateId?: Id }>
    'ai-alternate-refused': { edit: AiEditState } & Refused
    'stop-ai-edit': NoParams
    /** As soon as the server has what was typed last. `longest`: milliseconds until nobody waits any more. */
    'ask-assistant': { key: string; wish: AssistantWish; longest?: number; onSuccess?: AppEvent }
    'assistant-asked': { key: string; next?: AppEvent }
    'assistant-refused': { key: string } & Refused
    'stop-ai-run': { kind: AiRunKind }
    'ask-outline-question': NoParams
    'accept-outline-suggestions': { itemId: Id }
    'discard-outline-suggestions': { itemId: Id }
    /** Makes a picture in a note move. */
    'generate-video': { paragraphId?: Id; noteId?: Id }
    'open-tasks-sidebar': NoParams
    /** The same with the name of a note in the request already, unless one has begun to write another one. */
    'ask-about-note': { noteId: Id }
    'open-outline-prompts': NoParams
    /** Which editor is to go through the text, by its name. */
    'open-ai-prompts': { mode: 'live' | 'copy' }
    'choose-ai-prompt': { mode: 'live' | 'copy' }
    'new-task': NoParams
    /** What the assistant finds out becomes a note. `quote`: words of the text that it is about. */
    'start-ai-research': { subject: string; quote?: string }
    /** The same about what is selected. */
    'delve-deeper': NoParams
    'task-session-selected': { sessionId: Id }
    /** What was typed is asked for, or what came to nothing before. */
    'send-task-command': { command?: RichText } & Pick<
      Commands['ai-task-command']['params'],
      'quote' | 'intent' | 'checks'
    >
    /** Goes through the whole text, or that of a beat, and leaves it to the writer to take what came of it. */
    'start-edits-in-copy': { checks: readonly CheckId[]; beatId?: Id }
    /** `keepsRequest`: what stands in the field is another one. */
    'task-command-taken': { keepsRequest: boolean } & Answered<{ sessionId: Id }>
    'task-command-refused': Refused
    'stop-ai-task': { taskId: Id }
    /** `key`: a question about the outline, or a thread in which it answers. */
    'stop-assistant': { key: string }
    'choose-ai-checks': { paragraphId: Id; sessionKey: Id }
    /** A note that says how this text is to be written. */
    'create-style-guide': NoParams
    'run-ai-checks': { paragraphId: Id; sessionKey: Id; checks: CheckId[] }
  }
}

declare module '../commands' {
  interface CommandContexts {
    'ai-enabled': true
  }
}
