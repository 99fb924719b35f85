/*
 * Brings people into projects, scripts and drafts and takes them out again. An invitation is
 * stored with a token and goes out by mail or as a link; following it leads to a share in the same
 * scope, a place in a team, a copy of one's own, or a guest session. The functions passed as
 * `right` look up the membership or invitation, check the role, and hand the row on to `run`.
 * Those affected are told by changed records and, in many cases, by a notice too.
 */
import { newId } from '#domain/ids'
import { isMailAddress, plainMailAddress } from '#domain/mail-address'
import { roleAtLeast } from '#domain/roles'
import type { Id, Invitation, InvitationRecipient, Role, Scope } from '#protocol'
import {
  both,
  either,
  flag,
  id,
  list,
  mapOf,
  on,
  oneOf,
  optional,
  record,
  type Shape,
  textUpTo,
  tuple,
} from '#protocol/shape'
import { color } from '#protocol/shapes/settings'
import { demandExport, findDraft, member, scriptRole } from '../access'
import { accountByEmail, createAccount, setUp } from '../accounts/accounts'
import { startSession } from '../accounts/sign-in'
import { newToken } from '../accounts/tokens'
import { call, query } from '../call'
import type { Context } from '../context'
import { onGroup } from '../distributions/distributions'
import { askForMails, sendInvitation } from '../mail/invitations'
import { sharesChanged } from '../news'
import { notify, notifyOfJoining, withdraw } from '../notifications'
import { eachInTurn } from '../pace'
import { forbidden, invalid, notFound, Refusal } from '../refusal'
import { addShare } from '../sharing/arrivals'
import { replaceGuests } from '../sharing/confirmed-addresses'
import { endInvitations, endMembership, rolesLost } from '../sharing/departures'
import { copiedScript, copyTaken, noteAcceptance, prepareInvitedCopy, takeInvitedCopy } from '../sharing/invited-copies'
import type { AccountRow, InvitationRow, MembershipRow, ScopeColumns } from '../store/rows'
import { beginWork } from '../teams/assignments'
import { declineTeam, joinTeam } from '../teams/team-members'
import {
  invitationByToken,
  invitationOpen,
  linksOfMember,
  managersOf,
  membershipIdsOn,
  membershipView,
  openInvitationsTo,
  ownAccount,
  peopleOfScope,
  publicAccount,
  scopeOf,
  scopeRole,
  scopeTitle,
} from '../views'

/**
 * The first shape allows each id to be missing but checks those that are there; the second demands
 * at least one of them.
 */
const scope = both(
  record({ projectId: optional(id), scriptId: optional(id), draftId: optional(id) }),
  either(record({ projectId: id }), record({ scriptId: id }), record({ draftId: id })),
) as Shape<Scope>

function onScope(role: Role) {
  // Gives back the plain scope, so `run` works with that and not with whatever else was asked.
  return ({ store, accountId }: Context, asked: ScopeColumns): Scope => {
    const given = scopeOf(asked)
    const own = scopeRole(store, accountId, given)
    // Somebody without a role gets the same answer as for a scope that doesn't exist. Only those
    // who have some part in it are told that their role is too low.
    if (!own) throw notFound()
    if (!roleAtLeast(own, role)) throw forbidden("You don't have the right to do this.")
    return given
  }
}

/** Whoever may not bring others into a script can't do it by a copy of their own either. */
function inviter(context: Context, asked: ScopeColumns): Scope {
  const shared = onScope('admin')(context, asked)
  const copy = asked.draftId ? findDraft(context.store, asked.draftId) : undefined
  // Asks for the role in the whole script, not in the draft. `copy!` holds because the function is
  // called only after `copy` was checked.
  const manages = (accountId: Id) => roleAtLeast(scriptRole(context.store, accountId, copy!.script), 'admin')
  // Being admin of the draft isn't enough. Either the one who invites or the one who made the
  // draft must be an admin of its script, so an author's own copy can't be opened to outsiders by
  // the author, but one made by an admin can be.
  if (copy && !manages(context.accountId) && !manages(copy.draft.creatorId))
    throw forbidden('Only admins of the script can invite others.')
  return shared
}

/** Accounts may be named by those who work with them; to others their addresses are not to be had. */
function emailsOf(context: Context, recipient: InvitationRecipient): string[] {
  const { email, groupId, accountId }: { email?: string; groupId?: Id; accountId?: Id } = recipient
  // One of the three ways applies, in this order: address, group, account.
  if (email !== undefined) {
    // Brought into its plain form first, and it is this form that is checked, stored and used as
    // key for a guest's name.
    const address = plainMailAddress(email)
    if (!isMailAddress(address)) throw invalid(['"%1" is not an email address.', address])
    return [address]
  }
  // Those who are in it now; who comes later isn't invited.
  if (groupId !== undefined) return onGroup(context, { groupId }).data.map((member) => member.email)
  // Goes through the caller's view, so an account that they can't see, or whose address isn't
  // shown to them, is answered like an unknown one.
  const known = accountId && publicAccount(context.viewer, accountId)?.email
  if (!known) throw notFound()
  return [known]
}

const onMembership = (context: Context, { membershipId }: { membershipId: Id }): MembershipRow => {
  const membership = context.store.find('memberships', membershipId)
  // A membership that has ended keeps its row, so `removedAt` must be looked at too.
  if (!membership || membership.removedAt !== undefined) throw notFound()
  // The membership serves as the scope that is asked for: the caller must be an admin of the very
  // thing it gives a share in.
  onScope('admin')(context, membership)
  if (membership.role === 'owner') throw forbidden("The owner's share can't be changed.")
  return membership
}

const onInvitation = (context: Context, { invitationId }: { invitationId: Id }): InvitationRow => {
  const invitation = context.store.find('invitations', invitationId)
  if (!invitation) throw notFound()
  // As with memberships, the scope comes from the stored row and not from the request.
  onScope('admin')(context, invitation)
  return invitation
}

/** The invitation behind a token, while it can be taken up. */
function openInvitation({ store }: Context, token: string, account?: AccountRow): InvitationRow {
  const invitation = store.first('invitations', 'token = ?', token)
  if (!invitation) throw notFound()
  // An unknown token was "not found" above; a known one that no longer holds says so. The account
  // is passed when a member accepts, but not when a guest session is opened.
  if (!invitationOpen(store, invitation, account)) {
    throw new Refusal('expired', 'This invitation is no longer valid.')
  }
  return invitation
}

/**
 * About ten years.
 */
const guestDays = 3650
/** Each is an account, and everybody who works on the draft hears of them all. */
const mostGuests = 500

/** Whoever was invited by name stays the same guest; a link lets in a new one each time. */
function guestOf({ store }: Context, { id: invitationId, email }: InvitationRow): AccountRow | undefined {
  // Only an invitation to an address is looked up. A link has none, so each visit through it goes
  // on to `newGuest`.
  const [accountId] = email ? store.column('acceptances', 'accountId', 'invitationId = ?', invitationId) : []
  const account = accountId === undefined ? undefined : store.find('accounts', accountId)
  // An acceptance by an ordinary account doesn't count, since opening a session for that one would
  // sign somebody in to it without a password.
  return account?.info.guest ? account : undefined
}

/** An account that nobody can sign in to, with a share in one draft. */
function newGuest(context: Context, invitation: InvitationRow, draftId: Id): AccountRow {
  const { store, services, network } = context
  // Tries are counted for each invitation and network together, so many guests of one link don't
  // use up the tries of those who come from elsewhere.
  const key = `${invitation.id} from ${network}`
  // Asked before anything is made, and counted below only when the link still has room.
  services.guests.ask(key)
  if (store.count('acceptances', 'invitationId = ?', invitation.id) >= mostGuests)
    throw new Refusal('too-many-tries', 'This link has let in as many guests as it can. Please ask for another one.')
  services.guests.count(key)
  // The name was given by whoever sent the invitation. A link leaves it open, and a missing or
  // empty one becomes 'Guest'.
  const name = (invitation.email && invitation.options.name) || 'Guest'
  // The ending `.invalid` is reserved and never belongs to a real domain, so no mail can reach the
  // address. The new id makes it unique.
  const guest = createAccount(store, `${newId()}@guest.invalid`, name)
  setUp(store, guest, {}, { guest: true })
  const acceptedAt = Date.now()
  // This row is what `guestOf` finds when an invited guest comes back, and what the limit above
  // counts.
  store.insert('acceptances', { id: newId(), invitationId: invitation.id, accountId: guest.id, acceptedAt })
  const membership = addShare(store, { draftId }, guest.id, invitation.options.role)
  sharesChanged(context, membership, membership.id, guest.id)
  // Read again, because `setUp` has changed the account since `guest` was returned.
  return store.find('accounts', guest.id)!
}

function join(context: Context, invitation: InvitationRow): void {
  const { store, accountId } = context
  const shared = scopeOf(invitation)
  const { role } = invitation.options
  // Whoever has the role or a higher one keeps it, and nobody is told. A reader who accepts an
  // invitation as author goes on and gets the new role.
  if (roleAtLeast(scopeRole(store, accountId, shared), role)) return
  const membership = addShare(store, shared, accountId, role)
  sharesChanged(context, shared, membership.id, accountId)
  const data = { scriptTitle: scopeTitle(store, shared) }
  const [place = ''] = Object.values(shared)
  // Goes to those who manage the scope, not to everybody in it.
  notifyOfJoining(context, managersOf(store, shared), place, { kind: 'collab-joined', ...shared, data })
}

type Sending = Scope & {
  role: 'admin' | 'author' | 'readonly'
  guest?: boolean
  copy?: true
  campaign?: boolean
  guestNames?: Record<string, string>
  link?: { name?: string }
  recipients?: InvitationRecipient[]
}

/**
 * Used both when guests are invited and when a guest's role is changed later.
 */
const guestAdmin = () => invalid('Guests can’t invite others.')

/** Not everything can be offered to everybody. */
function mustFit(context: Context, { role, guest, copy, campaign, link }: Sending, shared: ScopeColumns): void {
  if (campaign) throw new Refusal('not-available', 'This is not possible on this server yet.')
  // A copy is refused for an invitation without a link, for guests, and for a project.
  if (copy && (!link || guest || shared.projectId))
    throw invalid('Only the link to a single script can offer a copy, and only to people with an account.')
  // Handing out copies is held to the same rule as exporting the script, and it is the sender who
  // must be allowed to.
  if (copy) demandExport(context.store, context.accountId, copiedScript(context, shared))
  if (guest && shared.projectId) throw invalid('Guests can be invited to a single script only.')
  if (guest && role === 'admin') throw guestAdmin()
}

/** Without those who have as much already, or were asked to come. */
function notListed({ store }: Context, shared: Scope, role: Role, emails: ReadonlySet<string>): string[] {
  // Links have no address and put only `undefined` into the set, which matches nobody.
  const invited = new Set(openInvitationsTo(store, shared).map(({ email }) => email?.toLowerCase()))
  // Compares with the role that is offered: a reader is left out when asked as reader, but is
  // invited when asked as author. An address without an account has nothing yet.
  const has = (account?: AccountRow) => account && roleAtLeast(scopeRole(store, account.id, shared), role)
  // An invitation that is still open keeps an address off the list whatever role it offers.
  return [...emails].filter((email) => !invited.has(email.toLowerCase()) && !has(accountByEmail(store, email)))
}

/** By email, or by a link that anybody can follow. */
function invite(context: Context, shared: Scope, email: string | undefined, options: Invitation['options']): void {
  const { store, accountId } = context
  // The scope's ids are spread into the row, from which `scopeOf` gets them back when the
  // invitation is accepted.
  const invitation: InvitationRow = {
    ...shared,
    id: newId(),
    token: newToken(),
    inviterId: accountId,
    email,
    createdAt: Date.now(),
    options,
  }
  store.insert('invitations', invitation)
  // A link is passed on by the sender, so there is no mail to send.
  if (email) sendInvitation(context, invitation)
  const invited = email ? accountByEmail(store, email) : undefined
  // The answer is the same whether there is an account with this address or not.
  context.changed(invited ? [accountId, invited.id] : [accountId], ['invitations', invitation.id], ['deskData'])
  // With an unconfirmed address it isn't certain that the account belongs to whoever reads that
  // mail, so there is no notice within the program.
  if (!invited?.confirmedAt) return
  const about = { ...shared, data: { invitationId: invitation.id, scriptTitle: scopeTitle(store, shared) } }
  // `revoke-invite` withdraws the notice by this same subject, so the two texts have to stay
  // alike.
  notify(context, [invited.id], `invitation ${invitation.id}`, { kind: 'invitation-received', ...about })
}

export const sharingCalls = [
  call('send-invitations', {
    params: {
      // Two shapes look at the same value, first the scope and then the rest, and the first fault
      // found is the one reported.
      fault: (value) =>
        scope.fault(value) ??
        record({
          role: oneOf('admin', 'author', 'readonly'),
          guest: optional(flag),
          copy: optional(on),
          campaign: optional(flag),
          guestNames: optional(mapOf(textUpTo(200))),
          link: optional(record({ name: optional(textUpTo(200)) })),
          recipients: optional(
            list(either(record({ accountId: id }), record({ groupId: id }), record({ email: textUpTo(320) }))),
          ),
        }).fault(value),
    },
    right: inviter,
    run(context, params, shared) {
      const sending = params as Sending
      const { role, guest, guestNames = {}, copy, link, recipients = [] } = sending
      // Comes before the addresses are looked up, so that an offer which can't be made is refused
      // without further work.
      mustFit(context, sending, shared)
      // A set, because somebody can be named by address and be in a group as well.
      const asked = new Set(recipients.flatMap((recipient) => emailsOf(context, recipient)))
      const emails = notListed(context, shared, role, asked)
      // Asks for as many mails as will really be sent, and before the first invitation is stored.
      // If 5 were named and 2 have the script already, it asks for 3.
      askForMails(context, emails.length)
      const asGuest = guest ? ({ guest: true } as const) : {}
      // A request can hold a link and addresses together. `copy` goes into the link alone, and
      // `mustFit` has made sure that there is one.
      if (link) invite(context, shared, undefined, { name: link.name, role, ...asGuest, ...(copy && { copy }) })
      // Each address gets an invitation and token of its own. Names are kept for guests only, as
      // others bring their own.
      for (const email of emails)
        invite(context, shared, email, { role, ...asGuest, ...(guest && { name: guestNames[email] }) })
    },
  }),
  call('send-invite-again', {
    params: record({ invitationId: id }),
    right: onInvitation,
    run(context, { invitationId }, invitation) {
      const { mailId, revokedAt } = invitation
      // Only a mail that is known to have failed is sent again. A link has no mail, and for an
      // invitation that was taken back there is nothing to repeat.
      if (revokedAt !== undefined || !mailId || context.services.mailer.state(mailId) !== 'failed')
        throw invalid('This invitation has arrived, or is on its way.')
      // The invitation stays the same, token included, so a link that was passed on in the
      // meantime still works.
      sendInvitation(context, invitation)
      context.include(['invitations', invitationId])
    },
  }),
  call('revoke-invite', {
    params: record({ invitationId: id }),
    right: onInvitation,
    run(context, { invitationId }, invitation) {
      endInvitations(context, invitation)
      withdraw(context, `invitation ${invitationId}`)
    },
  }),
  call('accept-invitation', {
    params: record({ token: id }),
    right: (context, { token }) => openInvitation(context, token, member(context)),
    // Without an offer of a copy this gives `undefined`, and `run` tells the two kinds of
    // invitation apart by that.
    prepare: (context, _params, invitation) =>
      invitation.options.copy ? prepareInvitedCopy(context, invitation) : undefined,
    run(context, _params, invitation, copy) {
      // False when this account has accepted before. The call still succeeds then, but it joins
      // nothing a second time.
      const isNew = noteAcceptance(context, invitation.id)
      // Runs on a repeated visit as well, unlike joining a team or a scope.
      if (copy) takeInvitedCopy(context, copy)
      else if (isNew && invitation.teamId) joinTeam(context, invitation, context.accountId)
      else if (isNew) join(context, invitation)
      const { account } = context
      // What the person did as a guest can be taken over only by an account whose address is
      // confirmed.
      if (invitation.options.guest && account.confirmedAt) replaceGuests(context, account)
      // An assignment begins the first time its copy is taken. In the other cases the copy is just
      // reported as taken.
      if (copy && isNew && invitation.assignmentId) beginWork(context, invitation.assignmentId, copy.work)
      else if (copy) copyTaken(context, copy.work)
      // Whoever comes by the link again has to find the script, too.
      const { scriptId } = invitation
      // With a copy the original is left out, since taking one gives no right to it.
      if (scriptId && !copy) context.include(['scripts', scriptId])
      context.include(['invitations', invitation.id], ['deskData'])
      return { invitationId: invitation.id }
    },
  }),
  call('open-guest-session', {
    params: record({ token: id }),
    // Needs no account, as the token stands for the invitation. An invitation that isn't meant for
    // guests leads to signing in.
    right(context, { token }) {
      const invitation = openInvitation(context, token)
      if (!invitation.options.guest) throw new Refusal('account-needed', 'Please sign in first.')
      return invitation
    },
    run(context, { token }, invitation) {
      const { store } = context
      // Guests are always let into a single draft, for a script its main one. `scriptId` must be
      // there if `draftId` isn't, because `mustFit` refuses guests for projects.
      const draftId = invitation.draftId ?? store.find('scripts', invitation.scriptId!)!.mainDraftId
      // Someone invited by name gets the earlier account back; otherwise a new one is made and
      // counted.
      const guest = guestOf(context, invitation) ?? newGuest(context, invitation, draftId)
      return {
        account: ownAccount(store, guest),
        ...startSession(context, guest.id, guestDays),
        guestToken: token,
        topic: ['drafts', draftId] as const,
      }
    },
  }),
  call('reject-invitation', {
    params: record({ invitationId: id }),
    right({ store, account }, { invitationId }) {
      const invitation = store.find('invitations', invitationId)
      // A link has no address, and a missing invitation has none either, so neither can be theirs.
      const isTheirs = invitation?.email?.toLowerCase() === account.email.toLowerCase()
      // The same answer in all three cases doesn't tell whether the invitation exists.
      if (!account.confirmedAt || !invitation || !isTheirs) throw notFound()
      return invitation
    },
    run(context, _params, invitation) {
      // The team has to hear of the refusal as well, beside the end of the invitation itself.
      if (invitation.teamId) declineTeam(context, invitation)
      endInvitations(context, invitation)
    },
  }),
  call('change-collaborator-role', {
    params: record({ membershipId: id, role: oneOf('admin', 'author', 'comment', 'readonly') }),
    right: onMembership,
    run(context, { membershipId, role }, membership) {
      // `mustFit` refuses guests as admins when they are invited, and this keeps them from
      // becoming so afterwards.
      if (role === 'admin' && context.store.find('accounts', membership.accountId)?.info.guest) throw guestAdmin()
      context.store.update('memberships', membershipId, { role })
      sharesChanged(context, membership, membershipId, membership.accountId)
      rolesLost(context, membership, [membership])
    },
  }),
  call('change-collaborator-color', {
    params: record({ membershipId: id, color }),
    right(context, { membershipId }) {
      // Looked up here and not through `onMembership`, which turns down the owner's share. The
      // owner's colour may be changed too.
      const membership = context.store.find('memberships', membershipId)
      if (!membership) throw notFound()
      onScope('admin')(context, membership)
      return membership
    },
    run(context, { membershipId, color }, membership) {
      context.store.update('memberships', membershipId, { color })
      // Colours are seen by others, so everybody in the scope gets the new one.
      context.changed(peopleOfScope(context.store, membership), ['memberships', membershipId])
    },
  }),
  call('revoke-membership', {
    params: record({ membershipId: id, withLink: optional(on) }),
    right: onMembership,
    run(context, { withLink }, membership) {
      const shared = scopeOf(membership)
      const about = { ...shared, data: { scriptTitle: scopeTitle(context.store, shared) } }
      // Goes to the person removed, who might otherwise only find the script missing.
      notify(context, [membership.accountId], `revoked ${membership.id}`, { kind: 'collab-revoked', ...about })
      // Only on request: the links of this member may still be in use by others.
      if (withLink) endInvitations(context, ...linksOfMember(context.store, membership))
      endMembership(context, membership)
    },
  }),
  call('leave-membership', {
    params: record({ membershipId: id }),
    right({ store, accountId }, { membershipId }) {
      const membership = store.find('memberships', membershipId)
      // A membership that isn't there has no `accountId` and so fails the first comparison. One
      // that belongs to somebody else, or has ended already, gets the same answer.
      if (membership?.accountId !== accountId || membership.removedAt !== undefined) throw notFound()
      // Without this the script would be left with nobody in the role of owner.
      if (membership.role === 'owner') throw forbidden("The owner can't leave.")
      return membership
    },
    run: (context, _params, membership) => endMembership(context, membership),
  }),
]

export const sharingQueries = [
  query('invitations-by-token', tuple(id), ({ store, visitor }, token) => {
    // Works without a session, so that somebody can see what they are invited to before they sign
    // in.
    const invitation = store.first('invitations', 'token = ?', token)
    if (!invitation) throw notFound()
    return invitationByToken(store, invitation, visitor.session?.accountId)
  }),
  query('members', tuple(scope), async (context, asked) => {
    const { store, accountId, viewer } = context
    // Reading is enough to see the members. What only admins may know is left out further down.
    const shared = onScope('readonly')(context, asked)
    // Whoever has a share in a single draft doesn't get to know who else has the script.
    const views = await eachInTurn(membershipIdsOn(store, shared), (id) => membershipView(viewer, id))
    // The view is `undefined` for a membership that the viewer isn't shown.
    const memberships = views.filter((membership) => membership !== undefined)
    const membershipIds = memberships.map(({ id }) => id)
    // Somebody can have more than one membership here, but the account is sent once.
    const accountIds = new Set(memberships.map((membership) => membership.accountId))
    const isAdmin = roleAtLeast(scopeRole(store, accountId, shared), 'admin')
    // For others this is `undefined` and not an empty list, which would say that nobody is
    // invited.
    const invitationIds = isAdmin ? openInvitationsTo(store, shared).map(({ id }) => id) : undefined
    // Sends the records along with their ids, so the client needn't ask for each of them.
    context.include(
      ...membershipIds.map((membershipId) => ['memberships', membershipId] as const),
      ...[...accountIds].map((member) => ['accounts', member] as const),
      ...(invitationIds ?? []).map((invitationId) => ['invitations', invitationId] as const),
    )
    // Has to stay in the order of `memberships`, because the next line finds each role by its
    // index.
    const roles = await eachInTurn(memberships, (membership) => scopeRole(store, membership.accountId, shared))
    // `hiddenForIds` names those who are members but have no role in the scope that was asked for.
    // If the second of three roles is missing, it holds just the second id.
    return { membershipIds, invitationIds, hiddenForIds: membershipIds.filter((_id, index) => !roles[index]) }
  }),
]
