import { roleAtLeast } from '#domain/roles'
import type { Id, Invitation, Membership, Role, Scope } from '#protocol'
import { draftRole, findDraft, findScript, isInTeam, projectRole, scriptRole } from '../access'
import type { AccountRow, InvitationRow, MembershipRow, ScopeColumns } from '../store/rows'
import type { Store } from '../store/store'
import { mine } from './shares'
import type { Viewer } from './viewer'
import { peopleOfDraft, peopleOfProject, peopleOfScript, titleOf } from './works'

/** Exactly one of the three ids is set in every stored row. */
export const scopeOf = ({ projectId, scriptId, draftId }: ScopeColumns): Scope =>
  projectId ? { projectId } : scriptId ? { scriptId } : { draftId: draftId! }

export function scopeRole(store: Store, accountId: Id, scope: ScopeColumns): Role | undefined {
  if (scope.projectId) return projectRole(store, accountId, scope.projectId)
  if (scope.draftId) {
    const found = findDraft(store, scope.draftId)
    return found && draftRole(store, accountId, found.draft, found.script)
  }
  const script = findScript(store, scope.scriptId)
  return script && scriptRole(store, accountId, script)
}

export function peopleOfScope(store: Store, scope: ScopeColumns): Set<Id> {
  if (scope.projectId) return peopleOfProject(store, scope.projectId)
  const found = scope.draftId ? findDraft(store, scope.draftId) : undefined
  if (found) return peopleOfDraft(store, found.draft, found.script)
  const script = findScript(store, scope.scriptId)
  return script ? peopleOfScript(store, script) : new Set()
}

/** Those who say who else comes in. */
export const managersOf = (store: Store, scope: ScopeColumns): Id[] =>
  [...peopleOfScope(store, scope)].filter((accountId) => roleAtLeast(scopeRole(store, accountId, scope), 'admin'))

/** Who came by email stands among the people. */
const unused = '(email IS NULL OR id NOT IN (SELECT invitationId FROM acceptances))'

/** The links that let people in, and the addresses from which nobody has come yet. */
export function openInvitationsTo(store: Store, scope: ScopeColumns): InvitationRow[] {
  const [[column, id]] = Object.entries(scopeOf(scope)) as [[keyof ScopeColumns, Id]]
  return store.list('invitations', `${column} = ? AND revokedAt IS NULL AND ${unused} ORDER BY createdAt`, id)
}

/** Everybody with a share in the scope or in what it belongs to. */
export function membershipIdsOn(store: Store, scope: ScopeColumns): Id[] {
  const draft = scope.draftId ? store.find('drafts', scope.draftId) : undefined
  const script = store.find('scripts', draft?.scriptId ?? scope.scriptId ?? '')
  const reaching = 'removedAt IS NULL AND (draftId = ? OR scriptId = ? OR projectId = ?) ORDER BY createdAt'
  const ids = [draft?.id ?? script?.mainDraftId, script?.id, scope.projectId ?? script?.projectId]
  return store.column('memberships', 'id', reaching, ...ids)
}

/** A share in the whole project is one in each of its scripts. */
const reachesOwnScript = (store: Store, accountId: Id, { projectId, removedAt }: MembershipRow): boolean =>
  removedAt === undefined &&
  projectId !== undefined &&
  store.column('scripts', 'id', `projectId = ? AND id IN (${mine('scriptId')}) LIMIT 1`, projectId, accountId).length >
    0

const openLinks = `id IN (SELECT invitationId FROM acceptances WHERE accountId = ?)
  AND email IS NULL AND accountId IS NULL AND teamId IS NULL AND revokedAt IS NULL`

/** Links by which somebody came to the work of their share, and could come back as somebody else. */
export function linksOfMember(
  store: Store,
  { accountId, projectId, scriptId, draftId }: MembershipRow,
): InvitationRow[] {
  const script = scriptId ?? (draftId && store.find('drafts', draftId)?.scriptId)
  return store
    .list('invitations', openLinks, accountId)
    .filter((link) =>
      projectId ? link.projectId === projectId : link.draftId ? link.draftId === draftId : link.scriptId === script,
    )
}

/** People see who else has a share in what they have one in. One that is over is told to its own account too. */
export function membershipView({ store, accountId }: Viewer, id: Id): Membership | undefined {
  const row = store.find('memberships', id)
  if (
    !row ||
    !(row.accountId === accountId || scopeRole(store, accountId, row) || reachesOwnScript(store, accountId, row))
  )
    return undefined
  const { role, color, removedAt } = row
  const byLink = roleAtLeast(scopeRole(store, accountId, row), 'admin') && linksOfMember(store, row).length > 0
  return { ...scopeOf(row), id, accountId: row.accountId, role, color, removedAt, ...(byLink && { byLink }) }
}

export function scopeTitle(store: Store, scope: ScopeColumns): string {
  if (scope.projectId) return store.find('projects', scope.projectId)?.name ?? ''
  const draft = scope.draftId ? store.find('drafts', scope.draftId) : undefined
  const script = store.find('scripts', draft?.scriptId ?? scope.scriptId ?? '')
  return script ? titleOf(store, script) : ''
}

/** A team has members, and no shares as a work has. */
const invitedTo = (row: InvitationRow): Scope | { teamId: Id } => (row.teamId ? { teamId: row.teamId } : scopeOf(row))

export const invitationTitle = (store: Store, row: InvitationRow): string =>
  row.teamId ? (store.find('teams', row.teamId)?.name ?? '') : scopeTitle(store, row)

const isThere = (store: Store, { projectId, scriptId, draftId, teamId }: InvitationRow): boolean => {
  if (teamId) return store.find('teams', teamId) !== undefined
  return projectId
    ? store.first('projects', 'id = ? AND deletedAt IS NULL', projectId) !== undefined
    : (draftId ? findDraft(store, draftId) : findScript(store, scriptId)) !== undefined
}

/** Whether what was accepted is still the account's. */
function isStillIn(store: Store, accountId: Id, row: InvitationRow): boolean {
  // A guest has a share in one draft and in nothing else.
  if (store.find('accounts', accountId)?.info.guest)
    return store.first('memberships', 'accountId = ?', accountId) !== undefined
  const team = row.teamId ? store.find('teams', row.teamId) : undefined
  return team ? isInTeam(store, accountId, team) : scopeRole(store, accountId, row) !== undefined
}

/** Whether the invitation can still be taken up, by anybody or by this account. */
export function invitationOpen(store: Store, invitation: InvitationRow, account?: AccountRow): boolean {
  if (invitation.revokedAt !== undefined || !isThere(store, invitation)) return false
  if (invitation.accountId !== undefined) return invitation.accountId === account?.id
  if (invitation.email === undefined || invitation.options.guest) return true
  const takers = store.column('acceptances', 'accountId', 'invitationId = ?', invitation.id)
  return takers.every((taker) => taker === account?.id)
}

/** An invitation as it is shown to whoever has its token. */
export function invitationByToken(store: Store, row: InvitationRow, accountId: Id | undefined): Invitation {
  const account = accountId ? store.find('accounts', accountId) : undefined
  const inviter = store.find('accounts', row.inviterId)
  const own = 'invitationId = ? AND accountId = ?'
  const accepted = account && store.first('acceptances', own, row.id, account.id)
  const { id, token, email, options } = row
  // Whoever was put out doesn't come back by it.
  const team = row.teamId ? store.find('teams', row.teamId) : undefined
  const isOver = accepted && !options.copy && !isStillIn(store, account.id, row)
  return {
    ...invitedTo(row),
    id,
    token,
    email,
    acceptedAt: isOver ? undefined : accepted?.acceptedAt,
    options,
    ...(!isOver &&
      invitationOpen(store, row, account) && {
        data: {
          inviterName: inviter?.name ?? '',
          title: invitationTitle(store, row),
          copy: options.copy,
          guest: options.guest,
          classroom: team?.settings.classroom,
          assignmentId: row.assignmentId,
        },
      }),
  }
}

/** For those who may invite, and for whom it was sent to. Only the email of a team lets in, so nobody else has its token. */
export function invitationView({ store, services, accountId }: Viewer, id: Id): Invitation | undefined {
  const row = store.find('invitations', id)
  if (!row) return undefined
  const account = store.find('accounts', accountId)
  const byMail = account?.confirmedAt !== undefined && account.email.toLowerCase() === row.email?.toLowerCase()
  const mine = row.accountId === undefined ? byMail : row.accountId === accountId
  if (!mine && row.teamId) return undefined
  if (!mine && !roleAtLeast(scopeRole(store, accountId, row), 'admin')) return undefined
  const mail = row.mailId === undefined ? undefined : services.mailer.state(row.mailId)
  return { ...invitationByToken(store, row, accountId), ...(mail && { mail }) }
}
