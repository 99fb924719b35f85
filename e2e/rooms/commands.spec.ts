/*
 * Works the program without the mouse, through the command palette and single keys. The palette
 * opens with one shortcut both in a script and on the desk; pressed again over selected words, the
 * shortcut asks for a link instead. The tests check the focus before they type, because the same
 * letters would otherwise end up in the script.
 */
import { expect, type Page, test } from '@playwright/test'
import { newScript, paragraphs, signUp } from '../people'

const palette = (page: Page) => page.getByRole('combobox', { name: /Search/ })

/** Runs what the palette finds first. */
async function command(page: Page, name: string): Promise<void> {
  await page.keyboard.press('ControlOrMeta+k')
  await expect(palette(page)).toBeFocused()
  await page.keyboard.type(name)
  // The options change as one types, so Enter waits until the selected one fits. The name becomes
  // a pattern unescaped: pass plain words.
  await expect(page.getByRole('option', { selected: true })).toContainText(new RegExp(name, 'i'))
  await page.keyboard.press('Enter')
}

test('hands stay on the keys: scripts, words and links by the palette', async ({ browser, baseURL }) => {
  const page = await signUp(browser, baseURL!)
  await newScript(page, 'Slack Water')
  await page.keyboard.type('Gulls. A tide gauge.')

  await page.keyboard.press('ControlOrMeta+k')
  await expect(palette(page)).toBeFocused()
  await page.keyboard.press('Escape')
  // Escape has to give the caret back to where it was, at the end of the line.
  await page.keyboard.type(' Mud.')
  await expect(paragraphs(page)).toHaveText(['Gulls. A tide gauge. Mud.'], { ignoreCase: true })

  // Four steps select “Mud.” with its full stop. The selection has to outlive the bold command, as
  // the link below uses it too.
  for (let letter = 0; letter < 4; letter++) await page.keyboard.press('Shift+ArrowLeft')
  await command(page, 'bold')
  await expect(paragraphs(page).locator('strong')).toHaveText('Mud.', { ignoreCase: true })

  // Once more on the same key: the selected words become a link.
  await page.keyboard.press('ControlOrMeta+k')
  await expect(palette(page)).toBeFocused()
  await page.keyboard.press('ControlOrMeta+k')
  await expect(palette(page)).toBeHidden()
  await expect(page.locator('input:focus')).toBeVisible()
  await page.keyboard.type('example.org')
  await page.keyboard.press('Enter')
  // The scheme was not typed; it is added.
  await expect(paragraphs(page).getByRole('link')).toHaveAttribute('href', 'https://example.org')

  await command(page, 'return to desk')
  await page.waitForURL(/desk/)
  await command(page, 'slack')
  await page.waitForURL(/drafts/)
})

test('a letter on the desk is a command, in a field it is a letter', async ({ browser, baseURL }) => {
  const page = await signUp(browser, baseURL!)
  await page.keyboard.press('n')
  const title = page.getByLabel('Title', { exact: true })
  await expect(title).toBeFocused()
  // Contains the very letter that opened the form, which must now be plain text.
  await page.keyboard.type('dns')
  await expect(title).toHaveValue('dns')
})
