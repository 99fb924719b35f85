/*
 * Gathers what an account finds on its desk into one object, mostly as ids and short entries
 * instead of whole records. The conditions are pieces of SQL built from `mine`, and each `mine` in
 * them brings a placeholder that wants the account's id. Their values are therefore passed by
 * position, and a changed condition needs its callers changed with it.
 */
import type { DeskData, Id, Named, Template } from '#protocol'
import { assignmentsOnDesk } from './assignments'
import { dashboardCards } from './dashboard-cards'
import { signInView } from './people'
import { requestedReviewIds } from './reviews'
import { mine } from './shares'
import { teamsOnDesk } from './teams'
import type { Viewer } from './viewer'

/**
 * Three ways lead to a script: a share in itself, in its project, or in one of its drafts. That
 * makes three placeholders, all for the same account id. Archived scripts stay in, deleted ones
 * don't.
 */
const reachable = `deletedAt IS NULL AND (
  id IN (${mine('scriptId')}) OR projectId IN (${mine('projectId')}) OR
  id IN (SELECT scriptId FROM drafts WHERE id IN (${mine('draftId')})))` as const

/**
 * Of a script that the account reaches through a single draft it may open that one only. Found from the account's own shares:
 * however many scripts others have, this takes no longer.
 */
const recent = `archivedAt IS NULL
  AND id IN (${mine('draftId')} UNION SELECT id FROM drafts WHERE shared = 1 AND scriptId IN (
    ${mine('scriptId')} UNION SELECT id FROM scripts WHERE projectId IN (${mine('projectId')})))
  AND EXISTS (SELECT 1 FROM scripts WHERE id = drafts.scriptId AND archivedAt IS NULL AND deletedAt IS NULL)
  ORDER BY lastEditedAt DESC LIMIT 10` as const

export const scriptIdsOf = ({ store, accountId }: Viewer): Id[] =>
  store.column('scripts', 'id', `${reachable} ORDER BY lastUpdated DESC`, accountId, accountId, accountId)

/**
 * The templates' `data` isn't asked for, as the desk needs no more than id and name.
 */
export const templatesOf = ({ store, accountId }: Viewer, kind: Template['kind']): Named[] =>
  store
    .listWithout(
      'templates',
      'data',
      'accountId = ? AND kind = ? AND archivedAt IS NULL ORDER BY name',
      accountId,
      kind,
    )
    .map(({ id, name }) => ({ id, name }))

export function deskView(viewer: Viewer): DeskData {
  const { store, accountId } = viewer
  const scriptIds = scriptIdsOf(viewer)
  // The three values stand for the shares in drafts, scripts and projects, in the order in which
  // `recent` names them.
  const drafts = store.list('drafts', recent, accountId, accountId, accountId)
  const account = store.find('accounts', accountId)
  // Takes the address first and the account's id second. One acceptance by anybody is enough to
  // take an invitation off the desk.
  const open = `(email = ? OR accountId = ?) AND revokedAt IS NULL AND id NOT IN (SELECT invitationId FROM acceptances)`
  // What was sent to an address is for whoever has shown that it is theirs.
  const address = account?.confirmedAt === undefined ? undefined : account.email
  // Without an account row the list of reviews is empty, while the other lists are still asked for
  // by the account's id. `scriptCount` comes from the same reading as `scriptIds`, so the two
  // agree.
  return {
    scriptIds,
    projectIds: store.column(
      'projects',
      'id',
      `deletedAt IS NULL AND id IN (${mine('projectId')}) ORDER BY createdAt DESC`,
      accountId,
    ),
    reviewIds: account ? requestedReviewIds(store, account) : [],
    ...teamsOnDesk(viewer),
    assignments: assignmentsOnDesk(viewer),
    invitationIds: store.column('invitations', 'id', open, address, accountId),
    scriptCount: scriptIds.length,
    recentDrafts: drafts.map(({ id, scriptId, name, lastEditedAt }) => ({
      draftId: id,
      scriptId,
      name,
      editedAt: lastEditedAt,
    })),
    templates: {
      outline: templatesOf(viewer, 'outline'),
      notes: templatesOf(viewer, 'notes'),
      format: templatesOf(viewer, 'format'),
    },
    dashboardCards: dashboardCards(viewer.services.pictures.dataFolder),
    signIn: signInView(viewer),
  }
}
