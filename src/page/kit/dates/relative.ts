import type { Time } from '#domain/ids'
import type { DateLike } from './format'

/** Up to how many seconds a unit is used, and how many it has. */
const units = [
  { name: 'second', limit: 60, seconds: 1 },
  { name: 'minute', limit: 3600, seconds: 60 },
  { name: 'hour', limit: 86_400, seconds: 3600 },
  { name: 'day', limit: 14 * 86_400, seconds: 86_400 },
  { name: 'week', limit: 2_629_743, seconds: 604_800 },
  { name: 'month', limit: 31_556_926, seconds: 2_629_743 },
  { name: 'year', limit: Number.POSITIVE_INFINITY, seconds: 31_556_926 },
]

const secondsBetween = (from: DateLike, to: DateLike): number => Math.floor((Number(to) - Number(from)) / 1000)

function inUnits(seconds: number, dropOne = false): string {
  const { name, seconds: each } = units.find(({ limit }) => seconds < limit)!
  const count = Math.floor(seconds / each)
  return `${dropOne && count === 1 ? '' : count} ${name}${count > 1 ? 's' : ''}`
}

interface TimeAgoOptions {
  /** Seconds that count as now. */
  threshold?: number
  suffix?: string
  now?: DateLike
}

/** '3 hours ago'; nothing for a time that hasn't come. */
export function timeAgo(
  date: DateLike,
  { threshold = 61, suffix = ' ago', now = Date.now() }: TimeAgoOptions = {},
): string | undefined {
  if (Number(date) >= Number(now)) return undefined
  const seconds = secondsBetween(date, now)
  return seconds < threshold ? 'just now' : inUnits(seconds) + suffix
}

interface PhraseOptions extends TimeAgoOptions {
  justNow?: string
  /** 'an hour' instead of '1 hour': the caller puts the article before it. */
  dropOne?: boolean
}

/** How far away a time is, before or after now: '3 days'. */
export function relativeTimePhrase(date: DateLike, options: PhraseOptions = {}): string {
  const { threshold = 61, suffix = '', justNow = 'just now', dropOne = false, now = Date.now() } = options
  const seconds = Math.floor(Math.abs(Number(date) - Number(now)) / 1000)
  return seconds < threshold ? justNow : inUnits(seconds, dropOne) + suffix
}

export const secondsUntil = (date: DateLike, now: DateLike = Date.now()): number =>
  Math.max(0, secondsBetween(now, date))

export const elapsedSeconds = (date: DateLike, now: DateLike = Date.now()): number =>
  Math.max(0, secondsBetween(date, now))

export const timeMsAgo = (ms: number): Time => Date.now() - ms

/** Until when an export waits for what it needs. */
export const exportWaitDeadline = (): Time => Date.now() + 5000
