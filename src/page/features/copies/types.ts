import type { BranchCopyOptions } from '#domain/copies'
import type { Id } from '#domain/ids'
import type { Role } from '#domain/roles'
import type { NoParams } from '#page/core'
import type { Answered } from '#page/sync'

/** What a copy is to hold, and who gets it. */
export interface CopyForm extends BranchCopyOptions {
  name?: string
  withoutMarks?: boolean
  includeComments?: boolean
  /** Chosen people instead of everybody with access. */
  forChosen?: boolean
  invitees?: ReadonlySet<Id>
  permission?: Role
  leaveMyselfOut?: boolean
  message?: string
  draftId?: Id
  snapshotId?: Id
  step?: 'script' | 'collab'
}

declare module '#page/core' {
  interface Forms {
    'branch-copy': CopyForm
  }
  interface Modals {
    'branch-copy': undefined
  }
  interface Events {
    /** Explains once what a copy is for. */
    'create-private-branch-copy': { draftId: Id; explained?: boolean }
    'branch-copy-explained': { draftId: Id }
    /** A copy of one beat and its part of the script, for whoever works on it. */
    'create-beat-branch-copy': { beatId: Id }
    'open-branch-copy-dialog': Pick<CopyForm, 'draftId' | 'snapshotId' | 'parts' | 'focusedBeats'>
    'close-branch-copy-dialog': NoParams
    /** What isn't given is as in the dialog; a copy made without it gives all that it wants to differ. */
    'create-branch-copy': { options?: CopyForm }
    'send-branch-copy': { options: CopyForm }
    'branch-copy-failed': NoParams
    'branch-copy-created': { leaveMyselfOut: boolean } & Answered<{ draftId: Id }>
  }
}
