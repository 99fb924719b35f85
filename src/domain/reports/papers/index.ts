import { callSheetPaper } from '../call-sheet/paper'
import { type LaidOutPages, layOutPages, type Section } from '../pages'
import type { PaperChoice, PaperKind, PaperSource } from '../paper-source'
import { dayOutOfDaysPaper } from './day-out-of-days'
import { dayReport } from './day-report'
import { oneLinePaper } from './one-line'
import { resourceReport } from './resource-report'
import { shotPaper } from './shots'
import { stripBoardPaper } from './strip-board'
import { stripReport } from './strip-report'

export {
  dayLabel,
  momentText,
  type PaperLanguage,
  type PaperLanguageId,
  type PaperText,
  paperLanguageIds,
  paperLanguages,
} from '../paper-language'
export * from '../paper-source'
export { filterText, relatedText } from './filter-text'
export { resourceTable } from './resource-table'
export * from './scope'
export * from './sent-paper'
export { scriptShotPaper } from './shots'
export * from './sides'

/** Every paper of a schedule is an entry: from all that it could say to the pages that it has. */
const papers: Readonly<Partial<Record<PaperKind, (source: PaperSource, choice: PaperChoice) => Section[]>>> = {
  dood: dayOutOfDaysPaper,
  'day-report': dayReport,
  'strip-report': stripReport,
  resources: resourceReport,
  board: stripBoardPaper,
  'call-sheet': callSheetPaper,
  oneliner: oneLinePaper,
  'shot-list': shotPaper,
  storyboard: shotPaper,
}

/** The pages of a paper; none where nothing goes in. */
export const paperPages = (source: PaperSource, choice: PaperChoice): LaidOutPages =>
  layOutPages(papers[choice.kind]?.(source, choice) ?? [])
