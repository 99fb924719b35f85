/*
 * Takes a call sheet from its first filling to the exported PDF, with two accounts on the same
 * schedule. Samuel sets up the film and invites Lena; most steps then change the sheet in his
 * browser and look for the result in hers. The steps share both pages and run in order: the time
 * typed in the first is what the second presses on, and the callout written later is what the
 * reload and the file are checked for.
 */
import { expect, type Page, test } from '@playwright/test'
import { sampleSchedule } from '#domain/schedule/testing/sample-schedule'
import { readPdf } from '#print/testing/read-pdf'
import { exportedFile, settled, signUp } from '../people'
import { invitationTo, scheduledFilm } from './beginnings'

const dialog = (page: Page) => page.getByRole('dialog')
/**
 * Matches the whole text, so '04:30' isn't found inside a longer line, and takes the first of
 * several places.
 */
const onPage = (page: Page, text: string) => dialog(page).getByRole('article').getByText(text, { exact: true }).first()

/** Presses where a text stands on the sheet: what lies over it takes the press. */
async function pressOn(page: Page, text: string): Promise<void> {
  const { x, y, width, height } = (await onPage(page, text).boundingBox())!
  await page.mouse.click(x + width / 2, y + height / 2)
}

async function openCallSheet(page: Page): Promise<void> {
  await page.getByRole('button', { name: 'Call Sheet' }).click()
  await dialog(page).getByRole('button', { name: 'Mon, May 4' }).click()
  await onPage(page, 'Crew call').waitFor()
}

test("tomorrow's call sheet comes filled, is arranged and typed into, and two do so at once", async ({
  browser,
  baseURL,
}) => {
  // Triples the time limit of this test.
  test.slow()
  let draftId = ''
  let token = ''
  const page = await signUp(browser, baseURL!, 'samuel', async (account) => {
    // This has to be done before Lena signs up, as her callback reads the token set here. The 60
    // days come back as 'Day 1 of 60'.
    const film = await scheduledFilm(account, sampleSchedule({ scenes: 170, days: 60, resources: 40, boards: 1 }))
    ;[draftId, token] = [film.draftId, await invitationTo(account, film.projectId)]
  })
  const other = await signUp(browser, baseURL!, 'lena', async (account) => {
    await account.request('accept-invitation', { token })
  })
  for (const each of [page, other]) {
    await each.goto(`/drafts/${draftId}`)
    await openCallSheet(each)
  }
  await expect(onPage(page, 'Day 1 of 60')).toBeVisible()

  await test.step('what is typed on the page stands in the schedule, and on the page of a colleague', async () => {
    await dialog(page).getByRole('button', { name: 'Edit', exact: true }).click()
    await pressOn(page, '08:00')
    await page.keyboard.type('4:30')
    await page.keyboard.press('Escape')
    await expect(onPage(other, '04:30')).toBeVisible()
    await page.keyboard.press('Control+z')
    await expect(onPage(other, '04:30')).toBeHidden()
    await page.keyboard.press('Control+Shift+z')
    await expect(onPage(other, '04:30')).toBeVisible()
  })

  await test.step('a call that comes later than its scene has a sign, as long as it does', async () => {
    // The scene begins at 08:00: a call at 04:30 comes before it and has no sign, 13 comes after
    // it and has one, and undoing that takes the sign away again.
    const sign = dialog(page).getByRole('img', { name: 'Scene 1 begins at 08:00 already.' })
    await expect(sign).toBeHidden()
    await pressOn(page, '04:30')
    await page.keyboard.type('13')
    await page.keyboard.press('Enter')
    await expect(sign).toBeVisible()
    await page.keyboard.press('Control+z')
    await expect(onPage(page, '04:30')).toBeVisible()
    await expect(sign).toBeHidden()
  })

  await test.step('what is typed goes into the box that is chosen', async () => {
    await pressOn(page, 'low')
    await page.keyboard.type('14')
    // Moves on from the low to the box beside it, so the two numbers land apart. The sheet adds
    // the unit: 14 is shown as '14 °C'.
    await page.keyboard.press('Tab')
    await page.keyboard.type('21')
    await page.keyboard.press('Escape')
    for (const text of ['14 °C', '21 °C']) await expect(onPage(other, text)).toBeVisible()
  })

  await test.step('a widget is dragged to its place, and written on', async () => {
    const tile = dialog(page).getByRole('button', { name: 'Callout' })
    await tile.dragTo(dialog(page).getByRole('article').first(), { targetPosition: { x: 300, y: 150 } })
    await pressOn(page, 'What everybody has to know')
    await page.keyboard.type('Off the seabed by 11:30.')
    await expect(onPage(other, 'Off the seabed by 11:30.')).toBeVisible()
  })

  await test.step('keys carry it, too, and one hears where it is', async () => {
    await page.keyboard.press('Escape')
    await dialog(page).getByRole('button', { name: 'Move Callout' }).focus()
    await page.keyboard.press('Space')
    await page.keyboard.press('ArrowDown')
    // Being attached is enough, since words meant for a screen reader need not be visible.
    await expect(dialog(page).getByText(/^(Before|After) \w/)).toBeAttached()
    await page.keyboard.press('Escape')
  })

  await test.step('two begin the page of a day at once, and each fills a box of it', async () => {
    for (const each of [page, other]) await dialog(each).getByRole('button', { name: 'Tue, May 5' }).click()
    // Pressed together, so neither browser waits until the other's page of that day has arrived.
    await Promise.all(
      [page, other].map((each) => dialog(each).getByRole('button', { name: 'Edit', exact: true }).click()),
    )
    for (const [each, box, text] of [
      [page, 'Base', 'Quay'],
      [other, 'Parking', 'Chapel'],
    ] as const) {
      await pressOn(each, box)
      // Selects what the box holds, so the typing replaces it. Typed behind 'Base', the word
      // 'Quay' would fail the exact match.
      await each.keyboard.press('ControlOrMeta+a')
      await each.keyboard.type(text)
    }
    for (const each of [page, other])
      for (const text of ['Quay', 'Chapel']) await expect(onPage(each, text)).toBeVisible()
    // The steps that follow belong to Monday again, the day with the callout.
    await dialog(page).getByRole('button', { name: 'Mon, May 4' }).click()
    await dialog(page).getByRole('button', { name: 'Edit', exact: true }).click()
  })

  await test.step('without the line the work is kept, and says so', async () => {
    // Cuts off one browser: signUp gave each account a context of its own, so Lena stays
    // connected.
    await page.context().setOffline(true)
    await expect(dialog(page).getByText('You are offline. Your edits are kept here')).toBeVisible()
    await dialog(page).getByRole('button', { name: 'Text', exact: true }).click()
    await page.context().setOffline(false)
    await expect(dialog(page).getByText('Your edits are saved automatically')).toBeVisible()
  })
  // A reload before everything is synced could come ahead of edits that are still on their way.
  await settled(page)
  await page.reload()
  await openCallSheet(page)
  await expect(onPage(page, 'Off the seabed by 11:30.')).toBeVisible()

  await test.step('the file has the pages that are shown', async () => {
    await dialog(page).getByRole('button', { name: 'Export...' }).click()
    const [first, ...others] = await readPdf(await exportedFile(page))
    expect(first!.text).toContain('Off the seabed by 11:30.')
    // One page is shown for the day, so the file may have no second.
    expect(others).toEqual([])
  })
})
