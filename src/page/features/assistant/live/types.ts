import type { CheckId } from '#domain/assistant'
import type { Document } from '#domain/document'
import type { Id } from '#domain/ids'
import type { NoParams } from '#page/core'
import type { Answered, Refused } from '#page/sync'
import type { Commands } from '#protocol'

/** The assistant edits what its writer has written, as soon as the caret has left it. */
export interface LiveEdits {
  draftId: Id
  checks: readonly CheckId[]
  /** The rest of the script is left alone. */
  beatId?: Id
  /** Written in since, and not edited yet. */
  written: ReadonlySet<Id>
  /** With the assistant now. */
  asked: ReadonlySet<Id>
  /** The writer has been told that it can't be asked. */
  isTroubled?: boolean
  /** They know that not every answer is an edit: small models say other things as well. */
  wasMisunderstood?: boolean
}

declare module '#page/core' {
  interface UiState {
    liveEdits?: LiveEdits
  }
  interface Subscriptions {
    /** That of the open draft. */
    'live-edits': () => LiveEdits | undefined
    'live-ai-edit-session': () => LiveEdits | undefined
    /** What the assistant changed in the open document, until whoever had it do so has looked at that. */
    'live-edits-made': () => Document['liveEdits']
  }
  interface Events {
    /** Asks first which editors go through the text. */
    'choose-ai-edit': { mode: 'live' | 'copy' }
    /** With a `beatId` only in its section. `isResumed`: after the page was loaded again. */
    'start-ai-edits': { checks: readonly CheckId[]; beatId?: Id; isResumed?: boolean }
    'live-edits-finished': { draftId: Id } & Answered<Commands['finish-live-edits']['answer']>
    'review-live-edits': { draftId: Id } & Answered<{ snapshotId: Id }>
    /** Nothing is changed that nobody could see: without marks the assistant stops. */
    'end-unmarked-edits': NoParams
    /** What it changed is looked at next, and can be taken back; with `finish` it is accepted as it is. */
    'finish-live-ai-edits': { finish?: boolean }
    /** Hands over what the caret has left, and takes back what it has come to. */
    'look-after-live-edits': { written?: readonly Id[] }
    'live-edit-made': { paragraphId: Id } & Answered<Commands['edit-left-paragraph']['answer']>
    'live-edit-refused': { paragraphId: Id } & Refused
  }
}
