/*
 * Puts the `Mailer` on a real store in a temporary folder and watches what its carriers take.
 * Several mailers started one after the other on the same folder play a server that restarts.
 * Clocks are faked piece by piece, so that pauses can be skipped while sockets and the disk go on
 * in real time. What a test opens goes into `ends`, which is worked off before the store closes.
 */
import { mkdtempSync, readdirSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { type Mail, type MailCarrier, outbox } from '../adapters/mail'
import { mailServer } from '../adapters/mail-server'
import { Seal } from '../seal'
import { openStore } from '../store/opening'
import type { Store } from '../store/store'
import { testMailServer } from '../testing/mail-server'
import { Mailer } from './mailer'

let folder: string
let store: Store
let ends: (() => unknown)[]
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'velmora-mail-'))
  store = openStore(folder)
  ends = []
  // Emails given up or put off are logged, which these tests bring about on purpose.
  vi.spyOn(console, 'error').mockReturnValue()
  vi.spyOn(console, 'warn').mockReturnValue()
})
// Real timers come back first, so that nothing waits on a clock that stands still. The mailers end
// before the store closes, since they may still be writing to it.
afterEach(async () => {
  vi.useRealTimers()
  for (const end of ends) await end()
  await store.close()
  rmSync(folder, { recursive: true })
})

/**
 * A line with a single dot ends a message in SMTP, so this text would be cut short if it were sent
 * as it is.
 */
const mail = { to: 'ida@example.org', subject: 'Bienvenue à bord', text: 'Voilà.\n.\nA line that is one dot.' }
const minute = 60_000
const patient = { timeout: 20_000 }

/** The server as it starts: with whatever the last one left. */
function start(carrier: MailCarrier): Mailer {
  // The seal is made anew as well, and has to open what an earlier one closed in the same folder.
  const mailer = new Mailer(store, new Seal(folder), carrier)
  mailer.begin()
  ends.push(() => mailer.end())
  return mailer
}

test('an email that a mail server turns away, or takes while this one ends, arrives once, and its sender sees how it is', async () => {
  let isBusy = true
  // 550 is final and makes the email fail; 451 means later, and leaves it waiting for its next
  // try.
  const post = await testMailServer((address) =>
    address.startsWith('nobody') ? '550 unknown' : isBusy ? '451 later' : '250 fine',
  )
  ends.push(post.close)
  // With the date alone faked, the time for the next try can be jumped to while connections keep
  // their real timers.
  vi.useFakeTimers({ toFake: ['Date'] })
  const first = start(mailServer(post.settings))
  const crew = Array.from({ length: 60 }, (_, index) => first.send({ ...mail, to: `crew${index}@example.org` }))
  const lost = first.send({ ...mail, to: 'nobody@example.org' })
  await expect.poll(() => first.state(lost), patient).toBe('failed')
  await first.end()
  expect(post.taken).toEqual([])
  // The stored emails are sealed, so their text can't be read from the rows.
  expect(JSON.stringify(store.list('mails', 'true'))).not.toContain('one dot')

  isBusy = false
  // After a first try the pause is one minute (1 minute × 2⁰), so two minutes make every waiting
  // email due.
  vi.setSystemTime(Date.now() + 2 * minute)
  const second = start(mailServer(post.settings))
  await expect.poll(() => post.taken.length, patient).toBeGreaterThan(5)
  // Ends with many of the sixty still to go: what is being handed over is finished, the rest stays
  // stored for `third`.
  await second.end()
  vi.setSystemTime(Date.now() + 2 * minute)
  const third = start(mailServer(post.settings))
  await expect.poll(() => crew.filter((id) => third.state(id) !== undefined), patient).toEqual([])
  // Comparing whole lists shows a missing email as well as one that arrived twice.
  expect(post.taken.map(({ to }) => to).sort()).toEqual(crew.map((_id, index) => `crew${index}@example.org`).sort())
  // SMTP doubles a dot at the start of a line on its way, so ".." here is the single dot of the
  // text.
  expect(post.taken[0]!.text).toContain('\r\n..\r\n')
})

test('what can’t be noted on a full disk leaves once', async () => {
  const taken: Mail[] = []
  const mailer = start({ atOnce: 5, carry: async (one) => void taken.push(one) })
  // The email has been carried when this throws. Its id is in `taken` by then, which is why
  // `state` answers undefined though the row is still there.
  const remove = vi.spyOn(store, 'remove').mockImplementation(() => {
    throw new Error('database or disk is full')
  })
  const id = mailer.send(mail)
  await expect.poll(() => taken.length).toBe(1)
  await mailer.end()
  // The interval has to be faked before `begin` sets it. Ten minutes then hold 40 looks, one every
  // 15 seconds.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] })
  mailer.begin()
  await vi.advanceTimersByTimeAsync(10 * minute)
  expect([taken.length, mailer.state(id)]).toEqual([1, undefined])
  remove.mockRestore()
})

test('emails that hang keep the others waiting for a moment only', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const taken: string[] = []
  let goOn = () => {}
  const hanging = new Promise<void>((resolve) => (goOn = resolve))
  const carry = async ({ to }: Mail) => (to.startsWith('slow') ? hanging : void taken.push(to))
  const mailer = start({ atOnce: 2, carry })
  for (const to of ['slow1@example.org', 'slow2@example.org', 'ida@example.org']) mailer.send({ ...mail, to })
  // Time may move on once both slow emails have their timers; a timer set after the jump wouldn't
  // run out.
  await expect.poll(() => vi.getTimerCount()).toBeGreaterThan(1)
  // Thirty seconds are more than the 15 of `longestTurn`, so both turns are given up and the third
  // email gets one.
  await vi.advanceTimersByTimeAsync(minute / 2)
  await expect.poll(() => taken).toEqual(['ida@example.org'])
  // Lets the two slow ones finish, so that they don't outlast the test.
  goOn()
})

test('the outbox keeps the latest', async () => {
  const { carry } = outbox(folder)
  await Promise.all(
    Array.from({ length: 1200 }, (_, index) => carry({ ...mail, id: `${index}`, createdAt: Date.now() })),
  )
  const names = readdirSync(join(folder, 'outbox')).sort()
  expect(names).toHaveLength(1000)
  // As text, "999" sorts after "1199", so the order has to come from what stands before the id in
  // the name.
  expect(names.at(-1)).toContain('-1199.txt')
})
