import type { RecordedChanges } from '#domain/compare'
import type { Document } from '#domain/document'
import type { MergeDecision } from '#domain/merge'
import type { Batches } from '#domain/operations'
import type { ReviewScope } from '#domain/reviews'
import type {
  Account,
  AccountTeam,
  ApiKey,
  Assignment,
  AssignmentTemplate,
  AuditLogEntry,
  BranchScope,
  CallSheetTemplate,
  Comment,
  CommentTag,
  Contact,
  Day,
  Distribution,
  DistributionGroup,
  DistributionLink,
  DraftInfo,
  DraftSettings,
  EmailPreferences,
  ExportStatus,
  Id,
  Invitation,
  Notification,
  Organization,
  Project,
  ProjectSettings,
  Review,
  Role,
  Script,
  SentScriptStyle,
  SignInProvider,
  Snapshot,
  StatusHistoryEntry,
  Team,
  Template,
  Time,
  UserSettings,
  Version,
} from '#protocol'

export interface AccountRow {
  id: Id
  email: string
  name?: string
  passwordHash?: string
  createdAt: Time
  /** When the address was proved to be the account's own; until then it gets nothing that was sent there. */
  confirmedAt?: Time
  image?: string
  settings: UserSettings
  /** Which emails the account wants, where it has said so. */
  preferences?: EmailPreferences['kinds']
  /** Absent: signing in takes no code. */
  twoFactor?: TwoFactor
  /** The team that made the account for its member, and that may release or delete it. */
  ownerTeamId?: Id
  info: { isNew?: true; remindedOn?: Day; naggedOn?: Day; reportedOn?: Day } & Partial<
    Pick<
      Account,
      | 'pendingEmail'
      | 'language'
      | 'onboarded'
      | 'welcomeFinished'
      | 'guest'
      | 'staff'
      | 'siteAdmin'
      | 'developer'
      | 'features'
    >
  >
}

export interface TwoFactor {
  /** What the authenticator app knows, under the server's seal. */
  secret: string
  /** Of the words that switch it off. */
  resetHash: string
  /** No code counts twice. */
  lastStep?: number
}

/** Somebody at a provider of sign-ins; its id is the provider's name with theirs there. */
export interface IdentityRow {
  id: string
  accountId: Id
  provider: SignInProvider
  createdAt: Time
}

export interface SessionRow {
  id: Id
  tokenHash: string
  accountId: Id
  /** 0: until the browser is closed. */
  days: number
  signedInAt: Time
  lastActiveAt: Time
  expiresAt: Time
  unlockedUntil?: Time
  endedAt?: Time
}

/** Its id is the token's hash. */
export interface OneTimeTokenRow {
  id: string
  kind: string
  accountId: Id
  expiresAt: Time
  data: Record<string, unknown>
}

export interface ProjectRow {
  id: Id
  name: string
  kind: Project['kind']
  ownerId: Id
  teamId?: Id
  createdAt: Time
  archivedAt?: Time
  deletedAt?: Time
  info: Pick<Project, 'seriesBible' | 'scheduleId' | 'auditLog' | 'student'> & { settings: ProjectSettings }
}

export interface FolderRow {
  id: Id
  name: string
  projectId: Id
  parentId?: Id
}

export interface ScriptRow {
  id: Id
  title: string
  ownerId: Id
  createdBy: Id
  createdAt: Time
  lastUpdated: Time
  archivedAt?: Time
  deletedAt?: Time
  projectId?: Id
  folderId?: Id
  mainDraftId: Id
  info: Pick<Script, 'subtitle' | 'writtenBy' | 'genre' | 'logline' | 'workflow' | 'settings'> & {
    /** Its owner never agreed to the rules of its project, and can take it back. */
    broughtByOthers?: boolean
    /** Who wrote it for their teacher, and has no account any more. */
    student?: string
  }
}

export interface DraftRow {
  id: Id
  scriptId: Id
  name: string
  createdAt: Time
  creatorId: Id
  lastEditedAt: Time
  archivedAt?: Time
  shared: 0 | 1
  branchVersion?: Version
  branchScope?: BranchScope
  mergedAt?: Time
  trackingBaseId?: Id
  options: DraftInfo['options']
  settings: DraftSettings
}

/** One accepted change of a draft; the log is never shortened. */
export interface ChangeRow {
  version: Version
  draftId: Id
  previous: Version
  messageId: Id
  accountId: Id
  time: Time
  ops: Batches
}

/** Numbers that no version has; `version-numbers.ts` says why. */
export interface SkippedVersionsRow {
  after: Version
  upTo: Version
}

/** Older changes of one draft, from the first version to the last; `sync/change-log.ts` knows what is in them. */
export interface PackedChangesRow {
  draftId: Id
  first: Version
  last: Version
  packed: Uint8Array
}

/** A draft's document as it was at a recent version, by the draft's id: what has to be read to open it quickly. */
export interface HeadRow {
  id: Id
  version: Version
  document: Document
}

export interface SnapshotRow {
  id: Id
  draftId: Id
  changeId: Version
  previousId?: Id
  createdAt: Time
  authorId?: Id
  info: Pick<Snapshot, 'description' | 'revisionColor' | 'info' | 'hiddenChanges' | 'summary'>
}

/** A snapshot's document, where the log would be a long way to it. */
export interface SnapshotDocumentRow {
  id: Id
  /** Its text, packed by gzip. */
  packed: Uint8Array
}

/** What was changed since the snapshot before; apart from it, since lists of versions don't need it. */
export interface SnapshotChangesRow {
  id: Id
  data: RecordedChanges
}

/** What was decided so far on a copy that is to be merged; under the copy's id. */
export interface MergeDecisionsRow {
  id: Id
  data: MergeDecision[]
}

/** A version of a draft that left as a file which is edited elsewhere and comes back. */
export interface ExportedVersionRow {
  id: Id
  draftId: Id
  changeId: Version
}

export interface ScopeColumns {
  projectId?: Id
  scriptId?: Id
  draftId?: Id
}

export interface MembershipRow extends ScopeColumns {
  id: Id
  accountId: Id
  role: Role
  color?: string
  createdAt: Time
  removedAt?: Time
}

export interface InvitationRow extends ScopeColumns {
  id: Id
  /** In place of a scope: whoever accepts is in the team. */
  teamId?: Id
  token: string
  inviterId: Id
  email?: string
  /** Whose it is alone, whatever their address. */
  accountId?: Id
  /** It waits for a student, with what the assignment begins with. */
  assignmentId?: Id
  createdAt: Time
  revokedAt?: Time
  /** The email leaves when its sender's address is confirmed. */
  letterWaits?: 1
  /** That with which it went out. */
  mailId?: Id
  options: Invitation['options']
}

export interface AcceptanceRow {
  id: Id
  invitationId: Id
  accountId: Id
  acceptedAt: Time
}

/** Work that could not become operations, kept for people who help. */
export interface RecoveryRow {
  id: Id
  /** What people are told, to name it when they ask for help. */
  reference: string
  accountId: Id
  reason: string
  time: Time
  data: unknown
}

export interface StatusHistoryRow {
  /** Counted by the store. */
  id?: number
  scriptId: Id
  authorId: Id
  time: Time
  data: Pick<StatusHistoryEntry, 'status' | 'message' | 'assignedIds' | 'dueDate'>
}

export interface AuditLogRow {
  id: Id
  draftId: Id
  accountId: Id
  time: Time
  data: AuditLogEntry['display']
}

/** A whole script as it is heard. */
export interface RecordingRow {
  id: Id
  draftId: Id
  scriptId: Id
  createdAt: Time
  state: 'under way' | 'ready' | 'failed'
  /** What was last told of it that isn't forgotten when the server ends. */
  data: ExportStatus
}

export interface GroupRow extends Omit<DistributionGroup, 'members'> {
  data: DistributionGroup['members']
}

export interface DistributionRow extends Pick<Distribution, 'id' | 'draftId' | 'sender' | 'createdAt' | 'sentAt'> {
  scriptId: Id
  fileId: string
  data: Pick<
    Distribution,
    | 'kind'
    | 'title'
    | 'date'
    | 'dayIds'
    | 'boardId'
    | 'otherBoardIds'
    | 'endedIds'
    | 'snapshotId'
    | 'subject'
    | 'message'
    | 'changelog'
  > & {
    /** How a script was printed, and since which version its changes are marked. */
    style?: SentScriptStyle
    baseId?: Id
    /** The changes in words that belong to files for readers who had another version, by these files. */
    changelogs?: Readonly<Record<string, string>>
  }
}

/** An email that nobody has taken yet, or that nobody ever took. */
export interface MailRow {
  id: Id
  /** Whom it is for and what it says; nothing when it failed. */
  sealed: string
  createdAt: Time
  /** Later it says nothing that is still true. */
  worthUntil: Time
  tries: number
  nextTryAt: Time
  failedAt?: Time
}

export interface DistributionLinkRow extends Omit<DistributionLink, 'withChanges' | 'mail'> {
  distributionId: Id
  /** That with the changes; absent: the distribution's own. */
  fileId?: string
  sender: Id
  /** None for the sender's own. */
  sentAt?: Time
  /** That with which it went out. */
  mailId?: Id
}

export interface ApiKeyRow extends ApiKey {
  keyHash: string
  projectId: Id
  makerId: Id
}

export interface TemplateRow extends Pick<Template, 'id' | 'name' | 'kind' | 'shareToken' | 'archivedAt'> {
  accountId: Id
  createdAt: Time
  data: Pick<Template, 'format' | 'data'>
}

export interface CommentRow {
  id: string
  draftId: Id
  parentId?: string
  author: Id
  createdAt: Time
  editedAt?: Time
  resolvedAt?: Time
  deletedAt?: Time
  /** Only its author sees it, as long as these are 1. */
  private: 0 | 1
  heldBack: 0 | 1
  snapshotId?: Id
  /** Written in a review, or as an answer to what was. */
  reviewId?: Id
  data: Pick<Comment, 'topic' | 'content' | 'info' | 'mentions' | 'tags' | 'chat'>
}

export interface ReviewRow {
  id: Id
  draftId: Id
  snapshotId: Id
  ownerId: Id
  /** Who has taken it up. */
  reviewerId?: Id
  /** Where it was sent to; absent for one that is shared by its link. */
  email?: string
  /** Whoever knows it may read what the review is about, and take it up while nobody has. */
  token: string
  createdAt: Time
  completedAt?: Time
  removedAt?: Time
  /** Its reader has taken it off the desk. */
  hiddenAt?: Time
  data: Pick<Review, 'previousReviewId' | 'context' | 'conclusion'> & {
    scope: ReviewScope
    info: Omit<Review['info'], 'ownerName'>
  }
}

export interface NotificationRow {
  id: Id
  accountId: Id
  /** A newer one about the same takes the place of one that wasn't seen. */
  subject: string
  createdAt: Time
  seen: 0 | 1
  bookmarked: 0 | 1
  archived: 0 | 1
  data: Omit<Notification['payload'], 'createdAt'>
}

/** A comment that this account hasn't read. */
export interface CommentNewsRow {
  commentId: string
  accountId: Id
}

/** Text of one paragraph of a draft went into another one. */
export interface TextMoveRow {
  draftId: Id
  fromId: Id
  toId: Id
}

export interface CallSheetTemplateRow extends CallSheetTemplate {
  createdAt: Time
  /** Whose work on it was saved last; absent as it was made. */
  ownId?: Id
}

/** Something was written by this account on this day, as its calendar has it. */
export interface WritingDayRow {
  /** Account and day. */
  id: string
  accountId: Id
  day: Day
  /** Written then, less what was taken out. */
  words: number
}

/** How many words the script of somebody's writing month had at the end of a day. */
export interface MonthDayRow {
  /** Account, script and day. */
  id: string
  accountId: Id
  scriptId: Id
  day: Day
  /** Of the script, by whomever. */
  total: number
  /** Which the account wrote on this day. */
  words: number
}

export interface OrganizationRow extends Pick<Organization, 'id' | 'name' | 'kind'> {
  createdAt: Time
}

/** Somebody who was named by an address; the account comes when it has shown that the address is its own. */
interface Invited {
  id: Id
  email: string
  accountId?: Id
  createdAt: Time
}

export interface OrganizationAdminRow extends Invited {
  organizationId: Id
}

export interface TeamRow extends Pick<Team, 'id' | 'name' | 'organizationId' | 'templateIds'> {
  isGroup: 0 | 1
  createdAt: Time
  seatLimit?: number
  settings: Pick<AccountTeam, 'classroom' | 'hidden' | 'closed'>
}

export interface TeamMemberRow extends Invited {
  teamId: Id
  /** An administrator, in a classroom a teacher. */
  isAdmin: 0 | 1
}

export interface AssignmentRow extends Pick<Assignment, 'id' | 'title' | 'classroomId' | 'kind' | 'ownerId'> {
  createdAt: Time
  closedAt?: Time
  data: { template?: AssignmentTemplate }
}

export interface AssignmentMemberRow {
  id: Id
  assignmentId: Id
  accountId: Id
  isTeacher: 0 | 1
  createdAt: Time
}

/** Somebody who was asked into the class: the assignment is theirs as soon as they come. */
export interface AwaitedStudentRow {
  id: Id
  assignmentId: Id
  /** Among the members of the class. */
  placeId: Id
}

/** A script or a project that is linked to an assignment. */
export interface SubmissionRow {
  id: Id
  assignmentId: Id
  accountId: Id
  scriptId?: Id
  projectId?: Id
  createdAt: Time
  /** Absent: its student is still at it. */
  handedInAt?: Time
}

/** That a work was once handed in, which stays true when it isn't linked any more or the assignment is gone. */
export interface HandedInRow extends Omit<SubmissionRow, 'assignmentId' | 'handedInAt'> {
  assignmentId?: Id
  /** It belonged to whoever handed it in, and went to the teacher. */
  wasTheirs: 0 | 1
}

/**
 * What students get copies of: the template of an assignment as it stood when they were added. Nobody has a share in it,
 * and it goes when the assignment is no more.
 */
export interface HandoutRow {
  id: Id
  assignmentId?: Id
  scriptId?: Id
  projectId?: Id
  /** Which versions it was made from. */
  source: string
  createdAt: Time
}

/** Somebody whose account is deleted, by the name under which others have their comments. */
export interface FormerAccountRow {
  id: Id
  name: string
}

export interface Tables {
  formerAccounts: FormerAccountRow
  handouts: HandoutRow
  organizations: OrganizationRow
  organizationAdmins: OrganizationAdminRow
  teams: TeamRow
  teamMembers: TeamMemberRow
  assignments: AssignmentRow
  assignmentMembers: AssignmentMemberRow
  awaitedStudents: AwaitedStudentRow
  submissions: SubmissionRow
  handedInWorks: HandedInRow
  writingDays: WritingDayRow
  monthDays: MonthDayRow
  contacts: Contact
  callSheetTemplates: CallSheetTemplateRow
  comments: CommentRow
  commentNews: CommentNewsRow
  commentTags: CommentTag
  textMoves: TextMoveRow
  reviews: ReviewRow
  notifications: NotificationRow
  templates: TemplateRow
  statusHistory: StatusHistoryRow
  auditLog: AuditLogRow
  apiKeys: ApiKeyRow
  accounts: AccountRow
  sessions: SessionRow
  identities: IdentityRow
  oneTimeTokens: OneTimeTokenRow
  projects: ProjectRow
  folders: FolderRow
  scripts: ScriptRow
  drafts: DraftRow
  latestChanges: ChangeRow
  packedChanges: PackedChangesRow
  skippedVersions: SkippedVersionsRow
  heads: HeadRow
  snapshots: SnapshotRow
  snapshotDocuments: SnapshotDocumentRow
  snapshotChanges: SnapshotChangesRow
  mergeDecisions: MergeDecisionsRow
  exportedVersions: ExportedVersionRow
  memberships: MembershipRow
  invitations: InvitationRow
  acceptances: AcceptanceRow
  recoveries: RecoveryRow
  recordings: RecordingRow
  distributionGroups: GroupRow
  distributions: DistributionRow
  distributionLinks: DistributionLinkRow
  mails: MailRow
}
