import type { CheckId, QuickEditId } from '#domain/assistant'
import type { Id } from '#domain/ids'
import type { NoParams } from '#page/core'
import type { Answered, Refused } from '#page/sync'
import type { Commands, Queries } from '#protocol'

/** The paragraph that the assistant is at work on, and the sitting that its wording will be of. */
export interface AiEditState {
  paragraphId: Id
  sessionKey: Id
}

type AlternateWish = Omit<Commands['generate-ai-alternate']['params'], 'topic'>

declare module '#page/core' {
  interface UiState {
    aiEdit?: AiEditState | undefined
  }
  interface UiValues {
    'ai-edit-instruction': string
  }
  interface Modals {
    'choose-editor': { paragraphId: Id; sessionKey: Id }
  }
  interface Subscriptions {
    /** The writer wants the assistant. Else nothing of it is to be seen. */
    'ai-available?': () => boolean
    'ai-model': () => Queries['ai-model']['value'] | undefined
    'ai-edit': () => AiEditState | undefined
  }
  interface Events {
    /** Brings the assistant's words and views, where some of them are on screen. */
    'enter-assistant': NoParams
    /** Opens an empty set of wordings; with an edit chosen it begins with that. */
    'new-ai-edit-session': { paragraphId?: Id | undefined; presetId?: QuickEditId }
    /** What was typed is asked for, unless something else is. */
    'generate-ai-alternate': AlternateWish
    'ai-alternate-made': { edit: AiEditState } & Answered<{ alternateId?: Id }>
    'ai-alternate-refused': { edit: AiEditState } & Refused
    'stop-ai-edit': NoParams
    'choose-ai-checks': { paragraphId: Id; sessionKey: Id }
    /** A note that says how this text is to be written. */
    'create-style-guide': NoParams
    'run-ai-checks': { paragraphId: Id; sessionKey: Id; checks: CheckId[] }
  }
}

declare module '../commands/types' {
  interface CommandContexts {
    'ai-enabled': true
  }
}
