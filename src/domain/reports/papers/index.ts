import { type LaidOutPages, layOutPages, type Section } from '../pages'
import { dayOutOfDaysPaper } from './day-out-of-days'
import type { PaperChoice, PaperKind, PaperSource } from './source'
import { stripBoardPaper } from './strip-board'

export { momentText } from './figures'
export * from './source'

/** Every paper of a schedule is an entry: from all that it could say to the pages that it has. */
export const papers: Readonly<Partial<Record<PaperKind, (source: PaperSource, choice: PaperChoice) => Section[]>>> = {
  dood: dayOutOfDaysPaper,
  board: stripBoardPaper,
}

/** The pages of a paper; none where nothing goes in. */
export const paperPages = (source: PaperSource, choice: PaperChoice): LaidOutPages =>
  layOutPages(papers[choice.kind]?.(source, choice) ?? [])
