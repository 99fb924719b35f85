/*
 * Watches two people work on the same generated film, with filters, shared views and boards in the
 * first test and drag and scroll in the second. A filter stays with its owner until it is saved as
 * a view; from then on the view and its columns are the same for both. The second test measures
 * pixel positions on one page while the other takes strips off the board. The steps build on each
 * other, and the expected numbers follow from the strips left by the step before.
 */
import { type Browser, expect, type Page, test } from '@playwright/test'
import { sampleSchedule } from '#domain/schedule/testing/sample-schedule'
import { settled, signUp } from '../people'
import { invitationTo, scheduledFilm } from './beginnings'

const board = (page: Page) => page.getByRole('region', { name: 'Strip board' })
/**
 * Finds the number buttons of the strips in the order of the board, so a list of texts compared
 * with it checks order and count together.
 */
const numbers = (page: Page) => board(page).getByRole('button', { name: /^Strip / })
const days = (page: Page) => board(page).getByRole('button', { name: /^Day / })
const strip = (page: Page, number: number) => board(page).getByRole('button', { name: `Strip ${number}`, exact: true })
const places = (page: Page) => page.getByRole('navigation', { name: 'Schedule', exact: true })

/** Two people who schedule the same film. */
async function twoPeople(browser: Browser, baseURL: string, size: { scenes: number; days: number }): Promise<Page[]> {
  let draftId = ''
  let token = ''
  const page = await signUp(browser, baseURL, 'ada', async (account) => {
    const film = await scheduledFilm(account, sampleSchedule({ ...size, resources: 12, boards: 2 }))
    ;[draftId, token] = [film.draftId, await invitationTo(account, film.projectId)]
  })
  const other = await signUp(browser, baseURL, 'ben', async (account) => {
    await account.request('accept-invitation', { token })
  })
  // Both open the schedule only after ben has joined the project.
  for (const each of [page, other]) await each.goto(`/drafts/${draftId}`)
  return [page, other]
}

test('a view with its filters and columns belongs to everybody, and a reload comes back to it', async ({
  browser,
  baseURL,
}) => {
  const [page, other] = (await twoPeople(browser, baseURL!, { scenes: 12, days: 4 })) as [Page, Page]
  await test.step('a filter hides strips, never days, and changes no total', async () => {
    await expect(numbers(page)).toHaveCount(12)
    // Read before the filter is set, so that the same text can be expected afterwards although
    // strips are hidden.
    const totals = await board(page).locator('.day').first().innerText()
    await page.getByRole('button', { name: 'Filters' }).click()
    await page.getByRole('option', { name: 'D/N' }).click()
    const filters = page.getByRole('toolbar', { name: 'Filters' })
    await filters.getByRole('button', { name: 'value' }).click()
    await page.getByRole('menuitemradio', { name: 'NIGHT' }).click()
    // Every third scene of this film plays at night, which leaves four of twelve.
    await expect(numbers(page)).toHaveText(['2', '5', '8', '11'])
    await expect(days(page)).toHaveCount(4)
    expect(await board(page).locator('.day').first().innerText()).toBe(totals)
    // The filter is not saved yet, so ben still sees everything.
    await expect(numbers(other)).toHaveCount(12)
    await page.keyboard.press('Control+e')
    const papers = page.getByRole('dialog', { name: 'Export' })
    await papers.getByRole('button', { name: 'Strip Board', exact: true }).click()
    await expect(papers.getByText('Main Schedule  Filtered: D/N is NIGHT').first()).toBeVisible()
    await papers.getByRole('button', { name: 'Cancel' }).click()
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
    // The second strip shown is number 5. It is selected so that the reload can prove that the
    // selection comes back along with the view.
    await numbers(page).nth(1).click()
    // The reload must not come before pending changes have been stored.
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
    // Turning the condition round leaves the other 8 of the 12 strips.
    await expect(numbers(page)).toHaveCount(8)
    await places(page).getByRole('button', { name: 'Board' }).click()
    await page.getByRole('dialog').getByRole('button', { name: 'Save', exact: true }).click()
    await expect(numbers(page)).toHaveCount(12)
    // Ben is still in the view called Nights and gets the changed condition as soon as it has been
    // saved.
    await expect(numbers(other)).toHaveCount(8)
  })

  await test.step('of all that is chosen only that is meant which the filter shows', async () => {
    await numbers(page).first().click()
    // All twelve are selected before the filter is set, so most of the selection may be hidden
    // when the menu is used.
    await page.keyboard.press('Control+a')
    await expect(board(page).locator('.strip.selected')).toHaveCount(12)
    await page.getByRole('button', { name: 'Filters' }).click()
    await page.keyboard.type('Resource 2')
    await page.getByRole('option', { name: /^Resource 2\s*Cast/ }).click()
    // Counting does not wait, so the test first makes sure that the filter has taken effect.
    // Otherwise it would count all 12.
    await expect(numbers(page)).not.toHaveCount(12)
    const shown = await numbers(page).count()
    await numbers(page).first().click({ button: 'right' })
    await page.getByRole('menuitem', { name: 'Omit Strip' }).click()
    await expect(board(page).locator('.strip.omitted')).toHaveCount(shown)
    await page.getByRole('toolbar', { name: 'Filters' }).getByRole('button', { name: 'Clear' }).click()
    await expect(numbers(page)).toHaveCount(12)
    // With every strip visible again, the number of omitted ones must not have grown: the hidden
    // part of the selection was left alone.
    await expect(board(page).locator('.strip.omitted')).toHaveCount(shown)
  })

  await test.step('Enter makes a board and opens nothing else, and one step back leads to the board before', async () => {
    // The name is exact, so Second unit does not match its copy.
    const openBoard = (name: string) => page.getByRole('button', { name, exact: true }).last()
    await openBoard('Main Schedule').click()
    await page.getByRole('menuitem', { name: 'New board' }).click()
    await page.getByLabel('Board name').fill('Second unit')
    await page.keyboard.press('Enter')
    await expect(openBoard('Second unit')).toBeVisible()
    // The Enter that creates the board must not also press the button that gets the focus
    // afterwards and open its menu.
    await expect(page.getByRole('menu')).toBeHidden()
    await openBoard('Second unit').click()
    await page.getByRole('menuitem', { name: 'Duplicate this board' }).click()
    await expect(openBoard('Second unit (copy)')).toBeVisible()
    // Undoing the duplication takes the copy away, so the page has to show the board it was made
    // from.
    await page.keyboard.press('Control+z')
    await expect(openBoard('Second unit')).toBeVisible()
  })
})

test('what others do takes nothing away from under the pointer', async ({ browser, baseURL }) => {
  const [page, other] = (await twoPeople(browser, baseURL!, { scenes: 90, days: 30 })) as [Page, Page]
  // Takes a run of strips off the board on ben's page, from the first to the last by a Shift
  // click. It returns when his change has settled, though the other page may still have to show
  // it.
  const unschedule = async (first: number, last: number) => {
    await strip(other, first).click()
    await strip(other, last).click({ modifiers: ['Shift'] })
    await strip(other, last).click({ button: 'right' })
    await other.getByRole('menuitem', { name: 'Unschedule strip' }).click()
    await expect(strip(other, first)).toBeHidden()
    await expect(days(other).first()).toContainText('of 30')
    await settled(other)
  }
  // Rounded, since positions in the browser may be fractions of a pixel.
  const top = async (number: number) => Math.round((await strip(page, number).boundingBox())!.y)

  await test.step('a row that is pressed stays there, and is the one that is dragged', async () => {
    const { x, y } = (await strip(page, 8).boundingBox())!
    await page.mouse.move(x + 9, y + 9)
    await page.mouse.down()
    await unschedule(2, 5)
    // Four strips above this one have been taken away by ben, but the row under the pressed button
    // must not move up.
    expect(await top(8)).toBe(Math.round(y))
    const target = (await strip(page, 10).boundingBox())!
    await page.mouse.move(x + 9, y + 30)
    // The move is split into steps, so the page gets pointer events on the way and not just at the
    // end.
    await page.mouse.move(target.x + 9, target.y + 18, { steps: 4 })
    await page.mouse.up()
    // Positions count from 0. Without 2 to 5 the board begins 1, 6, 7, 8, 9, 10; dropping 8 below
    // 10 gives 1, 6, 7, 9, 10, 8.
    await expect(numbers(other).nth(5)).toHaveText('8')
    await expect(numbers(other).nth(4)).toHaveText('10')
  })

  await test.step('a row that is looked at stays there, too', async () => {
    await strip(page, 6).hover()
    await page.mouse.wheel(0, 700)
    await strip(page, 27).hover()
    // Measured after the hover, because hovering may itself scroll the strip into view.
    const before = await top(27)
    await unschedule(11, 13)
    // The four strips from before and these three make seven. The wait shows that ben's change has
    // reached this page, so the measurement below is taken after it.
    await expect(places(page).getByRole('button', { name: 'Unscheduled 7' })).toBeVisible()
    // The list may need a moment to correct its scroll position, so the test asks repeatedly and
    // allows a difference of less than two pixels.
    await expect.poll(async () => Math.abs((await top(27)) - before)).toBeLessThan(2)
  })
})
