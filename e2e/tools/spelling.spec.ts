import { expect, test } from '@playwright/test'
import { newScript, paragraphs, settled, signUp } from '../people'

test('misspelled words are underlined, mended by a right click, and learnt for good', async ({ browser, baseURL }) => {
  const page = await signUp(browser, baseURL!)
  await newScript(page, 'Elmsdorf')
  const { keyboard } = page
  const wrong = page.locator('.misspelled')
  await keyboard.type('int. elmsdorf - night')
  await keyboard.press('Enter')
  await keyboard.type('Nobody in Elmsdorf wiats for teh grimpel')
  await expect(wrong).toHaveText(['wiats', 'teh'])
  // Only the next letter says that the last word is finished.
  await keyboard.type('. ')
  await expect(wrong).toHaveText(['wiats', 'teh', 'grimpel'])
  await wrong.getByText('teh').click({ button: 'right' })
  await page.getByRole('button', { name: 'the', exact: true }).click()
  await expect(paragraphs(page).nth(1)).toHaveText('Nobody in Elmsdorf wiats for the grimpel. ')
  await wrong.getByText('grimpel').click({ button: 'right' })
  await page.getByRole('button', { name: 'Learn spelling' }).click()
  await expect(wrong).toHaveText(['wiats'])
  await settled(page)
  await page.reload()
  await expect(wrong).toHaveText(['wiats'])
  await page.context().close()
})
