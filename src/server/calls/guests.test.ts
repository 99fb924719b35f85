/*
 * Checks what guests, who come by an invitation's link without an account, may do and see, and
 * when their access ends. Each test starts with an owner who invites to a script, then takes the
 * token from the answer or from the mail and opens guest sessions with it. Two tests run on a
 * server with its own limit for guests; the others share one, so they sign up their own people.
 */
import { expect, test } from 'vitest'
import type { Account, DataAnswer, DeskData, Invitation, Membership, PublicAccount } from '#protocol'
import { TestClient } from '../testing/client'
import { confirmAddress, mails } from '../testing/mail'
import { invite, membershipOf } from '../testing/people'
import { copy, type World } from '../testing/rights'
import { limitedServer, refusal, testServer } from '../testing/server'

const server = testServer()

/**
 * Each call uses a new client, as if on another device. The token and account id from the answer
 * are put on it, so that later requests are made as this guest.
 */
async function guest(token: string): Promise<TestClient> {
  const client = new TestClient(server.running.url)
  const { account, csrfToken } = await client.request('open-guest-session', { token })
  return Object.assign(client, { csrfToken, accountId: account.id })
}

test('one visitor leaves a link for guests to all others', async () => {
  const { client: ida, url } = await limitedServer({ guests: 2 })
  const { scriptId } = await ida.newScript()
  const asked = { scriptId, role: 'readonly', guest: true, link: {} } as const
  const links = [await ida.request('send-invitations', asked), await ida.request('send-invitations', asked)]
  // The answer carries its results as pairs of path and value; the invitation is the one whose
  // path begins with "invitations".
  const [token, another] = links.map(
    ({ queryResults = [] }) => (queryResults.find(([[branch]]) => branch === 'invitations')![1] as Invitation).token,
  )
  const open = (link = '') => new TestClient(url).request('open-guest-session', { token: link })
  await open(token)
  await open(token)
  // The limit is 2, so the third try with this link is refused. The other link still opens from
  // the same place, which shows that tries are counted for each link.
  await expect(open(token)).rejects.toMatchObject({ status: 429 })
  await open(another)
})

test('a guest writes in one script without an account, and has nothing else', async () => {
  const mara = await server.signUp('mara@example.com')
  const { scriptId, draftId } = await mara.newScript()
  // A second script of the owner, which must not turn up on the visitor's desk below.
  await mara.newScript('Secret')
  const { queryResults = [] } = await mara.request('send-invitations', {
    scriptId,
    role: 'author',
    guest: true,
    link: {},
  })
  const { token } = queryResults.find(([[branch]]) => branch === 'invitations')![1] as Invitation
  const visitor = await guest(token)
  expect(await visitor.query<Account>('current-account')).toMatchObject({ name: 'Guest', guest: true, email: '' })
  // Whoever follows the link once more is told where it leads.
  expect((await visitor.query<Invitation>('invitations-by-token', token)).data).toMatchObject({ guest: true })
  // The role of author holds for the shared script, so renaming its draft works, while making
  // scripts, copies or projects of one's own is forbidden.
  await visitor.request('rename-draft', { draftId, name: 'With notes' })
  expect(await visitor.query<{ scriptIds: string[] }>('desk')).toMatchObject({ scriptIds: [scriptId] })
  await expect(visitor.newScript()).rejects.toMatchObject(refusal('forbidden'))
  const ownCopy = visitor.request('create-branch-copy', copy({ draftId } as World))
  await expect(ownCopy).rejects.toMatchObject(refusal('forbidden'))
  await expect(visitor.request('create-project', { name: 'x' })).rejects.toMatchObject(refusal('forbidden'))
  // toEqual allows no further fields, so others learn nothing but id and name.
  expect(await mara.query<PublicAccount>('accounts', visitor.accountId)).toEqual({
    id: visitor.accountId,
    name: 'Guest',
  })

  const jonas = await server.signUp('jonas@example.com')
  await invite(mara, { draftId }, jonas, 'author')
  // The visitor sees the name of somebody who works on the same draft.
  expect(await visitor.query<PublicAccount>('accounts', jonas.accountId)).toEqual({
    id: jonas.accountId,
    name: 'Jonas',
  })

  // Before removing a guest, it checks that the owner is shown this membership as one that came by
  // a link. With withLink the link ends too, not just the membership.
  const remove = async (client: TestClient, withLink?: true) => {
    const membershipId = await membershipOf(mara, { scriptId }, client)
    const { queryResults: shown = [] } = await mara.post<DataAnswer>('/data', { query: ['members', { scriptId }] })
    const known = shown.filter(([, value]) => (value as Membership | undefined)?.byLink)
    expect(known.map(([path]) => path)).toContainEqual(['memberships', membershipId])
    await mara.request('revoke-membership', { membershipId, ...(withLink && { withLink }) })
  }
  await remove(visitor)
  // Not found instead of forbidden: a removed guest isn't even told that the draft is there.
  await expect(visitor.query('drafts', draftId)).rejects.toMatchObject(refusal('not-found'))
  // Whoever has the link comes back by it, as somebody else.
  await remove(await guest(token), true)
  await expect(guest(token)).rejects.toMatchObject(refusal('expired'))
})

test('who was invited by name stays the same guest, on every device', async () => {
  const mara = await server.signUp('mara@example.com')
  await confirmAddress(mara, server.dataFolder)
  const { scriptId } = await mara.newScript()
  const recipients = [{ email: 'jonas@example.com' }]
  const guestNames = { 'jonas@example.com': 'Jonas' }
  await mara.request('send-invitations', { scriptId, role: 'readonly', guest: true, guestNames, recipients })
  // A match gives the whole text first and the captured token second, so the second entry is the
  // token of the first mail with a link.
  const [, token = ''] = mails(server.dataFolder).flatMap((mail) => /\/invites\/(\w+)/.exec(mail) ?? [])
  const [phone, laptop] = [await guest(token), await guest(token)]
  // Two sessions by the same named invitation lead to one account, unlike a link for everybody,
  // which makes a new guest each time.
  expect(laptop.accountId).toBe(phone.accountId)
  expect(await phone.query<Account>('current-account')).toMatchObject({ name: 'Jonas' })
})

test('with an account of their own, guests go on as themselves, once the address is shown to be theirs', async () => {
  const mara = await server.signUp('mara@example.com')
  await confirmAddress(mara, server.dataFolder)
  const { scriptId } = await mara.newScript()
  const email = 'j.lind@example.com'
  const named = { guestNames: { [email]: 'Jonas' }, recipients: [{ email }] }
  await mara.request('send-invitations', { scriptId, role: 'author', guest: true, ...named })
  const [, token = ''] = mails(server.dataFolder).flatMap((mail) => /\/invites\/(\w+)/.exec(mail) ?? [])
  const phone = await guest(token)

  const jonas = await server.signUp(email)
  // Signing up with the invited address isn't enough, as anybody could type it in. The script
  // appears on the desk only after the address is confirmed.
  expect(await jonas.query<DeskData>('desk')).toMatchObject({ scriptIds: [] })
  await confirmAddress(jonas, server.dataFolder)
  expect(await jonas.query<DeskData>('desk')).toMatchObject({ scriptIds: [scriptId] })
  expect(await jonas.query<Account>('current-account')).toMatchObject({ name: 'Jonas' })
  // Two memberships, the owner's and the new account's: the guest's has passed over and isn't left
  // as a third. The old guest session and the link end with it.
  expect(await mara.query('members', { scriptId })).toMatchObject({ membershipIds: { length: 2 }, invitationIds: [] })
  await expect(phone.query('desk')).rejects.toMatchObject({ status: 401 })
  await expect(guest(token)).rejects.toMatchObject(refusal('expired'))
})

test('nobody fills a script with guests by following its link again and again', async () => {
  // A limit of 1000 keeps the limit on tries out of the way, so the refusal at the end must come
  // from another one.
  const { client: mara, url } = await limitedServer({ guests: 1000 })
  const { scriptId } = await mara.newScript()
  const { queryResults = [] } = await mara.request('send-invitations', {
    scriptId,
    role: 'readonly',
    guest: true,
    link: {},
  })
  const { token } = queryResults.find(([[branch]]) => branch === 'invitations')![1] as Invitation
  const open = () => new TestClient(url).request('open-guest-session', { token })
  // Ten rounds of 50 at once make 500 guests, all let in; the 501st is refused.
  for (let count = 0; count < 500; count += 50) await Promise.all(Array.from({ length: 50 }, open))
  await expect(open()).rejects.toMatchObject(refusal('too-many-tries'))
})

test('guests can’t invite others, nor see a whole project', async () => {
  const mara = await server.signUp('mara@example.com')
  const { scriptId } = await mara.newScript()
  // Hides the imported helper of the same name within this test. The cast lets through
  // combinations that the types may not allow, so that the server has to refuse them.
  const invite = (asked: object) => mara.request('send-invitations', { guest: true, link: {}, ...asked } as never)
  await expect(invite({ scriptId, role: 'admin' })).rejects.toMatchObject(refusal('invalid'))
  const { queryResults = [] } = await invite({ scriptId, role: 'author' })
  const visitor = await guest((queryResults.find(([[branch]]) => branch === 'invitations')![1] as Invitation).token)
  const membershipId = await membershipOf(mara, { scriptId }, visitor)
  // The role of admin is closed to guests by a later promotion as well, not only in the
  // invitation.
  const promoted = mara.request('change-collaborator-role', { membershipId, role: 'admin' })
  await expect(promoted).rejects.toMatchObject(refusal('invalid'))
  const projectId = crypto.randomUUID()
  await mara.request('create-project', { id: projectId, name: 'Season' })
  // Even reading alone is refused for a whole project; guests are invited to single scripts.
  await expect(invite({ projectId, role: 'readonly' })).rejects.toMatchObject(refusal('invalid'))
})
