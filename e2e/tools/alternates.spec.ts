import { expect, test } from '@playwright/test'
import { newScript, paragraphs, settled, signUp } from '../people'
import { chooseInMenu, scene, typeScene } from './writing-tools'

test('a line is kept in two wordings, and both come back', async ({ browser, baseURL }) => {
  const page = await signUp(browser, baseURL!)
  await newScript(page, 'Slack Water')
  await typeScene(page)
  const line = paragraphs(page).nth(1)
  await chooseInMenu(page, 1, 'Alts', 'Save as Alt')
  await line.click()
  await page.keyboard.press('End')
  await page.keyboard.type(' No clock.')
  await page.keyboard.press('Alt+Shift+KeyA')
  await expect(line).toHaveText(scene[1])
  await page.keyboard.press('Alt+Shift+KeyA')
  await expect(line).toHaveText(`${scene[1]} No clock.`)

  await chooseInMenu(page, 1, 'Alts', 'Show Alts')
  const panel = page.getByRole('region', { name: 'Paragraph' })
  await expect(panel.getByRole('article')).toHaveText([scene[1]])
  await panel.getByRole('button', { name: 'Switch into document' }).click()
  await expect(line).toHaveText(scene[1])
})

test('a deleted wording is found in the history of its paragraph', async ({ browser, baseURL }) => {
  const page = await signUp(browser, baseURL!)
  await newScript(page, 'Slack Water')
  await typeScene(page)
  await settled(page)
  const line = paragraphs(page).nth(1)
  await line.click({ clickCount: 3 })
  await page.keyboard.type('Dark.')
  await settled(page)
  await chooseInMenu(page, 1, 'Alts', 'Show History')
  const past = page.getByRole('region', { name: 'Paragraph' }).getByRole('listitem').filter({ hasText: scene[1] })
  await past.getByRole('button', { name: 'Recover' }).click()
  await expect(line).toHaveText(scene[1])

  // One writes on there, and it knows the last letter each time it opens.
  await page.keyboard.type(' Light.')
  await chooseInMenu(page, 1, 'Alts', 'Show History')
  await expect(page.getByRole('region', { name: 'Paragraph' }).getByText('window. Light.')).toBeVisible()
})
