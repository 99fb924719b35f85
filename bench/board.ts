/*
 * Makes a script with planned beats, and measures how long frames take while its beat board is
 * scrolled and while a card is dragged. The page given to measureBoard must already show a script
 * with a Beats tab; the number of beats serves there for the wording of the figures. Scrolling
 * comes first and is undone before the dragging starts. Both series are judged by their 95th
 * percentile.
 */
import type { Page } from '@playwright/test'
import type { Document, Paragraph } from '#domain/document'
import { sampleScript } from '#domain/document/sample-script'
import { idMadeOf } from '#domain/ids'
import { newBeat } from '#domain/outline'
import { type Figure, percentile } from './figures'
import { framesWhileDragging } from './frames'

const synopsis = 'Ines carries forty years of ledgers out to the toll house and lays them beside his. They agree. '

/** A sample script that somebody has planned: beats in acts, spread over its scenes. */
export function plannedScript({ pages, beats }: { pages: number; beats: number }): Document {
  const { paragraphs, order, ...document } = sampleScript({ pages, seed: 1 })
  const starts = order.filter((id) => ['scene', 'action'].includes(paragraphs[id]!.kind))
  // A shallow copy: entries are added or replaced here, so the sample's own record stays as it
  // was.
  const planned: Record<string, Paragraph> = { ...paragraphs }
  const ids = Array.from({ length: beats }, (_, index) => {
    const id = idMadeOf('beat', String(index))
    // Spreads the beats evenly: of 100 beats over 300 starts, beat 1 goes to start 3 and beat 99
    // to start 297. With more beats than starts, several fall on one start, which keeps the id of
    // the last.
    const start = starts[Math.floor((index * starts.length) / beats)]!
    // Synopses run from one to four repetitions in turn, so cards differ in height. Beats 0, 50
    // and 100 open acts 1, 2 and 3; the others get no act.
    planned[id] = newBeat({
      withId: id,
      title: { text: `Beat ${index + 1}` },
      content: { text: synopsis.repeat(1 + (index % 4)) },
      ...(index % 50 === 0 && { act: `Act ${index / 50 + 1}` }),
    })
    planned[start] = { ...planned[start]!, beatId: id }
    return id
  })
  return { ...document, order, paragraphs: planned, outline: { beats: ids } }
}

/** How long each frame takes while the board is scrolled, and while a card is dragged over it. */
export async function measureBoard(page: Page, beats: number): Promise<Figure[]> {
  await page.getByRole('tab', { name: 'Beats', exact: true }).click()
  await page.locator('.beat-card').first().waitFor()
  await page.waitForTimeout(500)
  const scrolling = await page.evaluate(async () => {
    const board = document.getElementById('beat-board')!
    // From the frame's beginning on: what changes nothing would have to wait for the screen.
    const frame = (change: () => void) =>
      new Promise<number>((resolve) =>
        requestAnimationFrame(() => {
          const start = performance.now()
          const painted = () => resolve(performance.now() - start)
          change()
          // Posted from within the frame callback, the task runs after the browser has laid out
          // and painted that frame.
          scheduler.postTask(painted, { priority: 'user-blocking' })
        }),
      )
    const frames: number[] = []
    for (let step = 0; step < 100; step++)
      frames.push(await frame(() => board.scrollBy(step % 10 ? 0 : 90, step < 50 ? 120 : -120)))
    // The steps down and up cancel out, but ten steps to the right of 90 pixels remain.
    board.scrollTo(0, 0)
    return frames
  })
  const dragging = await framesWhileDragging(page, '.beat-card', '.beat-card')
  return [
    {
      what: `a frame while ${beats} beats are scrolled: 95th of 100`,
      value: percentile(scrolling, 95),
      limit: 16,
      unit: 'ms',
    },
    {
      what: `a frame while a card is dragged among ${beats} beats: 95th of 100`,
      value: percentile(dragging, 95),
      limit: 16,
      unit: 'ms',
    },
  ]
}
