import type { BrowserContext } from '@playwright/test'
import { newId } from '#domain/ids'
import { sampleSchedule } from '#domain/schedule/testing/sample-schedule'
import type { TestClient } from '#server/testing/client'
import { type Figure, percentile } from './figures'
import { storeSchedule } from './film'
import { keyPresses } from './keys'

/** Typing remarks into the call sheet of a film: with each letter all that follows from the schedule is laid out again. */
export async function measureCallSheet(context: BrowserContext, url: string, client: TestClient): Promise<Figure[]> {
  const projectId = newId()
  await client.request('create-project', { id: projectId, name: 'Estuary Plays' })
  const film = sampleSchedule({ scenes: 170, days: 60, resources: 240 })
  const draftId = await storeSchedule(client, projectId, film)

  const page = await context.newPage()
  await page.goto(`${url}/drafts/${draftId}`)
  await page.getByRole('button', { name: 'Call Sheet' }).click()
  await page.getByRole('button', { name: 'Edit', exact: true }).click()
  const remarks = page.getByRole('article').getByText('...', { exact: true }).last()
  const { x, y } = (await remarks.boundingBox())!
  await page.mouse.click(x + 2, y + 2)
  await page.getByRole('article').locator(':focus').waitFor()
  await page.waitForTimeout(1000)
  // Graphics cards blur what lies behind a dialog. Here the processor would, with each frame.
  await page.addStyleTag({ content: '* { backdrop-filter: none !important }' })
  const presses = await keyPresses(page, 100)
  await page.close()
  return [
    {
      what: 'key press in the call sheet of a film: 95th of 100',
      value: percentile(presses, 95),
      limit: 16,
      unit: 'ms',
    },
  ]
}
