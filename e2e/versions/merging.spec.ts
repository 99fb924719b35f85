import { type Browser, expect, type Page, test } from '@playwright/test'
import { invited, newScript, settled, signUp } from '../people'
import { keys, script } from '../writer/writing'

const texts = async (page: Page) => (await script(page)).map((line) => line.replace(/^\w+: /, ''))

const line = (page: Page, text: string) => page.locator('#page-text-area .paragraph-text', { hasText: text }).first()

/** A line is written anew. */
async function rewrite(page: Page, text: string, ...sequence: string[]): Promise<void> {
  await line(page, text).click({ clickCount: 3 })
  await keys(page, ...sequence)
}

/** Ida tries something in a copy of her own while Sam writes in the main draft. */
async function apart(browser: Browser, baseURL: string): Promise<[ida: Page, sam: Page]> {
  const ida = await signUp(browser, baseURL)
  await newScript(ida, 'Slack Water')
  await keys(ida, 'ext. ferry - day', 'Enter', 'The band plays.', 'Enter', 'The gulls get up.', 'Enter', 'Ines waves.')
  await settled(ida)
  const sam = await invited(browser, baseURL, ida)

  const main = ida.url()
  await ida.getByRole('button', { name: 'New Branch Copy' }).click()
  await ida.getByRole('menuitem', { name: 'Private Copy for Me' }).click()
  await ida.getByRole('button', { name: 'Create Branch Copy' }).click()
  await expect(ida).not.toHaveURL(main)
  await line(ida, 'The band').waitFor()
  return [ida, sam]
}

const into = (page: Page) => page.getByRole('button', { name: 'Merge into Main' })
const confirm = (page: Page) => page.getByRole('button', { name: 'Confirm Merge' })

test('two drafts that went apart come together, and nothing is lost', async ({ browser, baseURL }) => {
  const [ida, sam] = await apart(browser, baseURL!)
  await rewrite(ida, 'The band', 'The band counts itself in.', 'Enter', 'Far out, a line.')
  await rewrite(ida, 'The gulls', 'The gulls get up, all of them.')
  await rewrite(sam, 'The band', 'The band plays, for once in one key.')
  await settled(sam)

  // The last words are on their way when the review is opened.
  await line(ida, 'Ines waves').click()
  await keys(ida, 'End', ' Twice.')
  await ida.getByRole('button', { name: 'Merge', exact: true }).click()
  const review = ida.getByRole('complementary', { name: 'Changes to review' })
  await expect(review.getByRole('tab')).toHaveText(['All3', 'Unresolved3', 'Unread0'])
  await expect(ida.getByRole('main')).toContainText('The band plays, for once in one key.')
  await expect(ida.locator('.merge-scroller')).toBeFocused()

  // Removed words leave a sign where they aren't shown.
  await ida.getByRole('button', { name: 'By Type' }).click()
  await ida.getByRole('menuitemcheckbox', { name: 'Show deletions inline' }).click()
  await ida.keyboard.press('Escape')
  await expect(ida.getByRole('main').getByRole('img', { name: 'plays' })).toBeVisible()

  // The conflict is decided by hand, both wordings stay.
  await review.getByRole('button', { name: 'Conflict' }).first().click()
  await ida.getByRole('menuitem', { name: 'Keep Main as Option, Use Alt' }).click()
  await expect(review.getByRole('tab').nth(1)).toHaveText('Unresolved2')

  // Sam writes on, which has to be looked at first.
  await line(sam, 'Ines waves').click()
  await keys(sam, 'Home', 'Slowly, ')
  await settled(sam)
  await into(ida).click()
  await confirm(ida).click()
  await expect(ida.getByText('The main draft has changed since your last comparison.')).toBeVisible()
  await expect(review.getByRole('button', { name: 'Conflict' }).first()).toBeVisible()
  await review.getByRole('button', { name: 'Conflict' }).first().click()
  await ida.getByRole('menuitem', { name: 'Use Main, Discard Alt' }).click()
  await into(ida).click()
  await confirm(ida).click()

  const merged = [
    'Ext. Ferry - day',
    'The band counts itself in.',
    'Far out, a line.',
    'The gulls get up, all of them.',
    'Slowly, Ines waves.',
  ]
  await expect(ida).toHaveURL(sam.url())
  await expect.poll(() => texts(ida)).toEqual(merged)
  await expect.poll(() => texts(sam)).toEqual(merged)
  await sam.getByRole('button', { name: 'Alts: 1' }).click()
  await expect(sam.getByRole('region', { name: 'Paragraph' })).toContainText('The band plays, for once in one key.')

  // What the main draft said before stays in its history.
  await ida.locator('#sidebar-tab-drafts-btn').click()
  await ida.getByRole('button', { name: 'Full history' }).first().click()
  await ida
    .getByRole('button', { name: /^Autosaves/ })
    .first()
    .click()
  await ida
    .getByRole('button', { name: /^\d+:\d+[ap]m/ })
    .first()
    .click()
  await expect(line(ida, 'for once in one key')).toBeVisible()
  await ida.keyboard.press('ControlOrMeta+Alt+ArrowUp')
  await expect.poll(() => texts(ida)).toEqual(merged)

  // Sam takes back what Sam wrote, and only that.
  await line(sam, 'Slowly').click()
  await keys(sam, 'Control+z')
  await expect.poll(() => texts(ida)).toEqual([...merged.slice(0, -1), 'Ines waves.'])
})

test('a copy in which nothing changed leads back to the main draft', async ({ browser, baseURL }) => {
  const [ida, sam] = await apart(browser, baseURL!)
  const merge = ida.getByRole('button', { name: 'Merge', exact: true })
  await expect(merge).toBeDisabled()
  await line(ida, 'Ines waves').click()
  await keys(ida, 'End', '!')
  await settled(ida)
  await keys(ida, 'Backspace')
  await merge.click()
  await expect(ida.getByText('Nothing changed')).toBeVisible()
  await expect(ida).toHaveURL(sam.url())
})

test('whoever rests in a copy that is merged writes on in the same line', async ({ browser, baseURL }) => {
  const ida = await signUp(browser, baseURL!)
  await newScript(ida, 'Slack Water')
  await keys(ida, 'ext. ferry - day', 'Enter', 'The band plays.', 'Enter', 'Ines waves.')
  await settled(ida)
  const sam = await invited(browser, baseURL!, ida)
  const main = ida.url()
  await ida.getByRole('button', { name: 'New Branch Copy' }).click()
  await ida.getByRole('menuitem', { name: 'Share Copy With Collaborators' }).click()
  await ida.getByRole('button', { name: 'Select collaborators' }).click()
  await ida.getByRole('dialog').getByRole('button', { name: 'Create', exact: true }).click()
  await expect(ida).not.toHaveURL(main)
  await line(ida, 'Ines').click()
  await keys(ida, 'End', ' Twice.')
  await settled(ida)
  const copy = ida.url()

  await line(sam, 'Ines').click()
  await sam.goto(copy)
  await line(sam, 'Twice').waitFor()
  await line(sam, 'The band').click()
  await keys(sam, 'Home', 'ArrowRight', 'ArrowRight', 'ArrowRight')
  await ida.getByRole('button', { name: 'Merge', exact: true }).click()
  await into(ida).click()
  await confirm(ida).click()
  await expect(sam).toHaveURL(main)
  await line(sam, 'Twice').waitFor()
  await keys(sam, ' whole')
  await expect.poll(() => texts(ida)).toEqual(['Ext. Ferry - day', 'The whole band plays.', 'Ines waves. Twice.'])

  // The copy can still be read as it was, and says what became of it.
  await sam.goto(copy)
  await expect(sam.getByText('Merged', { exact: true })).toBeVisible()
  await expect.poll(() => texts(sam)).toEqual(['Ext. Ferry - day', 'The band plays.', 'Ines waves. Twice.'])
  await sam.keyboard.press('ControlOrMeta+Alt+ArrowUp')
  await expect(sam).toHaveURL(main)
})

test('whoever reviews a copy sees what others decide, merges that, and hears when it is over', async ({
  browser,
  baseURL,
}) => {
  const [ida, sam] = await apart(browser, baseURL!)
  await rewrite(ida, 'The band', 'Nobody plays.')
  await rewrite(ida, 'Ines waves', 'Ines leaves.')
  await ida.getByRole('button', { name: 'Merge', exact: true }).click()
  const elsewhere = await browser.newContext({ storageState: await ida.context().storageState() })
  const second = await elsewhere.newPage()
  await second.goto(ida.url())
  const changes = (page: Page) => page.getByRole('complementary', { name: 'Changes to review' })
  await expect(changes(second).getByRole('tab').nth(1)).toHaveText('Unresolved2')

  await changes(ida).getByRole('button', { name: 'Needs review' }).first().click()
  await ida.getByRole('menuitem', { name: 'Discard' }).click()
  await expect(changes(second).getByRole('tab').nth(1)).toHaveText('Unresolved1')
  await into(second).click()
  await confirm(second).click()
  for (const page of [ida, second]) {
    await expect(page).toHaveURL(sam.url())
    await expect.poll(() => texts(page)).toContain('The band plays.')
  }
})
