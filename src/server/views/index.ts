/*
 * Brings the views together and picks the right one by the name of a record's branch. A record is
 * named by a branch and mostly an id; readRecord hands the id and the viewer to that branch's
 * reader, which decides on the rights itself. The answer goes back with the same path and a time
 * that grows with each reading, so that of two answers for one path the later can be told.
 */
import type { Account, Administration, DeskData, Id, Path, Records } from '#protocol'
import type { DraftRow } from '../store/rows'
import type { Store } from '../store/store'
import { assignmentView } from './assignments'
import { commentTagView, commentView } from './comments'
import { deskView } from './desk'
import { notificationView } from './notifications'
import { accountView, publicAccount } from './people'
import { readingTime } from './reading-time'
import { reviewView } from './reviews'
import { invitationView, membershipIdsOn, membershipView } from './sharing'
import { administrationView, organizationView, teamView } from './teams'
import type { Viewer } from './viewer'
import {
  apiKeyView,
  callSheetTemplateView,
  contactView,
  draftInfoView,
  folderView,
  groupView,
  openScriptView,
  projectView,
  scriptEntryView,
  templateView,
} from './works'

/**
 * Ties each branch to the type of its value: `satisfies` below holds every reader to it. A branch
 * may lack a reader, but then RecordRef doesn't admit it. A new reader needs its branch here or in
 * Records.
 */
interface Branches extends Records {
  currentAccount: Account
  deskData: DeskData
  accountTeams: Administration
}

/** What an account sees of each kind of record; nothing where it may not see it, or it is gone. */
const readers = {
  accounts: publicAccount,
  accountTeams: administrationView,
  apiKeys: apiKeyView,
  assignments: assignmentView,
  callSheetTemplates: callSheetTemplateView,
  comments: commentView,
  commentTags: commentTagView,
  contacts: contactView,
  currentAccount: accountView,
  deskData: deskView,
  deskScriptEntries: scriptEntryView,
  distributionGroups: groupView,
  draftInfo: draftInfoView,
  folders: folderView,
  invitations: invitationView,
  memberships: membershipView,
  notifications: notificationView,
  organizations: organizationView,
  projects: projectView,
  reviews: reviewView,
  scripts: openScriptView,
  teams: teamView,
  templates: templateView,
} satisfies { [B in keyof Branches]?: (viewer: Viewer, id: Id) => Branches[B] | undefined }

/** A record by its place in the page's state. */
export type RecordRef = readonly [branch: keyof typeof readers] | readonly [branch: keyof typeof readers, id: Id]

/** What decides on the rights of who opens a draft: everyone who comes in knows it, whichever way that is. */
export const rightsOf = (store: Store, { id, scriptId }: DraftRow): RecordRef[] => [
  ['scripts', scriptId],
  ...membershipIdsOn(store, { draftId: id }).map((membershipId): RecordRef => ['memberships', membershipId]),
]

/**
 * The value is undefined both for a record that is gone and for one the viewer may not see, so the
 * answer doesn't tell which. Branches such as `deskData` depend on the viewer alone and come
 * without an id.
 */
export function readRecord(viewer: Viewer, record: RecordRef): [path: Path, value: unknown, readAt: number] {
  const [branch, id = ''] = record
  // The elements are evaluated from left to right, so the time is taken after the reader is done.
  // Two readings within one millisecond still differ: after 5000 comes 5001.
  return [record, readers[branch](viewer, id), readingTime()]
}

export * from './assignments'
export * from './comments'
export * from './desk'
export * from './notifications'
export * from './people'
export * from './reviews'
export * from './shares'
export * from './sharing'
export * from './teams'
export type { Viewer } from './viewer'
export * from './works'
