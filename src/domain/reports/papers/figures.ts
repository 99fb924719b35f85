import type { Day, Time } from '#domain/ids'
import type { Run } from '#domain/layout'
import { durationText, type StripTexts } from '#domain/schedule'
import type { Box } from '../pages'
import { words } from './ink'

const dateFormat = new Intl.DateTimeFormat('en-US', {
  weekday: 'short',
  month: 'short',
  day: 'numeric',
  year: 'numeric',
  timeZone: 'UTC',
})

/** Mon, May 4, 2026 */
export const dateText = (date: Day): string => dateFormat.format(Date.parse(date))

/** How long a strip is shot, as far as somebody said so; what may only be expected has a mark. */
export const shootTime = ({ shootDuration, estimate, omitted }: StripTexts): string =>
  shootDuration ? durationText(shootDuration) : omitted ? '' : `~${durationText(estimate)}`

/** May 1, 2026, 9:40 am */
export const momentText = (time: Time, timeZone?: string): string =>
  new Intl.DateTimeFormat('en-US', {
    month: 'long',
    day: 'numeric',
    year: 'numeric',
    hour: 'numeric',
    minute: '2-digit',
    timeZone,
  })
    .formatToParts(time)
    .map(({ type, value }) =>
      type === 'dayPeriod' ? value.toLowerCase() : value.replace(/^ at $/, ', ').replace('\u202f', ' '),
    )
    .join('')

const fraction = (eighths: number): Run => ({ text: eighths % 8 ? `${eighths % 8}/8` : '', fraction: true })

/** The same within a line: 3 7/8. */
export const eighthsRuns = (eighths: number): Run[] | undefined =>
  eighths > 0 ? [{ text: eighths < 8 ? '' : `${Math.floor(eighths / 8)} ` }, fraction(eighths)] : undefined

const fractionWidth = 15

/** Pages and eighths, which the trade never reduces; whole pages stand below each other. */
export const eighthsBox = (eighths: number, look?: { color: string }): Box => ({
  kind: 'columns',
  widths: [{ share: 1 }, fractionWidth],
  gap: 2.25,
  boxes: [
    words(String(Math.floor(eighths / 8) || ''), { ...look, align: 'right' }),
    words([fraction(eighths)], { ...look, mostLines: 1 }),
  ],
})
