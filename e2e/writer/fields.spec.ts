/*
 * Checks corrections and input method compositions in the middle of text fields, first alone in
 * the title of a new script, then in three settings fields that two people have open together. The
 * helpers build on each other: select places the caret, compose plays an input method, and correct
 * uses both to reach one known text. From that text the shared steps go on to a colleague's edit,
 * undo and redo.
 */
import { expect, type Locator, type Page, test } from '@playwright/test'
import { invited, newScript, settled, signUp } from '../people'

/**
 * Selects from the first occurrence of the word, which must be in the value. A length of 0 gives a
 * bare caret before it.
 */
async function select(field: Locator, word: string, length = word.length) {
  // The click gives the field its focus but also sets a caret, so the range has to be set
  // afterwards.
  await field.click()
  await field.evaluate(
    (element, [word, length]) => {
      const input = element as HTMLInputElement
      const place = input.value.indexOf(word)
      input.setSelectionRange(place, place + length)
    },
    [word, length] as const,
  )
}

/** As an input method for Japanese does it. */
async function compose(page: Page, steps: readonly string[], word: string) {
  // Ordinary key presses start no composition; the DevTools protocol does, and only Chromium
  // browsers offer it.
  const keyboard = await page.context().newCDPSession(page)
  for (const text of steps)
    await keyboard.send('Input.imeSetComposition', { text, selectionStart: text.length, selectionEnd: text.length })
  // Ends the composition: the word takes the place of the last step's text.
  await keyboard.send('Input.insertText', { text: word })
}

/** Corrects a word in the middle of "The Sea Road", and composes one there. */
async function correct(page: Page, field: Locator) {
  // "Road" starts at 8 in "The Sea Road", so "Old " goes in there, and the composed word lands
  // between it and "Road".
  await select(field, 'Road', 0)
  await page.keyboard.type('Old ')
  await compose(page, ['t', 'と', 'とう', 'とうだ', 'とうだい'], '灯台')
  await expect(field).toHaveValue('The Sea Old 灯台Road')
}

test('a word is corrected and composed in the middle of a field, and others write there meanwhile', async ({
  browser,
  baseURL,
}) => {
  const ida = await signUp(browser, baseURL!)
  await ida.getByRole('button', { name: 'Start a new script' }).click()
  const title = ida.getByLabel('Title', { exact: true })
  await title.fill('The Sea Road')
  await correct(ida, title)
  await ida.keyboard.press('ControlOrMeta+z')
  await expect(title).toHaveValue('The Sea Road')
  await ida.keyboard.press('Escape')
  await newScript(ida, 'The Sea Road')
  await settled(ida)

  const sam = await invited(browser, baseURL!, ida)
  for (const page of [ida, sam]) {
    await page.keyboard.press('ControlOrMeta+,')
    await page.getByRole('dialog').getByRole('tab', { name: 'Document' }).click()
  }
  const places = [
    ['Document Info', 'Logline'],
    ['Title Page', 'Author'],
    ['Title Page', 'Contact details'],
  ] as const
  for (const [name, label] of places)
    await test.step(label, async () => {
      const [own, theirs] = [ida, sam].map((page) => page.getByRole('dialog').getByRole('textbox', { name: label }))
      for (const page of [ida, sam]) {
        const dialog = page.getByRole('dialog')
        await dialog.getByRole('button', { name, exact: true }).click()
        if (label === 'Contact details') await dialog.getByRole('button', { name: label, exact: true }).click()
      }
      await own!.fill('The Sea Road')
      await expect(theirs!).toHaveValue('The Sea Road')
      await correct(ida, own!)
      // Sam's longer word stands before Ida's caret, which must move from 14 to 15. Her next space
      // shows whether it did: it belongs between the composed word and "Road".
      await select(theirs!, 'Sea')
      await sam.keyboard.type('Salt')
      await expect(own!).toHaveValue('The Salt Old 灯台Road')
      await ida.keyboard.type(' ')
      for (const field of [own!, theirs!]) await expect(field).toHaveValue('The Salt Old 灯台 Road')
      // Undo takes back Ida's space alone; Sam's "Salt" has to stay, though it was typed in the
      // same field.
      await ida.keyboard.press('ControlOrMeta+z')
      for (const field of [own!, theirs!]) await expect(field).toHaveValue('The Salt Old 灯台Road')
      await ida.keyboard.press('ControlOrMeta+Shift+z')
      for (const field of [own!, theirs!]) await expect(field).toHaveValue('The Salt Old 灯台 Road')
    })
})
