import { expect, type Page, test } from '@playwright/test'
import { invited, newScript, paragraphs, settled, signUp } from '../people'
import { typeScene } from './writing-tools'

const panelOf = (page: Page) => page.getByRole('complementary', { name: 'Right sidebar' })
const voiceOf = (page: Page, name: string) =>
  page.getByRole('region', { name: 'Characters' }).getByRole('listitem').filter({ hasText: name })

test('a script is heard while somebody else writes in it; whoever gets a voice has it for both', async ({
  browser,
  baseURL,
}) => {
  const page = await signUp(browser, baseURL!)
  await newScript(page, 'Slack Water')
  await typeScene(page)
  await settled(page)
  const other = await invited(browser, baseURL!, page)

  await page.getByRole('button', { name: 'Table Read' }).click()
  await paragraphs(page).first().hover()
  await page.getByRole('button', { name: 'Read from here' }).first().click()
  const stop = panelOf(page).getByRole('button', { name: 'Stop reading' })
  await expect(stop).toBeVisible()
  await paragraphs(other).nth(1).click()
  await other.keyboard.press('End')
  await other.keyboard.type(' Gulls.')
  await expect(paragraphs(page).nth(1)).toContainText('Gulls.')
  await expect(panelOf(page).getByText('All assigned')).toBeVisible()

  await other.getByRole('button', { name: 'Table Read' }).click()
  await other.getByRole('button', { name: 'Manage voices' }).click()
  await voiceOf(other, 'Ines').getByRole('button', { name: 'Ines' }).first().click()
  await other
    .getByRole('region', { name: 'Voices' })
    .getByRole('button', { name: /^Winifred/ })
    .click()
  await expect(voiceOf(other, 'Ines')).toContainText('Winifred')
  await page.getByRole('button', { name: 'Manage voices' }).click()
  await expect(voiceOf(page, 'Ines')).toContainText('Winifred')
  await page.getByRole('button', { name: 'Done' }).click()

  await paragraphs(page).nth(1).click()
  await page.keyboard.type('So. ')
  await expect(stop).toBeHidden()
})

test('a whole script becomes an MP3 that stays in the list', async ({ browser, baseURL }) => {
  const page = await signUp(browser, baseURL!)
  await newScript(page, 'Slack Water')
  await typeScene(page)
  await page.getByRole('button', { name: 'Table Read' }).click()
  await panelOf(page).getByRole('button', { name: 'Export table read' }).click()
  // Somebody looks at the voices that were chosen.
  await page.getByRole('dialog').getByRole('button', { name: 'Export table read' }).click()
  const dialog = page.getByRole('dialog')
  await expect(dialog.getByRole('heading', { name: 'Your table read is ready' })).toBeVisible()
  const [download] = await Promise.all([
    page.waitForEvent('download'),
    dialog.getByRole('button', { name: 'Download MP3' }).click(),
  ])
  expect(download.suggestedFilename()).toBe('Slack Water.mp3')
  await dialog.getByRole('button', { name: 'Close' }).click()
  await page.reload()
  await page.getByRole('button', { name: 'Table Read' }).click()
  await expect(panelOf(page).getByText('Exports 1')).toBeVisible()
})
