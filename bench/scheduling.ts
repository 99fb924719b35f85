/*
 * Measures the scheduler in two ways. Plans proposed for generated films are held against fixed
 * figures of a plain annealing, and one proposal is timed, stored as a draft and opened in a
 * browser. There one strip is unscheduled, and undoing and redoing that change gives the times
 * until the Day Out of Days shows it. The project must exist before the film is stored, because
 * the film's resources take their categories from its tags.
 */
import type { BrowserContext } from '@playwright/test'
import type { Document } from '#domain/document'
import { newId } from '#domain/ids'
import { applyOps } from '#domain/operations'
import { scheduleIndex } from '#domain/schedule'
import { cheapestStripOrder, layStrips } from '#domain/schedule/scheduler'
import { filmCosts } from '#domain/schedule/testing/film-costs'
import { generatedFilm } from '#domain/schedule/testing/generated-film'
import type { Project } from '#protocol'
import type { TestClient } from '#server/testing/client'
import { timeToChange } from './change'
import { type Figure, median } from './figures'
import { storeSchedule } from './film'

const strips = 170

/** By the hours of a day, what a plain annealing of the scenes' order finds in most of a second. */
const plainPlans = [
  { hours: 8, days: 58, changes: 54, paidDays: 352 },
  { hours: 10, days: 47, changes: 52, paidDays: 300 },
  { hours: 12, days: 39, changes: 50, paidDays: 255 },
]

/**
 * Orders the strips of the film's first board, turns that order into ops and applies them. The
 * film needs at least one board.
 */
function proposed(film: Document): Document {
  const boardId = film.production!['boards']![0]!
  const { ops } = layStrips(film, scheduleIndex(film), boardId, cheapestStripOrder(film, boardId))
  return applyOps({ document: film }, ops).document!
}

/** What its days cost, beside a plain plan. */
function measurePlans(): Figure[] {
  // Day length is given in minutes: 8 hours become 480. The plain plan's figures serve as limits,
  // and a day call after a night has the limit 0.
  return plainPlans.flatMap(({ hours, ...plain }): Figure[] => {
    const film = generatedFilm(12, strips, { dayLength: 60 * hours })
    const { days, changes, paidDays, sleepless } = filmCosts(proposed(film))
    const what = (figure: string) => `a proposal with ${hours} hours a day: ${figure}`
    return [
      { what: what('shooting days'), value: days, limit: plain.days, unit: 'days' },
      { what: what('changes of place'), value: changes, limit: plain.changes, unit: 'times' },
      { what: what('paid days of the cast'), value: paidDays, limit: plain.paidDays, unit: 'days' },
      { what: what('day calls after a night'), value: sleepless, limit: 0, unit: 'times' },
    ]
  })
}

const dates = { after: 'keydown', shown: '.dood-row .work', by: 'title' } as const

/** How long a proposal takes, and how soon the Day Out of Days shows what happens on the board. */
export async function measureScheduling(context: BrowserContext, url: string, client: TestClient): Promise<Figure[]> {
  const projectId = newId()
  await client.request('create-project', { id: projectId, name: 'Shoot' })
  const { tags = {} } = (await client.query<Project>('projects', projectId)).settings.production ?? {}
  // Maps a tag's kind to its id in this project; where two tags share a kind, the later one wins.
  const categories = new Map(Object.values(tags).map(({ id, kind }) => [kind as string, id]))
  const film = generatedFilm(12, strips)
  for (const resource of Object.values(film.paragraphs))
    if (resource.kind === 'production/resource')
      Object.assign(resource, { category: categories.get(resource['tagType'] as string) })

  // The time covers the whole way to a new document: index, order, ops and their application.
  const start = performance.now()
  const document = proposed(film)
  const proposal = performance.now() - start
  const draftId = await storeSchedule(client, projectId, document)

  const page = await context.newPage()
  await page.goto(`${url}/drafts/${draftId}`)
  // Unscheduling one strip leaves a single change on the board that the keys below can take back
  // and repeat.
  await page.locator('.strip').first().click({ button: 'right' })
  await page.getByRole('menuitem', { name: 'Unschedule strip' }).click()
  await page.getByText('Unscheduled Strips (1)').waitFor()
  await page.getByRole('button', { name: 'DOOD' }).click()
  await page.locator('.dood-row .work').first().waitFor()
  await page.waitForTimeout(1000)
  const times: number[] = []
  // Undo comes first because the strip has just been unscheduled; redo then restores that state
  // for the next round. Ten rounds of two keys give 20 times.
  for (let round = 0; round < 10; round++)
    for (const keys of ['Control+z', 'Control+Shift+z'])
      times.push(await timeToChange(page, dates, () => page.keyboard.press(keys)))
  await page.close()
  return [
    { what: `a proposal for a film of ${strips} strips`, value: proposal, limit: 1000, unit: 'ms' },
    ...measurePlans(),
    { what: 'from a drop on the board to the Day Out of Days: median', value: median(times), limit: 16, unit: 'ms' },
  ]
}
