import type { ComponentType } from 'react'
import type { Id } from '#domain/ids'
import type { NoParams } from '#page/core'
import type { Answered, Refused } from '#page/sync'
import type {
  AccountTeam,
  AdministeredOrganization,
  AdministeredTeam,
  Calls,
  Organization,
  Queries,
  Team,
} from '#protocol'
import type { TeamGroup } from './groups'

export type TeamTab = 'members' | 'info' | 'templates'

export type ShutdownMode = 'release' | 'delete'

type OfAccount = { teamId: Id; accountId: Id }
type OfMember = { teamId: Id; email: string }

declare module '#page/core' {
  interface Registries {
    /** What the page of a team shows of its work. Without a team: what belongs to none of the account's. */
    teamSections: Record<string, { order: number; view: ComponentType<{ team?: AccountTeam }> }>
  }
  interface Forms {
    'team-admin': {
      open: boolean
      /** The team or organization that is shown. */
      place: Id
      tab: TeamTab
      /** Whose rows are wanted. */
      search: string
      teamNames: Readonly<Record<Id, string>>
      groupNames: Readonly<Record<Id, string>>
    }
    'team-shutdown': {
      open: boolean
      teamId: Id
      mode: ShutdownMode
      preview: Calls['team-shutdown-preview']['answer']
      confirmation: string
      error: string
    }
  }
  interface Environment {
    /** Whom somebody began to add, by team, organization or assignment. */
    typedAddresses?: Readonly<Record<Id, string>>
  }
  interface UiValues {
    'target-team': Id
  }
  interface Subscriptions {
    'typed-addresses': (id: Id) => string | undefined
    /** Empty for whoever administers none. */
    'administered-teams': () => readonly AdministeredTeam[]
    'administered-organizations': () => readonly AdministeredOrganization[]
    administration: () => Queries['account-teams']['value'] | undefined
    'account-teams': () => Queries['account-teams']['value'] | undefined
    /** Those that the account works in, by name; groups only keep accounts together. */
    'working-teams': () => readonly AccountTeam[]
    /** The same, as teams and classrooms. */
    'team-groups': () => readonly TeamGroup[]
    'pinned-team-ids': () => ReadonlySet<Id>
    'team-by-id': (id: Id) => Team | undefined
    'organization-by-id': (id: Id) => Organization | undefined
    'team-stats': (teamId: Id) => Queries['team-stats']['value'] | undefined
    /** Where its members' accounts can be managed as well. */
    'move-targets': (teamId: Id) => readonly AdministeredTeam[]
    /** A request about its members is under way: others wait. */
    'team-busy?': (teamId: Id) => boolean
  }
  interface Events {
    'toggle-pin-team': { teamId: Id }
    /** Everything that the account administers; with a team, that one. */
    'open-team-admin': { teamId?: Id }
    'close-team-admin': NoParams
    'show-administered': { id: Id }
    'type-addresses': { id: Id; text: string }
    'team-emails-read': { id: Id; addresses: string }

    'add-members': { teamId: Id; teachers?: boolean }
    'team-members-added': { teamId: Id } & Answered<Calls['add-members']['answer']>
    'remove-member': OfMember
    're-invite-member': OfMember
    'send-password-reset': OfMember
    'reinvite-team': { teamId: Id }
    'set-team-admin': OfMember & { admin: boolean }

    /** Releases an account or deletes it, once its administrator has shown who they are. */
    'team-account-action': OfAccount & { mode: ShutdownMode }
    'release-account': OfAccount
    'confirm-delete-team-account': OfAccount
    'delete-account': OfAccount
    'move-team-account': OfAccount
    'move-account': OfAccount

    'add-team-template': { teamId: Id; templateId: Id }
    'confirm-remove-team-template': { teamId: Id; templateId: Id }
    'remove-team-template': { teamId: Id; templateId: Id }

    'delete-team': { teamId: Id }
    'open-team-shutdown': { teamId: Id; mode: ShutdownMode }
    'team-shutdown-preview': NoParams
    'team-shutdown-previewed': Answered<Calls['team-shutdown-preview']['answer']>
    'shut-down-team': { teamId: Id; mode: ShutdownMode }
    'team-shutdown-failed': Refused
    'team-deleted': NoParams

    'add-organization-admins': { organizationId: Id }
    'organization-admins-added': { organizationId: Id } & Answered<Calls['add-organization-admins']['answer']>
    'remove-organization-admin': { organizationId: Id; email: string }
    'create-organization-team': { organizationId: Id; group?: boolean }
    'organization-team-created': { organizationId: Id; group?: boolean; name: string } & Answered
  }
}
