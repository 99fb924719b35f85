/*
 * Checks how scripts are shared: links that offer a copy, invitations of groups and single
 * addresses, copies made by collaborators, and invitations that are withdrawn or refused. The
 * tests act as several signed-up people against one test server and look at what each of them can
 * query afterwards. Where it matters that others hear of a change, the client connects first and
 * waits for the pushed records.
 */
import { expect, test } from 'vitest'
import { newDocument } from '#domain/document'
import { newId } from '#domain/ids'
import type { CreateScriptAnswer, DeskData, Draft, Invitation, Script } from '#protocol'
import { confirmAddress } from '../testing/mail'
import { invite } from '../testing/people'
import { copy, type World } from '../testing/rights'
import { refusal, testServer } from '../testing/server'

const server = testServer()

test('a link that offers a copy gives a script of one’s own, once, and no share in the original', async () => {
  const mara = await server.signUp('mara@example.com')
  const talk = { label: 'Who fails?', since: 1, steps: {} }
  // The original carries a talk with the assistant, so that its absence in the copy proves
  // something.
  const document = { ...newDocument('velmorapro'), aiTasks: { [newId()]: talk } }
  const begun = { edition: 'velmorapro', meta: { title: 'Slack Water' }, document }
  const { scriptId, draftId } = await mara.post<CreateScriptAnswer>('/scripts', begun)
  // Kept apart from `link`, because the same request is sent again at the end and must then be
  // refused.
  const ask = { scriptId, role: 'readonly', copy: true } as const
  const { queryResults = [] } = await mara.request('send-invitations', { ...ask, link: {} })
  // The token isn't in the answer proper. It comes with the invitation's record among the query
  // results.
  const { token } = queryResults.find(([[branch]]) => branch === 'invitations')![1] as Invitation

  const jonas = await server.signUp('jonas@example.com')
  // Sent at the same time, as by a double click. Both must succeed and lead to the same copy.
  const copies = await Promise.all([1, 2].map(() => jonas.request('accept-invitation', { token })))
  // The id of the new script is found among the records that each answer names as changed.
  const [first, second] = copies.map(({ changed = [] }) => changed.find(({ kind }) => kind === 'scripts')?.id)
  expect(first).toBe(second)
  const { scriptIds } = await jonas.query<{ scriptIds: string[] }>('desk')
  // Exactly one script: neither a second copy nor the original is on his desk.
  expect(scriptIds).toEqual([first])
  const { mainDraftId } = await jonas.query<Script>('scripts', first!)
  const given = await jonas.query<Draft>('drafts', mainDraftId)
  // What she says to the assistant is for nobody who follows a link.
  expect(given.document.order).toEqual(document.order)
  expect(given.document.aiTasks).toBeUndefined()
  // Taking the copy gives no access to the draft that it was made from.
  await expect(jonas.query<Draft>('drafts', draftId)).rejects.toMatchObject(refusal('not-found'))
  // The owner is still the one member of the original.
  await expect(mara.query('members', { scriptId })).resolves.toMatchObject({ membershipIds: [expect.anything()] })

  const projectId = newId()
  await mara.request('create-project', { id: projectId, name: 'Season', scriptId })
  // The link was good until now. With this setting of the project it gives no more copies, and no
  // new link of the kind can be made.
  await mara.request('change-project-export-settings', { projectId, settings: { exportPermission: 'all' } })
  // A newcomer is needed here, as Jonas has taken his copy already.
  const late = await server.signUp('late@example.com')
  await expect(late.request('accept-invitation', { token })).rejects.toMatchObject(refusal('forbidden'))
  await expect(mara.request('send-invitations', { ...ask, link: {} })).rejects.toMatchObject(refusal('forbidden'))
})

test('a group is invited with everybody in it, by those who write in its project', async () => {
  const greta = await server.signUp('greta@example.com')
  const { scriptId } = await greta.newScript()
  const [projectId, groupId] = [newId(), newId()]
  await greta.request('create-project', { id: projectId, name: 'Season', scriptId })
  await greta.request('create-distribution-group', { id: groupId, projectId, name: 'Crew' })
  const crew = ['una@kyst.example', 'mo@kyst.example']
  for (const email of crew) await greta.request('add-group-member', { groupId, name: '', email })
  // One member is named twice, through the group and by address. Of three addresses two are left,
  // so two invitations are expected.
  const asked = { role: 'readonly' as const, recipients: [{ groupId }, { email: crew[1]! }] }
  const { queryResults = [] } = await greta.request('send-invitations', { scriptId, ...asked })
  const invitations = queryResults.flatMap(([[branch], value]) =>
    branch === 'invitations' ? [value as Invitation] : [],
  )
  // Both sides are sorted, as the order of the invitations doesn't matter.
  expect(invitations.map(({ email }) => email).sort()).toEqual([...crew].sort())

  const jonas = await server.signUp('jo@example.com')
  const own = await jonas.newScript()
  // He is the owner of the script that he shares, so the refusal is due to the group, which
  // belongs to a project he has no part in.
  const stolen = jonas.request('send-invitations', { scriptId: own.scriptId, ...asked })
  await expect(stolen).rejects.toMatchObject(refusal('not-found'))
})

test('who is there already or was asked to come isn’t invited once more', async () => {
  const [mara, jonas] = [await server.signUp('mia@example.com'), await server.signUp('jan@example.com')]
  const { scriptId } = await mara.newScript()
  await invite(mara, { scriptId }, jonas, 'author')
  const ask = async (...emails: string[]) => {
    const recipients = emails.map((email) => ({ email }))
    await mara.request('send-invitations', { scriptId, role: 'author', recipients })
  }
  // Jan has the script already, and the capital letter in his address makes no difference. Only
  // Una is invited.
  await ask('una@kyst.example', 'Jan@example.com')
  // Una's invitation is still open, again with another spelling, so only Mo is added.
  await ask('Una@kyst.example', 'mo@kyst.example')
  const { invitationIds } = await mara.query<{ invitationIds: string[] }>('members', { scriptId })
  // The link by which he came, and one for each of the two.
  expect(invitationIds).toHaveLength(3)
})

// Runs once with a copy that is open to everyone from the start, and once with one that is
// published afterwards.
test.each([true, false])('nobody holds the owner back in a copy that is open to all: %s at once', async (everyone) => {
  const [mara, jonas] = [await server.signUp('mara@example.com'), await server.signUp('jonas@example.com')]
  const { scriptId, draftId } = await mara.newScript()
  await invite(mara, { scriptId }, jonas, 'author')
  // Jonas makes the copy and tries to give the script's owner no more than the right to read it.
  const asked = { ...copy({ draftId } as World), everyone, invitees: [mara.accountId], permission: 'readonly' as const }
  const made = await jonas.request('create-branch-copy', asked)
  if (!everyone) await jonas.request('publish-branch', made)
  // The check is that this request isn't rejected: her rights as owner outweigh the share that she
  // was given.
  await mara.request('set-draft-archived', { draftId: made.draftId, archived: true })
})

test('an invitation that is taken back leaves the desk that it came to, and a refused one the list of who sent it', async () => {
  const [mara, jonas] = [await server.signUp('ann@example.com'), await server.signUp('ben@example.com')]
  // `reject-invitation` answers "not found" to accounts without a confirmed address.
  await confirmAddress(jonas, server.dataFolder)
  const { scriptId } = await mara.newScript()
  // Takes the place of the imported `invite` within this test. It sends the invitation by mail
  // address and finds its id on the desk of the one invited, without accepting it.
  const invite = async () => {
    await mara.request('send-invitations', { scriptId, role: 'author', recipients: [{ email: 'ben@example.com' }] })
    const { invitationIds } = await jonas.query<DeskData>('desk')
    return invitationIds[0]!
  }
  // Skips pushes about other records until one brings the wanted branch, and returns the value of
  // that record. If none comes, the test runs into its time limit.
  const hears = async (client: typeof mara, branch: string) => {
    for (;;) {
      const { queryResults } = await client.nextPush('records-changed')
      const found = queryResults.find(([[changed]]) => changed === branch)
      if (found) return found[1]
    }
  }
  const first = await invite()
  // Connected only after the invitation has arrived, so that the first news of the desk is about
  // its removal.
  await jonas.connect()
  await mara.request('revoke-invite', { invitationId: first })
  expect(await hears(jonas, 'deskData')).toMatchObject({ invitationIds: [] })

  const invitationId = await invite()
  await mara.connect()
  await jonas.request('reject-invitation', { invitationId })
  // The sender is told of the invitation's record without any data in it, which is how she learns
  // that it is gone.
  expect(await hears(mara, 'invitations')).not.toHaveProperty('data')
})
