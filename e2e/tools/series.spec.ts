/*
 * Builds a television series from its outline down to an episode's script and back again. A beat
 * and a character are made on the series side first, because the script later shows the mark of a
 * beat and offers that character by name. The way back from the character ends at the board where
 * the beat was written.
 */
import { expect, type Page, test } from '@playwright/test'
import { paragraphs, settled, signUp } from '../people'

/**
 * A title can stand in several places, and Playwright refuses to click a locator with more than
 * one match, so the last exact one is taken.
 */
const openInProject = (page: Page, title: string) =>
  page.getByRole('main').getByText(title, { exact: true }).last().click()

test('a series has its people, and the script of an episode refers to them', async ({ browser, baseURL }) => {
  // This triples the time allowed, as the journey crosses many pages.
  test.slow()
  const page = await signUp(browser, baseURL!)
  const { keyboard } = page
  await page.goto('/desk/projects')
  await page.getByRole('button', { name: 'New Project' }).first().click()
  await page.getByLabel('Project Name').fill('Tides')
  await page.getByRole('dialog').getByText('TV series with outline').click()
  await page.getByRole('button', { name: 'Create project' }).click()
  await page.waitForURL('**/desk/projects/**')
  await openInProject(page, 'Tides')
  const episode = page.locator('.beat-board').getByRole('region', { name: 'Episode 1' })
  await episode.getByRole('button', { name: 'Add beat' }).click()
  await keyboard.type('The toll')
  await keyboard.press('Escape')
  await page.getByRole('button', { name: 'Add: Characters' }).click()
  await page.getByRole('dialog').getByLabel('Name').fill('Ines Varga')
  await keyboard.press('Enter')
  await expect(page.getByRole('button', { name: 'Ines Varga' })).toBeVisible()
  await settled(page)
  await episode.getByRole('button', { name: 'Create episode script' }).click()
  await page.getByRole('dialog').getByRole('button', { name: 'Create', exact: true }).click()
  await expect(page.getByText('The script is in the project')).toBeVisible()

  await page.getByRole('navigation', { name: 'Document breadcrumbs' }).getByText('Tides').click()
  await openInProject(page, 'Episode 1')
  await expect(paragraphs(page)).toHaveCount(1)
  // The script has a single paragraph and nothing was typed in it, yet it already bears the mark
  // of a beat.
  await page.locator('.beat-mark').click()
  const characters = page.getByRole('region', { name: 'Beat', exact: true }).getByRole('region', { name: 'Characters' })
  await characters.getByRole('button', { name: 'Add character' }).click()
  await page.getByRole('menuitemcheckbox', { name: 'Ines Varga' }).click()
  await keyboard.press('Escape')
  await characters.getByText('Ines Varga').click()
  await page.getByRole('button', { name: 'Open the series' }).click()
  // The locator was made on the first visit to the board. It is looked up afresh at each use, so
  // it still works after the pages in between.
  await expect(episode.getByText('The toll')).toBeVisible()
})
