import type { Call, Read } from '../call'
import type {
  Account,
  Administration,
  Assignment,
  AssignmentTemplate,
  Invitation,
  Organization,
  Role,
  Scope,
  Team,
} from '../records'
import type { Id, Topic } from '../terms'

export type InvitationRecipient = { accountId: Id } | { groupId: Id } | { email: string }

export interface SharingCalls {
  'send-invitations': Call<
    Scope & {
      role: Extract<Role, 'admin' | 'author' | 'readonly'>
      guest?: boolean
      /** E-mail → name. */
      guestNames?: Record<string, string>
      /** Only for a link: who follows it gets a script of their own, and no share in this one. */
      copy?: true
      campaign?: boolean
    } & ({ link: { name?: string } } | { recipients: InvitationRecipient[] })
  >
  'revoke-invite': Call<{ invitationId: Id }>
  /** Only where the last email never arrived. */
  'send-invite-again': Call<{ invitationId: Id }>
  'change-collaborator-role': Call<{ membershipId: Id; role: Role }>
  'change-collaborator-color': Call<{ membershipId: Id; color: string }>
  'revoke-membership': Call<{ membershipId: Id; withLink?: true }>
  'leave-membership': Call<{ membershipId: Id }>
  'accept-invitation': Call<{ token: string }, { invitationId: Id }>
  'reject-invitation': Call<{ invitationId: Id }>
  'open-guest-session': Call<
    { token: string },
    { account: Account; token?: string; csrfToken: string; guestToken: string; topic: Topic }
  >
  'update-notifications': Call<{
    ids: Id[]
    changes: { seen?: boolean; bookmarked?: boolean; archived?: boolean }
  }>
}

export interface SharingQueries {
  'invitations-by-token': Read<[token: string], Invitation>
  members: Read<[scope: Scope], { membershipIds: Id[]; invitationIds?: Id[]; hiddenForIds: Id[] }>
  notifications: Read<[], { ids: Id[] }>
}

type TeamEmail = { teamId: Id; email: string }

export interface TeamCalls {
  'team-shutdown-preview': Call<
    { teamId: Id; mode: 'release' | 'delete' },
    { accounts: number; memberships: number; scripts: number; sharedScripts: number }
  >
  'shut-down-team': Call<{ teamId: Id; mode: 'release' | 'delete' }>
  'add-members': Call<
    { teamId: Id; emails: string[]; teachers?: boolean },
    {
      classroom: boolean
      teachers: boolean
      invalid: string[]
      present: string[]
      added: string[]
      overCapacity: boolean
    }
  >
  'remove-member': Call<TeamEmail>
  're-invite-member': Call<TeamEmail>
  'send-password-reset': Call<TeamEmail>
  'reinvite-team': Call<{ teamId: Id }>
  'set-team-admin': Call<TeamEmail & { admin: boolean }>
  'release-account': Call<{ teamId: Id; accountId: Id }>
  'delete-account': Call<{ teamId: Id; accountId: Id }>
  'move-account': Call<{ teamId: Id; accountId: Id; targetTeamId: Id }>
  'add-team-template': Call<{ teamId: Id; templateId: Id }>
  'remove-team-template': Call<{ teamId: Id; templateId: Id }>
  'add-organization-admins': Call<
    { organizationId: Id; emails: string[] },
    { added: string[]; invalid: string[]; present: string[] }
  >
  'remove-organization-admin': Call<{ organizationId: Id; email: string }>
  'create-organization-team': Call<{ organizationId: Id; name: string; group?: boolean }>
  'create-assignment': Call<
    { id?: Id; title: string; classroomId: Id; emails: string[]; accountIds: Id[]; template?: AssignmentTemplate },
    { assignmentId: Id; notFound: string[] }
  >
  'start-assignment': Call<
    { assignmentId: Id; kind?: 'script' | 'project' },
    { projectId?: Id; draftId?: Id; chooseKind?: true }
  >
  'submit-assignment-work': Call<{ assignmentId: Id } & ({ scriptId: Id } | { projectId: Id })>
  'remove-assignment-work': Call<{ assignmentId: Id; workId: Id; removeTeacher: boolean }, { removedWorkIds: Id[] }>
  'add-assignment-members': Call<{ assignmentId: Id; emails: string[]; accountIds: Id[] }, { notFound: string[] }>
  'remove-assignment-members': Call<{ assignmentId: Id; memberIds: Id[] }, { removedMemberIds: Id[] }>
  'set-assignment-teacher': Call<{ assignmentId: Id; memberId: Id; teacher: boolean }>
  'rename-assignment': Call<{ assignmentId: Id; title: string }>
}

export interface TeamQueries {
  teams: Read<[id: Id], Team>
  organizations: Read<[id: Id], Organization>
  'account-teams': Read<[], Administration>
  'team-stats': Read<[teamId: Id], { admins: number; members: number; onboarded: number; recent: number }>
  assignments: Read<[id: Id], Assignment>
}
