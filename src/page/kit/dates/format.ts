/** An instant in the zone of the machine; a date that brings a zone of its own keeps that. */
export type DateLike = Date | number

const months = 'January February March April May June July August September October November December'.split(' ')

const two = (value: number) => String(value).padStart(2, '0')

const fields: Record<string, (date: Date) => string> = {
  yyyy: (date) => String(date.getFullYear()).padStart(4, '0'),
  MMMM: (date) => months[date.getMonth()]!,
  MMM: (date) => months[date.getMonth()]!.slice(0, 3),
  MM: (date) => two(date.getMonth() + 1),
  dd: (date) => two(date.getDate()),
  d: (date) => String(date.getDate()),
  HH: (date) => two(date.getHours()),
  h: (date) => String(date.getHours() % 12 || 12),
  mm: (date) => two(date.getMinutes()),
  ss: (date) => two(date.getSeconds()),
  SSS: (date) => String(date.getMilliseconds()).padStart(3, '0'),
  a: (date) => (date.getHours() < 12 ? 'am' : 'pm'),
}

const fieldPattern = /yyyy|MMMM|MMM|MM|dd|d|HH|h|mm|ss|SSS|a/g

const formatter = (pattern: string) => (date: DateLike) => {
  const value = typeof date === 'number' ? new Date(date) : date
  return pattern.replace(fieldPattern, (field) => fields[field]!(value))
}

export const formatShortDateTime = formatter('MMM d, h:mm a')
export const formatLongDateTime = formatter('MMMM d, yyyy, h:mm a')
export const formatTimeCompact = formatter('h:mma')
export const formatRevisionDate = formatter('(dd/MM/yyyy)')
export const formatMonthDay = formatter('MMMM dd')
export const formatMonthDayPadded = formatter('MMM dd')
export const formatDateYmdTime = formatter('yyyy-MM-dd h:mma')
export const formatTime24 = formatter('HH:mm')
export const formatTimePrecise = formatter('HH:mm:ss.SSS')
export const formatDateYmd = formatter('yyyy-MM-dd')
export const formatDateYmdTime24 = formatter('yyyy-MM-dd HH:mm')
export const formatDateDmy = formatter('dd/MM/yyyy')
export const formatDateMedium = formatter('MMM dd, yyyy')

const fullHour = formatter('ha')

/** '3pm', or '3:30pm' between the hours. */
export const formatHourCompact = (date: DateLike): string =>
  new Date(date).getMinutes() === 0 ? fullHour(date) : formatTimeCompact(date)

/** What a snapshot is called when marking changes began with it and nobody gave it a name. */
export const changeTrackingActivatedNote = (now: DateLike = Date.now()): string =>
  `Change Tracking Activated ${formatLongDateTime(now)}`
