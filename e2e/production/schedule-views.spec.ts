import { expect, type Page, test } from '@playwright/test'
import { newId } from '#domain/ids'
import { sampleSchedule } from '#domain/schedule/sample-schedule'
import type { CreateScriptAnswer, Invitation } from '#protocol'
import { settled, signUp } from '../people'

const board = (page: Page) => page.getByRole('region', { name: 'Strip board' })
const numbers = (page: Page) => board(page).getByRole('button', { name: /^Strip / })
const days = (page: Page) => board(page).getByRole('button', { name: /^Day / })
const places = (page: Page) => page.getByRole('navigation', { name: 'Schedule', exact: true })

test('a view with its filters and columns belongs to everybody, and a reload comes back to it', async ({
  browser,
  baseURL,
}) => {
  let draftId = ''
  let token = ''
  const page = await signUp(browser, baseURL!, 'ada', async (account) => {
    const projectId = newId()
    await account.request('create-project', { id: projectId, name: 'Estuary' })
    ;({ draftId } = await account.post<CreateScriptAnswer>('/scripts', {
      edition: 'velmorapro',
      projectId,
      meta: { title: 'Schedule' },
      document: sampleSchedule({ scenes: 12, days: 4, resources: 12, boards: 2 }),
    }))
    const { queryResults = [] } = await account.request('send-invitations', { projectId, role: 'author', link: {} })
    const [, invitation] = queryResults.find(([[branch]]) => branch === 'invitations')!
    ;({ token } = invitation as Invitation)
  })
  const other = await signUp(browser, baseURL!, 'ben', async (account) => {
    await account.request('accept-invitation', { token })
  })
  for (const each of [page, other]) await each.goto(`/drafts/${draftId}`)

  await test.step('a filter hides strips, never days, and changes no total', async () => {
    await expect(numbers(page)).toHaveCount(12)
    const totals = await board(page).locator('.day').first().innerText()
    await page.getByRole('button', { name: 'Filters' }).click()
    await page.getByRole('option', { name: 'D/N' }).click()
    const filters = page.getByRole('toolbar', { name: 'Filters' })
    await filters.getByRole('button', { name: 'value' }).click()
    await page.getByRole('menuitemradio', { name: 'NIGHT' }).click()
    await expect(numbers(page)).toHaveText(['2', '5', '8', '11'])
    await expect(days(page)).toHaveCount(4)
    expect(await board(page).locator('.day').first().innerText()).toBe(totals)
    await expect(numbers(other)).toHaveCount(12)
    await filters.getByRole('button', { name: 'Save as new...' }).click()
    await page.keyboard.type('Nights')
    await page.keyboard.press('Enter')
  })

  await test.step('others open it, and what one of them changes about its columns all see', async () => {
    await places(other).getByRole('button', { name: 'Nights' }).click()
    await expect(numbers(other)).toHaveText(['2', '5', '8', '11'])
    await other.getByRole('button', { name: 'Display Settings' }).click()
    await other.getByRole('button', { name: 'Synopsis', exact: true }).click()
    await expect(board(page).getByText('Synopsis')).toBeHidden()
    await numbers(page).nth(1).click()
    await settled(page)
    await page.reload()
    await expect(numbers(page)).toHaveText(['2', '5', '8', '11'])
    await expect(page.getByRole('heading', { name: 'Strip 5' })).toBeVisible()
    await expect(board(page).getByText('Synopsis')).toBeHidden()
  })

  await test.step('whoever leaves a view that they changed is asked', async () => {
    const filters = page.getByRole('toolbar', { name: 'Filters' })
    await filters.getByRole('button', { name: 'is', exact: true }).click()
    await page.getByRole('menuitemradio', { name: 'is not' }).click()
    await expect(numbers(page)).toHaveCount(8)
    await places(page).getByRole('button', { name: 'Board' }).click()
    await page.getByRole('dialog').getByRole('button', { name: 'Save', exact: true }).click()
    await expect(numbers(page)).toHaveCount(12)
    await expect(numbers(other)).toHaveCount(8)
  })
})
