/*
 * Renames a character in the elements panel and follows the name into the script. A setting for
 * how the character's lines look is switched on first, to see that it survives the new name, and a
 * single undo has to bring the old name back everywhere.
 */
import { expect, test } from '@playwright/test'
import { newScript, paragraphs, signUp } from '../people'
import { expectScript, scene, typeScene } from './writing-tools'

test('who gets another name has it in the script, too, and it is taken back in one step', async ({
  browser,
  baseURL,
}) => {
  const page = await signUp(browser, baseURL!)
  await newScript(page, 'Slack Water')
  await typeScene(page)
  // Leaves the dialog open and returns its checkbox, so whoever calls this has to close it
  // afterwards.
  const lit = async () => {
    await page.getByRole('button', { name: 'Settings' }).click()
    await page.getByRole('button', { name: 'Edit Colors...' }).click()
    return page.getByRole('dialog').getByRole('checkbox')
  }
  await (await lit()).click()
  await page.getByRole('button', { name: 'Close' }).click()
  await page.getByRole('tab', { name: 'Elements' }).click()
  await page.getByRole('button', { name: /^Ines/ }).click()
  await expect(page.getByRole('button', { name: 'All elements' })).toBeFocused()
  await page.getByRole('button', { name: 'Describe' }).click()
  const name = page.getByRole('region', { name: 'Ines' }).getByText('Ines', { exact: true })
  await name.click({ clickCount: 3 })
  await page.keyboard.type('Marta')
  // Leaves the name field before the script is compared.
  await paragraphs(page).first().click()
  await expectScript(page, [scene[0], scene[1], 'marta', scene[3]])
  // Lines that stood out still do.
  await expect(await lit()).toBeChecked()
  await page.getByRole('button', { name: 'Close' }).click()
  await page.keyboard.press('ControlOrMeta+z')
  await expectScript(page, scene)
  await expect(name).toBeVisible()
})
