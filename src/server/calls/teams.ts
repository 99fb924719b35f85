/*
 * These calls and queries let people run teams and organizations: adding and removing members,
 * handling the accounts that a team owns, handing out templates, closing a team. The `right` of a
 * call turns the ids in its parameters into a team or organization row, which `prepare` and `run`
 * then receive. Long work goes through `prepare`, item by item in small atomic steps, and what
 * that returns reaches `run` as its last argument. `run` makes the closing changes and announces
 * them, so the rows have to be written before the announcements that look people up in them.
 */
import { editionNames } from '#domain/document'
import { newId } from '#domain/ids'
import { isMailAddress } from '#domain/mail-address'
import type { Id } from '#protocol'
import { flag, id, list, oneOf, optional, record, textUpTo, tuple, upTo } from '#protocol/shape'
import { administersOrganization, administratorsOf, organizationFor, teamFor, unlocked } from '../access'
import { accountByEmail } from '../accounts/accounts'
import { call, query } from '../call'
import { fittingAmong } from '../changes'
import type { Context } from '../context'
import { inMail } from '../mail/invitations'
import { wordsFor } from '../mail/words'
import { name, named } from '../names'
import { eachInTurn } from '../pace'
import { forbidden, invalid, notFound, Refusal } from '../refusal'
import { places } from '../store/columns'
import type { AccountRow, OrganizationRow, TeamMemberRow, TeamRow } from '../store/rows'
import { classroomTeachersChanged } from '../teams/assignments'
import {
  addToTeam,
  administratorChanged,
  askAgain,
  handOutToAll,
  handOutToRest,
  leaveTeam,
  teamChanged,
} from '../teams/team-members'
import { administrationView, organizationView, peopleOfScript, teamView } from '../views'
import { ownedWorks, removeAccount } from './deletion'
import { sendPasswordReset } from './mail-confirmations'

const email = textUpTo(320)
/**
 * Entries may be longer here than an address can be further on: one of 400 characters passes this
 * shape and ends up in the `invalid` list of `addEach`, where a tighter limit would have the whole
 * call refused for it.
 */
const emails = upTo(5000, list(textUpTo(1000)))
/**
 * With `release`, owned accounts outlive the team and lose their owner; with `delete`, they are
 * removed before the team is, except for the account that asks.
 */
const mode = oneOf('release', 'delete')

type OfTeam = { teamId: Id }
type OfOrganization = { organizationId: Id }

/**
 * As a `right` it supplies the `team` argument of the calls below. Shutting down a team calls it
 * again between accounts, for the check alone.
 */
const administrator = ({ store, accountId }: Context, { teamId }: OfTeam): TeamRow => teamFor(store, accountId, teamId)

/** Whoever takes accounts away from people has just shown who they are. */
const unlockedAdministrator = (context: Context, params: OfTeam): TeamRow => {
  const team = administrator(context, params)
  unlocked(context)
  return team
}

const organizer = ({ store, accountId }: Context, { organizationId }: OfOrganization) =>
  organizationFor(store, accountId, organizationId)

/** People are named by the address that their account has, or by the one that they were asked at. */
function memberOf({ store }: Context, { id: teamId }: TeamRow, address: string): TeamMemberRow {
  // The account goes first because a row's `email` can differ from the address that its account
  // has now. The row's own `email` decides if no account has the address, or if that account isn't
  // in this team, as with an invitation that nobody has taken up.
  const account = accountByEmail(store, address)
  const member =
    (account && store.first('teamMembers', 'teamId = ? AND accountId = ?', teamId, account.id)) ??
    store.first('teamMembers', 'teamId = ? AND email = ?', teamId, address.trim())
  if (!member) throw notFound()
  return member
}

function ownedAccount({ store }: Context, { id: teamId }: TeamRow, accountId: Id): AccountRow {
  const account = store.find('accounts', accountId)
  // An account that doesn't exist gives `undefined` here and fails the same comparison as one that
  // another team owns, so the answer doesn't tell the two apart.
  if (account?.ownerTeamId !== teamId) throw notFound()
  return account
}

/** An organization's own administrators run teams that have none; a team that stands alone needs one. */
function keepsAdministrator({ store }: Context, { id, organizationId }: TeamRow, leaving: TeamMemberRow): void {
  // Invitations don't count, as nobody can act on them yet. With one administrator who has an
  // account and a second who was merely invited, the first can't leave. The row that leaves is
  // excluded by its id, so this has to run before the row is changed or removed.
  const others = 'teamId = ? AND isAdmin = 1 AND accountId IS NOT NULL AND id != ?'
  if (leaving.isAdmin && !organizationId && !store.first('teamMembers', others, id, leaving.id))
    throw forbidden('Somebody has to administer this team.')
}

/**
 * Each address once, in the order of the list. Schools add thousands at a time: each is stored by itself, and others get
 * their turns. Whoever is cut off begins again, with those that are left.
 */
async function addEach(
  context: Context,
  addresses: readonly string[],
  isKnown: (address: string) => boolean,
  add: (address: string) => void,
): Promise<{ added: string[]; invalid: string[]; present: string[] }> {
  const answer = { added: [] as string[], invalid: [] as string[], present: [] as string[] }
  // Blank entries are dropped here and turn up in none of the three lists of the answer.
  const asked = addresses.map((text) => text.trim()).filter(Boolean)
  const seen = new Set<string>()
  await eachInTurn(asked, (address) => {
    // Case is ignored for finding repeats, but the first spelling is the one that gets checked,
    // stored and reported. A repeat is skipped silently and isn't counted as `present`.
    if (seen.has(address.toLowerCase())) return
    seen.add(address.toLowerCase())
    if (address.length > 320 || !isMailAddress(address)) answer.invalid.push(address)
    else if (isKnown(address)) answer.present.push(address)
    else {
      // If 5000 addresses are sent and the call is cut off after 1200 were stored, those 1200
      // stay. Sending the same list again reports them as `present` and adds the others.
      context.store.atomically(() => add(address))
      answer.added.push(address)
    }
  })
  await context.settleInTurn()
  return answer
}

const teamsOf = ({ store }: Context, accountId: Id): TeamRow[] =>
  store.list('teams', 'id IN (SELECT teamId FROM teamMembers WHERE accountId = ?)', accountId)

/** Its administrators see another list, and `others` have become one, or are none any more. */
function organizationChanged(context: Context, organizationId: Id, others: readonly Id[] = []): void {
  // Rows without an account match nothing here, so open invitations are left out. Somebody who was
  // just removed isn't found either, which is why callers pass them in `others`.
  const admins = 'id IN (SELECT accountId FROM organizationAdmins WHERE organizationId = ?)'
  const people = [...context.store.column('accounts', 'id', admins, organizationId), ...others]
  context.changed(people, ['organizations', organizationId], ['accountTeams'])
  if (others.length > 0) context.changed(others, ['currentAccount'], ['deskData'])
}

/** Whoever has no account yet, or hasn't shown whose address it is, administers it as soon as that is done. */
function nameAdministrator(context: Context, { id: organizationId, name }: OrganizationRow, address: string): void {
  const { store, services, account: inviter } = context
  const account = accountByEmail(store, address)
  // An unconfirmed account is treated like none: the row keeps the address alone, and nothing is
  // announced to that account.
  const accountId = account?.confirmedAt ? account.id : undefined
  store.insert('organizationAdmins', { id: newId(), organizationId, email: address, accountId, createdAt: Date.now() })
  // `organizationChanged` runs later without `others` for these people, so what changes for their
  // own account and desk is announced here.
  if (accountId) context.changed([accountId], ['currentAccount'], ['deskData'], ['accountTeams'])
  const { say } = wordsFor(store, address, inviter)
  const text = say(
    '%1 asks you to administer "%2" in %3. Sign in with this address, or sign up with it:\n\n%4',
    inMail(inviter.name),
    inMail(name),
    editionNames[services.edition],
    services.linkUrl,
  )
  services.mailer.send({ to: address, subject: say('You administer "%1"', inMail(name)), text })
}

const owned = 'ownerTeamId = ?'

/**
 * Takes the team's id as its one parameter. `accountsToDelete` sorts by whether an account is in
 * this list, 0 before 1, and therefore passes the team's id twice: first for the owner, last for
 * the sorting.
 */
const teachers = 'SELECT accountId FROM teamMembers WHERE teamId = ? AND isAdmin = 1'

/**
 * Whoever deletes a team keeps the account that they do it with. Teachers go last: what deleted students handed in goes
 * with them, and not to whoever has the class next.
 */
const accountsToDelete = ({ store, accountId }: Context, { id }: TeamRow): AccountRow[] =>
  store.list('accounts', `${owned} AND id != ? ORDER BY id IN (${teachers})`, id, accountId, id)

/** All of them go to each new member. */
function withTemplate(context: Context, team: TeamRow, templateId: Id): TeamRow {
  const template = context.store.find('templates', templateId)
  // A template that doesn't exist has no `accountId` to match, so missing, somebody else's and
  // archived ones all get the same answer.
  if (template?.accountId !== context.accountId || template.archivedAt !== undefined) throw notFound()
  // Leaving out the template itself keeps its data from being weighed twice when it is on the list
  // already. Adding it again then merely moves it to the end.
  const others = [...team.templateIds].filter((other) => other !== templateId)
  const among = `id IN (${places(others)})` as const
  fittingAmong(context, ['templates', 'data'], among, others, template.data)
  // This is a copy of the row with a new set. Nothing is stored until `run` of `add-team-template`
  // writes it.
  return { ...team, templateIds: new Set([...others, templateId]) }
}

export const teamCalls = [
  call('add-members', {
    params: record({ teamId: id, emails, teachers: optional(flag) }),
    right: administrator,
    prepare(context, { emails, teachers }, team) {
      const { store } = context
      // Looking by account as well finds somebody who joined under another address, so they aren't
      // added a second time.
      const isThere = (address: string) => {
        const account = accountByEmail(store, address)
        const own = account && store.first('teamMembers', 'teamId = ? AND accountId = ?', team.id, account.id)
        return (own ?? store.first('teamMembers', 'teamId = ? AND email = ?', team.id, address)) !== undefined
      }
      return addEach(context, emails, isThere, (address) => addToTeam(context, team, address, teachers ? 1 : 0))
    },
    run(context, { teachers = false }, team, answer) {
      const { store } = context
      const { seatLimit } = team
      const { classroom = false } = team.settings
      teamChanged(context, team)
      // Counted after `prepare` has stored the new rows. Administrators take no seat, but
      // invitations do. The limit refuses nobody here, it is merely reported: with a limit of 30,
      // 30 rows give `false` and 31 give `true`, and without a limit it is `false`.
      const seats = store.column('teamMembers', 'id', 'teamId = ? AND isAdmin = 0', team.id).length
      return { classroom, teachers, ...answer, overCapacity: seatLimit !== undefined && seats > seatLimit }
    },
  }),
  call('remove-member', {
    params: record({ teamId: id, email }),
    right: administrator,
    run(context, { email }, team) {
      const member = memberOf(context, team, email)
      // An open invitation has no account, so the next two checks let it pass and the call
      // withdraws it.
      const account = member.accountId ? context.store.find('accounts', member.accountId) : undefined
      if (account?.id === context.accountId) throw forbidden("You can't remove yourself.")
      if (account?.ownerTeamId === team.id)
        throw forbidden('The team owns this account. Release it first, or let another team manage it.')
      keepsAdministrator(context, team, member)
      leaveTeam(context, team, member)
    },
  }),
  call('re-invite-member', {
    params: record({ teamId: id, email }),
    right: administrator,
    run(context, { email }, team) {
      const member = memberOf(context, team, email)
      if (member.accountId) throw invalid('They are in the team already.')
      // The mail goes to the address in the row, however the caller has named the person.
      if (!askAgain(context, team, member.email))
        throw new Refusal('too-many-tries', 'The last email left a moment ago. Please wait a few minutes.')
    },
  }),
  call('reinvite-team', {
    params: record({ teamId: id }),
    right: administrator,
    async prepare(context, _params, team) {
      const { store } = context
      const waiting = store.column('teamMembers', 'email', 'teamId = ? AND accountId IS NULL', team.id)
      // The result of `askAgain` is ignored on purpose of the loop: an address that can't be asked
      // again yet is passed over, where `re-invite-member` would refuse.
      await eachInTurn(waiting, (email) => store.atomically(() => askAgain(context, team, email)))
      await context.settleInTurn()
    },
    // All the work is done in `prepare`.
    run: () => undefined,
  }),
  call('send-password-reset', {
    params: record({ teamId: id, email }),
    right: administrator,
    run(context, { email }, team) {
      const { accountId } = memberOf(context, team, email)
      const account = accountId ? context.store.find('accounts', accountId) : undefined
      if (!account) throw notFound()
      // The reset goes to the address of the account, which may differ from the one that the
      // person was asked at. An invitation without an account ends in `notFound` above.
      sendPasswordReset(context, account.email)
    },
  }),
  call('set-team-admin', {
    params: record({ teamId: id, email, admin: flag }),
    right: administrator,
    run(context, { email, admin }, team) {
      const member = memberOf(context, team, email)
      if (member.accountId === context.accountId && !context.account.info.siteAdmin)
        throw forbidden("You can't change your own role.")
      // This holds for site administrators too: they may change their own role, but not as the
      // last administrator of a team that stands alone.
      if (!admin) keepsAdministrator(context, team, member)
      context.store.update('teamMembers', member.id, { isAdmin: admin ? 1 : 0 })
      // The role of an invitation can be set before anybody takes it up. There is no account whose
      // rights would change then, so just the team is announced.
      if (member.accountId) administratorChanged(context, team, member.accountId)
      else teamChanged(context, team)
    },
  }),

  call('release-account', {
    params: record({ teamId: id, accountId: id }),
    right: unlockedAdministrator,
    run(context, { accountId }, team) {
      // Called for its check alone: it throws unless this team owns the account.
      ownedAccount(context, team, accountId)
      // Ownership and membership are separate. No member row is touched here, so the person stays
      // in the team with an account of their own.
      context.store.update('accounts', accountId, { ownerTeamId: undefined })
      teamChanged(context, team, [accountId])
    },
  }),
  call('delete-account', {
    params: record({ teamId: id, accountId: id }),
    right: unlockedAdministrator,
    run(context, { accountId }, team) {
      const account = ownedAccount(context, team, accountId)
      if (accountId === context.accountId) throw forbidden("You can't delete your own account here.")
      // Has to be read before the account is removed, since the teams are found through its
      // memberships.
      const teams = teamsOf(context, accountId)
      removeAccount(context, account)
      for (const each of teams) teamChanged(context, each)
    },
  }),
  call('move-account', {
    params: record({ teamId: id, accountId: id, targetTeamId: id }),
    right: administrator,
    run(context, { accountId, targetTeamId }, team) {
      const { store } = context
      const account = ownedAccount(context, team, accountId)
      const target = teamFor(store, context.accountId, targetTeamId)
      // Two teams that both stand alone pass as well, because `undefined` equals `undefined`. The
      // caller needs access to both teams in any case.
      if (target.organizationId !== team.organizationId) throw forbidden('That team belongs to somebody else.')
      store.update('accounts', accountId, { ownerTeamId: target.id })
      // Somebody who is in the target team already keeps their row and role there. Anybody else
      // joins as an ordinary member.
      if (!store.first('teamMembers', 'teamId = ? AND accountId = ?', target.id, accountId))
        addToTeam(context, target, account.email, 0)
      // A group is there to manage accounts together, and this one is managed elsewhere. A class goes on.
      const member = store.first('teamMembers', 'teamId = ? AND accountId = ?', team.id, accountId)
      if (member && team.isGroup) leaveTeam(context, team, member)
      teamChanged(context, target, [accountId])
      teamChanged(context, team)
    },
  }),

  call('add-team-template', {
    params: record({ teamId: id, templateId: id }),
    right: administrator,
    prepare: (context, { templateId }, team) => handOutToAll(context, withTemplate(context, team, templateId)),
    run(context, { templateId }, before, served) {
      // Checked again, because handing out in `prepare` can take a while and the template may have
      // been archived meanwhile.
      const team = withTemplate(context, before, templateId)
      context.store.update('teams', team.id, { templateIds: team.templateIds })
      // `served` is what the hand-out in `prepare` returned. The team's row names the template by
      // now, and this deals with members whom that round didn't reach.
      handOutToRest(context, team, served)
      teamChanged(context, team)
    },
  }),
  call('remove-team-template', {
    params: record({ teamId: id, templateId: id }),
    right: administrator,
    run(context, { templateId }, team) {
      // An id that isn't on the list leaves it as it was and isn't refused.
      const templateIds = new Set([...team.templateIds].filter((other) => other !== templateId))
      context.store.update('teams', team.id, { templateIds })
      teamChanged(context, team)
    },
  }),

  call('team-shutdown-preview', {
    params: record({ teamId: id, mode }),
    right: administrator,
    run(context, { mode }, team) {
      const { store } = context
      // The two modes count differently: if a team owns 12 accounts and the caller's is one of
      // them, `release` shows 12 and `delete` shows 11. Scripts are counted for `delete` alone and
      // are 0 for `release`.
      const accounts = mode === 'delete' ? accountsToDelete(context, team) : store.list('accounts', owned, team.id)
      const scripts =
        mode === 'delete' ? accounts.flatMap((account) => ownedWorks(context, account, team.id).scripts) : []
      return {
        accounts: accounts.length,
        memberships: store.column('teamMembers', 'id', 'teamId = ?', team.id).length,
        scripts: scripts.length,
        sharedScripts: scripts.filter((script) => peopleOfScript(store, script).size > 1).length,
      }
    },
  }),
  call('shut-down-team', {
    params: record({ teamId: id, mode }),
    right: unlockedAdministrator,
    // Hundreds of accounts take long: each goes by itself, and others get their turns. Whoever is cut off begins again with
    // those that are left. What another administrator has released or moved meanwhile isn't the team's any more.
    prepare: (context, { mode, teamId }, team) => {
      if (mode === 'release') return undefined
      const { store } = context
      return eachInTurn(accountsToDelete(context, team), ({ id }) => {
        // Time passes between two accounts, and the caller may have lost the team by then. Asking
        // each time keeps a long deletion from going on without the right to it.
        administrator(context, { teamId })
        const account = store.find('accounts', id)
        if (account?.ownerTeamId === teamId) store.atomically(() => removeAccount(context, account))
      })
    },
    run(context, _params, team) {
      const { store } = context
      // Administrators and members are both read before the team is removed, as afterwards there
      // are no memberships left to find them by.
      const administrators = administratorsOf(store, team)
      const members = store.column(
        'accounts',
        'id',
        'id IN (SELECT accountId FROM teamMembers WHERE teamId = ?)',
        team.id,
      )
      // What is left of them is released; memberships and invitations go with the team.
      for (const projectId of store.column('projects', 'id', 'teamId = ?', team.id))
        store.update('projects', projectId, { teamId: undefined })
      // The projects have let go of the team just before, so they outlive it without pointing to a
      // row that is gone.
      store.remove('teams', 'id = ?', team.id)
      context.changed(
        [...members, ...administrators],
        ['currentAccount'],
        ['deskData'],
        ['accountTeams'],
        ['teams', team.id],
      )
      if (team.organizationId) context.changed(administrators, ['organizations', team.organizationId])
    },
  }),

  call('add-organization-admins', {
    params: record({ organizationId: id, emails }),
    right: organizer,
    prepare(context, { emails }, organization) {
      const { store } = context
      // Known are those who administer the organization by their account, and those whose address
      // has a row already, even if nobody has taken it up.
      const isKnown = (address: string) => {
        const account = accountByEmail(store, address)
        return (
          (account && administersOrganization(store, account.id, organization.id)) ||
          store.first('organizationAdmins', 'organizationId = ? AND email = ?', organization.id, address) !== undefined
        )
      }
      return addEach(context, emails, isKnown, (address) => nameAdministrator(context, organization, address))
    },
    run(context, _params, organization, answer) {
      organizationChanged(context, organization.id)
      return answer
    },
  }),
  call('remove-organization-admin', {
    params: record({ organizationId: id, email }),
    right: organizer,
    run(context, { email }, { id: organizationId }) {
      const { store } = context
      const account = accountByEmail(store, email)
      const admins = store.list('organizationAdmins', 'organizationId = ?', organizationId)
      const leaving = admins.find(
        (admin) => (account && admin.accountId === account.id) || admin.email.toLowerCase() === email.toLowerCase(),
      )
      if (!leaving) throw notFound()
      // Another administrator counts if they have an account. With one such and two open
      // invitations, that one can't be removed, while either invitation can.
      if (!admins.some((admin) => admin.accountId && admin.id !== leaving.id))
        throw forbidden('Somebody has to administer this organization.')
      store.remove('organizationAdmins', 'id = ?', leaving.id)
      // The administrator's row is gone before the classrooms are gone through. An invitation
      // without an account skips this.
      if (leaving.accountId)
        for (const team of store.list('teams', 'organizationId = ?', organizationId))
          if (team.settings.classroom) classroomTeachersChanged(context, team, leaving.accountId)
      organizationChanged(context, organizationId, leaving.accountId ? [leaving.accountId] : [])
    },
  }),
  call('create-organization-team', {
    params: record({ organizationId: id, name, group: optional(flag) }),
    right: organizer,
    run(context, { name, group = false }, { id: organizationId, kind }) {
      // No member row is created, so the team starts without an administrator of its own, which
      // `keepsAdministrator` allows within an organization. It becomes a classroom if the
      // organization is a school and no group was asked for.
      const teamId = newId()
      context.store.insert('teams', {
        id: teamId,
        name: named(name),
        organizationId,
        isGroup: group ? 1 : 0,
        createdAt: Date.now(),
        settings: kind === 'school' && !group ? { classroom: true } : {},
        templateIds: new Set(),
      })
      organizationChanged(context, organizationId)
      context.changed([context.accountId], ['teams', teamId])
    },
  }),
]

const month = 30 * 24 * 60 * 60_000

/**
 * Needs the team's id first, then the earliest time. Several sessions of one account still count
 * as one member, and invitations don't count, having no account.
 */
const active = 'teamId = ? AND accountId IN (SELECT accountId FROM sessions WHERE lastActiveAt > ?)'

export const teamQueries = [
  query('teams', tuple(id), (context, teamId) => {
    const team = teamView(context.viewer, teamId)
    if (!team) throw notFound()
    return team
  }),
  query('organizations', tuple(id), (context, organizationId) => {
    const organization = organizationView(context.viewer, organizationId)
    if (!organization) throw notFound()
    return organization
  }),
  query('account-teams', tuple(), ({ viewer }) => administrationView(viewer)),
  query('team-stats', tuple(id), ({ store, accountId }, teamId) => {
    // Called for its check alone, before anything is counted. `admins` and `members` add up to all
    // rows, while `onboarded` and `recent` cut across both: 2 administrators and 30 members, 5 of
    // them still invited, make 27 onboarded.
    teamFor(store, accountId, teamId)
    return {
      admins: store.count('teamMembers', 'teamId = ? AND isAdmin = 1', teamId),
      members: store.count('teamMembers', 'teamId = ? AND isAdmin = 0', teamId),
      onboarded: store.count('teamMembers', 'teamId = ? AND accountId IS NOT NULL', teamId),
      recent: store.count('teamMembers', active, teamId, Date.now() - month),
    }
  }),
]
