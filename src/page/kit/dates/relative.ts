import { defaultTranslate, type Translate } from '#page/core'
import type { DateLike } from './format'

type Text = readonly [key: string, text: string]

interface Unit {
  /** Up to how many seconds it is used. */
  limit: number
  /** How many it has. */
  seconds: number
  one: Text
  several: Text
}

const day = 86_400
const month = 2_629_743
const year = 31_556_926

const units: readonly Unit[] = [
  { limit: 60, seconds: 1, one: ['time.second', '%1 second'], several: ['time.seconds', '%1 seconds'] },
  { limit: 3600, seconds: 60, one: ['time.minute', '%1 minute'], several: ['time.minutes', '%1 minutes'] },
  { limit: day, seconds: 3600, one: ['time.hour', '%1 hour'], several: ['time.hours', '%1 hours'] },
  { limit: 14 * day, seconds: day, one: ['time.day', '%1 day'], several: ['time.days', '%1 days'] },
  { limit: month, seconds: 7 * day, one: ['time.week', '%1 week'], several: ['time.weeks', '%1 weeks'] },
  { limit: year, seconds: month, one: ['time.month', '%1 month'], several: ['time.months', '%1 months'] },
  {
    limit: Number.POSITIVE_INFINITY,
    seconds: year,
    one: ['time.year', '%1 year'],
    several: ['time.years', '%1 years'],
  },
]

const secondsBetween = (from: DateLike, to: DateLike): number => Math.floor((Number(to) - Number(from)) / 1000)

function inUnits(seconds: number, translate: Translate, dropOne = false): string {
  const { seconds: each, one, several } = units.find(({ limit }) => seconds < limit)!
  const count = Math.floor(seconds / each)
  return translate(...(count > 1 ? several : one), [dropOne && count === 1 ? '' : count])
}

interface RelativeOptions {
  /** The view's own; without it the words are English. */
  translate?: Translate
  /** Seconds that count as now. */
  threshold?: number
  /** After the words, as it stands. */
  suffix?: string
  now?: DateLike
}

/** '3 hours ago'; nothing for a time that hasn't come. */
export function timeAgo(date: DateLike, options: RelativeOptions = {}): string | undefined {
  const { translate = defaultTranslate, threshold = 61, suffix, now = Date.now() } = options
  if (Number(date) >= Number(now)) return undefined
  const seconds = secondsBetween(date, now)
  if (seconds < threshold) return translate('time.just-now', 'just now')
  const age = inUnits(seconds, translate)
  return suffix === undefined ? translate('time.ago', '%1 ago', [age]) : age + suffix
}

interface PhraseOptions extends RelativeOptions {
  justNow?: string
  /** 'an hour' instead of '1 hour': the caller puts the article before it. */
  dropOne?: boolean
}

/** How far away a time is, before or after now: '3 days'. */
export function relativeTimePhrase(date: DateLike, options: PhraseOptions = {}): string {
  const { translate = defaultTranslate, threshold = 61, suffix = '', justNow, dropOne, now = Date.now() } = options
  const seconds = Math.floor(Math.abs(Number(date) - Number(now)) / 1000)
  if (seconds < threshold) return justNow ?? translate('time.just-now', 'just now')
  return inUnits(seconds, translate, dropOne) + suffix
}

export const secondsUntil = (date: DateLike, now: DateLike = Date.now()): number =>
  Math.max(0, secondsBetween(now, date))

export const elapsedSeconds = (date: DateLike, now: DateLike = Date.now()): number =>
  Math.max(0, secondsBetween(date, now))
