import type { Role } from '#domain/roles'
import type { Id, Time } from '../terms'

export type { Role } from '#domain/roles'

/** What a membership or an invitation opens. */
export type Scope = { projectId: Id } | { scriptId: Id } | { draftId: Id }

/** ['memberships', id] */
export type Membership = Scope & {
  id: Id
  accountId: Id
  role: Role
  color?: string
  removedAt?: Time
  /** They came by a link that still lets in whoever has it. Only those who can end it see that. */
  byLink?: true
}

/** ['invitations', id] and ['invitationsByToken', token] */
export type Invitation = (Scope | { teamId: Id }) & {
  id: Id
  token: string
  email?: string
  /** By the asking account. */
  acceptedAt?: Time
  /** Its email hasn't arrived yet, or never will. */
  mail?: 'waiting' | 'failed'
  options: { name?: string; role: Role; copy?: true; guest?: true; campaign?: true }
  /** Absent: the invitation is no longer valid. */
  data?: {
    inviterName: string
    title: string
    copy?: true
    guest?: true
    schedule?: true
    classroom?: true
    assignmentId?: Id
  }
}

/** ['notifications', id] */
export interface Notification {
  id: Id
  seen?: true
  bookmarked?: true
  archived?: true
  payload: {
    kind: string
    authorId?: Id
    createdAt: Time
    commentId?: string
    /** What the comment answers. */
    threadId?: string
    /** Where it was written; its reviewer need not have the draft. */
    reviewId?: Id
    draftId?: Id
    scriptId?: Id
    projectId?: Id
    data: {
      scriptTitle?: string
      draftName?: string
      authorName?: string
      /** How many others did the same. */
      more?: number
      commentText?: string
      reaction?: string
      assignmentId?: Id
      assignmentTitle?: string
      teamId?: Id
      teamName?: string
      invitationId?: Id
      /** Addresses and names of links; a link may have none. */
      invited?: string[]
      /** A key of the statuses that the script has. */
      status?: string
      beatTitle?: string
      /** The script was given to whoever reads this. */
      assigned?: true
    }
  }
}

/** ['teams', id] */
export interface Team {
  id: Id
  name: string
  organizationId?: Id
  group?: true
  settings: { classroom?: true; seatLimit?: number }
  templateIds: Set<Id>
  members: {
    accountId?: Id
    name?: string
    email: string
    admin: boolean
    onboarded: boolean
    ownerTeamId?: Id
    /** Of the invitation. */
    mail?: 'failed'
  }[]
}

/** As lists name it: what is in it stands in `teams`. */
export interface AdministeredTeam {
  id: Id
  name: string
  organizationId?: Id
  group?: true
  classroom?: true
}

export type AdministeredOrganization = Pick<Organization, 'id' | 'name' | 'kind'>

/** ['accountTeams']: what the account administers. */
export interface Administration {
  teams: AdministeredTeam[]
  organizations: AdministeredOrganization[]
}

/** ['organizations', id] */
export interface Organization {
  id: Id
  name: string
  kind: 'school' | 'organization'
  admins: { email: string; name?: string }[]
  teamIds: Id[]
}

/** What each student gets a copy of, as it stands when they are added; what isn't included is left out of a script's. */
export type AssignmentTemplate =
  | { scriptId: Id; draftId: Id; includeNotes?: boolean; includeSynopsis?: boolean; includeScript?: boolean }
  | { projectId: Id }

/** What somebody linked to an assignment; its title is the one that it had when this was asked for. */
export type AssignmentWork = { id: Id; accountId: Id; title: string; lastUpdated?: Time; handedInAt?: Time } & (
  | { scriptId: Id }
  | { projectId: Id }
)

/** An assignment as the desk lists it. */
export interface AssignmentEntry
  extends Pick<
    Assignment,
    'id' | 'title' | 'kind' | 'classroomId' | 'classroomName' | 'ownerName' | 'createdAt' | 'closed' | 'teacher'
  > {
  /** For those who teach it: how many there are, how many have handed something in, and how many others have begun. */
  students?: number
  handedIn?: number
  begun?: number
  /** What its students get copies of. */
  templateId?: Id
  /** Scripts and projects that the asking account linked to it. */
  workIds: Id[]
  /** Those of them that it is still at. */
  begunIds?: Id[]
}

/** ['assignments', id] */
export interface Assignment {
  id: Id
  title: string
  classroomId: Id
  /** Students may know neither of these from elsewhere. */
  classroomName: string
  ownerName: string
  kind?: 'script' | 'project'
  ownerId: Id
  createdAt: Time
  closed?: true
  /** The asking account teaches it. */
  teacher: boolean
  members: { id: Id; accountId: Id; name?: string; email: string; teacher: boolean }[]
  /** For those who teach it: who was asked into the class and gets it when they come. */
  awaited?: { id: Id; email: string }[]
  submissions: AssignmentWork[]
}
