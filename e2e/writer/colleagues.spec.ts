/*
 * Checks that text typed into the settings dialog survives a reload, another person's edits and a
 * lost connection. Both tests reach their fields through openSettings, which leaves the dialog
 * open and returns its locator, so later steps search only inside it. The second test lets two
 * accounts change one list of statuses at the same time.
 */
import { expect, type Page, test } from '@playwright/test'
import { invited, newScript, settled, signUp } from '../people'

async function openSettings(page: Page, section: string, name: string) {
  await page.keyboard.press('ControlOrMeta+,')
  const settings = page.getByRole('dialog')
  await settings.getByRole('tab', { name: section }).click()
  await settings.getByRole('button', { name }).click()
  return settings
}

test('what was typed into a field is there, though the page went on the last letter', async ({ browser, baseURL }) => {
  const page = await signUp(browser, baseURL!)
  await newScript(page, 'Night Ferry')
  await settled(page)
  const typed = [
    ['Document Info', 'Logline', 'A ferryman loses his river.'],
    ['Headers and Footers', 'Add left text here', 'Ines Brandt'],
  ] as const
  for (const [name, field, text] of typed) {
    const settings = await openSettings(page, 'Document', name)
    if (name === 'Headers and Footers') await settings.getByText(field).first().click()
    await settings.getByRole('textbox', { name: field }).first().pressSequentially(text)
    // Nothing waits for saving between the last letter and the reload; that gap is the case under
    // test.
    await page.reload()
    // The dialog comes back by itself after the reload and has to be closed, since openSettings
    // starts with the shortcut on a page without one.
    await page.getByRole('dialog').waitFor()
    await page.keyboard.press('Escape')
  }
  const info = await openSettings(page, 'Document', 'Document Info')
  await expect(info.getByRole('textbox', { name: 'Logline' })).toHaveValue('A ferryman loses his river.')
  await info.getByRole('button', { name: 'Headers and Footers' }).click()
  await expect(info.getByText('Ines Brandt').first()).toBeVisible()
})

test('whoever types a name keeps their letters, whatever others do to it; without a line it is saved later', async ({
  browser,
  baseURL,
}) => {
  const ida = await signUp(browser, baseURL!)
  await newScript(ida, 'Slack Water')
  const sam = await invited(browser, baseURL!, ida)
  const statuses = (page: Page) => page.getByRole('dialog').getByRole('region', { name: 'Beat Statuses' })
  const names = (page: Page) => statuses(page).getByRole('textbox', { name: 'Name of the status' })
  for (const page of [ida, sam]) await openSettings(page, 'Document', 'Status')
  // No Enter yet: Ida's name stays half typed while Sam renames the same status and moves another
  // above it.
  await names(ida).first().fill('Not beg')
  await names(sam).first().fill('Idle')
  await names(sam).first().press('Enter')
  await statuses(sam)
    .getByRole('button', { name: /Move "In Progress"/ })
    .press('ArrowUp')
  await expect(names(ida).first()).toHaveValue('In Progress')
  // Typed at the page and not at a field, so the letters go wherever the focus is. "Not beg" plus
  // "un" must give "Not begun" in the second place, where Sam's move has pushed the status.
  await ida.keyboard.type('un')
  await expect(names(ida).nth(1)).toHaveValue('Not begun')
  await ida.keyboard.press('Enter')
  await expect(names(sam).nth(1)).toHaveValue('Not begun')

  await sam.context().setOffline(true)
  await names(sam).nth(1).fill('Later')
  await names(sam).nth(1).press('Enter')
  // The new name shows on Sam's page while offline; Ida gets it only after the connection returns.
  await expect(names(sam).nth(1)).toHaveValue('Later')
  await sam.context().setOffline(false)
  await expect(names(ida).nth(1)).toHaveValue('Later')
})
