import { paperPages } from '#domain/reports/papers'
import { samplePapers } from '#domain/reports/papers/sample-papers'
import { drawSheets } from '#print'
import { type Figure, time } from './figures'

/** The paper of a film of 60 days: while it is looked at, and as a file. */
export async function measurePapers(): Promise<Figure[]> {
  const { source, boardId } = samplePapers({ scenes: 170, days: 60, resources: 240 })
  const { sheets } = paperPages(source, { kind: 'board', boardId })
  const laidOut = await time(10, () => paperPages(source, { kind: 'board', boardId }))
  const printed = await time(5, () => drawSheets(sheets, { title: 'Strip Board', creator: 'Velmora' }))
  return [
    { what: 'the preview of a strip board of 60 days', value: laidOut, limit: 100, unit: 'ms' },
    { what: 'the same as a PDF', value: printed, limit: 300, unit: 'ms' },
  ]
}
