import type { BrowserContext } from '@playwright/test'
import { newId } from '#domain/ids'
import { applyOps } from '#domain/operations'
import { scheduleIndex } from '#domain/schedule'
import { cheapestStripOrder, layStrips } from '#domain/schedule/scheduler'
import { generatedFilm } from '#domain/schedule/testing/generated-film'
import type { Project } from '#protocol'
import type { TestClient } from '#server/testing/client'
import { timeToChange } from './change'
import { type Figure, median } from './figures'
import { storeSchedule } from './film'

const strips = 170

const dates = { after: 'keydown', shown: '.dood-row .work', by: 'title' } as const

/** How long a proposal takes, and how soon the Day Out of Days shows what happens on the board. */
export async function measureScheduling(context: BrowserContext, url: string, client: TestClient): Promise<Figure[]> {
  const projectId = newId()
  await client.request('create-project', { id: projectId, name: 'Shoot' })
  const { tags = {} } = (await client.query<Project>('projects', projectId)).settings.production ?? {}
  const categories = new Map(Object.values(tags).map(({ id, kind }) => [kind as string, id]))
  const film = generatedFilm(12, strips)
  for (const resource of Object.values(film.paragraphs))
    if (resource.kind === 'production/resource')
      Object.assign(resource, { category: categories.get(resource['tagType'] as string) })

  const boardId = film.production!['boards']![0]!
  const start = performance.now()
  const order = cheapestStripOrder(film, boardId)
  const { ops } = layStrips(film, scheduleIndex(film), boardId, order)
  const proposal = performance.now() - start
  const document = applyOps({ document: film }, ops).document!
  const draftId = await storeSchedule(client, projectId, document)

  const page = await context.newPage()
  await page.goto(`${url}/drafts/${draftId}`)
  await page.locator('.strip').first().click({ button: 'right' })
  await page.getByRole('menuitem', { name: 'Unschedule strip' }).click()
  await page.getByText('Unscheduled Strips (1)').waitFor()
  await page.getByRole('button', { name: 'DOOD' }).click()
  await page.locator('.dood-row .work').first().waitFor()
  await page.waitForTimeout(1000)
  const times: number[] = []
  for (let round = 0; round < 10; round++)
    for (const keys of ['Control+z', 'Control+Shift+z'])
      times.push(await timeToChange(page, dates, () => page.keyboard.press(keys)))
  await page.close()
  return [
    { what: `a proposal for a film of ${strips} strips`, value: proposal, limit: 1000, unit: 'ms' },
    { what: 'from a drop on the board to the Day Out of Days: median', value: median(times), limit: 16, unit: 'ms' },
  ]
}
