/** An instant in the zone of the machine; a date that brings a zone of its own keeps that. */
export type DateLike = Date | number

const months = 'January February March April May June July August September October November December'.split(' ')
const frenchMonths = 'janvier février mars avril mai juin juillet août septembre octobre novembre décembre'.split(' ')
const shortFrenchMonths = 'janv. févr. mars avr. mai juin juil. août sept. oct. nov. déc.'.split(' ')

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

const frenchFields: typeof fields = {
  ...fields,
  MMMM: (date) => frenchMonths[date.getMonth()]!,
  MMM: (date) => shortFrenchMonths[date.getMonth()]!,
  d: (date) => (date.getDate() === 1 ? '1er' : String(date.getDate())),
}

const fieldPattern = /yyyy|MMMM|MMM|MM|dd|d|HH|h|mm|ss|SSS|a/g

/** `french`: the same on a French page, where it differs. */
const formatter = (pattern: string, french?: string) => (date: DateLike) => {
  const value = typeof date === 'number' ? new Date(date) : date
  const inFrench = french !== undefined && globalThis.document?.documentElement.lang === 'fr'
  const from = inFrench ? frenchFields : fields
  return (inFrench ? french : pattern).replace(fieldPattern, (field) => from[field]!(value))
}

export const formatShortDateTime = formatter('MMM d, h:mm a', 'd MMM, HH:mm')
export const formatLongDateTime = formatter('MMMM d, yyyy, h:mm a', 'd MMMM yyyy, HH:mm')
export const formatTimeCompact = formatter('h:mma', 'HH:mm')
export const formatMonthDay = formatter('MMMM d', 'd MMMM')
export const formatMonthDayShort = formatter('MMM d', 'd MMM')
export const formatDateYmdTime = formatter('yyyy-MM-dd h:mma')
export const formatTime24 = formatter('HH:mm')
export const formatDateYmd = formatter('yyyy-MM-dd')
export const formatDateYmdTime24 = formatter('yyyy-MM-dd HH:mm')
export const formatDateDmy = formatter('dd/MM/yyyy')
export const formatDatePlain = formatter('MMM d, yyyy', 'd MMM yyyy')
/** In headers and footers, which say the same to everybody and on paper. */
export const formatPrintedDate = formatter('MMM dd, yyyy')

/** Minutes as 'HH:mm'. */
export const timeText = (minutes: number | undefined): string =>
  minutes === undefined ? '' : `${two(Math.trunc(minutes / 60))}:${two(minutes % 60)}`

const longInEnglish = formatter('MMMM d, yyyy, h:mm a')

/** What a snapshot is called when marking changes began with it and nobody gave it a name. */
export const changeTrackingActivatedNote = (now: DateLike = Date.now()): string =>
  `Change Tracking Activated ${longInEnglish(now)}`
