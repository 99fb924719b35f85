import type { Id } from '#domain/ids'
import type { NoParams } from '#page/core'
import type { Answered, Refused } from '#page/sync'
import type { Assignment, AssignmentEntry } from '#protocol'

/** A script or a project, however an event names it; neither where it is about an assignment alone. */
export interface NamedWork {
  scriptId?: Id
  projectId?: Id
}

export type WorkKind = 'script' | 'project'

export interface NewAssignment extends NamedWork {
  /** Its own from the start: whoever never heard whether it was given can give it again. */
  id: Id
  draftId?: Id
  /** Whoever began with a work can't choose another one. */
  given?: boolean
  title: string
  classroomId?: Id
  templateKind?: WorkKind
  includeNotes: boolean
  includeSynopsis: boolean
  includeScript: boolean
  step: 'assignment' | 'students'
  /** Addresses or ids; absent: everybody who doesn't teach. */
  selected?: ReadonlySet<string>
  /** The open script has to reach the server first. */
  waiting?: boolean
}

export interface Submission extends NamedWork {
  given?: boolean
  assignmentId?: Id
  kind: WorkKind
  /** The student knows that the copy that was sent will be dropped. */
  confirmed?: boolean
}

export interface WorkRemoval {
  assignmentId: Id
  workId: Id
  removeTeacher: boolean
}

export interface AssignmentMembers {
  assignmentId: Id
  selected: ReadonlySet<Id>
}

/** What somebody changed of an assignment. */
export type AssignmentAction = 'add-members' | 'remove-members' | 'set-teacher' | 'remove-work' | 'rename'

declare module '#page/core' {
  interface Forms {
    'new-assignment': NewAssignment
    submission: Submission
    'work-removal': WorkRemoval
    'assignment-members': AssignmentMembers
  }
  interface UiValues {
    'assignment-title': string
  }
  interface Subscriptions {
    /** Those that the account teaches and those that it was given. */
    'assignment-entries': () => readonly AssignmentEntry[]
    /** Somebody may have an assignment without being in its class. */
    'assignments-without-class': () => readonly AssignmentEntry[]
    /** Those where something can be handed in by the account. */
    'assignments-as-student': () => readonly AssignmentEntry[]
    /** What waits for the account's first page: assignments that it hasn't begun. */
    'waiting-assignments': () => readonly AssignmentEntry[]
    /** The copy of the template that waits for the student. */
    'assignment-offer': (assignmentId: Id) => { invitationId: Id; token: string } | undefined
    'assignment-by-id': (assignmentId: Id) => Assignment | undefined
  }
  interface Events {
    'open-create-assignment': NamedWork & { draftId?: Id; teamId?: Id }
    'create-assignment': NoParams
    'assignment-created': { classroomId: Id } & Answered<{ assignmentId: Id; notFound: string[] }>
    'open-assignment-submission': NamedWork & { assignmentId?: Id }
    'submit-assignment-work': NoParams
    'confirm-submission': NoParams
    'assignment-work-submitted': NoParams
    /** The one that is on show, or the desk's list. */
    'load-assignment': { assignmentId?: Id }
    'start-assignment': { assignmentId: Id; kind?: WorkKind }
    'assignment-started': { assignmentId: Id } & Answered<{ projectId?: Id; draftId?: Id; chooseKind?: true }>

    'open-assignment-members': { assignmentId: Id }
    'add-assignment-members': NoParams
    'set-assignment-teacher': { assignmentId: Id; memberId: Id; teacher: boolean }
    /** Without members: those that are selected in the dialog. */
    'remove-assignment-members': { assignmentId: Id; memberIds?: readonly Id[]; confirmed?: true }
    'ask-rename-assignment': { assignmentId: Id }
    'rename-assignment': { assignmentId: Id }
    'open-work-removal': { assignmentId: Id; workId: Id }
    'remove-assignment-work': NoParams
    'assignment-updated': { assignmentId: Id; action: AssignmentAction } & Answered<{
      notFound?: string[]
    }> &
      Refused
  }
}
