/*
 * Lists what would go with an account and deletes the account itself. Both calls choose the works
 * through `ownedWorks`, so what a person is shown and what is deleted follow the same conditions.
 * `delete-own-account` first makes its refusals and then hands over to `removeAccount`, which
 * passes on team matters, deletes or releases works, ends memberships and finally removes the
 * account row. Whatever touches open connections, pictures or erased data is put off with
 * `context.afterwards`.
 */
import type { Id } from '#protocol'
import { optional, record, textUpTo } from '#protocol/shape'
import { administeredOrganizations, unlocked } from '../access'
import { call } from '../call'
import type { Context } from '../context'
import { projectChanged, scriptDeleted } from '../news'
import { forbidden } from '../refusal'
import { eraseLeft, leaveScripts } from '../scripts/erasing'
import { endMembership } from '../sharing/departures'
import type { AccountRow } from '../store/rows'
import type { Store } from '../store/store'
import { passOnAssignments, signHandedIn } from '../teams/assignments'
import { passOnTeamInvitations } from '../teams/team-members'
import { begunByOthers, passOnTeamProjects } from '../teams/team-projects'
import { peopleOfProject, peopleOfScript } from '../views'
import { bringToProject } from './projects'

/** Not among them: what came from students or by a team, which goes to others or back, and what students were given. */
const owned = <C extends 'scriptId' | 'projectId'>(column: C) =>
  `ownerId = ? AND deletedAt IS NULL
  AND id NOT IN (SELECT ${column} FROM handouts WHERE ${column} IS NOT NULL)
  AND id NOT IN (SELECT ${column} FROM handedInWorks WHERE ${column} IS NOT NULL AND wasTheirs = 1 AND accountId != ownerId
    AND accountId NOT IN (SELECT id FROM accounts WHERE ownerTeamId = ?))
  ORDER BY createdAt` as const

const othersWorks = "accountId = ? AND role != 'owner' AND removedAt IS NULL"

/** `teamId`: all accounts of this team go, students with their teachers. */
export function ownedWorks({ store }: Context, { id }: AccountRow, teamId = '') {
  // The values fill the question marks from left to right: for scripts the first `teamId` belongs
  // to `begunByOthers`, `id` to the owner and the last `teamId` to the subquery on accounts. The
  // project query lacks the first condition and so takes two values.
  return {
    scripts: store.list('scripts', `NOT ${begunByOthers} AND ${owned('scriptId')}`, teamId, id, teamId),
    projects: store.list('projects', owned('projectId'), id, teamId),
  }
}

/** Everything that belongs to the account goes with it; what others own in its projects stays theirs. */
export function removeAccount(context: Context, account: AccountRow): void {
  const { store, services } = context
  passOnAssignments(context, account.id)
  passOnTeamProjects(context, account.id)
  passOnTeamInvitations(context, account.id)
  // Read after the three steps above, so that the lists reflect what those have passed on.
  const { scripts, projects } = ownedWorks(context, account)
  for (const script of scripts) scriptDeleted(context, script)
  for (const { id } of projects) {
    // Scripts of other owners are taken out of the project, one by one; `undefined` means that
    // they go to no project.
    for (const script of store.list('scripts', 'projectId = ? AND ownerId != ?', id, account.id))
      bringToProject(context, script, undefined)
    projectChanged(context, id, ['deskData'])
  }
  for (const share of store.list('memberships', othersWorks, account.id)) endMembership(context, share)
  signHandedIn(context, account)
  // Collected while the account row still exists; the callback below needs the ids once it is
  // gone.
  const sessions = services.sessions.ofAccount(account.id)
  leaveScripts(store, account.id)
  // Their comments stay with those who were answered, under this name.
  if (account.name && !account.info.guest) store.insert('formerAccounts', { id: account.id, name: account.name })
  store.remove('accounts', 'id = ?', account.id)
  store.remove('recoveries', 'accountId = ?', account.id)
  context.afterwards(() => {
    const { connections } = services
    connections.push(connections.ofAccount(account.id), 'account-deleted', {})
    // Comes after the push, so that open pages can still be told why their session ends.
    for (const { id } of sessions) connections.closeSession(id)
    services.pictures.removeAll('profiles', account.id)
    void eraseLeft(services)
  })
}

/** Accounts of an organization without administrators could never be released. */
const isAlone = (store: Store, organizationId: Id): boolean =>
  store.column('organizationAdmins', 'id', 'organizationId = ? AND accountId IS NOT NULL', organizationId).length < 2

export const deletionCalls = [
  call('review-account-deletion', {
    params: record({}),
    right: unlocked,
    run(context, _params, account) {
      const { scripts, projects } = ownedWorks(context, account)
      // `shared` takes more than one person: a set of one gives false, a set of two true.
      // `archived` asks whether there is a time, whatever its value.
      const work = (id: string, title: string, people: ReadonlySet<string>, archivedAt?: number) => ({
        id,
        title,
        shared: people.size > 1,
        archived: archivedAt !== undefined,
      })
      return {
        works: [
          ...projects.map(({ id, name, archivedAt }) => work(id, name, peopleOfProject(context.store, id), archivedAt)),
          ...scripts.map((script) =>
            work(script.id, script.title, peopleOfScript(context.store, script), script.archivedAt),
          ),
        ],
      }
    },
  }),
  call('delete-own-account', {
    params: record({ reason: optional(textUpTo(10_000)) }),
    right: unlocked,
    run(context, _params, account) {
      if (account.ownerTeamId)
        throw forbidden('Your account is owned by a team. Ask a team admin to release it before you can delete it.')
      // Both refusals come before `removeAccount`, so a refused call has changed nothing. An
      // organization with one administrator who has an account counts 1, which is less than 2, and
      // stops the deletion; with two it goes on. Administrator rows without an account don't
      // count.
      for (const organization of administeredOrganizations(context.store, account.id))
        if (isAlone(context.store, organization.id))
          throw forbidden([
            'Nobody else administers "%1". Name somebody before you delete your account.',
            organization.name,
          ])
      removeAccount(context, account)
      context.newSession = { token: '', days: 0 }
    },
  }),
]
