/*
 * Keeps count of the words that writers add per day, and makes the month's figures, the streaks
 * and the emails about writing from these counts. Changes to drafts come in through noteWords,
 * which fills the tables writingDays and, for the one script chosen for the month, monthDays; the
 * other functions read them. Days are those of the writer's own calendar, found by localTime, and
 * row ids are put together from account, script and day, so both sides must build them alike. A
 * day counts as written as soon as its row exists, even with no words. The timer of sendReminders
 * leads through sendMails to dueMail, which picks a report or a reminder.
 */
import { type Edition, mainOrder, type OrderPath } from '#domain/document'
import { type Batches, samePath } from '#domain/operations'
import { dayAfter, weekdayOf } from '#domain/schedule/dates'
import { achievements, reached } from '#domain/writing-month'
import { type Day, type Id, isAskedFor, type mailKinds, type Time, type WritingMonth } from '#protocol'
import { findScript, scriptRole } from '../access'
import type { Context, Services } from '../context'
import { logger } from '../log'
import { type MailText, wordsOf } from '../mail/words'
import { eachInTurn } from '../pace'
import type { AccountRow, DraftRow, ScriptRow } from '../store/rows'
import type { Store } from '../store/store'

const log = logger('reminders')

const minute = 60_000
/**
 * Monday has to come first: reminder takes the number of the weekday less one as the place in this
 * list.
 */
const weekdays = ['mon', 'tue', 'wed', 'thu', 'fri', 'sat', 'sun'] as const

/** The day and the hour that a moment has where the writer is. */
function localTime(time: Time, timeZone?: string): { day: Day; hour: number } {
  // With h23 midnight is hour 0 and not 24, so that comparing hours works.
  const options = { year: 'numeric', month: '2-digit', day: '2-digit', hour: '2-digit', hourCycle: 'h23' } as const
  let format: Intl.DateTimeFormat
  try {
    format = new Intl.DateTimeFormat('en-CA', { ...options, ...(timeZone && { timeZone }) })
  } catch {
    // Intl throws on a time zone that it doesn't know. The zone of the server is used then, so
    // that a bad setting doesn't keep words from being counted.
    format = new Intl.DateTimeFormat('en-CA', options)
  }
  // Taken by name, the parts don't depend on the order or the signs between them. 20:00 UTC on 31
  // December 2026 gives 2027-01-01 and hour 9 in Auckland.
  const parts = Object.fromEntries(format.formatToParts(time).map(({ type, value }) => [type, value]))
  return { day: `${parts['year']}-${parts['month']}-${parts['day']}`, hour: Number(parts['hour']) }
}

interface NotedDay {
  until: Time
  /** Of the writer's day. */
  id: string
  /** Of the same day in their writing month, where the draft counts for it. */
  monthId?: string
}

/** What is known of the day of each writer in each draft, and until when nobody has to look again. */
const notedDays = new WeakMap<Store, Map<string, NotedDay>>()

/** The paragraphs of the script itself whose words may be others after these changes. */
export function writtenIn(ops: Batches): ReadonlySet<Id> {
  // An operation that names no order means the main one.
  const isScript = (order: OrderPath = mainOrder) => samePath(order, mainOrder)
  const ids = ops.flat().flatMap(([kind, params]): (Id | undefined)[] => {
    // Moved paragraphs keep their words.
    if (kind === 'paragraphs/move') return []
    if (kind === 'insert-paragraphs-after' || kind === 'remove-paragraphs-after')
      return isScript(params.orderPath) && !params.field ? params.paragraphs.map(({ id }) => id) : []
    if (!isScript(params.parentOrder)) return []
    // Both halves of a split have other words than before, as do both sides of a merge.
    if (kind === 'split') return [params.id, params.secondParagraph.id]
    return kind === 'merge' ? [params.target, params.secondParagraph.id] : [params.id]
  })
  return new Set(ids.filter((id) => id !== undefined))
}

/**
 * Sees to it that today's rows exist, and says which they are. It runs at most once a minute for a
 * writer and draft, as noteWords keeps the answer until then.
 */
function noteDay({ store, account, services }: Context, { id: draftId, scriptId }: DraftRow, now: Time): NotedDay {
  const { timeZone, goals } = account.settings
  const { day } = localTime(now, timeZone)
  const id = `${account.id} ${day}`
  if (!store.find('writingDays', id)) store.insert('writingDays', { id, accountId: account.id, day, words: 0 })
  // Each day begins with a minute, wherever that is.
  const until = now - (now % minute) + minute
  // Just the main draft of the chosen script counts for the month. In other drafts the words go to
  // the day alone.
  if (goals?.monthScriptId !== scriptId || store.find('scripts', scriptId)?.mainDraftId !== draftId)
    return { id, until }
  const monthId = `${account.id} ${scriptId} ${day}`
  // Counting the whole text anew sets right whatever the sums of noteWords have missed since the
  // last time.
  const total = services.drafts.words(draftId)
  if (store.find('monthDays', monthId)) store.update('monthDays', monthId, { total })
  else store.insert('monthDays', { id: monthId, accountId: account.id, scriptId, day, total, words: 0 })
  return { id, monthId, until }
}

/** Somebody has just written so many words in a draft, or taken them out. */
export function noteWords(context: Context, draft: DraftRow, words: number): void {
  const { store, accountId } = context
  const known = notedDays.get(store) ?? new Map<string, NotedDay>()
  notedDays.set(store, known)
  const key = `${accountId} ${draft.id}`
  const now = Date.now()
  let noted = known.get(key)
  // The answer is good up to the end of its minute. After that the day may have changed where the
  // writer is.
  const isNew = !noted || noted.until <= now
  if (!noted || isNew) known.set(key, (noted = noteDay(context, draft, now)))
  // A change of no words still gets its row from noteDay, and with it a day written, but there is
  // nothing to add.
  const day = words === 0 ? undefined : store.find('writingDays', noted.id)
  // Words taken out are negative, so the sum of a day can fall below zero.
  if (day) store.update('writingDays', day.id, { words: day.words + words })
  // Say the text has 1,000 words after 5 were added: noteDay has stored that total, so only the
  // day's words grow by 5. With 3 more in the same minute, the total becomes 1,003 and the words
  // 8.
  const month = day && noted.monthId ? store.find('monthDays', noted.monthId) : undefined
  // The whole has just been counted for a new one.
  if (month)
    store.update('monthDays', month.id, { words: month.words + words, total: month.total + (isNew ? 0 : words) })
}

/** From now on the words of this script are those of the writer's month. */
export function beginMonth({ store, account }: Context, { id: scriptId, mainDraftId }: ScriptRow): void {
  const { settings } = account
  store.update('accounts', account.id, {
    settings: { ...settings, goals: { ...settings.goals, monthScriptId: scriptId } },
  })
  // What was noted may lack the row for the month. Forgetting it makes the very next change count,
  // not just those after the minute is over.
  notedDays.get(store)?.delete(`${account.id} ${mainDraftId}`)
}

/** How many words a whole text has: a novel, or a script of some hundred pages. */
const monthGoals: Record<Edition, number> = { quorvel: 50_000, velmorapro: 20_000 }

/**
 * When the chosen script is gone or the writer has no role in it any more, the answer still has
 * goal and streaks, but no script, no days and a total of 0.
 */
export async function writingMonth({ store, account, services }: Context, now = Date.now()): Promise<WritingMonth> {
  const script = findScript(store, account.settings.goals?.monthScriptId)
  const isOpen = script && scriptRole(store, account.id, script) !== undefined
  if (isOpen) await services.drafts.wake(script.mainDraftId)
  const { day: today } = localTime(now, account.settings.timeZone)
  // Written as year, month and day, dates sort as text: for 2027-01-15 this is 2027-01-01, and the
  // query can compare with it.
  const first = `${today.slice(0, 8)}01`
  const days = isOpen
    ? store.list('monthDays', 'accountId = ? AND scriptId = ? AND day >= ?', account.id, script.id, first)
    : []
  const goal = monthGoals[services.edition]
  const counted = Object.fromEntries(days.map(({ day, total, words }) => [day, { total, words }]))
  const done = reached({ days: counted, goal })
  // A code is given out only along with an achievement that has been reached.
  const { url, codes } = services.sweepstakes ?? {}
  return {
    name: services.writingMonth,
    ...(isOpen && { scriptId: script.id }),
    goal,
    total: isOpen ? services.drafts.words(script.mainDraftId) : 0,
    days: counted,
    streaks: writingStreaks({ store, account }, now),
    achievements: achievements.map((id) =>
      done.has(id) ? { id, reached: true, code: codes?.[id] } : { id, reached: false },
    ),
    entryUrl: url,
  }
}

const shownDays = 31

/** Today and the thirty days before; `streak`: how many days in a row until then. */
export function writingStreaks(
  { store, account }: Pick<Context, 'store' | 'account'>,
  now = Date.now(),
): WritingMonth['streaks'] {
  const { day: today } = localTime(now, account.settings.timeZone)
  const written = new Set(store.column('writingDays', 'day', 'accountId = ?', account.id))
  const first = dayAfter(today, 1 - shownDays)
  let streak = 0
  // Counts back from the day before the first one shown until a gap, so that a longer streak
  // doesn't seem to begin with the list.
  for (let day = dayAfter(first, -1); written.has(day); day = dayAfter(day, -1)) streak += 1
  return Array.from({ length: shownDays }, (_, place) => {
    const date = dayAfter(first, place)
    streak = written.has(date) ? streak + 1 : 0
    return { date, streak, ...(streak > 0 && { written: true as const }) }
  })
}

interface DueMail {
  subject: string
  text: string
}

/**
 * The writer's own choice decides. Without one, kinds that have to be asked for stay off and the
 * others are on; an address that isn't confirmed gets nothing.
 */
const wantsMail = ({ confirmedAt, preferences }: AccountRow, kind: (typeof mailKinds)[number]): boolean =>
  confirmedAt !== undefined && (preferences?.[kind] ?? !isAskedFor(kind))

/** Figures of the day before, for whoever wrote then and wants to have them. */
function report(
  { store, linkUrl, writingMonth: month, edition }: Services,
  account: AccountRow,
  today: Day,
): DueMail | undefined {
  const days = new Set(store.column('writingDays', 'day', 'accountId = ?', account.id))
  const yesterday = dayAfter(today, -1)
  if (!days.has(yesterday)) return undefined
  // There is a row, since its day was in the list just read and noteDay forms the id the same way.
  const { words } = store.find('writingDays', `${account.id} ${yesterday}`)!
  const { say, language } = wordsOf(account)
  const number = (amount: number) => amount.toLocaleString(language)
  const count = (amount: number) => (amount === 1 ? say('1 word') : say('%1 words', number(amount)))
  // Yesterday itself is the 1, and the loop begins with the day before it.
  let streak = 1
  while (days.has(dayAfter(yesterday, -streak))) streak += 1
  const scriptId = account.settings.goals?.monthScriptId
  // Missing when nothing was counted for the month's script yesterday. The line about it is then
  // dropped with the other empty ones.
  const total = scriptId && store.find('monthDays', `${account.id} ${scriptId} ${yesterday}`)?.total
  const figures = [
    words > 0 ? say('You wrote %1 yesterday.', count(words)) : say('You worked on your text yesterday.'),
    streak > 1 && say('That makes %1 days in a row.', number(streak)),
    total && say('%1: %2 of %3.', month, number(total), count(monthGoals[edition])),
  ]
  return {
    subject: words > 0 ? say('%1 yesterday', count(words)) : say('Your writing yesterday'),
    text: say(
      '%1\n\nHere it goes on:\n\n%2\n\nYou get these figures because you asked for them. The settings have a switch under Notifications.',
      figures.filter(Boolean).join('\n'),
      `${linkUrl}/desk`,
    ),
  }
}

/** On days on which somebody wanted to write and hasn't yet. */
const reminder = (
  { store, linkUrl }: Services,
  account: AccountRow,
  today: Day,
  mail: { subject: MailText; text: MailText },
): DueMail | undefined => {
  const { say } = wordsOf(account)
  const isWanted = account.settings.goals?.writingSchedule?.[weekdays[weekdayOf(today) - 1]!] === true
  return isWanted && !store.find('writingDays', `${account.id} ${today}`)
    ? {
        subject: say(mail.subject),
        text: say(
          '%1\n\n%2\n\nOn which days we remind you is up to you: the clock beside your page has them.',
          say(mail.text),
          `${linkUrl}/desk`,
        ),
      }
    : undefined
}

const morning = 9
const evening = 19

/** The email that is due, if any, and what notes that it was sent: each goes out once a day. */
export function dueMail(services: Services, account: AccountRow, now: Time) {
  // The report goes first. If a reminder is due too, it follows when the timer next looks, because
  // reportedOn is this day by then. A report without figures holds nothing up.
  const { info, settings } = account
  const { day, hour } = localTime(now, settings.timeZone)
  // The writer's date is noted, not a time, so each kind can go out again once their calendar has
  // moved on.
  const due = (noted: 'reportedOn' | 'remindedOn' | 'naggedOn', mail: DueMail | undefined) =>
    mail && { ...mail, noted: { [noted]: day } }
  if (hour >= morning && info.reportedOn !== day && wantsMail(account, 'progress-reports')) {
    const mail = report(services, account, day)
    if (mail) return due('reportedOn', mail)
  }
  if (!wantsMail(account, 'writing-reminders')) return undefined
  if (hour >= evening && info.naggedOn !== day && !settings.goals?.nagOff)
    return due(
      'naggedOn',
      reminder(services, account, day, {
        subject: 'There is still time for a line',
        text: 'You wanted to write today, and the day isn’t over:',
      }),
    )
  // A morning reminder that was missed isn't made up for in the evening; from then on only the
  // other one can go out.
  return hour >= morning && hour < evening && info.remindedOn !== day
    ? due(
        'remindedOn',
        reminder(services, account, day, {
          subject: 'A day to write',
          text: 'You wanted to write today. Your scripts are here:',
        }),
      )
    : undefined
}

/**
 * A rough search in the stored text that spares reading every account. It also finds those who
 * have switched things off, and dueMail sorts them out.
 */
const mayWant = "settings LIKE '%writingSchedule%' OR preferences LIKE '%progress-reports%'"

async function sendMails(services: Services): Promise<void> {
  const { store, mailer } = services
  await eachInTurn(store.column('accounts', 'id', mayWant), (id) => {
    // The ids were read at the start, and the round takes its time: the store may have closed or
    // the account gone since, and the row has to be fresh for its notes to be right.
    const account = store.isClosed ? undefined : store.find('accounts', id)
    const mail = account && dueMail(services, account, Date.now())
    if (!account || !mail) return
    // Noting and sending belong together, or a mail could go out again at the next look. The older
    // notes are kept beside the new one.
    store.atomically(() => {
      store.update('accounts', id, { info: { ...account.info, ...mail.noted } })
      mailer.send({ to: account.email, subject: mail.subject, text: mail.text }, 3 * 60 * minute)
    })
  })
}

/** Looks every quarter of an hour; ends when the returned function is called. */
export function sendReminders(services: Services): () => void {
  // The first look comes after a quarter of an hour, not at the start. A round that fails is
  // logged, and the next one tries again.
  const timer = setInterval(
    () => sendMails(services).catch((error: unknown) => log.error('no emails about writing could be sent', error)),
    15 * minute,
  )
  // A round already under way isn't broken off by this; it finds the store closed and skips the
  // accounts that are left.
  return () => clearInterval(timer)
}
