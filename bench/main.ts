/*
 * Runs the chosen benchmark parts one after another, gathers their figures in one list and hands
 * it to report, whose answer decides the exit code. Parts that need a page are wrapped in a
 * closure, so that inBrowser is called when their turn comes and not while the table is built.
 */
import { measureBreakdown } from './breakdown'
import { measureBreakdownMode } from './breakdown-mode'
import { inBrowser } from './browser'
import { measureCallSheet } from './call-sheet'
import { measureDocuments } from './documents'
import { type Figure, report } from './figures'
import { measurePage } from './page'
import { measurePapers } from './papers'
import { measurePatience } from './patience'
import { measureSchedule } from './schedule'
import { measureScheduling } from './scheduling'
import { measureSchool } from './school'
import { measureStripBoard } from './strip-board'
import { measureTableRead } from './table-read'

const parts: Readonly<Record<string, () => Promise<Figure[]>>> = {
  page: measurePage,
  documents: measureDocuments,
  breakdown: measureBreakdown,
  'breakdown-mode': () => inBrowser(measureBreakdownMode),
  schedule: measureSchedule,
  'strip-board': () => inBrowser(measureStripBoard),
  scheduling: () => inBrowser(measureScheduling),
  'call-sheet': () => inBrowser(measureCallSheet),
  'table-read': measureTableRead,
  papers: measurePapers,
  patience: measurePatience,
  school: measureSchool,
}

/** The parts that the command line names; without any, all. */
const asked = process.argv.slice(2)
const figures: Figure[] = []
// The order is that of the table, not of the command line, and a word that matches no key selects
// nothing. Waiting for one part before the next starts keeps them from slowing each other down.
for (const [name, measure] of Object.entries(parts))
  if (asked.length === 0 || asked.includes(name)) figures.push(...(await measure()))
process.exit(report(figures) ? 0 : 1)
