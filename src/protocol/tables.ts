/*
 * Gathers the message types of the separate areas into one table for each way of talking to the
 * server: calls, queries, commands and pushes. The record table beside them ties a branch name of
 * the page's state to the type kept there. The name types at the end are read off these tables, so
 * a message added to an area's interface appears in them without a change here. Only types are
 * declared, so nothing of this remains at run time.
 */
import type * as calls from './calls'
import type * as records from './records'

/** Asked through "/data". */
export interface Calls
  extends calls.ServiceCalls,
    calls.AccountCalls,
    calls.DeskCalls,
    calls.DraftCalls,
    calls.CommentCalls,
    calls.ReviewCalls,
    calls.SharingCalls,
    calls.TeamCalls,
    calls.SettingsCalls,
    calls.ScheduleCalls,
    calls.ResourceCalls,
    calls.ContactCalls,
    calls.DistributionCalls,
    calls.CallSheetCalls,
    calls.TableReadCalls,
    calls.HelpCalls {}

/** Read through "/data", cached by the page. */
export interface Queries
  extends calls.AccountQueries,
    calls.DeskQueries,
    calls.DraftQueries,
    calls.CommentQueries,
    calls.ReviewQueries,
    calls.SharingQueries,
    calls.TeamQueries,
    calls.SettingsQueries,
    calls.ScheduleQueries,
    calls.ContactQueries,
    calls.DistributionQueries,
    calls.CallSheetQueries,
    calls.AssistantQueries,
    calls.HelpQueries {}

/** Sent over the socket, each answered exactly once. */
export interface Commands
  extends calls.DraftCommands,
    calls.PresenceCommands,
    calls.CommentCommands,
    calls.SettingsCommands,
    calls.ScheduleCommands,
    calls.ResourceCommands,
    calls.TableReadCommands,
    calls.AssistantCommands {}

/** Sent by the server without being asked. */
export interface Pushes
  extends calls.ServicePushes,
    calls.DeskPushes,
    calls.DraftPushes,
    calls.PresencePushes,
    calls.CommentPushes,
    calls.TableReadPushes {}

/** What the server stores and the page keeps by id, under the branch of its state. */
export interface Records {
  accounts: records.PublicAccount
  scripts: records.Script
  /**
   * The same type as under `scripts`, but a branch of its own: the key, not the type, tells the
   * two apart.
   */
  deskScriptEntries: records.Script
  projects: records.Project
  folders: records.Folder
  apiKeys: records.ApiKey
  templates: records.Template
  drafts: records.Draft
  draftInfo: records.DraftInfo
  snapshots: records.SnapshotDocument
  comments: records.Comment
  commentTags: records.CommentTag
  reviews: records.Review
  memberships: records.Membership
  invitations: records.Invitation
  notifications: records.Notification
  teams: records.Team
  organizations: records.Organization
  assignments: records.Assignment
  contacts: records.Contact
  distributionGroups: records.DistributionGroup
  callSheetTemplates: records.CallSheetTemplate
}

/**
 * Follows from the table above. Two areas may not declare one name with different types, because
 * the compiler then refuses the joined interface.
 */
export type CallName = keyof Calls
export type CommandName = keyof Commands
export type PushName = keyof Pushes
/**
 * `Query` below turns each of these names into a tuple, the name first and then the `args` of its
 * entry.
 */
export type QueryName = keyof Queries

/** ['scripts', id], ['desk'] … */
export type Query = { [Name in QueryName]: readonly [name: Name, ...args: Queries[Name]['args']] }[QueryName]
