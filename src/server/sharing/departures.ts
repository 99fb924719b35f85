import { newId } from '#domain/ids'
import { type Role, roleAtLeast } from '#domain/roles'
import type { Id } from '#protocol'
import { scriptRole } from '../access'
import type { Context } from '../context'
import { invitationsEnded, rightsTaken, sharesChanged } from '../news'
import { notifyAll } from '../notifications'
import type { InvitationRow, MembershipRow, ScopeColumns, ScriptRow } from '../store/rows'
import { managersOf, openInvitationsTo, scopeOf, scopeRole, scopeTitle } from '../views'

// Who is out stays out: what rested on a share or a role ends with it.

export function endInvitations(context: Context, ...open: readonly InvitationRow[]): void {
  for (const { id } of open) context.store.update('invitations', id, { revokedAt: Date.now() })
  invitationsEnded(context, ...open)
}

/** Admins know the secrets of all links and invitations to a work, and could come back by any of them. */
function endInvitationsTo(context: Context, scope: ScopeColumns): void {
  const { store } = context
  const [[column, id]] = Object.entries(scopeOf(scope)) as [[keyof ScopeColumns, Id]]
  const waiting = openInvitationsTo(store, scope)
  endInvitations(context, ...store.list('invitations', `${column} = ? AND revokedAt IS NULL`, id))
  if (waiting.length === 0) return
  const invited = waiting.map(({ email, options }) => email ?? options.name ?? '')
  const data = { scriptTitle: scopeTitle(store, scope), invited }
  notifyAll(context, managersOf(store, scope), `ended ${newId()}`, {
    kind: 'invitations-ended',
    ...scopeOf(scope),
    data,
  })
}

function endApiKeys({ store }: Context, projectId: Id, makerId: Id): void {
  const own = 'projectId = ? AND makerId = ? AND revokedAt IS NULL'
  for (const keyId of store.column('apiKeys', 'id', own, projectId, makerId))
    store.update('apiKeys', keyId, { revokedAt: Date.now() })
}

/** A copy that only its maker could open goes to the script's owner, who would never find it otherwise. */
function passOn(context: Context, draftId: Id, { ownerId }: ScriptRow): void {
  const { store } = context
  if (store.first('memberships', 'draftId = ? AND accountId = ? AND removedAt IS NULL', draftId, ownerId)) return
  const share = { id: newId(), accountId: ownerId, role: 'owner', draftId, createdAt: Date.now() } as const
  store.insert('memberships', share)
  sharesChanged(context, share, share.id, ownerId)
}

function leaveCopies(context: Context, accountId: Id, script: ScriptRow): void {
  const { store } = context
  const shares = `accountId = ? AND removedAt IS NULL AND draftId IN (SELECT id FROM drafts WHERE scriptId = ?)`
  for (const share of store.list('memberships', shares, accountId, script.id)) {
    if (share.role === 'owner' && store.find('drafts', share.draftId!)?.shared === 0)
      passOn(context, share.draftId!, script)
    endMembership(context, share)
  }
}

function scriptsIn({ store }: Context, { projectId, scriptId }: ScopeColumns): ScriptRow[] {
  if (projectId) return store.list('scripts', 'projectId = ?', projectId)
  return scriptId ? store.list('scripts', 'id = ?', scriptId) : []
}

/** The main draft and the copies that are open to all: whoever manages the script manages them. */
const draftsOf = ({ store }: Context, { id, mainDraftId }: ScriptRow): Id[] =>
  store.column('drafts', 'id', 'scriptId = ? AND (shared = 1 OR id = ?)', id, mainDraftId)

/** These people had such a role in the scope until now; other shares may still give them one. */
export function rolesLost(context: Context, scope: ScopeColumns, lost: readonly { accountId: Id; role: Role }[]): void {
  const { store } = context
  const scripts = scriptsIn(context, scope)
  const admins = lost.filter(({ role }) => roleAtLeast(role, 'admin'))
  const below = scripts.flatMap((script) => [
    { scriptId: script.id },
    ...draftsOf(context, script).map((draftId) => ({ draftId })),
  ])
  for (const place of scope.scriptId ? below : [scopeOf(scope), ...below]) {
    const gone = admins.filter(({ accountId }) => !roleAtLeast(scopeRole(store, accountId, place), 'admin'))
    if (gone.length > 0) endInvitationsTo(context, place)
    if ('projectId' in place) for (const { accountId } of gone) endApiKeys(context, place.projectId, accountId)
  }
  for (const script of scripts)
    for (const { accountId } of lost) if (!scriptRole(store, accountId, script)) leaveCopies(context, accountId, script)
  rightsTaken(
    context,
    lost.map(({ accountId }) => accountId),
  )
}

export function endMembership(context: Context, membership: MembershipRow): void {
  context.store.update('memberships', membership.id, { removedAt: Date.now() })
  sharesChanged(context, membership, membership.id, membership.accountId)
  rolesLost(context, membership, [membership])
}
