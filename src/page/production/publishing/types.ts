import type { Respelling, SuggestionInScene } from '#domain/breakdown'
import type { Id } from '#domain/ids'
import type { NoParams } from '#page/core'
import type { Answered, Refused } from '#page/sync'
import type { Calls, Queries } from '#protocol'

export type BoardChoice = Calls['publish-script-version']['params']['board']

/** What somebody has chosen or typed; whatever is absent is proposed. */
export interface PublishChoices {
  description: string
  /** The section with the number is open. */
  numbersEpisode?: boolean
  episode?: number
  addsTags?: boolean
  /** The section in which a board gets its newer version is open. */
  updatesBoard?: boolean
  updatedBoardId?: Id
  board?: BoardChoice
  isPublished?: boolean
  /** The schedule has answered, and knows all that was written before. */
  isInformed?: boolean
  /** Nobody knows which boards there are. */
  infoFailed?: boolean
}

export interface PublishDialog {
  status: 'loading' | 'ready' | 'publishing' | 'published'
  choices: PublishChoices
  boards: readonly { id: Id; label: string; main: boolean }[]
  asksEpisode: boolean
  episode: number
  offersBoards: boolean
  board: BoardChoice
  /** Of cast and sets that the script names, each with the first scene that does. */
  missingTags: readonly SuggestionInScene[]
  /** Elements that the script only calls otherwise since its last version. */
  respellings: readonly Respelling[]
}

export type Publication = Pick<Calls['publish-script-version']['params'], 'description' | 'episode' | 'board'> & {
  draftId: Id
}

declare module '#page/core' {
  interface UiState {
    publishDialog?: PublishChoices
    /** A version is on its way to the schedule. */
    publishing?: true
  }
  interface Events {
    'open-publish-dialog': NoParams
    'change-publish-dialog': Partial<PublishChoices>
    'submit-publish-dialog': NoParams
    /** The server has all that was written: the draft is filed as it is now. */
    'publish-script-version': Publication
    'snapshot-for-schedule': { publication: Publication } & Answered<{ snapshotId: Id }>
    'script-version-published': { draftId: Id }
    'ask-for-schedule': { projectId: Id; draftId: Id }
    'schedule-info-arrived': NoParams
    'schedule-info-failed': Refused
    'publishing-failed': Refused
    'publishing-ended': NoParams
  }
  interface Modals {
    'publish-version': undefined
  }
  interface Subscriptions {
    'schedule-info': (projectId: Id, draftId: Id) => Queries['schedule-info']['value'] | undefined
    'publish-choices': () => PublishChoices | undefined
    'publishing?': () => true | undefined
    /** Cast and sets that nobody has tagged once all are called as they are now, each once; the sets stand first. */
    'missing-tags': (projectId: Id | undefined, draftId: Id | undefined) => readonly SuggestionInScene[]
    'publish-dialog': () => PublishDialog | undefined
  }
}
