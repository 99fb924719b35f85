/*
 * Publishes scripts to a schedule through the dialog in the production menu and checks what the
 * board makes of each version. The first test follows two people: a publication whose answer is
 * lost, an update that replaces the board, and a later version taken over from within the
 * schedule. The second renames a character and a place between two versions and expects the same
 * resources under new names. In both, the first publication has to be finished before the menu
 * offers the update entry.
 */
import { expect, type Page, type Request, test } from '@playwright/test'
import { paragraphs, signUp } from '../people'
import { scriptToShare, sharedScript } from './beginnings'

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
    // The request does reach the server and is carried out there; only its answer is dropped. The
    // page must therefore report a failure for something that has in fact happened, which is the
    // case where a second try could double the work.
    await route.fetch()
    return route.abort()
  })
  await name.press('Enter')
  await expect(page.getByText('The version could not be published')).toBeVisible()
  // The interception has to go first, or the second try would lose its answer as well.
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
  // The name given to the role matches parts of names, too, so the whole text is compared to make
  // sure that nothing was added to it.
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
  // One more scene heading turns the two unscheduled strips into the three expected below.
  await page.keyboard.type('EXT. PIER - DAY')
  await publish(page, 'Update Schedule...')
  // Here the button that updates the board is not pressed, so the version is taken over in the
  // schedule itself through its Update menu.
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
  // The click unticks the script, so the new board must have no strip at all.
  await creating.getByRole('checkbox', { name: 'Untitled' }).click()
  await creating.getByRole('button', { name: 'Create' }).click()
  await expect(page.getByRole('button', { name: 'Rain' })).toBeVisible()
  await expect(page.getByRole('region', { name: 'Unscheduled Strips' }).locator('[data-grip]')).toHaveCount(0)
})

test('who and what has another name in the next version is still the same, also accepted before', async ({
  browser,
  baseURL,
}) => {
  // The line numbers used further down count from 0 in this list. It holds two characters and two
  // places, since PETE and the ferry deck each come twice, which makes the 4 missing elements of
  // the first publication.
  const lines = [
    ['scene', 'EXT. FERRY DECK - DAY'],
    ['character', 'PETE'],
    ['dialogue', 'The tide is early.'],
    ['scene', 'EXT. FERRY DECK - NIGHT'],
    ['character', 'PETE'],
    ['dialogue', 'Low water.'],
    ['scene', 'INT. TOLL HOUSE - DAY'],
    ['character', 'CLERK'],
    ['dialogue', 'Forty years.'],
  ] as const
  let draftId = ''
  const page = await signUp(browser, baseURL!, 'ada', async (account) => {
    ;({ draftId } = await scriptToShare(account, lines))
  })
  await page.goto(`/drafts/${draftId}`)
  const dialog = page.getByRole('dialog', { name: 'Publish script version' })
  await publish(page, 'Publish Schedule')
  await dialog.getByText('Add 4 missing elements').waitFor()
  await dialog.getByRole('button', { name: 'Publish version' }).click()
  await dialog.getByRole('button', { name: 'OK', exact: true }).first().click()

  // Replaces a whole line: End and Shift+Home select it, and the inserted text takes its place in
  // one piece. This works for a paragraph that fills a single row. The wait at the end makes sure
  // that the text has arrived before the next line is touched.
  const write = async (line: number, text: string) => {
    await paragraphs(page).nth(line).click()
    await page.keyboard.press('End')
    await page.keyboard.press('Shift+Home')
    await page.keyboard.insertText(text)
    await expect(paragraphs(page).nth(line)).toContainText(text)
  }
  await write(0, 'EXT. FERRY, UPPER DECK - DAY')
  await write(3, 'EXT. FERRY, UPPER DECK - NIGHT')
  await write(1, 'PETE B')
  await write(4, 'PETE B')
  await page.locator('#nav-bar-production-menu').click()
  await page.getByText('Breakdown Mode').click()
  const sidebar = page.getByRole('complementary', { name: 'Right sidebar' })
  // Pete B is accepted in the script before publishing, so the update has to recognise him as the
  // former Pete and not add him next to that one.
  await sidebar.getByRole('button', { name: 'Add Cast and Location from script' }).click()
  await expect(sidebar.getByRole('button', { name: 'Pete B' })).toBeVisible()
  await page.locator('#nav-bar-production-menu').click()
  await page.getByText('Breakdown Mode').click()

  // Nothing waits until the server has what was written last.
  await write(7, 'PETE')
  await publish(page, 'Update Schedule...')
  await dialog.getByRole('button', { name: 'Update schedule board' }).click()
  await expect(dialog.getByText('missing element')).toBeHidden()
  await dialog.getByRole('button', { name: 'Publish version' }).click()
  await dialog.getByRole('button', { name: 'Open Schedule' }).click()
  await page.getByText('Unscheduled Strips (3)').waitFor()
  await page.goto(`${page.url()}?mode=resource`)
  // Two cast members and two places are left, as many as before, so no rename has made a second
  // entry.
  await expect(page.getByRole('button', { name: 'All Resources 4' })).toBeVisible()
  await expect(page.getByRole('region', { name: 'All Resources' })).toContainText(
    /1\s*Pete B.*2\s*Pete\s*3.*1\s*Ferry, Upper Deck.*2\s*Toll House/s,
  )
})
