import type { Id } from '#domain/ids'
import type { Role } from '#domain/roles'
import type { Cached, NoParams } from '#page/core'
import type { Answered, Refused } from '#page/sync/types'
import type { Membership, PublicAccount, Scope } from '#protocol'

/** What the share dialog is about, and what its viewer may do there. */
export interface ShareTarget {
  scope: Scope
  kind: 'project' | 'script' | 'draft'
  role?: Role
}

declare module '#page/core' {
  interface UiState {
    shareTarget?: ShareTarget
  }
  interface Modals {
    'share-modal': undefined
  }
  interface Forms {
    'invite-link': { name: string; role: Role }
    'invite-by-email': { emails: string; role: Role }
  }
  interface Subscriptions {
    /** What the signed-in account may do with a script, or with one of its drafts. */
    'script-role': (scriptId: Id, draftId?: Id) => Role | undefined
    /** Role and topic allow changes of the open document. */
    'can-edit-topic?': () => boolean
    /** On the main draft, with a role that may edit. */
    'can-branch?': () => boolean
    /** Owner, admin or author of the open script. */
    'script-editor-role?': () => boolean
    'account-by-id': (accountId: Id) => (Cached<PublicAccount> & { color?: string }) | undefined
    'share-target': () => ShareTarget | undefined
    collaborators: (scope: Scope) => readonly Membership[]
  }
  interface Events {
    'open-share-dialog': { projectId?: Id }
    'send-invitations': { link?: boolean }
    'revoke-invite': { invitationId: Id }
    'change-collaborator-role': { membershipId: Id; role: Role }
    'remove-collaborator': { membershipId: Id; ownRow?: boolean }
    'collaborator-removed': { membershipId: Id; ownRow?: boolean }
    'accept-invitation': { token: string }
    'invitation-accepted': Answered<{ invitationId: Id }> & { token: string }
    'reject-invitation': { invitationId: Id }
    'open-guest-session': { token: string }
    'refresh-share-target': NoParams & Refused
  }
}
