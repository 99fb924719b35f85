/*
 * Searches and replaces in a script, and reads the result from two places: the counter in the
 * panel and the text itself. `lookFor` opens the search, types and waits for the count, so the
 * steps after it start from a known match. The tests then step, replace and undo from there, and
 * close with a typed character where the position of the caret matters. Besides the script, the
 * search covers other wordings, comments and the cards on the board.
 */
import { expect, type Locator, type Page, test } from '@playwright/test'
import { elsewhere, newScript, paragraphs, settled, signUp } from '../people'
import { writtenScript } from '../production/beginnings'
import { expectScript, runCommand, scene, typeScene } from './writing-tools'

const panel = (page: Page) => page.getByRole('search', { name: 'Find and replace' })
const field = (page: Page) => page.getByRole('textbox', { name: 'Find in text...' })
const counter = (page: Page) => panel(page).getByRole('status').first()

/**
 * The words are typed straight after the key, without waiting for the field. `count` is the
 * position as well as the total, for example "1 of 2".
 */
async function lookFor(page: Page, words: string, count: string): Promise<void> {
  await page.keyboard.press('ControlOrMeta+f')
  await page.keyboard.type(words)
  await expect(counter(page)).toHaveText(count)
}

test('a word is found while one types, stepped through, and written on behind', async ({ browser, baseURL }) => {
  const page = await signUp(browser, baseURL!)
  await newScript(page, 'Slack Water')
  await typeScene(page)
  // No letter gets into the script, however fast it follows the key.
  await lookFor(page, 'one', '1 of 2')
  await expect(page.locator('#page-text-area .found')).toHaveText(['One', 'one'])
  await page.keyboard.press('Enter')
  await expect(counter(page)).toHaveText('2 of 2')
  // Back to the first match and forward again to the second. Escape then leaves the caret behind
  // that one, which is why the exclamation mark follows the second "one".
  await page.keyboard.press('Shift+Enter')
  await page.keyboard.press('Enter')
  await expect(field(page)).toBeFocused()
  await page.keyboard.press('Escape')
  await expect(panel(page)).toHaveCount(0)
  await page.keyboard.type('!')
  await expectScript(page, [scene[0], 'One room, one! window.', scene[2], scene[3]])
})

test('all of it is replaced at once, and comes back at once', async ({ browser, baseURL }) => {
  const page = await signUp(browser, baseURL!)
  await newScript(page, 'Slack Water')
  await typeScene(page)
  await lookFor(page, 'one', '1 of 2')
  await page.keyboard.press('ControlOrMeta+r')
  await page.keyboard.type('someone')
  await page.keyboard.press('Enter')
  // Enter replaces the current match alone, and the capital of "One" passes on to "Someone".
  await expectScript(page, [scene[0], 'Someone room, one window.', scene[2], scene[3]])
  // What was put there holds the word too, and is no match.
  await expect(counter(page)).toHaveText('1 of 1')
  await page.keyboard.press('ControlOrMeta+z')
  // The search had moved on to the remaining "one". With the undo the first match is back in front
  // of it, so the same place is now number two.
  await expect(counter(page)).toHaveText('2 of 2')
  // In the replacement field Shift+Enter replaces every match, where in the search field it steps
  // back.
  await page.keyboard.press('Shift+Enter')
  await expect(panel(page).getByText('Replaced 2 occurrences')).toBeVisible()
  await expectScript(page, [scene[0], 'Someone room, someone window.', scene[2], scene[3]])
  await panel(page).getByRole('button', { name: 'Undo' }).click()
  await expectScript(page, scene)
  await expect(counter(page)).toHaveText(/of 2/)
})

test('it begins at the selected words, counts every key, and one writes on where they were replaced', async ({
  browser,
  baseURL,
}) => {
  const page = await signUp(browser, baseURL!)
  await newScript(page, 'Slack Water')
  await typeScene(page)
  const { keyboard } = page
  await paragraphs(page).nth(1).click()
  await keyboard.press('End')
  // Eight steps back over " window." and three with Shift select the second "one", so the search
  // begins there and not at the top.
  for (const _letter of ' window.') await keyboard.press('ArrowLeft')
  for (const _letter of 'one') await keyboard.press('Shift+ArrowLeft')
  await keyboard.press('ControlOrMeta+f')
  await expect(counter(page)).toHaveText('2 of 2')
  // Faster than any search.
  await keyboard.type('o')
  // Pressed without waiting for a count. None of the three may be dropped, which takes the search
  // from the first match to the fourth.
  for (let step = 0; step < 3; step++) await keyboard.press('Enter')
  await expect(counter(page)).toHaveText(/^4 of/)
  await keyboard.type('ne')
  await keyboard.press('ControlOrMeta+a')
  await keyboard.type('one')
  await expect(counter(page)).toHaveText('1 of 2')
  await keyboard.press('Enter')
  await keyboard.press('ControlOrMeta+p')
  await keyboard.press('ControlOrMeta+r')
  await keyboard.type('each')
  await keyboard.press('Shift+Enter')
  await expect(panel(page).getByText('Replaced 2 occurrences')).toBeVisible()
  await keyboard.press('ControlOrMeta+z')
  await expectScript(page, scene)
  await expect(counter(page)).toHaveText('1 of 2')
  await keyboard.press('Shift+Enter')
  await expect(panel(page).getByText('Replaced 2 occurrences')).toBeVisible()
  await keyboard.press('Escape')
  await keyboard.type('!')
  // After replacing everything the caret stands behind the match that was current, the first, so
  // the mark follows "Each" and not "each".
  await expectScript(page, [scene[0], 'Each! room, each window.', scene[2], scene[3]])
})

test('somebody else writes in the found line', async ({ browser, baseURL }) => {
  const page = await signUp(browser, baseURL!)
  await newScript(page, 'Slack Water')
  await typeScene(page)
  await settled(page)
  const other = await elsewhere(browser, page)
  await lookFor(page, 'one', '1 of 2')
  await page.keyboard.press('Enter')
  await expect(counter(page)).toHaveText('2 of 2')
  await paragraphs(other).nth(1).click()
  await other.keyboard.press('Home')
  await other.keyboard.type('No one here. ')
  // The writer stays at the match they are at.
  await expect(counter(page)).toHaveText('3 of 3')
  await page.keyboard.press('ControlOrMeta+r')
  await page.keyboard.type('a')
  await page.keyboard.press('Enter')
  const text = [scene[0], 'No one here. One room, a window.', scene[2], scene[3]]
  await expectScript(page, text)
  await expectScript(other, text)
})

test('other wordings and the stash are searched too', async ({ browser, baseURL }) => {
  const page = await signUp(browser, baseURL!)
  await newScript(page, 'Slack Water')
  await typeScene(page)
  await runCommand(page, 'Save paragraph as alternate')
  // One match is in the script and the other in the saved wording of the same line. The buttons
  // narrow the search to one kind, and "View All" brings both back.
  await lookFor(page, 'high', '1 of 2')
  await panel(page).getByRole('button', { name: 'Alternates 1' }).click()
  await expect(page.locator('#alts-container .found-now')).toHaveText('High')
  await expect(field(page)).toBeFocused()
  await panel(page).getByRole('button', { name: 'Stash 0' }).click()
  await expect(panel(page)).toContainText("No Stash results for 'high'.")
  await panel(page).getByRole('button', { name: 'View All' }).click()
  await expect(counter(page)).toHaveText('1 of 2')
})

test('at the board its cards come first, and no match on the way takes the keyboard', async ({ browser, baseURL }) => {
  const page = await signUp(browser, baseURL!)
  await newScript(page, 'Slack Water')
  await typeScene(page)
  const { keyboard } = page
  await keyboard.press('ControlOrMeta+Alt+m')
  // Waits until the comment field really has the focus, as the words would otherwise be typed into
  // the script.
  await page.getByRole('region', { name: 'New comment' }).locator('[contenteditable=true]:focus').waitFor()
  await keyboard.type('A tide that high?')
  await keyboard.press('ControlOrMeta+Enter')
  await expect(page.getByRole('region', { name: 'Comment thread' })).toContainText('A tide that high?')
  await page.getByRole('tab', { name: 'Beats', exact: true }).click()
  await page.locator('.beat-board').getByRole('button', { name: 'Add beat' }).last().click()
  await page.locator('.beat-card [contenteditable=true]:focus').waitFor()
  await keyboard.type('High tide')
  // The three matches are the card "High tide", "High water" in the script and the comment. The
  // card was written last and still comes first, because the search starts at the board.
  await lookFor(page, 'high', '1 of 3')
  const board = page.locator('.beat-board')
  await expect(board).toBeVisible()
  await keyboard.press('Enter')
  await expect(counter(page)).toHaveText('2 of 3')
  // The second match lies in the script, so the board has to make way for it.
  await expect(board).toHaveCount(0)
  await keyboard.press('Enter')
  await expect(counter(page)).toHaveText('3 of 3')
  await expect(page.getByRole('region', { name: 'Comment thread' }).locator('.found-now')).toHaveText('high')
  await keyboard.press('Enter')
  // Behind the last match it starts over, and the field has kept the keyboard all the way across
  // board, script and comment.
  await expect(counter(page)).toHaveText('1 of 3')
  await expect(field(page)).toBeFocused()
})

test('the panel lies over no match and over no caret, however low the window is', async ({ browser, baseURL }) => {
  let draftId = ''
  const page = await signUp(browser, baseURL!, 'ida', async (account) => {
    // Every sixth line, from 0 to 54, gets a gull, which makes ten matches spread over sixty
    // lines. The numbers also make each of these lines unique, so that "Gull 0." can be clicked
    // later.
    const lines = Array.from({ length: 60 }, (_, line) => ['action', line % 6 ? 'Rain.' : `Gull ${line}.`] as const)
    ;({ draftId } = await writtenScript(account, lines))
  })
  // The lower edge of an element, measured from the top of the window. The element has to be
  // visible, since there is no box otherwise.
  const bottom = (place: Locator) => place.boundingBox().then((box) => box!.y + box!.height)
  for (const [width, height] of [
    [1440, 900],
    [720, 450],
  ] as const) {
    await page.setViewportSize({ width, height })
    await page.goto(`/drafts/${draftId}`)
    await paragraphs(page).first().waitFor()
    await lookFor(page, 'gull', '1 of 10')
    for (let match = 1; match <= 10; match++) {
      await expect(counter(page)).toHaveText(`${match} of 10`)
      const found = page.locator('#page-text-area .found-now')
      // More than fifteen pixels must lie between the lower edge of the panel and that of the
      // match. The poll allows for the scrolling; after it the match must also end above the
      // bottom of the window.
      await expect.poll(async () => (await bottom(found)) - (await bottom(panel(page)))).toBeGreaterThan(15)
      expect(await bottom(found)).toBeLessThan(height)
      await page.keyboard.press('Enter')
    }
    await page.locator('#page-text-area .paragraph-text', { hasText: 'Gull 0.' }).click()
    await page.keyboard.press('Control+End')
    // Moving up from the end with the panel still open brings the caret towards the panel's edge.
    // The paragraph being written in has to keep the same distance as a match.
    for (let line = 0; line < 30; line++) await page.keyboard.press('ArrowUp')
    const written = page.locator('#page-text-area [contenteditable=true]')
    await expect.poll(async () => (await bottom(written)) - (await bottom(panel(page)))).toBeGreaterThan(15)
  }
})
