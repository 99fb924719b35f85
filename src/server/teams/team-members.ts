import { idMadeOf, newId } from '#domain/ids'
import type { Id } from '#protocol'
import { administratorsOf } from '../access'
import { accountByEmail, createAccount } from '../accounts/accounts'
import { forgetUnfinished } from '../accounts/sign-in'
import { newToken } from '../accounts/tokens'
import type { Context } from '../context'
import { sendInvitation } from '../mail/invitations'
import { invitationsEnded } from '../news'
import { notify } from '../notifications'
import { inPieces } from '../pace'
import { Refusal } from '../refusal'
import { confirmAddress } from '../sharing/confirmed-addresses'
import type { AccountRow, InvitationRow, TeamMemberRow, TeamRow } from '../store/rows'
import type { Store } from '../store/store'
import { invitationOpen } from '../views'
import { classroomTeachersChanged, endAwaiting, leaveAssignments } from './assignments'
import { shareTeamProjects } from './team-projects'

// How people come to a team and leave it. Somebody who is asked is on its list by their address; the account comes when
// they accept. Whoever signs up by the invitation has an account that the team owns.

/** `members`: those who came, left or have another role there now. */
export function teamChanged(context: Context, team: TeamRow, members: readonly Id[] = []): void {
  context.changed(administratorsOf(context.store, team), ['teams', team.id])
  if (members.length === 0) return
  context.changed(members, ['currentAccount'], ['deskData'], ['accountTeams'], ['teams', team.id])
}

/** Somebody administers it now, or doesn't any more. Those who do have its projects, and in a class what was handed in. */
export function administratorChanged(context: Context, team: TeamRow, accountId: Id): void {
  teamChanged(context, team, [accountId])
  if (team.settings.classroom) classroomTeachersChanged(context, team, accountId)
  shareTeamProjects(context, team.id, accountId)
}

const membersOf = (store: Store, { id }: TeamRow): Id[] =>
  store.column('teamMembers', 'accountId', 'teamId = ?', id).filter((accountId) => accountId !== undefined)

/** Copies, so that whoever has one keeps it, whatever becomes of the team and of its maker's account. */
function handOutTemplates(store: Store, { templateIds }: TeamRow, accountId: Id): void {
  for (const templateId of templateIds) {
    const id = idMadeOf('template', accountId, templateId)
    if (store.count('templates', 'id = ?', id) > 0) continue
    const [template] = store.listWithout('templates', 'data', 'id = ?', templateId)
    if (!template || template.archivedAt !== undefined || template.accountId === accountId) continue
    const copy = { ...template, id, accountId, shareToken: newToken(), createdAt: Date.now() }
    store.insert('templates', copy, { data: store.bytes('templates', 'data', 'id = ?', templateId)! })
  }
}

/**
 * Those that are there already get what was chosen for all of them, as newcomers do. Templates may be long and a school
 * large: each copy is stored by itself, and others get their turns.
 */
export const handOutToAll = ({ store }: Context, team: TeamRow): Promise<Set<Id>> =>
  inPieces(async (pace) => {
    const served = new Set<Id>()
    for (const accountId of membersOf(store, team)) {
      // They may have left meanwhile, and their account may be gone.
      if (store.count('teamMembers', 'teamId = ? AND accountId = ?', team.id, accountId) === 0) continue
      store.atomically(() => handOutTemplates(store, team, accountId))
      served.add(accountId)
      if (pace.isOver) await pace.rest()
    }
    return served
  })

/** The same for who came while the others got theirs. */
export function handOutToRest(context: Context, team: TeamRow, served: ReadonlySet<Id>): void {
  const members = membersOf(context.store, team)
  for (const accountId of members) if (!served.has(accountId)) handOutTemplates(context.store, team, accountId)
  context.changed(members, ['deskData'])
}

/**
 * The account has the place that was kept for it by its address. Whoever is in the team already has one place only, and
 * whoever comes by somebody else's invitation doesn't get their office with it.
 */
function takePlace(context: Context, team: TeamRow, accountId: Id, place: Pick<TeamMemberRow, 'email' | 'isAdmin'>) {
  const { store } = context
  const kept = store.first('teamMembers', 'teamId = ? AND email = ?', team.id, place.email)
  const own = store.first('teamMembers', 'teamId = ? AND accountId = ?', team.id, accountId)
  if (own) {
    if (!kept || kept.id === own.id) return
    endAwaiting(context, kept.id, accountId)
    store.remove('teamMembers', 'id = ?', kept.id)
    return
  }
  const isNamed = store.find('accounts', accountId)?.email.toLowerCase() === place.email.toLowerCase()
  const isAdmin = isNamed ? (kept ?? place).isAdmin : 0
  if (kept) store.update('teamMembers', kept.id, { accountId, isAdmin })
  else
    store.insert('teamMembers', { ...place, isAdmin, id: newId(), teamId: team.id, accountId, createdAt: Date.now() })
  handOutTemplates(store, team, accountId)
  if (isAdmin) administratorChanged(context, team, accountId)
  else teamChanged(context, team, [accountId])
  if (kept) endAwaiting(context, kept.id, accountId)
}

export function joinTeam(context: Context, invitation: InvitationRow, accountId: Id): void {
  const { store } = context
  const team = store.find('teams', invitation.teamId!)
  const email = invitation.email!
  if (!team || !store.first('teamMembers', 'teamId = ? AND email = ?', team.id, email))
    throw new Refusal('expired', 'This invitation is no longer valid.')
  takePlace(context, team, accountId, { email, isAdmin: 0 })
}

/** Accounts of the same house, and one's own, need not be asked. */
function isOfHouse({ store, accountId }: Context, team: TeamRow, { id, ownerTeamId }: AccountRow): boolean {
  if (id === accountId || ownerTeamId === team.id) return true
  const owner = ownerTeamId === undefined ? undefined : store.find('teams', ownerTeamId)
  return owner?.organizationId !== undefined && owner.organizationId === team.organizationId
}

/** Those who are asked hear it on their desk, and by email; those who have no account only get that. */
function ask(context: Context, team: TeamRow, email: string, account: AccountRow | undefined): void {
  const { store, accountId } = context
  const invitation: InvitationRow = {
    id: newId(),
    teamId: team.id,
    token: newToken(),
    inviterId: accountId,
    email,
    createdAt: Date.now(),
    options: { role: 'readonly' },
  }
  store.insert('invitations', invitation)
  sendInvitation(context, invitation)
  if (!account?.confirmedAt) return
  context.changed([account.id], ['invitations', invitation.id], ['deskData'])
  const about = { data: { invitationId: invitation.id, scriptTitle: team.name } }
  notify(context, [account.id], `invitation ${invitation.id}`, { kind: 'invitation-received', ...about })
}

/** Puts somebody on the team's list, by an address that isn't there yet. */
export function addToTeam(context: Context, team: TeamRow, email: string, isAdmin: 0 | 1): void {
  const { store } = context
  const account = accountByEmail(store, email)
  if (account?.confirmedAt && isOfHouse(context, team, account)) {
    takePlace(context, team, account.id, { email, isAdmin })
    const about = { data: { teamId: team.id, teamName: team.name } }
    notify(context, [account.id], `team ${team.id}`, { kind: 'team-added', ...about })
    return
  }
  store.insert('teamMembers', { id: newId(), teamId: team.id, email, isAdmin, createdAt: Date.now() })
  ask(context, team, email, account)
}

/** The plus sign keeps the database from going through all invitations of the team for each address. */
const open = '+teamId = ? AND email = ? AND revokedAt IS NULL'

/** Two who press the button at once, or one who presses it twice, send one email. */
const shortest = 5 * 60_000

/** Sends the email once more. Answers whether it left: the last one may have been written a moment ago. */
export function askAgain(context: Context, team: TeamRow, email: string): boolean {
  const { store } = context
  const sent = store.first('invitations', `${open} ORDER BY createdAt DESC`, team.id, email)
  const hasFailed = sent?.mailId !== undefined && context.services.mailer.state(sent.mailId) === 'failed'
  if (sent && !hasFailed && sent.createdAt > Date.now() - shortest) return false
  // Whoever finds the older email gets in by it as well.
  if (sent) {
    store.update('invitations', sent.id, { createdAt: Date.now(), inviterId: context.accountId })
    sendInvitation(context, { ...sent, inviterId: context.accountId })
  } else ask(context, team, email, accountByEmail(store, email))
  return true
}

export function leaveTeam(context: Context, team: TeamRow, { id, email, accountId, isAdmin }: TeamMemberRow): void {
  const { store } = context
  endAwaiting(context, id)
  store.remove('teamMembers', 'id = ?', id)
  const invitations = store.list('invitations', open, team.id, email)
  for (const invitation of invitations) store.update('invitations', invitation.id, { revokedAt: Date.now() })
  invitationsEnded(context, ...invitations)
  if (accountId && team.settings.classroom) leaveAssignments(context, team, accountId)
  if (accountId && isAdmin) administratorChanged(context, team, accountId)
  else teamChanged(context, team, accountId ? [accountId] : [])
}

/**
 * Invitations to teams outlive the account of whoever wrote them: another administrator goes on with them. Where there is none,
 * they end with the account.
 */
export function passOnTeamInvitations(context: Context, accountId: Id): void {
  const { store } = context
  const sent = store.list('invitations', 'inviterId = ? AND teamId IS NOT NULL AND revokedAt IS NULL', accountId)
  const ended = sent.filter(({ id, teamId = '' }) => {
    const team = store.find('teams', teamId)
    const inviterId = team && administratorsOf(store, team).find((other) => other !== accountId)
    if (inviterId) store.update('invitations', id, { inviterId })
    return !inviterId
  })
  invitationsEnded(context, ...ended)
}

/** Whoever says no isn't on the list any more. */
export function declineTeam(context: Context, { teamId = '', email = '' }: InvitationRow): void {
  const { store } = context
  const team = store.find('teams', teamId)
  if (!team) return
  const place = store.first('teamMembers', 'teamId = ? AND email = ? AND accountId IS NULL', teamId, email)
  if (place) {
    endAwaiting(context, place.id)
    store.remove('teamMembers', 'id = ?', place.id)
  }
  teamChanged(context, team)
}

/** The account that somebody makes by the invitation to a team: that has proved the address. */
export function signUpForTeam(context: Context, email: string, token = ''): AccountRow | undefined {
  const { store } = context
  const invitation = store.first('invitations', 'token = ? AND revokedAt IS NULL AND teamId IS NOT NULL', token)
  if (invitation?.email?.toLowerCase() !== email.trim().toLowerCase()) return undefined
  forgetUnfinished(context, accountByEmail(store, email))
  const known = accountByEmail(store, email)
  // Somebody who closed the page before there was a password comes by the invitation again.
  if (known) return known.info.isNew && known.ownerTeamId === invitation.teamId ? known : undefined
  // Somebody else has taken the place by this invitation, and can be put out of it.
  if (!invitationOpen(store, invitation)) return undefined
  const account = createAccount(store, invitation.email)
  store.update('accounts', account.id, { ownerTeamId: invitation.teamId })
  confirmAddress(context, account)
  const acceptance = { id: newId(), invitationId: invitation.id, accountId: account.id, acceptedAt: Date.now() }
  store.insert('acceptances', acceptance)
  joinTeam(context, invitation, account.id)
  return store.find('accounts', account.id)
}
