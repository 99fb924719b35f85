/*
 * Follows text out of the script into the stash and back: by button, by dragging, by a second page
 * and by omitting a whole scene. Most tests start from the same four-paragraph scene and compare
 * the entire script after a step, so text that is lost, doubled or out of order shows at once.
 * Locators for the items are looked up anew at each use and so survive an item's leaving and
 * returning.
 */
import { expect, test } from '@playwright/test'
import { elsewhere, newScript, paragraphs, settled, signUp } from '../people'
import { chooseInMenu, expectScript, scene, typeScene } from './writing-tools'

test('what is cut to the stash is kept, worked on, and returned to its place', async ({ browser, baseURL }) => {
  const page = await signUp(browser, baseURL!)
  await newScript(page, 'Slack Water')
  await typeScene(page)

  await paragraphs(page).nth(1).click()
  await page.keyboard.press('Home')
  // From the start of the second paragraph, two steps down select it and the third, so the first
  // and the last remain.
  await page.keyboard.press('Shift+ArrowDown')
  await page.keyboard.press('Shift+ArrowDown')
  await page.getByRole('button', { name: 'Stash', exact: true }).click()
  const question = page.getByRole('dialog', { name: 'Choose a title' })
  // The title is left empty, which is why the item is called "Untitled stash" below.
  await question.getByLabel('Title').press('Enter')
  await expectScript(page, [scene[0], scene[3]])

  await page.getByRole('tab', { name: 'Stash 1' }).click()
  const item = page.getByRole('article', { name: 'Untitled stash' })
  const title = item.getByLabel('Title')
  // A title of blanks alone counts as none and is emptied when the field is left.
  await title.fill('   ')
  await title.blur()
  await expect(title).toHaveValue('')
  await title.fill('The office')
  await title.press('Enter')
  await page.getByRole('article', { name: 'The office' }).getByText('One room').click()
  await page.keyboard.type(' varga')
  await page.getByRole('button', { name: 'Return stash to script' }).click()
  // What was typed in the stash comes back with the text: the third paragraph now reads "ines
  // varga".
  await expectScript(page, [scene[0], scene[1], 'ines varga', scene[3]])
  await expect(page.getByText('The stash is a place for discarded text')).toBeVisible()
})

test('what somebody else returns to the script stays there, with all that is typed in it meanwhile', async ({
  browser,
  baseURL,
}) => {
  const page = await signUp(browser, baseURL!)
  await newScript(page, 'Slack Water')
  await typeScene(page)
  await paragraphs(page).nth(1).click()
  await page.keyboard.press('Home')
  await page.keyboard.press('Shift+End')
  await page.getByRole('button', { name: 'Stash', exact: true }).click()
  await page.getByRole('tab', { name: 'Stash 1' }).click()
  await settled(page)
  const other = await elsewhere(browser, page)
  await other.getByRole('tab', { name: 'Stash 1' }).click()
  await other.getByRole('article').getByText('One room').click()
  await page.getByRole('article').getByText('One room').click()
  await page.keyboard.press('End')
  const typed = ' And then there is nobody left who could tell.'
  // The promise is kept rather than awaited, so the other page can act during the typing. 46
  // characters at 60 ms each leave nearly three seconds for it.
  const typing = page.keyboard.type(typed, { delay: 60 })
  // Seeing the first word on the other page proves that typing has begun and is being passed on,
  // so the return falls in the middle of the sentence.
  await other.getByText('window. And').first().waitFor()
  await other.getByRole('button', { name: 'Return stash to script' }).click()
  // The last letters must be sent before the scripts are compared.
  await typing
  const expected = [scene[0], `${scene[1]}${typed}`, scene[2], scene[3]]
  for (const each of [page, other]) await expectScript(each, expected)
})

test('two who speak at once are shown whole on their card', async ({ browser, baseURL }) => {
  const page = await signUp(browser, baseURL!)
  await newScript(page, 'Slack Water')
  await typeScene(page)
  await page.keyboard.press('Enter')
  await page.keyboard.press('Control+3')
  await page.keyboard.type('tomas')
  await page.keyboard.press('Enter')
  await page.keyboard.type('Not tonight.')
  await page.keyboard.press('Control+Alt+U')
  const speeches = ['ines', scene[3], 'tomas', 'Not tonight.']
  // Putting the two speeches side by side leaves their paragraphs in the order in which they were
  // typed.
  await expectScript(page, [scene[0], scene[1], ...speeches])
  await paragraphs(page).nth(1).click()
  await page.keyboard.press('Home')
  await page.keyboard.press('Shift+ArrowDown')
  await page.keyboard.press('Shift+ArrowDown')
  await page.getByRole('button', { name: 'Stash', exact: true }).click()
  await page.getByRole('dialog', { name: 'Choose a title' }).getByLabel('Title').press('Enter')
  await page.getByRole('tab', { name: 'Stash 1' }).click()
  // The selection began at the paragraph above the speeches. Both names and both lines must be on
  // the card, not just one speaker's half.
  for (const text of speeches) await expect(page.getByRole('article').getByText(text)).toBeVisible()
})

test('an item is dragged to wherever it belongs now', async ({ browser, baseURL }) => {
  const page = await signUp(browser, baseURL!)
  await newScript(page, 'Slack Water')
  await typeScene(page)
  await paragraphs(page).nth(1).click()
  await page.keyboard.press('Home')
  await page.keyboard.press('Shift+End')
  await page.getByRole('button', { name: 'Stash', exact: true }).click()
  await page.getByRole('tab', { name: 'Stash 1' }).click()
  await page.getByRole('article').dragTo(paragraphs(page).last(), { targetPosition: { x: 20, y: 14 } })
  // The paragraph was cut from second place but lands behind the last one, where it was dropped.
  // The place it came from has no say here.
  await expectScript(page, [scene[0], scene[2], scene[3], scene[1]])
})

test('an omitted scene leaves a line with its number, and comes back to it', async ({ browser, baseURL }) => {
  const page = await signUp(browser, baseURL!)
  await newScript(page, 'Slack Water')
  await typeScene(page)
  await paragraphs(page).first().click({ button: 'right' })
  await page.getByRole('menuitem', { name: 'Omit Scene', exact: true }).click()
  // One line stands in for all four paragraphs, heading included.
  await expectScript(page, ['OMITTED'])
  await page.getByRole('tab', { name: 'Stash 1' }).click()
  const item = page.getByRole('article', { name: 'Omitted scene' })
  await item.getByRole('button', { name: 'Un-omit' }).click()
  await expectScript(page, scene)

  // Its text goes only after a question, and then there is nothing that could come back to the line.
  await chooseInMenu(page, 0, 'Omit Scene')
  // The same locator now finds the item of the second omission, as the first one went back into
  // the script.
  await item.getByRole('button', { name: 'Delete stash' }).click()
  await page.getByRole('dialog').getByRole('button', { name: 'Delete' }).click()
  await expect(item).toBeHidden()
  await expectScript(page, ['OMITTED'])
  await page.locator('#page-text-area .element-icon').click()
  // The menu must be open before the next check, because a count of zero would also be met by a
  // menu that hasn't appeared yet.
  await expect(page.getByRole('menuitem', { name: 'Copy link' })).toBeVisible()
  await expect(page.getByRole('menuitem', { name: /omit/i })).toHaveCount(0)
})
