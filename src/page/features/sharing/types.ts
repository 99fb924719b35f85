import type { Id } from '#domain/ids'
import type { Role } from '#domain/roles'
import type { NoParams, Topic } from '#page/core'
import type { ContactKey } from '#page/kit'
import type { Answered, Refused } from '#page/sync'
import type { Account, DistributionGroup, Invitation, Membership, PublicAccount } from '#protocol'

/** What the share dialog is about. */
export interface ShareTarget {
  kind: 'project' | 'script' | 'draft'
  id: Id
  title: string
  schedule?: boolean
}

/** Who shares a work and who is asked to. */
export interface Members {
  membershipIds: readonly Id[]
  /** Empty for everybody who may not invite. */
  invitationIds?: readonly Id[]
  /** Of a copy: shares in the script that don't reach it. */
  hiddenForIds?: readonly Id[]
}

export interface InviteFields {
  role?: Role
  /** Whoever is invited needs no account. */
  guests?: boolean
}

export interface LinkFields extends InviteFields {
  shown?: boolean
  name?: string
  /** Whoever follows the link gets a copy, and no share in the original. */
  copy?: boolean
}

export interface MailFields extends InviteFields {
  recipients?: readonly ContactKey[]
  /** E-mail → what a guest is called. */
  names?: Readonly<Record<string, string>>
}

declare module '#page/core' {
  interface UiState {
    shareTarget?: ShareTarget
  }
  interface Modals {
    'share-modal': undefined
  }
  interface Forms {
    'invite-link': LinkFields
    'invite-by-email': MailFields
  }
  interface Subscriptions {
    memberships: () => AppDb['memberships']
    /** What the signed-in account may do with a script, or with one of its drafts. */
    'script-role': (scriptId: Id, draftId?: Id) => Role | undefined
    /** What it may do with the open document. */
    'topic-role': () => Role | undefined
    /** Role and topic allow changes of the open document. */
    'can-edit-topic?': () => boolean
    /** On the main draft, with a role that may edit. */
    'can-branch?': () => boolean
    /** Owner, admin or author of the open script. */
    'script-editor-role?': () => boolean
    'account-record': (accountId: Id) => PublicAccount | undefined
    'account-by-id': (accountId: Id) => (PublicAccount & { color?: string }) | undefined

    'share-target': () => ShareTarget | undefined
    /** What the viewer of the share dialog may do there. */
    'share-role': () => Role | undefined
    /** One share for each person: the one that decides, and others that give more. */
    'shares-by-person': (
      kind: ShareTarget['kind'],
      id: Id,
    ) => readonly (readonly [membershipId: Id, others: readonly Id[]])[]
    /** Links and addresses that still let somebody in, for those who may invite. */
    'open-invitations': (kind: ShareTarget['kind'], id: Id) => readonly Id[]
    /** The accounts of everybody who has a script, alone or with its project. */
    'people-of-script': (scriptId: Id) => readonly Id[]
    /** People who are asked together. */
    'group-ids': (projectId: Id) => { ids: readonly Id[] } | undefined
    'distribution-group': (id: Id) => DistributionGroup | undefined
    'project-groups': (projectId: Id) => readonly DistributionGroup[] | undefined
    /** Others whom the writer shares a work with, as far as they are known here. */
    'known-people': () => readonly { accountId: Id; name: string; email?: string; image?: string; color?: string }[]
    members: (kind: ShareTarget['kind'], id: Id) => Members | undefined
    membership: (id: Id) => Membership | undefined
    invitation: (id: Id) => Invitation | undefined
    'invitation-by-token': (token: string) => Invitation | undefined
  }
  interface Events {
    'open-share-dialog': { projectId?: Id }
    'toggle-recipient': { recipient: ContactKey }
    'send-invitations': { link?: boolean }
    'invitations-sent': { link?: boolean }
    /** Nobody's mail leaves before their own address is confirmed. */
    'tell-of-waiting-mail': NoParams
    'revoke-invite': { invitationId: Id }
    'send-invite-again': { invitationId: Id }
    'change-collaborator-role': { membershipId: Id; role: Role }
    'change-collaborator-color': { membershipId: Id; color: string }
    'remove-collaborator': { membershipId: Id; ownRow?: boolean; withLink?: true }
    'collaborator-removed': { ownRow?: boolean }

    'invitation-loaded': { token: string }
    'invitation-not-loaded': Refused
    'accept-invitation': { token: string }
    'invitation-accepted': { token: string } & Answered<{ invitationId: Id }>
    'reject-invitation': { invitationId: Id }
    'open-guest-session': { token: string }
    'guest-session-opened': Answered<{
      account: Account
      token?: string
      csrfToken: string
      guestToken: string
      topic: Topic
    }>
  }
}
