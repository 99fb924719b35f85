import { expect, type Page, test } from '@playwright/test'
import type { Board, Strip } from '#domain/schedule'
import { sampleSchedule } from '#domain/schedule/testing/sample-schedule'
import { paragraphs, signUp } from '../people'
import { scheduledFilm, scriptToShare } from './beginnings'

const lines = [
  ['scene', 'EXT. SEABED ROAD - MORNING'],
  ['action', 'Where the sea was, a road.'],
  ['action', 'Half the town is on it. A brass band carries its instruments.'],
  ['scene', 'INT. TOLL HOUSE - CONTINUOUS'],
  ['action', 'A kettle, nearly.'],
] as const

const sidebarOf = (page: Page) => page.getByRole('complementary', { name: 'Right sidebar' })
const shotsOf = (page: Page) => sidebarOf(page).getByRole('list', { name: 'Shot List' }).getByRole('listitem')

test('two people plan the shots of a scene beside the script', async ({ browser, baseURL }) => {
  let [draftId, token] = ['', '']
  const page = await signUp(browser, baseURL!, 'ada', async (account) => {
    ;({ draftId, token } = await scriptToShare(account, lines))
  })
  const guest = await signUp(browser, baseURL!, 'sam', async (account) => {
    await account.request('accept-invitation', { token })
  })
  await page.goto(`/drafts/${draftId}`)
  await paragraphs(page).first().waitFor()
  await page.locator('#nav-bar-production-menu').click()
  await page.getByRole('menuitem', { name: 'Shot List' }).click()
  await sidebarOf(page).getByRole('button', { name: 'Add shot' }).click()
  await page.keyboard.type('The road')
  await page.keyboard.press('Enter')
  await page.keyboard.type('From the wall.')

  await test.step('a line becomes a shot, whose notes begin with it', async () => {
    await paragraphs(page).nth(2).click({ button: 'right' })
    await page.getByRole('menuitem', { name: 'Add shot' }).click()
    await page.keyboard.type('The band')
    await expect(shotsOf(page)).toHaveText([/^1The road/, /^2The band.*brass band/])
    await expect(page.getByRole('button', { name: 'Shots: 2' })).toBeVisible()
  })

  await guest.goto(`/drafts/${draftId}?mode=shot-list`)
  await expect(shotsOf(guest)).toHaveText([/The road/, /The band/])

  await test.step('what both add at once both keep', async () => {
    await Promise.all([page, guest].map((each) => sidebarOf(each).getByRole('button', { name: 'Add shot' }).click()))
    await page.keyboard.type('From the quay')
    await guest.keyboard.type('Up the ladder')
    for (const each of [page, guest]) {
      await expect(shotsOf(each)).toHaveCount(4)
      await expect(shotsOf(each).filter({ hasText: 'From the quay' })).toHaveCount(1)
      await expect(shotsOf(each).filter({ hasText: 'Up the ladder' })).toHaveCount(1)
    }
  })

  await test.step('a shot goes to another place by keys, and back', async () => {
    await sidebarOf(page).getByRole('button', { name: 'Done' }).click()
    const band = shotsOf(page).filter({ hasText: 'The band' }).getByRole('button')
    await shotsOf(page).first().getByRole('button').focus()
    await page.keyboard.press('ArrowDown')
    await expect(band).toBeFocused()
    await page.keyboard.press('Space')
    await page.keyboard.press('ArrowUp')
    await page.keyboard.press('Space')
    await expect(shotsOf(guest).first()).toHaveText(/The band/)
    await page.keyboard.press('Control+z')
    await expect(shotsOf(guest).first()).toHaveText(/The road/)
  })

  await test.step('a line that is gone leaves its place', async () => {
    await paragraphs(page).nth(2).click({ clickCount: 3 })
    await page.keyboard.press('Backspace')
    await page.keyboard.press('Backspace')
    await shotsOf(page).filter({ hasText: 'The band' }).getByRole('button').click()
    await expect(sidebarOf(page).getByText('Paragraph removed')).toBeVisible()
  })

  await test.step('all shots as a table and as pictures', async () => {
    await sidebarOf(page).getByRole('button', { name: 'View shot list' }).click()
    const dialog = page.getByRole('dialog', { name: 'Shot List' })
    await expect(dialog.getByRole('button', { name: /^1\.1/ })).toContainText('The road')
    await dialog.getByRole('radio', { name: 'Storyboard' }).click()
    await expect(dialog.getByText('No image')).toHaveCount(4)
    await dialog.getByRole('button', { name: 'Add shot' }).click()
    await page.getByRole('option', { name: /TOLL HOUSE/ }).click()
    await page.keyboard.type('A kettle')
    await dialog.getByRole('button', { name: 'All Shots' }).click()
    await expect(dialog.getByRole('button', { name: /^2\.1 - A kettle/ })).toBeVisible()
  })
})

test('a scene that is shot in two parts has its shots once in the list of the day', async ({ browser, baseURL }) => {
  let draftId = ''
  const page = await signUp(browser, baseURL!, 'mara', async (account) => {
    const film = sampleSchedule({ scenes: 6, days: 2, resources: 4, boards: 1 })
    const [first, second] = Object.values(film.paragraphs)
      .flatMap((each) => (each.kind === 'schedule/board' ? (each as unknown as Board).days : []))
      .flatMap((id) => (film.paragraphs[id]?.kind === 'schedule/strip' ? film.paragraphs[id] : []))
    const { sheetId } = first as unknown as Strip
    const paragraphs = { ...film.paragraphs, [second!.id]: { ...second!, sheetId } }
    ;({ draftId } = await scheduledFilm(account, { ...film, paragraphs }))
  })
  await page.goto(`/drafts/${draftId}`)
  await page.getByRole('region', { name: 'Strip board' }).waitFor()
  await page.getByRole('button', { name: 'Shot List' }).click()
  const dialog = page.getByRole('dialog', { name: 'Shot List' })
  await dialog.getByRole('button', { name: 'Add shot' }).click()
  await page.getByRole('option', { name: /^1 - / }).click()
  await page.keyboard.type('Wide')
  await dialog.getByRole('button', { name: 'All Shots' }).click()
  await expect(dialog.getByRole('button', { name: /^1\.1/ })).toHaveCount(1)
})
