import { newId } from '#domain/ids'
import type { Role } from '#domain/roles'
import type { Draft, Id, Invitation, Scope } from '#protocol'
import { TestClient } from './client'

/** Everybody who may stand before one script, from its owner to somebody who is not signed in. */
export interface People extends Record<Role, TestClient> {
  /** Was an admin of the project, and has the window of then still open. */
  former: TestClient
  /** Another window of theirs, which only hears of the script. */
  watcher: TestClient
  /** Has a share in one copy of the script, as its author. */
  draftOnly: TestClient
  stranger: TestClient
  visitor: TestClient
  /** Still has the cookie of a session that has ended. */
  expired: TestClient
}

/** A project with a script in it, both of the owner's. */
export interface Works {
  projectId: Id
  scriptId: Id
  draftId: Id
  snapshotId: Id
  paragraphId: Id
  baseId: number
  /** Shared with one person, and with nobody else of the project. */
  copyId: Id
}

export const password = 'correct horse'

async function renewed(client: TestClient, proof: object): Promise<void> {
  client.csrfToken = (
    await client.request('reauthenticate', { accountId: client.accountId, password, ...proof })
  ).csrfToken
}

export const unlock = (client: TestClient) => renewed(client, { unlock: true })

type Invited = 'admin' | 'author' | 'readonly'

/** An invitation to whoever has its link, or to an address. */
export async function offer(owner: TestClient, scope: Scope, role: Invited, email?: string): Promise<Invitation> {
  const to = email ? { recipients: [{ email }] } : { link: {} }
  const { queryResults = [] } = await owner.request('send-invitations', { ...scope, role, ...to })
  return queryResults.find(([[branch]]) => branch === 'invitations')![1] as Invitation
}

export async function invite(owner: TestClient, scope: Scope, client: TestClient, role: Invited) {
  const { token } = await offer(owner, scope, role)
  await client.request('accept-invitation', { token })
}

export async function membershipOf(owner: TestClient, scope: Scope, { accountId }: TestClient): Promise<Id> {
  const { queryResults = [] } = await owner.post<{ queryResults: [string[], { accountId?: Id }][] }>('/data', {
    query: ['members', scope],
  })
  return queryResults.find(([[branch], value]) => branch === 'memberships' && value?.accountId === accountId)![0][1]!
}

export async function gather(url: string): Promise<People & Works> {
  const signUp = (name: string) => new TestClient(url).signUp(`${name}@example.com`)
  const names = [
    'owner',
    'admin',
    'author',
    'comment',
    'readonly',
    'former',
    'draftOnly',
    'stranger',
    'expired',
  ] as const
  const accounts = await Promise.all(names.map(signUp))
  type Account = (typeof names)[number]
  const people = Object.fromEntries(names.map((name, index) => [name, accounts[index]!])) as Record<Account, TestClient>
  const { owner, former, draftOnly, comment } = people

  const projectId = newId()
  const { scriptId, draftId } = await owner.newScript()
  await owner.request('create-project', { id: projectId, name: 'Season', scriptId })
  for (const role of ['admin', 'author', 'readonly'] as const) await invite(owner, { projectId }, people[role], role)
  await invite(owner, { projectId }, comment, 'readonly')
  const membershipId = await membershipOf(owner, { projectId }, comment)
  await owner.request('change-collaborator-role', { membershipId, role: 'comment' })

  const { draftId: copyId } = await owner.request('create-branch-copy', {
    draftId,
    name: 'Private',
    invitees: [],
    everyone: false,
    leaveMyselfOut: false,
    includeComments: false,
    markChanges: false,
    boardView: false,
  })
  await invite(owner, { draftId: copyId }, draftOnly, 'author')

  await invite(owner, { projectId }, former, 'admin')
  const topic = ['drafts', draftId] as const
  await former.connect()
  await former.send('resume-topic', { topic, baseId: (await former.query<Draft>('drafts', draftId)).versionId })
  const watcher = former.window()
  await watcher.connect()
  await watcher.send('watch-topic', { topic })
  await owner.request('revoke-membership', { membershipId: await membershipOf(owner, { projectId }, former) })

  const elsewhere = await new TestClient(url).logIn('expired@example.com')
  await unlock(elsewhere)
  await elsewhere.request('set-password', { password })

  const visitor = new TestClient(url)
  await visitor.greet()
  const { document, versionId } = await owner.query<Draft>('drafts', draftId)
  const { snapshotId } = await owner.request('save-snapshot', { draftId })
  return {
    ...people,
    watcher,
    visitor,
    projectId,
    scriptId,
    draftId,
    snapshotId,
    paragraphId: document.order[0]!,
    baseId: versionId,
    copyId,
  }
}
