/*
 * Looks for the same guide through the command search, the guide search and the help dialog, then
 * writes to support from that dialog. The connection is cut twice: once to read a guide without
 * it, once to make sending fail. The message is typed a single time and has to last through
 * closing the dialog and through the failed request until it is sent.
 */
import { expect, test } from '@playwright/test'
import { newScript, signUp } from '../people'
import { keys } from '../writer/writing'

test('a question finds its guide, and a message to support stays until it has arrived', async ({
  browser,
  baseURL,
}) => {
  const page = await signUp(browser, baseURL!)
  await newScript(page, 'Slack Water')
  await keys(page, 'Control+k', 'revision')
  await page.getByRole('option', { name: "Search knowledge base for 'revision'" }).click()
  await expect(page.getByRole('option', { name: 'Colored revision pages' })).toBeVisible()
  await page.keyboard.press('Escape')
  await keys(page, 'Alt+Shift+?', 'colored')
  await expect(page.getByRole('option', { selected: true })).toHaveText('Colored revision pages')
  await page.keyboard.press('Escape')
  await expect(page.getByRole('combobox')).toBeHidden()
  await keys(page, 'Control+/', 'revision')
  const help = page.getByRole('dialog', { name: 'We are here to help' })
  // The link opens a tab of its own while there is a connection, so the wait is on the context and
  // starts before the click.
  const [guide] = await Promise.all([
    page.context().waitForEvent('page'),
    help.getByRole('link', { name: 'Colored revision pages' }).click(),
  ])
  await expect(guide.getByRole('heading', { name: 'Colored revision pages' })).toBeVisible()
  await guide.getByRole('link', { name: 'All guides' }).click()
  // `nth` counts from zero: at least 21 guides have to be listed.
  await expect(guide.getByRole('listitem').nth(20)).toBeVisible()
  await guide.close()
  await page.context().setOffline(true)
  await expect(page.locator('#connection-status')).toHaveAttribute('aria-label', /Offline/)
  // Offline, the same link has to show the guide's text inside the dialog instead of in a new tab.
  await help.getByRole('link', { name: 'Colored revision pages' }).click()
  await expect(help.getByText('every changed line has a mark')).toBeVisible()
  await page.context().setOffline(false)

  await help.getByRole('button', { name: 'Feature request' }).click()
  await expect(help.getByRole('combobox')).toHaveText('Feature request')
  await help.getByRole('button', { name: 'Go back to search' }).click()
  await help.getByRole('button', { name: 'Report a problem' }).click()
  const details = help.getByLabel('More details')
  await expect(details).toBeFocused()
  await details.fill('Scene 20 prints as 20A.')
  await page.keyboard.press('Escape')
  await expect(help).toBeHidden()
  await page.keyboard.press('Control+/')
  await help.getByRole('button', { name: 'Report a problem' }).click()
  await page.context().setOffline(true)
  await help.getByRole('button', { name: 'Send' }).click()
  await expect(help.getByText('Error sending request')).toBeVisible()
  await page.context().setOffline(false)
  // The text was filled in before the dialog was closed and opened again, so it has outlived both
  // that and the failed sending.
  await expect(details).toHaveValue('Scene 20 prints as 20A.')
  await help.getByRole('button', { name: 'Send' }).click()
  await expect(page.getByText('Your message has arrived.')).toBeVisible()
  await expect(help).toBeHidden()
})
