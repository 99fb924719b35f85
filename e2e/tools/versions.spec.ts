import { expect, type Page, test } from '@playwright/test'
import { elsewhere, newScript, paragraphs, settled, signUp } from '../people'
import { scene, typeScene } from './writing-tools'

/** Files the script as it is, with a name. */
async function takeSnapshot(page: Page, name: string): Promise<void> {
  await settled(page)
  await page.keyboard.press('ControlOrMeta+Shift+KeyS')
  await page.locator('#revision-config-description-input').fill(name)
  await page.getByRole('button', { name: 'Save', exact: true }).click()
  await expect(page.getByRole('dialog')).toBeHidden()
}

async function typeAtEnd(page: Page, line: number, text: string): Promise<void> {
  await paragraphs(page).nth(line).click()
  await page.keyboard.press('End')
  await page.keyboard.type(text)
}

test('a change goes back while somebody else writes in the same paragraph, and so does the whole script', async ({
  browser,
  baseURL,
}) => {
  test.slow()
  const page = await signUp(browser, baseURL!)
  await newScript(page, 'Slack Water')
  await typeScene(page)
  await page.locator('#sidebar-tab-drafts-btn').click()
  await takeSnapshot(page, 'First draft')
  await typeAtEnd(page, 1, ' Gulls.')
  await settled(page)
  const other = await elsewhere(browser, page)

  await page.getByRole('button', { name: 'First draft', exact: true }).click({ button: 'right' })
  await page.getByRole('menuitem', { name: 'Compare to current version' }).click()
  const revert = page.locator('.revert-button')
  await expect(page.locator('.changemark-ins')).toHaveText('Gulls.')
  await revert.click()
  await expect(revert).toHaveText('Sure?')
  await paragraphs(other).nth(1).click()
  await other.keyboard.press('Home')
  await other.keyboard.type('Look: ')
  await settled(other)
  await revert.click()
  await expect(paragraphs(other).nth(1)).toHaveText(`Look: ${scene[1]}`)

  await page.getByRole('button', { name: 'Reset to this Snapshot' }).click()
  await page.getByRole('dialog').getByRole('button', { name: 'Revert' }).click()
  await page.waitForURL('**/drafts/*')
  await expect(paragraphs(page).nth(1)).toHaveText(scene[1]!)
  await expect(page.getByRole('button', { name: 'Pre-reset to “First draft”' })).toBeVisible()
})

test('changes are marked from a version on, with a star beside each line, and one key leads from one to the next', async ({
  browser,
  baseURL,
}) => {
  const page = await signUp(browser, baseURL!)
  await newScript(page, 'Slack Water')
  await typeScene(page)
  await settled(page)
  await page.getByRole('switch', { name: 'Changes' }).click()
  await page.getByRole('button', { name: 'Next change' }).waitFor()
  await typeAtEnd(page, 1, ' Gulls.')
  await expect(page.locator('.changemark-ins')).toHaveText('Gulls.')
  await expect(page.locator('.revision-star')).toHaveCount(1)
  await page.keyboard.press('ControlOrMeta+Alt+KeyJ')
  await expect(page.locator('.changemark-ins.current-change')).toBeVisible()
})
