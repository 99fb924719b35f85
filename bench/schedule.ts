/*
 * Times scheduleIndex on sample schedules of two sizes, first from the document alone and then
 * with the previous index handed in after an edit. Each size yields two figures in milliseconds,
 * set against the limits that stand beside its measurements.
 */
import { applyOps } from '#domain/operations'
import { scheduleIndex } from '#domain/schedule'
import { sampleSchedule } from '#domain/schedule/testing/sample-schedule'
import { type Figure, median, time } from './figures'

const sizes = [
  { name: 'a film', scenes: 170, resources: 240, days: 60, limits: [5, 1] },
  { name: 'a series', scenes: 400, resources: 300, days: 100, limits: [30, 5] },
] as const

/** What follows from a schedule, from nothing and after an edit of one strip. */
export async function measureSchedule(): Promise<Figure[]> {
  const figures: Figure[] = []
  for (const { name, limits, ...size } of sizes) {
    let document = sampleSchedule(size)
    let index = scheduleIndex(document)
    const strips = Object.values(document.paragraphs).filter(({ kind }) => kind === 'schedule/strip')
    const whole = await time(20, () => scheduleIndex(document))
    // Document and index carry over from one edit to the next, so each index builds on the one
    // just before it; at most 40 strips are edited.
    const edits = strips.slice(0, 40).map(({ id }, place) => {
      document = applyOps({ document }, [['set-fields', { id, old: {}, new: { setupTime: place + 1 } }]]).document!
      // The clock starts after applyOps, so the edit itself is not counted.
      const start = performance.now()
      index = scheduleIndex(document, index)
      return performance.now() - start
    })
    figures.push(
      { what: `dates, times and needs of ${name}, from nothing`, value: whole, limit: limits[0], unit: 'ms' },
      { what: `the same of ${name}, after an edit of a strip`, value: median(edits), limit: limits[1], unit: 'ms' },
    )
  }
  return figures
}
