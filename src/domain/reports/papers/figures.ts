import type { Run } from '#domain/layout'
import { durationText, type StripTexts } from '#domain/schedule'
import type { Box } from '../pages'
import { words } from './ink'

/** How long a strip is shot, as far as somebody said so; what may only be expected has a mark. */
export const shootTime = ({ shootDuration, estimate, omitted }: StripTexts): string =>
  shootDuration ? durationText(shootDuration) : omitted ? '' : `~${durationText(estimate)}`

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
