/*
 * Runs whole servers and follows invitation emails from the request of one client to what lands in
 * the data folder or at a mail server. Most tests share `server` and read what was sent through
 * `mails`; the one about refused emails starts a server and a mail server of its own, since it
 * needs a say in how addresses are answered. Whether the sender's address is confirmed decides
 * whether an email leaves or waits, so the place of `confirmAddress` in a test matters.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import type { DataAnswer, Invitation, Team } from '#protocol'
import { startServer } from '../main'
import { classroomOf } from '../testing/classrooms'
import { TestClient } from '../testing/client'
import { confirmAddress, mails } from '../testing/mail'
import { testMailServer } from '../testing/mail-server'
import { invite as share, unlock } from '../testing/people'
import { copy, reviewRequest, type World } from '../testing/rights'
import { refusal, testServer } from '../testing/server'

/**
 * Tests sign up the same addresses again and count emails from zero, so they rely on finding no
 * accounts or emails of an earlier test.
 */
const server = testServer()

/**
 * Goes by the link that `send` writes into invitations, which keeps confirmations and password
 * resets out of the count.
 */
const invitations = () => mails(server.dataFolder).filter((mail) => mail.includes('/invites/'))
/**
 * Another `name` gives addresses that an earlier call hasn't used: `recipients(2)` asks friend0
 * and friend1, `recipients(1, 'late')` asks late0.
 */
const recipients = (count: number, name = 'friend') =>
  Array.from({ length: count }, (_, index) => ({ email: `${name}${index}@example.com` }))

test('emails in somebody’s name wait until the address is confirmed, and say little that their sender chose', async () => {
  const mara = await server.signUp('mara@example.com')
  // `inMail` makes one line of this: "://" becomes ": ", the dot in the name gets a space after
  // it, and line breaks become spaces. "Free money! Click https: evil. example/xxx" goes on to 99
  // characters, and "…" is the hundredth.
  const { scriptId } = await mara.newScript(`Free money!\n\nClick https://evil.example/${'x'.repeat(500)}`)
  // An unconfirmed sender's invitations are stored with `letterWaits` set, and no email is written
  // for them yet.
  await mara.request('send-invitations', { scriptId, role: 'author', recipients: recipients(2) })
  expect(invitations()).toEqual([])
  await confirmAddress(mara, server.dataFolder)
  expect(invitations()).toHaveLength(2)
  // The run of 500 letters would break this bound if the title weren't shortened. 200 leaves room
  // for the words around a title of 100.
  expect(
    Math.max(
      ...invitations()[0]!
        .split('\n')
        .map((line) => line.length),
    ),
  ).toBeLessThan(200)
  // The email holds a link of its own, so the pattern looks for the sender's address and not for
  // "://" alone.
  expect(invitations()[0]).not.toMatch(/:\/\/evil|evil\.example/)
  // The address is confirmed by now, so this one leaves within the request: two that waited and
  // one more make three.
  await mara.request('send-invitations', { scriptId, role: 'author', recipients: recipients(1, 'late') })
  expect(invitations()).toHaveLength(3)
})

// What waited was written before the password was reset through the mailbox. `dropWaitingMails`
// marks such invitations as revoked, and the `waiting` condition passes over revoked ones, so a
// later confirmation finds nothing to send.
test('emails that somebody wrote with another’s address never leave', async () => {
  const mallory = await server.signUp('mara@example.com')
  const { scriptId } = await mallory.newScript()
  await mallory.request('send-invitations', { scriptId, role: 'author', recipients: recipients(2) })
  await mallory.request('request-password-reset', { email: 'mara@example.com' })
  // The pattern has no groups, so each email with a reset link adds just its path, and the others
  // add nothing.
  const [path = ''] = mails(server.dataFolder).flatMap((mail) => /\/password_reset\/\w+/.exec(mail) ?? [])
  await mallory.fetch(path, { method: 'POST', body: new URLSearchParams({ password: 'battery staple' }) })
  await mallory.logIn('mara@example.com', 'battery staple')
  await mallory.request('resend-confirmation', {})
  // Confirming is what lets waiting emails go. Without this step the empty list below would show
  // no more than that they still wait.
  await confirmAddress(mallory, server.dataFolder)
  expect(invitations()).toEqual([])
})

test('fifty people a day can be invited by email, to read and to copies included', async () => {
  const [mara, jonas] = [await server.signUp('mara@example.com'), await server.signUp('jonas@example.com')]
  const { scriptId, draftId } = await mara.newScript()
  const invite = (count: number, name?: string) =>
    mara.request('send-invitations', { scriptId, role: 'author', recipients: recipients(count, name) })
  // A request is refused as a whole: 0 + 51 is more than 50. None of its people count, or the next
  // 47 wouldn't fit.
  await expect(invite(51)).rejects.toMatchObject(refusal('too-many-tries'))
  await invite(47)
  await invite(1, 'late')
  // The 48 invitations so far were waiting, and count all the same: `askForMails` goes by when
  // they were made, not by whether an email left.
  await confirmAddress(mara, server.dataFolder)
  // This share adds nothing to the day's count. If it did, the review request below would be the
  // 51st and be refused.
  await share(mara, { scriptId }, jonas, 'author')
  const withJonas = { ...copy({ draftId } as World), invitees: [jonas.accountId] }
  // 48 invitations and one person brought by a copy make 49; the review request that follows is
  // the fiftieth.
  await mara.request('create-branch-copy', withJonas)
  const { snapshotId } = await mara.request('save-snapshot', { draftId })
  const review = { ...reviewRequest({ draftId, snapshotId }), shareMethod: 'email', email: 'vera@example.com' } as const
  await mara.request('create-review-request', review)
  // Each of the three ways is tried with one person more, as all three draw on the same sum: 50 +
  // 1 is over the limit.
  await expect(invite(1, 'later')).rejects.toMatchObject(refusal('too-many-tries'))
  await expect(mara.request('create-review-request', review)).rejects.toMatchObject(refusal('too-many-tries'))
  await expect(mara.request('create-branch-copy', withJonas)).rejects.toMatchObject(refusal('too-many-tries'))
})

test('a copy brings each of its people one email, however often they are named', async () => {
  const [mara, jonas] = [await server.signUp('mara@example.com'), await server.signUp('jonas@example.com')]
  await confirmAddress(mara, server.dataFolder)
  const { scriptId, draftId } = await mara.newScript()
  await share(mara, { scriptId }, jonas, 'author')
  const invitees = Array.from({ length: 20 }, () => jonas.accountId)
  await mara.request('create-branch-copy', { ...copy({ draftId } as World), invitees })
  // The words come from the English text for copies, which jonas gets because he has chosen no
  // language.
  expect(mails(server.dataFolder).filter((mail) => mail.includes('shares the copy'))).toHaveLength(1)
})

test('the answer to an invitation doesn’t tell who has an account', async () => {
  const mara = await server.signUp('mara@example.com')
  await server.signUp('jonas@example.com')
  const { scriptId } = await mara.newScript()
  // Keeps the branches and the kinds of change and leaves out their values, which may differ from
  // one address to the next without telling anything about accounts.
  const shapeFor = async (email: string) => {
    const answer = await mara.request('send-invitations', { scriptId, role: 'author', recipients: [{ email }] })
    return [answer.queryResults!.map(([[branch]]) => branch), answer.changed!.map(({ kind }) => kind)]
  }
  expect(await shapeFor('jonas@example.com')).toEqual(await shapeFor('nobody@example.com'))
})

test('an invitation whose email never arrived says so, and can be sent again', async () => {
  let isKnown = false
  // A reply of 550 is final in SMTP, so the mailer gives the email up at once instead of trying it
  // later. `isKnown` changes the answer for jonas while the server runs.
  const post = await testMailServer((to) => (to.startsWith('jonas') && !isKnown ? '550 unknown' : '250 fine'))
  const dataFolder = mkdtempSync(join(tmpdir(), 'velmora-invitations-'))
  const running = await startServer({ dataFolder, mail: post.settings })
  const mara = await new TestClient(running.url).signUp('mara@example.com')
  const patient = { timeout: 20_000 }
  await expect.poll(() => post.taken.length, patient).toBe(1)
  // Quoted-printable text breaks long lines with "=" at their end, which could cut the token in
  // two; the breaks are taken out before the search.
  const [, token = ''] = /welcome\/([a-z-]+)/.exec(post.taken[0]!.text.replaceAll('=\r\n', ''))!
  await mara.request('confirm-email', { token })
  const { scriptId } = await mara.newScript()
  await mara.request('send-invitations', { scriptId, role: 'author', recipients: [{ email: 'jonas@example.com' }] })
  const invitation = async () => {
    const { queryResults = [] } = await mara.post<DataAnswer>('/data', { query: ['members', { scriptId }] })
    return queryResults.find(([[branch]]) => branch === 'invitations')![1] as Invitation
  }
  await expect.poll(async () => (await invitation()).mail, patient).toBe('failed')
  const teamId = classroomOf(dataFolder, [mara])
  await mara.request('add-members', { teamId, emails: ['jonas@example.com'] })
  const mailOfStudent = async () =>
    (await mara.query<Team>('teams', teamId)).members.find(({ onboarded }) => !onboarded)?.mail
  await expect.poll(mailOfStudent, patient).toBe('failed')
  // Has to come before the next request, or the new email would be turned away like the first.
  isKnown = true
  const again = async () => mara.request('send-invite-again', { invitationId: (await invitation()).id })
  await again()
  // Just these two were ever taken: the confirmation and the invitation sent again. The class's
  // email was given up and isn't tried again by itself.
  await expect.poll(() => post.taken.map(({ to }) => to), patient).toEqual(['mara@example.com', 'jonas@example.com'])
  await expect(again()).rejects.toMatchObject(refusal('invalid'))
  // The server ends first, as it still uses the mail server and the folder that go next.
  await running.close()
  post.close()
  rmSync(dataFolder, { recursive: true })
})

test('emails speak the language of whoever reads them; to strangers that of whoever writes', async () => {
  const mara = await server.signUp('mara@example.com')
  const jonas = await server.signUp('jonas@example.com')
  for (const client of [mara, jonas]) await unlock(client)
  await mara.request('update-profile', { language: 'fr' })
  await confirmAddress(mara, server.dataFolder)
  const { scriptId } = await mara.newScript()
  const asked = ['jonas@example.com', 'nobody@example.com'].map((email) => ({ email }))
  await mara.request('send-invitations', { scriptId, role: 'author', recipients: asked })
  const sent = mails(server.dataFolder).filter((mail) => mail.includes('/invites/'))
  // jonas has an account without a chosen language, which means English, although mara writes in
  // French. Nobody has an account for the other address, so mara's language decides.
  expect(sent.map((mail) => [/^To: (\w+)/.exec(mail)?.[1], mail.includes('vous invite')])).toEqual([
    ['jonas', false],
    ['nobody', true],
  ])
})
