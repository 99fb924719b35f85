/*
 * Tests the spellchecker where it meets somebody's typing: underlines and their menu, words
 * composed through an input method over marked text, and a notice that opens while letters are
 * still coming in. The tests compare the paragraphs' full text, so a lost, doubled or misplaced
 * letter makes them fail.
 */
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
  // Enter takes the first suggestion.
  await page.getByRole('button', { name: 'the', exact: true }).and(page.locator(':focus')).waitFor()
  await keyboard.press('Enter')
  await expect(paragraphs(page).nth(1)).toHaveText('Nobody in Elmsdorf wiats for the grimpel. ')
  await wrong.getByText('grimpel').click({ button: 'right' })
  await page.getByRole('button', { name: 'Learn spelling' }).click()
  await expect(wrong).toHaveText(['wiats'])
  await settled(page)
  await page.reload()
  // "wiats" must still be marked after the reload. That shows the check has run, so the absence of
  // "grimpel" means it was really learnt.
  await expect(wrong).toHaveText(['wiats'])
  await page.context().close()
})

/**
 * From the end of the typed text the caret goes "back" steps to the left, then "selected" more
 * with Shift held. In "Wiats. Rain", 5 steps pass " Rain" and 6 more select "Wiats.", which leaves
 * "hello Rain".
 */
const composedOver = [
  { place: 'a misspelled word', typed: ['Wiats. Rain'], back: 5, selected: 6, left: ['hello Rain'] },
  {
    place: 'the ends of two paragraphs, behind a misspelled word',
    typed: ['The wiatsab', 'Rain falls.'],
    back: 11,
    selected: 2,
    left: ['The wiatshelloRain falls.'],
  },
]
for (const { place, typed, back, selected, left } of composedOver)
  test(`a word is composed in the place of ${place}`, async ({ browser, baseURL }) => {
    const page = await signUp(browser, baseURL!)
    await newScript(page, 'Elmsdorf')
    const { keyboard } = page
    await keyboard.type('int. hall')
    for (const line of typed) {
      await keyboard.press('Enter')
      await keyboard.type(line)
    }
    // The underline has to be there first, since composing over marked text is what is tested.
    await expect(page.locator('.misspelled')).toHaveCount(1)
    for (let count = 0; count < back; count++) await keyboard.press('ArrowLeft')
    for (let count = 0; count < selected; count++) await keyboard.press('Shift+ArrowLeft')
    // Playwright's keyboard doesn't compose, so the input goes through the DevTools protocol,
    // which ties this test to Chromium. Each call replaces the unfinished word, from "h" to
    // "hello", and insertText then settles it.
    const input = await page.context().newCDPSession(page)
    for (const text of ['h', 'he', 'hello'])
      await input.send('Input.imeSetComposition', { text, selectionStart: text.length, selectionEnd: text.length })
    await input.send('Input.insertText', { text: 'hello' })
    await expect(paragraphs(page)).toHaveText(['Int. hall', ...left], { ignoreCase: true })
    await page.context().close()
  })

test('what opens by itself takes no letter from somebody who writes', async ({ browser, baseURL }) => {
  const page = await signUp(browser, baseURL!)
  await newScript(page, 'Ailleurs')
  await page.context().grantPermissions(['clipboard-read', 'clipboard-write'])
  const line = 'Personne ne connaissait cette vieille maison abandonnée derrière la gare.'
  // 120 French paragraphs with blank lines between them supply far more unknown words than the
  // checker puts up with in its present language.
  await page.evaluate((text) => navigator.clipboard.writeText(text), Array(120).fill(line).join('\n\n'))
  await page.keyboard.press('Control+v')
  await page.keyboard.press('Enter')
  const notice = page.getByRole('dialog', { name: 'Spellcheck found too many errors.' })
  let written = ''
  // At least 60 rounds are typed, about seven seconds at 40 ms a key, and more until the notice is
  // visible. It therefore opens amid the typing, and "written" records exactly what must have
  // arrived.
  for (let count = 0; count < 60 || !(await notice.isVisible()); count++) {
    await page.keyboard.type('on ', { delay: 40 })
    written += 'on '
  }
  // The notice is open by now, and these letters must still reach the script.
  await page.keyboard.type('and on.')
  await expect(paragraphs(page).last()).toHaveText(`${written}and on.`, { ignoreCase: true })
  await notice.getByRole('combobox').click()
  await page.getByRole('option', { name: 'French' }).click()
  await notice.getByRole('button', { name: 'Retry with French' }).click()
  await expect(notice).toBeHidden()
})
