import { roleAtLeast } from '#domain/roles'
import type { Id } from '#protocol'
import { administersOrganization } from '../access'
import { nameFromEmail } from '../accounts/accounts'
import { endSessions } from '../accounts/sign-in'
import type { Context } from '../context'
import { profileChanged, sharesChanged } from '../news'
import type { AccountRow, InvitationRow, MembershipRow } from '../store/rows'
import type { Store } from '../store/store'
import { scopeRole } from '../views'

// An address is an account's own: what others had given to the address is the account's, too.

/** It administers what it was named for. Teams are joined by their invitation. */
function takeOffices(store: Store, { id: accountId, email }: AccountRow): void {
  for (const { id, organizationId } of store.list('organizationAdmins', 'email = ? AND accountId IS NULL', email)) {
    if (administersOrganization(store, accountId, organizationId)) store.remove('organizationAdmins', 'id = ?', id)
    else store.update('organizationAdmins', id, { accountId })
  }
}

/** Guests have a single draft; the account gets what the invitation names. */
function takeShare(context: Context, share: MembershipRow, invitation: InvitationRow, accountId: Id): void {
  const { store } = context
  const { scriptId, draftId } = invitation
  const hasMore = roleAtLeast(scopeRole(store, accountId, invitation), share.role)
  store.update('memberships', share.id, hasMore ? { removedAt: Date.now() } : { accountId, scriptId, draftId })
  sharesChanged(context, invitation, share.id, accountId)
}

/** From now on only this account comes in by the invitation: on another device its owner signs in. */
function takeInvitation({ store }: Context, { id, options }: InvitationRow, guestId: Id, accountId: Id): void {
  const { guest: _isOver, ...rest } = options
  store.update('invitations', id, { options: rest })
  const own = 'invitationId = ? AND accountId = ?'
  if (store.first('acceptances', own, id, accountId)) store.remove('acceptances', own, id, guestId)
  else
    for (const taken of store.column('acceptances', 'id', own, id, guestId))
      store.update('acceptances', taken, { accountId })
}

/** Whoever was a guest by an invitation to this address goes on as themselves. */
export function replaceGuests(context: Context, { id: accountId, email }: Pick<AccountRow, 'id' | 'email'>): void {
  const { store } = context
  for (const invitation of store.list('invitations', 'email = ?', email)) {
    if (!invitation.options.guest) continue
    for (const guestId of store.column('acceptances', 'accountId', 'invitationId = ?', invitation.id)) {
      const guest = store.find('accounts', guestId)
      const shares = store.list('memberships', 'accountId = ? AND removedAt IS NULL', guestId)
      if (!guest?.info.guest || shares.length === 0) continue
      for (const share of shares) takeShare(context, share, invitation, accountId)
      takeInvitation(context, invitation, guestId, accountId)
      endSessions(context, guestId)
      // Who has chosen a name keeps it.
      if (store.find('accounts', accountId)?.name !== nameFromEmail(email)) continue
      store.update('accounts', accountId, { name: guest.name })
      profileChanged(context, accountId)
    }
  }
}

export function confirmAddress(context: Context, account: AccountRow): void {
  const { id, confirmedAt = Date.now() } = account
  context.store.update('accounts', id, { confirmedAt })
  takeOffices(context.store, account)
  replaceGuests(context, account)
}
