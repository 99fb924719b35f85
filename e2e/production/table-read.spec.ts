import { expect, type Page, test } from '@playwright/test'
import { paragraphs, settled, signUp } from '../people'
import { writtenScript } from './beginnings'

const lines = [
  ['scene', 'INT. TOLL HOUSE - DAY'],
  ['action', 'Rain.'],
  ['character', 'INES'],
  ['dialogue', 'Forty years.'],
  ['character', 'TOMAS'],
  ['dialogue', 'Is it coming back?'],
  ['scene', 'EXT. SEABED ROAD - NIGHT'],
  ['action', 'The red car burns.'],
] as const

/** What the browser lets be heard, in its order. */
const heard = (page: Page) => page.evaluate(() => (window as unknown as { heard: string[] }).heard)

async function openScript(page: Page, draftId: string): Promise<void> {
  await page.addInitScript(() => {
    const all: string[] = []
    Object.assign(window, { heard: all })
    const play = HTMLMediaElement.prototype.play
    HTMLMediaElement.prototype.play = function () {
      this.addEventListener('playing', () => all.push(`${this.duration.toFixed(1)} s`), { once: true })
      return play.call(this)
    }
  })
  await page.goto(`/drafts/${draftId}`)
  await paragraphs(page).first().waitFor()
}

test.setTimeout(60_000)
test('a script is read from the line beside which somebody presses, until they write', async ({ browser, baseURL }) => {
  let draftId = ''
  const page = await signUp(browser, baseURL!, 'ada', async (account) => {
    ;({ draftId } = await writtenScript(account, lines))
  })
  await openScript(page, draftId)
  await page.getByRole('button', { name: 'Table Read' }).click()
  const panel = page.getByRole('complementary', { name: 'Right sidebar' })
  await expect(panel.getByRole('heading', { name: 'Table Read' })).toBeVisible()

  await paragraphs(page).nth(2).hover()
  await page.locator('.paragraph:hover').getByRole('button', { name: 'Read from here' }).click()
  await expect.poll(() => heard(page)).toHaveLength(1)
  await expect(panel.getByText('Ines')).toBeVisible()
  await expect(panel.getByText('Tomas')).toBeVisible()
  await expect(panel.getByText('The red car burns.')).toBeVisible()
  await expect.poll(() => heard(page)).toHaveLength(4)
  await expect(page.getByRole('button', { name: 'Stop reading' })).toHaveCount(0)

  await panel.getByRole('button', { name: 'Previous scene' }).click()
  await expect.poll(() => heard(page)).toHaveLength(5)
  await paragraphs(page).nth(1).click()
  await page.keyboard.type('More ')
  await expect(page.getByRole('button', { name: 'Stop reading' })).toHaveCount(0)
  await page.keyboard.press('Control+Alt+r')
  await expect(panel.getByText('rain.')).toBeVisible()

  const dialog = page.getByRole('dialog', { name: 'Assign table read voices' })
  const tomas = dialog.getByLabel('Tomas', { exact: true })
  await panel.getByRole('button', { name: 'Manage voices' }).click()
  await tomas.getByText('Tomas').click()
  await dialog.getByText('Corvin', { exact: true }).click()
  await expect(tomas).toContainText('Corvin')
  await settled(page)
  await page.reload()
  await page.getByRole('button', { name: 'Table Read' }).click()
  await panel.getByRole('button', { name: 'Manage voices' }).click()
  await expect(tomas).toContainText('Corvin')
})
