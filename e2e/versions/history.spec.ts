import { expect, type Page, test } from '@playwright/test'
import { invited, newScript, paragraphs, settled, signUp } from '../people'
import { chooseInMenu } from '../tools/writing-tools'
import { keys, script } from '../writer/writing'

const texts = async (page: Page) => (await script(page)).map((line) => line.replace(/^\w+: /, ''))
const line = (page: Page, text: string) => paragraphs(page).filter({ hasText: text }).first()

/** Files the script as it is, with a name. */
async function takeSnapshot(page: Page, name: string): Promise<void> {
  await settled(page)
  await page.keyboard.press('ControlOrMeta+Shift+KeyS')
  await page.locator('#revision-config-description-input').fill(name)
  await page.getByRole('button', { name: 'Save', exact: true }).click()
  await expect(page.getByRole('dialog')).toBeHidden()
}

test('what was cut comes back: one line in one step, and the whole version while somebody else writes', async ({
  browser,
  baseURL,
}) => {
  test.slow()
  const ida = await signUp(browser, baseURL!)
  await newScript(ida, 'Slack Water')
  const first = ['Ext. Ferry - day', 'The band plays.', 'The gulls get up.', 'Ines waves.']
  await keys(ida, 'ext. ferry - day', 'Enter', first[1]!, 'Enter', first[2]!, 'Enter', first[3]!)
  const sam = await invited(browser, baseURL!, ida)
  await ida.locator('#sidebar-tab-drafts-btn').click()
  await takeSnapshot(ida, 'First draft')

  await line(ida, 'The band').click({ clickCount: 3 })
  await keys(ida, 'No music at all')
  await line(ida, 'The gulls').click({ clickCount: 3 })
  await keys(ida, 'Backspace', 'Backspace')
  await settled(ida)
  await ida.getByRole('button', { name: 'First draft', exact: true }).click({ button: 'right' })
  await ida.getByRole('menuitem', { name: 'Compare to current version' }).click()
  await expect(ida.locator('.changemark-del')).toHaveText(['The band plays.', 'The gulls get up.'])
  await expect(ida.getByRole('img', { name: 'Compared with' }).locator('..')).toHaveText('Current')
  await expect(ida.getByRole('main')).toBeFocused()
  const shown = ida.locator('.changemark-del.current-change')
  await keys(ida, 'jj')
  await expect(shown).toHaveText('The gulls get up.')
  await ida.getByRole('main').click({ position: { x: 400, y: 600 } })
  await keys(ida, 'k')
  await expect(shown).toHaveText('The band plays.')
  await ida.keyboard.press('ControlOrMeta+Alt+ArrowUp')
  await expect(ida).toHaveURL(sam.url())

  await line(ida, 'No music at all').waitFor()
  await chooseInMenu(ida, 1, 'Alts', 'Show History')
  const past = ida.getByRole('region', { name: 'Paragraph' }).getByRole('listitem').filter({ hasText: first[1]! })
  await past.getByRole('button', { name: 'Recover' }).click()
  await expect.poll(() => texts(ida)).toEqual([first[0], first[1], first[3]])
  await line(ida, 'The band').click()
  await keys(ida, 'Control+z')
  await expect.poll(() => texts(ida)).toEqual([first[0], 'No music at all', first[3]])
  await settled(ida)

  // Whoever writes meanwhile loses neither a letter nor the place.
  const sentence = 'Nobody waves back, but somebody else has come to look at the water.'
  await line(sam, 'Ines').click()
  await keys(sam, 'End', 'Enter')
  await ida.getByRole('button', { name: 'First draft', exact: true }).click()
  await ida.getByRole('button', { name: 'Reset to this Snapshot' }).click()
  await expect(ida.locator('.changemark-del').first()).toBeAttached()
  await Promise.all([ida.getByRole('dialog').getByRole('button', { name: 'Revert' }).click(), keys(sam, sentence)])
  await ida.waitForURL('**/drafts/*')
  await settled(sam)
  await expect.poll(() => texts(ida)).toEqual([...first, sentence])
  await expect.poll(() => texts(sam)).toEqual(await texts(ida))
  await expect(ida.getByRole('button', { name: 'Pre-reset to “First draft”' })).toBeVisible()
})

test('what was deleted stays in sight beside what one writes, and takes no part in it', async ({
  browser,
  baseURL,
}) => {
  const page = await signUp(browser, baseURL!)
  await newScript(page, 'Slack Water')
  await keys(page, 'ext. ferry - day', 'Enter', 'The band plays on.', 'Enter', 'The gulls get up.')
  await settled(page)
  await page.getByRole('switch', { name: 'Changes' }).click()
  await page.getByRole('button', { name: 'Changes', exact: true }).click()
  await page.getByRole('menuitemcheckbox', { name: 'Show deletions' }).click()
  await page.keyboard.press('Escape')
  await line(page, 'The gulls').click({ clickCount: 3 })
  await keys(page, 'Backspace', 'Backspace')
  await line(page, 'The band').click({ clickCount: 3 })
  await keys(page, 'The choir plays on.')
  await expect(page.locator('.changemark-del')).toHaveText(['band', 'The gulls get up.'])
  await keys(page, ' And on.')
  await settled(page)
  await page.reload()
  await expect(page.locator('.changemark-ins').first()).toHaveText('choir')
  await expect(page.locator('.changemark-del')).toHaveText(['band', 'The gulls get up.'])
  await page.getByRole('button', { name: 'Changes', exact: true }).click()
  await page.getByRole('menuitemcheckbox', { name: 'Show deletions' }).click()
  await page.keyboard.press('Escape')
  await expect.poll(() => texts(page)).toEqual(['Ext. Ferry - day', 'The choir plays on. And on.'])
})

test('what is said about an old version is heard in the draft, and answered there', async ({ browser, baseURL }) => {
  const ida = await signUp(browser, baseURL!)
  await newScript(ida, 'Slack Water')
  await keys(ida, 'ext. ferry - day', 'Enter', 'The band plays.', 'Enter', 'The gulls get up.')
  const sam = await invited(browser, baseURL!, ida)
  await ida.locator('#sidebar-tab-drafts-btn').click()
  await takeSnapshot(ida, 'First draft')
  await line(ida, 'The gulls').click({ clickCount: 3 })
  await keys(ida, 'Backspace', 'Backspace')

  await sam.locator('#sidebar-tab-drafts-btn').click()
  await sam.getByRole('button', { name: 'First draft', exact: true }).click()
  await line(sam, 'The gulls').click()
  await keys(sam, 'Control+Alt+m')
  await sam.getByRole('region', { name: 'New comment' }).waitFor()
  await keys(sam, 'Bring them back?', 'Enter')

  await ida.getByRole('button', { name: 'Comments', exact: true }).click()
  const said = ida.getByRole('tabpanel', { name: 'Comments' }).getByText('Bring them back?')
  await expect(ida.getByText('First draft · deleted text')).toBeVisible()
  await said.click()
  await keys(ida, 'Never.', 'Enter')
  await sam.reload()
  await sam.getByRole('button', { name: 'Open comment' }).click()
  const thread = sam.getByRole('region', { name: 'Comment thread' })
  await expect(thread).toContainText('Never.')
  await thread.getByRole('textbox').click()
  await keys(sam, 'A pity.', 'Enter')
  await expect(ida.getByText('A pity.').first()).toBeVisible()
})
