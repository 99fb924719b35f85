import type { Id } from '#domain/ids'
import type { Run } from '#domain/layout'
import {
  type BoardIndex,
  type DayEntry,
  durationText,
  entitiesOf,
  firstSheetOf,
  liveBoards,
  type StripTexts,
} from '#domain/schedule'
import type { Box } from '../pages'
import type { PaperLanguage } from '../paper-language'
import type { PaperBoard, PaperSource } from '../paper-source'
import { ink, words } from './ink'

/** How long a strip is shot, as far as somebody said so; what may only be expected has a mark. */
export const shootTime = ({ shootDuration, estimate, omitted }: StripTexts): string =>
  shootDuration ? durationText(shootDuration) : omitted ? '' : `~${durationText(estimate)}`

/** Minutes of a day that none of its scenes has: the ways between their sets, and what has to be set up for them. */
export const pausesOf = ({ itemIds }: DayEntry, { strips }: Pick<BoardIndex, 'strips'>, pause: 'travel' | 'setup') =>
  itemIds.reduce((sum, id) => sum + (strips[id]?.times?.[pause] ?? 0), 0)

/** Said beside the sum of a day whose rows don't come to it. */
export function pausesText({ say }: PaperLanguage, day: DayEntry, board: Pick<BoardIndex, 'strips'>): string {
  const [travel, setup] = [pausesOf(day, board, 'travel'), pausesOf(day, board, 'setup')]
  const parts = [travel && say('travel %1', durationText(travel)), setup && say('setup %1', durationText(setup))]
  const said = parts.filter(Boolean).join(', ')
  return said && say('incl. %1', said)
}

/** Above days that don't hold the whole film. What a second unit shoots, for one, isn't forgotten. */
export function unscheduledNote(
  { document, index, language: { say } }: Pick<PaperSource, 'document' | 'index' | 'language'>,
  { board, index: { unscheduledIds } }: PaperBoard,
): Box[] {
  const stripsIn = (ids: readonly Id[]) => entitiesOf(document, 'schedule/strip', ids).filter(({ omitted }) => !omitted)
  const open = stripsIn(unscheduledIds)
  if (open.length === 0) return []
  const others = liveBoards(document).flatMap(({ id }) => (id === board.id ? [] : (index.boards[id] ?? [])))
  const elsewhere = new Set(
    others
      .flatMap(({ days }) => stripsIn(Object.values(days).flatMap(({ itemIds }) => itemIds)))
      .map(({ sheetId }) => firstSheetOf(document, sheetId)),
  )
  const { length } = open.filter(({ sheetId }) => elsewhere.has(firstSheetOf(document, sheetId)))
  const text = [
    open.length === 1 ? say('One strip is not scheduled.') : say('%1 strips are not scheduled.', open.length),
    length > 0 && say('Scheduled on another board: %1.', length),
  ]
  return [words(text.filter(Boolean).join(' '), { color: ink.muted, padding: [3, 0] })]
}

const fraction = (eighths: number): Run => ({ text: eighths % 8 ? `${eighths % 8}/8` : '', fraction: true })

/** The same within a line: 3 7/8. */
export const eighthsRuns = (eighths: number): Run[] | undefined =>
  eighths > 0 ? [{ text: eighths < 8 ? '' : `${Math.floor(eighths / 8)} ` }, fraction(eighths)] : undefined

const fractionWidth = 15

/** Pages and eighths, which the trade never reduces; whole pages stand below each other. */
export const eighthsBox = (eighths: number, look?: { color?: string; strike?: boolean }): Box => ({
  kind: 'columns',
  widths: [{ share: 1 }, fractionWidth],
  gap: 2.25,
  boxes: [
    words(String(Math.floor(eighths / 8) || ''), { ...look, align: 'right' }),
    words([fraction(eighths)], { ...look, mostLines: 1 }),
  ],
})
