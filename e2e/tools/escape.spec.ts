/*
 * Checks where the keyboard is after panels, views and comments have opened or closed. Much of the
 * proof lies in typing without a click first: if the focus were lost, the letters wouldn't arrive
 * in the paragraph that is compared afterwards. The order of the Escape presses matters, since
 * each one may undo just one thing.
 */
import { expect, test } from '@playwright/test'
import { newScript, paragraphs, signUp } from '../people'
import { runCommand } from './writing-tools'

test('Escape closes one thing after the other, and the keyboard stays with the text', async ({ browser, baseURL }) => {
  const page = await signUp(browser, baseURL!)
  await newScript(page, 'Slack Water')
  const { keyboard } = page
  for (const line of ['INT. HALL - NIGHT', 'Rain falls.', 'INT. KITCHEN - DAY']) {
    await keyboard.type(line)
    await keyboard.press('Enter')
  }
  await keyboard.type('Mara waits')
  await runCommand(page, 'Focus on scene')
  // The second heading and the line being written; the two paragraphs of the first scene are
  // hidden.
  await expect(paragraphs(page)).toHaveCount(2)
  await keyboard.press('Control+Alt+KeyH')
  const panel = page.getByRole('region', { name: 'Paragraph' })
  const walk = page.getByRole('region', { name: 'Spellcheck' })
  await expect(panel).toBeVisible()
  await runCommand(page, 'Check spelling')
  await expect(walk).toBeVisible()

  // Last opened, first closed: the spelling check goes, then the paragraph panel, and only the
  // third Escape ends the focus on the scene. The checks in between make sure that no press takes
  // two of them.
  await keyboard.press('Escape')
  await expect(walk).toHaveCount(0)
  await expect(panel).toBeVisible()
  await keyboard.press('Escape')
  await expect(panel).toHaveCount(0)
  await expect(paragraphs(page)).toHaveCount(2)
  await keyboard.press('Escape')
  await expect(paragraphs(page)).toHaveCount(4)
  await keyboard.type('.')
  await expect(paragraphs(page).last()).toHaveText('Mara waits.')
})

test('a panel that a key opened has the keyboard, and Escape gives it back to the text', async ({
  browser,
  baseURL,
}) => {
  const page = await signUp(browser, baseURL!)
  await newScript(page, 'Slack Water')
  const { keyboard } = page
  await keyboard.type('INT. HALL - NIGHT')
  await keyboard.press('Control+Alt+2')
  await expect(page.getByRole('tab', { name: 'Contents' })).toBeFocused()
  await runCommand(page, 'Pin / unpin left sidebar')
  // The pin was toggled in between, so the key has to work with the sidebar in either state.
  await keyboard.press('Control+Alt+2')
  await expect(page.getByRole('tab', { name: 'Contents' })).toBeFocused()
  await keyboard.press('Escape')
  await keyboard.type(', LATE')
  await expect(paragraphs(page)).toHaveText(['INT. HALL - NIGHT, LATE'])
})

test('the keyboard begins in the view that a command brings, and stays beside what is deleted', async ({
  browser,
  baseURL,
}) => {
  const page = await signUp(browser, baseURL!)
  await newScript(page, 'Slack Water')
  await page.keyboard.type('INT. HALL - NIGHT')
  await runCommand(page, 'Next view')
  await expect(page.getByRole('main', { name: 'Beats' })).toBeFocused()
  await runCommand(page, 'Previous view')
  await page.keyboard.type(', LATE')
  await expect(paragraphs(page)).toHaveText(['INT. HALL - NIGHT, LATE'])

  // Of two comments one goes away, and with it the button that had the keyboard.
  const comments = page.getByRole('tabpanel', { name: 'Comments' })
  const list = comments.getByTestId('virtuoso-item-list')
  for (const text of ['Too slow?', 'Too late?']) {
    await runCommand(page, 'New global comment')
    await page.keyboard.type(text)
    await page.keyboard.press('Control+Enter')
    await expect(list.getByText(text)).toBeVisible()
  }
  // `press` puts the focus on the button before it sends the key, so the keyboard really is where
  // something is about to vanish.
  await list.getByRole('button', { name: 'More', exact: true }).first().press('Enter')
  await page.getByRole('menuitem', { name: 'Delete' }).press('Enter')
  await expect(list.getByText(/^Too /)).toHaveCount(1)
  // Any visible element among the comments will do; what mustn't happen is that the focus falls
  // out of the panel.
  await expect(comments.locator(':focus')).toBeVisible()

  await runCommand(page, 'Return to desk')
  await page.waitForURL('**/desk**')
  await expect(page.getByRole('main')).toBeFocused()
})
