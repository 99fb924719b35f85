/*
 * Checks what ends when somebody loses a share or a role: links, invitations, copies and API keys
 * that rested on it, and what the others are told. Each test signs up people on a shared test
 * server, gives them shares by invitation, takes one away by a request and then tries what they
 * could do before. The refusals are as important as what goes on working for those who stay.
 */
import { expect, test } from 'vitest'
import { newId } from '#domain/ids'
import type { DataAnswer, DeskData, Draft, DraftInfo, Id, Invitation, Notification, Scope } from '#protocol'
import type { TestClient } from '../testing/client'
import { invite, membershipOf, offer } from '../testing/people'
import { refusal, testServer } from '../testing/server'

const server = testServer()

/**
 * The answer lists pairs of a path and a value; the invitation is the one whose path begins with
 * "invitations". Its token is all that `accept-invitation` asks for.
 */
async function openLink(owner: TestClient, scope: Scope, role: 'admin' | 'author' = 'admin'): Promise<string> {
  const { queryResults = [] } = await owner.request('send-invitations', { ...scope, role, link: {} })
  return (queryResults.find(([[branch]]) => branch === 'invitations')![1] as Invitation).token
}

/**
 * Only `everyone` matters here: with true the copy is open to all who have the script, with false
 * only its maker can open it.
 */
const copy = (client: TestClient, draftId: Id, everyone: boolean) =>
  client.request('create-branch-copy', {
    draftId,
    name: 'Copy',
    invitees: [],
    everyone,
    leaveMyselfOut: false,
    includeComments: false,
    markChanges: false,
    boardView: false,
  })

/**
 * The script exists first and is put into the project as that is created, so whoever is invited to
 * the project reaches the script through it and has no share in the script itself.
 */
async function seasonOf(mara: TestClient) {
  const [projectId, { scriptId, draftId }] = [newId(), await mara.newScript()]
  await mara.request('create-project', { id: projectId, name: 'Season', scriptId })
  return { projectId, scriptId, draftId }
}

// Each row is one way to lose the admin role in the script. In the last one Ada's share in the
// project is left alone: it is the script that goes, as `move-script` without a `projectId` takes
// it out.
test.each<[how: string, lose: (mara: TestClient, ada: TestClient, works: { projectId: Id; scriptId: Id }) => unknown]>([
  [
    'is put out',
    async (mara, ada, { projectId }) =>
      mara.request('revoke-membership', { membershipId: await membershipOf(mara, { projectId }, ada) }),
  ],
  [
    'leaves',
    async (mara, ada, { projectId }) =>
      ada.request('leave-membership', { membershipId: await membershipOf(mara, { projectId }, ada) }),
  ],
  [
    'becomes an author',
    async (mara, ada, { projectId }) =>
      mara.request('change-collaborator-role', {
        membershipId: await membershipOf(mara, { projectId }, ada),
        role: 'author',
      }),
  ],
  ['sees the script leave the project', (mara, _ada, { scriptId }) => mara.request('move-script', { scriptId })],
])('an admin who %s can use none of the links that admins know', async (_, lose) => {
  const mara = await server.signUp('mara@example.com')
  const ada = await server.signUp('ada@example.com')
  const works = await seasonOf(mara)
  await invite(mara, { projectId: works.projectId }, ada, 'admin')
  // One link is Mara's and leads to the script, the other is Ada's and leads to a copy open to
  // all. Both have to end, because links end by the place they lead to and not by who made them.
  const tokens = [
    await openLink(mara, { scriptId: works.scriptId }),
    await openLink(ada, { draftId: (await copy(mara, works.draftId, true)).draftId }),
  ]
  await lose(mara, ada, works)
  for (const token of tokens)
    await expect(ada.request('accept-invitation', { token })).rejects.toMatchObject(refusal('expired'))
})

test('those who still manage a work hear who has to be invited again, also whoever ended it by what they did', async () => {
  const [mara, ada, ines] = await Promise.all(
    ['mara', 'ada', 'ines'].map((name) => server.signUp(`${name}@example.com`)),
  )
  const { scriptId } = await mara!.newScript()
  for (const admin of [ada!, ines!]) await invite(mara!, { scriptId }, admin, 'admin')
  const link = await offer(mara!, { scriptId }, 'author')
  await offer(ada!, { scriptId }, 'readonly', 'una@kyst.example')
  // Ines is connected before the role changes, as the push looked for at the end is sent while
  // that happens.
  await ines!.connect()
  const membershipId = await membershipOf(mara!, { scriptId }, ada!)
  await mara!.request('change-collaborator-role', { membershipId, role: 'author' })

  // Notifications of other kinds have no `invited` and add nothing to the list.
  const heard = async (client: TestClient) => {
    const { queryResults = [] } = await client.post<DataAnswer>('/data', { query: ['notifications'] })
    return queryResults.flatMap(([, value]) => (value as Partial<Notification>)?.payload?.data.invited ?? [])
  }
  expect(await heard(mara!)).toContain('una@kyst.example')
  expect(await heard(ines!)).toContain('una@kyst.example')
  // Who is told is worked out after the role has changed, and by then Ada is an author and no
  // longer manages the script.
  expect(await heard(ada!)).toEqual([])
  // Her open list drops what nobody can take up any more.
  const told = ines!.pushes.flatMap(([name, params]) => (name === 'records-changed' ? params.queryResults : []))
  // The path ends in the link's id, and the value beside it comes without data, which tells the
  // client to drop the record.
  expect(told.find(([path]) => path[1] === link.id)?.[1]).not.toHaveProperty('data')
})

// Only a lost admin role ends links, since authors do not know them.
test('an author who goes lets the links of the others live', async () => {
  const mara = await server.signUp('mara@example.com')
  const [jonas, ada] = await Promise.all(['jonas@example.com', 'ada@example.com'].map(server.signUp))
  const { scriptId } = await mara.newScript()
  await invite(mara, { scriptId }, jonas!, 'author')
  const token = await openLink(mara, { scriptId }, 'author')
  await mara.request('revoke-membership', { membershipId: await membershipOf(mara, { scriptId }, jonas!) })
  // A refusal would reject here and fail the test, so there is nothing more to expect.
  await ada!.request('accept-invitation', { token })
})

test('a script that an admin brought to a project of their own comes back to its owner', async () => {
  const mara = await server.signUp('mara@example.com')
  const ada = await server.signUp('ada@example.com')
  const { scriptId, draftId } = await mara.newScript()
  await invite(mara, { scriptId }, ada, 'admin')
  const projectId = newId()
  await ada.request('create-project', { id: projectId, name: 'Mine', scriptId })
  await ada.request('change-project-export-settings', { projectId, settings: { exportPermission: 'all' } })
  // This ends Ada's share in the script, but the script still lies in her project.
  await mara.request('revoke-membership', { membershipId: await membershipOf(mara, { scriptId }, ada) })

  // Mara can take it out though she has no share in the project: the script is hers, and Ada was
  // the one who brought it there.
  await mara.request('move-script', { scriptId })
  await expect(ada.query('drafts', draftId)).rejects.toMatchObject(refusal('not-found'))

  // Whoever wrote for the project is bound by its rules, later too.
  const { scriptId: hers } = await mara.newScript()
  await invite(ada, { projectId }, mara, 'author')
  await mara.request('move-script', { scriptId: hers, projectId })
  await ada.request('revoke-membership', { membershipId: await membershipOf(ada, { projectId }, mara) })
  // The same request went through for the first script. This one Mara moved into the project
  // herself, and losing her share there does not free it.
  await expect(mara.request('move-script', { scriptId: hers })).rejects.toMatchObject(refusal('forbidden'))
})

test('whoever leaves a script leaves its copies; what only they could open goes to its owner', async () => {
  const mara = await server.signUp('mara@example.com')
  const jonas = await server.signUp('jonas@example.com')
  const { scriptId, draftId } = await mara.newScript()
  await invite(mara, { scriptId }, jonas, 'author')
  const { draftId: common } = await copy(jonas, draftId, true)
  // Jonas is the only one who can open this copy, as the refusal to Mara shows. That is the case
  // in which `leaveCopies` passes a draft on before it ends the share.
  const { draftId: own } = await copy(jonas, draftId, false)
  await expect(mara.query('drafts', own)).rejects.toMatchObject(refusal('not-found'))

  await mara.request('revoke-membership', { membershipId: await membershipOf(mara, { scriptId }, jonas) })
  for (const id of [draftId, common, own])
    await expect(jonas.query('drafts', id)).rejects.toMatchObject(refusal('not-found'))
  expect(await jonas.query<DeskData>('desk')).toMatchObject({ scriptIds: [] })
  // Mara could not open it before Jonas was put out; now she has an owner's share in it, and the
  // text is still there.
  expect((await mara.query<Draft>('drafts', own)).document.order).toHaveLength(1)
  // The common copy needs no new owner, as Mara reaches it through the script; only the share of
  // Jonas in it ends.
  expect(await mara.query<DraftInfo>('draft-info', common)).toMatchObject({ collaboratorIds: [] })
})

test('an API key ends with the right of whoever made it', async () => {
  const mara = await server.signUp('mara@example.com')
  const ada = await server.signUp('ada@example.com')
  const { projectId } = await seasonOf(mara)
  await invite(mara, { projectId }, ada, 'admin')
  const { key: hers } = await ada.request('create-api-key', { projectId, enable: true })
  const { key: mine } = await mara.request('create-api-key', { projectId })
  // Gives back the status instead of throwing, so that an accepted and a refused key can be
  // compared side by side.
  const read = async (key: string) => {
    const headers = { authorization: `Bearer ${key}` }
    return (await fetch(`${server.running.url}/api/projects/project_${projectId}`, { headers })).status
  }
  expect([await read(hers), await read(mine)]).toEqual([200, 200])
  await mara.request('revoke-membership', { membershipId: await membershipOf(mara, { projectId }, ada) })
  // Keys end by project and maker: Ada's is refused, while Mara's for the same project goes on
  // working.
  expect([await read(hers), await read(mine)]).toEqual([401, 200])
})
