/*
 * Notes on which days somebody writes, counts days in a row, and sends a letter on chosen days
 * when nothing is written yet. All of it goes by the calendar day in the writer's own time zone,
 * which `localTime` works out. A written day is a row whose id joins account and day, so noting
 * and reminding have to form that id alike.
 */
import { dayAfter, weekdayOf } from '#domain/schedule/dates'
import type { Day, Id, letterKinds, Time, WritingMonth } from '#protocol'
import type { Context, Services } from './context'
import { logger } from './log'
import { eachInTurn } from './pace'
import type { AccountRow } from './store/rows'
import type { Store } from './store/store'

const log = logger('reminders')

const minute = 60_000
const weekdays = ['mon', 'tue', 'wed', 'thu', 'fri', 'sat', 'sun'] as const

/** The day and the hour that a moment has where the writer is. */
function localTime(time: Time, timeZone?: string): { day: Day; hour: number } {
  // `h23` makes midnight 0, so that the hour can be compared as a number.
  const options = { year: 'numeric', month: '2-digit', day: '2-digit', hour: '2-digit', hourCycle: 'h23' } as const
  let format: Intl.DateTimeFormat
  try {
    format = new Intl.DateTimeFormat('en-CA', { ...options, ...(timeZone && { timeZone }) })
  } catch {
    // A time zone that `Intl` doesn't know throws a `RangeError`; the server's own zone is used
    // then.
    format = new Intl.DateTimeFormat('en-CA', options)
  }
  const parts = Object.fromEntries(format.formatToParts(time).map(({ type, value }) => [type, value]))
  return { day: `${parts['year']}-${parts['month']}-${parts['day']}`, hour: Number(parts['hour']) }
}

/** Until when nobody has to look whether a writer's day is noted. */
const notedUntil = new WeakMap<Store, Map<Id, Time>>()

/** Called with every change, so it looks only once a minute. */
export function noteWritingDay({ store, account }: Pick<Context, 'store' | 'account'>, now = Date.now()): void {
  // This only records the minute and looks in the store at each call. To be spared that, a caller
  // has to ask `isNoted` first.
  const until = notedUntil.get(store) ?? new Map<Id, Time>()
  notedUntil.set(store, until)
  until.set(account.id, now + minute)
  const { day } = localTime(now, account.settings.timeZone)
  const id = `${account.id} ${day}`
  if (!store.find('writingDays', id)) store.insert('writingDays', { id, accountId: account.id, day })
}

export const isNoted = (store: Store, accountId: Id, now = Date.now()): boolean =>
  (notedUntil.get(store)?.get(accountId) ?? 0) > now

const shownDays = 30

/** The last thirty days up to today; `streak`: how many days in a row until then. */
export function writingStreaks(
  { store, account }: Pick<Context, 'store' | 'account'>,
  now = Date.now(),
): WritingMonth['streaks'] {
  const { day: today } = localTime(now, account.settings.timeZone)
  const written = new Set(store.column('writingDays', 'day', 'accountId = ?', account.id))
  const first = dayAfter(today, 1 - shownDays)
  let streak = 0
  // Counts back from the day before those shown, so that a streak which began earlier isn't cut
  // off. With two written days just before `first`, a written `first` gets 3.
  for (let day = dayAfter(first, -1); written.has(day); day = dayAfter(day, -1)) streak += 1
  return Array.from({ length: shownDays }, (_, place) => {
    const date = dayAfter(first, place)
    // A day without writing sets it back to 0, and so does today as long as nothing is written.
    streak = written.has(date) ? streak + 1 : 0
    return { date, streak, ...(streak > 0 && { written: true as const }) }
  })
}

const hourOfLetter = 9

/** Who wants a word today, hasn't had it, and hasn't written yet. */
export function wantsReminder(store: Store, account: AccountRow, now: Time): Day | undefined {
  const { settings, preferences, confirmedAt, info } = account
  const { day, hour } = localTime(now, settings.timeZone)
  // The list begins with Monday, so `weekdayOf` has to give 1 for it: Friday is 5 and finds `fri`
  // at place 4.
  const isWanted = settings.goals?.writingSchedule?.[weekdays[weekdayOf(day) - 1]!] === true
  const kind: (typeof letterKinds)[number] = 'writing-reminders'
  // Any hour from nine on will do, so a letter missed at nine can still go out later that day.
  const isDue = hour >= hourOfLetter && info.remindedOn !== day && !store.find('writingDays', `${account.id} ${day}`)
  // Only an explicit `false` refuses these letters; without a preference they are sent.
  return isWanted && isDue && confirmedAt !== undefined && preferences?.[kind] !== false ? day : undefined
}

async function remind({ store, mail, linkUrl }: Services): Promise<void> {
  // The `LIKE` only narrows down the accounts by their stored text; `wantsReminder` decides. Each
  // account is read when its turn comes, since the store may have closed meanwhile.
  await eachInTurn(store.column('accounts', 'id', "settings LIKE '%writingSchedule%'"), (id) => {
    const account = store.isClosed ? undefined : store.find('accounts', id)
    const day = account && wantsReminder(store, account, Date.now())
    if (!account || !day) return
    // Noted before the letter is sent, so that a failure in sending doesn't bring a second one the
    // same day.
    store.update('accounts', id, { info: { ...account.info, remindedOn: day } })
    const text = `You wanted to write today. Your scripts are here:\n\n${linkUrl}/desk\n\nOn which days we remind you is up to you: the clock beside your page has them.`
    mail.send({ to: account.email, subject: 'A day to write', text })
  })
}

/** Looks every quarter of an hour; ends when the returned function is called. */
export function sendReminders(services: Services): () => void {
  // The first look comes after a quarter of an hour, not at once.
  const timer = setInterval(
    () => remind(services).catch((error: unknown) => log.error('no reminders could be sent', error)),
    15 * minute,
  )
  return () => clearInterval(timer)
}
