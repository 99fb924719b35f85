import { expect, test } from 'vitest'
import type { Account, DeskData, Invitation } from '#protocol'
import { TestClient } from '../testing/client'
import { confirmAddress, mails } from '../testing/mail'
import { unlock } from '../testing/people'
import { refusal, testServer } from '../testing/server'

const server = testServer()

const lastMail = () => mails(server.dataFolder).at(-1)!

test('a forgotten password is replaced through the link in an email, which works once', async () => {
  await server.signUp('mara@example.com')
  const visitor = new TestClient(server.running.url)
  await visitor.request('request-password-reset', { email: 'nobody@example.com' })
  await visitor.request('request-password-reset', { email: 'Mara@example.com' })
  const [path] = /\/password_reset\/\w+/.exec(lastMail())!
  const choose = async (password: string) =>
    (await visitor.fetch(path, { method: 'POST', body: new URLSearchParams({ password }) })).text()
  expect(await (await visitor.fetch(path)).text()).toContain('Choose a new password')
  expect(await choose('short')).toContain('at least 8 characters')
  expect(await choose('battery staple')).toContain('Your password is saved')
  expect(await choose('somebody else')).toContain('expired')
  await new TestClient(server.running.url).logIn('mara@example.com', 'battery staple')
})

test('an address changes when the code that was sent to it comes back', async () => {
  const mara = await server.signUp('mara@example.com')
  await unlock(mara)
  await mara.request('send-email-code', { email: 'new@example.com' })
  expect(await mara.query<Account>('current-account')).toMatchObject({ pendingEmail: 'new@example.com' })
  await expect(mara.request('confirm-email-code', { code: 'no' })).rejects.toMatchObject(refusal('wrong-code'))
  await mara.request('confirm-email-code', { code: /\d{6}/.exec(lastMail())![0] })
  const account = await mara.query<Account>('current-account')
  expect(account.email).toBe('new@example.com')
  expect(account.pendingEmail).toBeUndefined()
})

test('a link to choose a password that went to the old address is worth nothing after that', async () => {
  const mara = await server.signUp('old@example.com')
  await unlock(mara)
  const visitor = new TestClient(server.running.url)
  await visitor.request('request-password-reset', { email: 'old@example.com' })
  const [path] = /\/password_reset\/\w+/.exec(lastMail())!
  await mara.request('send-email-code', { email: 'new@example.com' })
  await mara.request('confirm-email-code', { code: /\d{6}/.exec(lastMail())![0] })
  expect(await (await visitor.fetch(path)).text()).toContain('expired')
})

test('an invitation by email opens the script for one person', async () => {
  const mara = await server.signUp('mara@example.com')
  await confirmAddress(mara, server.dataFolder)
  const { scriptId } = await mara.newScript()
  await mara.request('send-invitations', { scriptId, role: 'author', recipients: [{ email: 'jonas@example.com' }] })
  const token = /\/invites\/(\w+)/.exec(lastMail())![1]!
  const jonas = await server.signUp('jonas@example.com')
  // Anybody could have signed up with this address; the email to it proves that it is his.
  expect((await jonas.query<DeskData>('desk')).invitationIds).toEqual([])
  expect(await jonas.request('confirm-email', { token: 'wrong-words-for-this' })).toEqual({})
  const words = /[a-z]+(-[a-z]+){3}/.exec(lastMail())![0]
  expect(await jonas.request('confirm-email', { token: words })).toMatchObject({ account: { id: jonas.accountId } })
  expect((await jonas.query<DeskData>('desk')).invitationIds).toHaveLength(1)
  await jonas.request('accept-invitation', { token })
  expect(await jonas.query<DeskData>('desk')).toMatchObject({ invitationIds: [], scriptIds: [scriptId] })
  const late = await server.signUp('late@example.com')
  expect((await late.query<Invitation>('invitations-by-token', token)).data).toBeUndefined()
  await expect(late.request('accept-invitation', { token })).rejects.toMatchObject(refusal('expired'))
})

test('an account goes with all its works, and nobody keeps them on the desk', async () => {
  const mara = await server.signUp('mara@example.com')
  await confirmAddress(mara, server.dataFolder)
  const { scriptId } = await mara.newScript()
  await mara.request('send-invitations', { scriptId, role: 'author', recipients: [{ email: 'jonas@example.com' }] })
  const token = /\/invites\/(\w+)/.exec(lastMail())![1]!
  const jonas = await server.signUp('jonas@example.com')
  await jonas.request('accept-invitation', { token })
  await unlock(mara)
  const { works } = await mara.request('review-account-deletion', {})
  expect(works).toEqual([{ id: scriptId, title: 'Lighthouse', shared: true, archived: false }])
  await mara.request('delete-own-account', {})
  expect(await jonas.query<DeskData>('desk')).toMatchObject({ scriptIds: [] })
  await expect(new TestClient(server.running.url).logIn('mara@example.com')).rejects.toMatchObject({ status: 401 })
})
