/*
 * Times how the paper of a film is made by calling the report and print functions directly: a
 * strip board as a preview, the same board as a PDF, and the sides of one shooting day.
 */
import { sampleScript } from '#domain/document/sample-script'
import { paperPages } from '#domain/reports/papers'
import { samplePapers } from '#domain/reports/testing/sample-papers'
import { drawSheets, renderSides } from '#print'
import { type Figure, time } from './figures'

/** Ten scenes from all over a script of 120 pages. */
function sidesOfDay(): Promise<unknown> {
  const document = sampleScript({ pages: 120, seed: 1 })
  const scenes = document.order.filter((id) => document.paragraphs[id]?.kind === 'scene')
  // The step is rounded up, so there are at most ten scenes: 95 give a step of 10 and ten scenes,
  // 41 a step of 5 and nine.
  const sceneIds = scenes.filter((_, index) => index % Math.ceil(scenes.length / 10) === 0)
  const script = { id: '', title: 'Slack Water' }
  const options = { sceneIds, sceneNumbers: true, hideChanges: true, hideDeletions: true }
  const request = { document, script, settings: {}, options, now: Date.now(), timeZone: 'UTC' }
  return renderSides([{ request: { ...request, edition: 'velmorapro' }, label: script.title }])
}

/** The paper of a film of 60 days: while it is looked at, and as a file. */
export async function measurePapers(): Promise<Figure[]> {
  const { source, boardId } = samplePapers({ scenes: 170, days: 60, resources: 240 })
  // Laid out once outside the clock, so that the PDF figure covers just the drawing of finished
  // sheets.
  const { sheets } = paperPages(source, { kind: 'board', boardId })
  const laidOut = await time(10, () => paperPages(source, { kind: 'board', boardId }))
  // Each run draws the same sheets, so drawing must leave them as they are.
  const printed = await time(5, () => drawSheets(sheets, { title: 'Strip Board', creator: 'Velmora' }))
  return [
    { what: 'the preview of a strip board of 60 days', value: laidOut, limit: 100, unit: 'ms' },
    { what: 'the same as a PDF', value: printed, limit: 300, unit: 'ms' },
    { what: 'all sides of a shooting day', value: await time(5, sidesOfDay), limit: 500, unit: 'ms' },
  ]
}
