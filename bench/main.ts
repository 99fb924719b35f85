import { measureBreakdown } from './breakdown'
import { measureDocuments } from './documents'
import { type Figure, report } from './figures'
import { measurePage } from './page'
import { measurePapers } from './papers'
import { measurePatience } from './patience'
import { measureSchedule } from './schedule'
import { measureTableRead } from './table-read'

const parts: Readonly<Record<string, () => Promise<Figure[]>>> = {
  page: measurePage,
  documents: measureDocuments,
  breakdown: measureBreakdown,
  schedule: measureSchedule,
  'table-read': measureTableRead,
  papers: measurePapers,
  patience: measurePatience,
}

/** The parts that the command line names; without any, all. */
const asked = process.argv.slice(2)
const figures: Figure[] = []
for (const [name, measure] of Object.entries(parts))
  if (asked.length === 0 || asked.includes(name)) figures.push(...(await measure()))
process.exit(report(figures) ? 0 : 1)
