import { expect, type Page, type Request, test } from '@playwright/test'
import { paragraphs, signUp } from '../people'
import { sharedScript } from './beginnings'

async function publish(page: Page, entry: string): Promise<void> {
  await page.locator('#nav-bar-production-menu').click()
  await page.getByRole('menuitem', { name: entry }).click()
}

test('a script is published to its schedule, and a new version takes the board’s place', async ({
  browser,
  baseURL,
}) => {
  const { page, draftId, token } = await sharedScript(browser, baseURL!)

  await publish(page, 'Publish Schedule')
  const dialog = page.getByRole('dialog', { name: 'Publish script version' })
  const name = dialog.getByLabel('Version name')
  await expect(name).toBeFocused()
  await expect(dialog.getByText('Add 4 missing elements')).toBeVisible()
  // A line that breaks costs a second try, which doubles nothing.
  const isPublishing = (request: Request) => request.postData()?.includes('publish-script-version') === true
  await page.route('**/data', async (route) => {
    if (!isPublishing(route.request())) return route.fallback()
    await route.fetch()
    return route.abort()
  })
  await name.press('Enter')
  await expect(page.getByText('The version could not be published')).toBeVisible()
  await page.unroute('**/data')
  await dialog.getByRole('button', { name: 'Publish version' }).click()
  await expect(dialog.getByText('Current snapshot was published to schedule')).toBeVisible()
  await dialog.getByRole('button', { name: 'OK', exact: true }).first().click()

  await paragraphs(page).last().click()
  await page.keyboard.press('End')
  await page.keyboard.type(' And so are they.')
  await publish(page, 'Update Schedule...')
  await name.fill('Blue pages')
  await dialog.getByRole('button', { name: 'Update schedule board' }).click()
  await expect(dialog.getByText('This publish will replace “Main Schedule” with an updated version.')).toBeVisible()
  await dialog.getByRole('button', { name: 'Publish version' }).click()
  await dialog.getByRole('button', { name: 'Open Schedule' }).click()
  await expect(page.getByText('Unscheduled Strips (2)')).toBeVisible()
  await expect(page).toHaveTitle('Schedule | Velmora')
  const boardName = (of: Page) => of.getByRole('button', { name: 'Main Schedule' })
  await expect(boardName(page)).toHaveText('Main Schedule')

  // Ben has the board open, and goes on with its newer version as soon as somebody makes that.
  const other = await signUp(browser, baseURL!, 'ben', async (account) => {
    await account.request('accept-invitation', { token })
  })
  await other.goto(page.url())
  await boardName(other).click()
  await other.getByRole('menuitemradio', { name: 'Main Schedule', exact: true }).click()
  await other.keyboard.press('Escape')
  await page.goto(`/drafts/${draftId}`)
  await paragraphs(page).last().click()
  await page.keyboard.press('End')
  await page.keyboard.press('Enter')
  await page.keyboard.type('EXT. PIER - DAY')
  await publish(page, 'Update Schedule...')
  await dialog.getByRole('button', { name: 'Publish version' }).click()
  await dialog.getByRole('button', { name: 'Open Schedule' }).click()
  await page.getByRole('button', { name: 'Update', exact: true }).first().click()
  await page.getByRole('menuitem', { name: 'Untitled' }).click()
  await page.getByRole('menuitem', { name: 'Production draft' }).first().click()
  for (const each of [page, other]) {
    await expect(each.getByText('Unscheduled Strips (3)')).toBeVisible()
    await expect(boardName(each)).toHaveText('Main Schedule')
    await expect(each.getByRole('button', { name: 'Update', exact: true })).toBeHidden()
  }

  // Another board may leave a script out.
  await boardName(page).click()
  await page.getByRole('menuitem', { name: 'New board' }).click()
  const creating = page.getByRole('dialog', { name: 'New board' })
  await creating.getByLabel('Board name').fill('Rain')
  await creating.getByRole('checkbox', { name: 'Untitled' }).click()
  await creating.getByRole('button', { name: 'Create' }).click()
  await expect(page.getByRole('button', { name: 'Rain' })).toBeVisible()
  await expect(page.getByRole('region', { name: 'Unscheduled Strips' }).locator('[data-grip]')).toHaveCount(0)
})
