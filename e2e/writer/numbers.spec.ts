/*
 * Checks that composing over a selection with a numbered scene in it asks before the number goes.
 * The script is posted ready-made, with its scene numbers and page lock, and opened by its
 * address. One composition is cancelled and must change nothing; a second is confirmed and must
 * replace the whole selection.
 */
import { expect, test } from '@playwright/test'
import { newDocument, newParagraph } from '#domain/document'
import type { CreateScriptAnswer } from '#protocol'
import { paragraphs, signUp } from '../people'
import { keys, script } from './writing'

test('a composed word takes no scene number away without a question', async ({ browser, baseURL }) => {
  const lines = [
    newParagraph('scene', { content: { text: 'INT. HALL - DAY' }, sceneNumber: { number: 1 } }),
    newParagraph('action', { content: { text: 'Rain.' } }),
    newParagraph('scene', { content: { text: 'EXT. YARD - DAY' }, sceneNumber: { number: 2 } }),
    newParagraph('action', { content: { text: 'Wind.' } }),
  ]
  const document = { ...newDocument('velmorapro', lines), pageLock: { lockCount: 1 } }
  let address = ''
  // The callback posts the script with the new account and sets the address, which is therefore
  // known once signUp has returned.
  const page = await signUp(browser, baseURL!, 'ida', async (account) => {
    const asked = { edition: 'velmorapro', meta: { title: 'Slack Water' }, document }
    address = `/drafts/${(await account.post<CreateScriptAnswer>('/scripts', asked)).draftId}`
  })
  await page.goto(address)
  await paragraphs(page).nth(1).click()
  const before = await script(page)
  // The selection runs from before the full stop of "Rain." to the end of "Wind.", so it takes in
  // the whole second scene.
  await keys(page, 'End', 'ArrowLeft', 'Shift+ArrowDown', 'Shift+ArrowDown', 'Shift+End')

  const input = await page.context().newCDPSession(page)
  const compose = async (...steps: string[]) => {
    for (const text of steps)
      await input.send('Input.imeSetComposition', { text, selectionStart: text.length, selectionEnd: text.length })
  }
  const question = page.getByRole('dialog', { name: 'Remove scene number 2' })
  await compose('´')
  await input.send('Input.insertText', { text: 'é' })
  await question.getByRole('button', { name: 'Cancel' }).click()
  expect(await script(page)).toEqual(before)
  // The selection is not made again: after Cancel, focus and selection must both come back for the
  // next composition to replace the same text.
  await page.locator('#page-text-area [contenteditable=true]:focus').waitFor()
  await compose('´', '´´')
  await input.send('Input.insertText', { text: 'é' })
  await question.getByRole('button', { name: 'Remove' }).click()
  await expect.poll(() => script(page)).toEqual(['scene: INT. HALL - DAY', 'action: Rainé'])
  // The caret must stand right behind the composed letter, so plain typing continues the word.
  await keys(page, 'tés')
  await expect.poll(() => script(page)).toEqual(['scene: INT. HALL - DAY', 'action: Rainétés'])
})
