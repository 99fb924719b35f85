import { expect, type Page, test } from '@playwright/test'
import { type AppEvent, event } from '#page/core/types'
import { openScene, paragraphText, scene, written } from './sheet'

/*
 * What happens between two keys, when the page is busy: each test does in one go what else takes a slow machine.
 */

const { id } = scene[4]!

test.beforeEach(async ({ page }) => {
  await openScene(page)
  await paragraphText(page, id).click()
  await page.keyboard.press('End')
})

const line = (page: Page) => written(page).then((all) => all[4])

test('a text that is drawn anew keeps the letters that no one else knows yet, and the caret behind them', async ({
  page,
}) => {
  await page.evaluate(async () => {
    const { store, db } = window.system
    const { focusState } = db.ui
    const drawn = async () => {
      for (let turn = 0; turn < 20; turn++) await undefined
    }
    // The event loop finds that it has held the page for too long, each time that it looks.
    const clock = performance.now
    let time = 0
    performance.now = () => (time += 100)
    document.execCommand('insertText', false, ' In')
    await drawn()
    store.apply([{ path: ['ui', 'focusState'], set: undefined }])
    await drawn()
    store.apply([{ path: ['ui', 'focusState'], set: focusState }])
    await drawn()
    performance.now = clock
  })
  await page.keyboard.type(' vain.')
  await expect.poll(() => line(page)).toBe('action: She waits. In vain.')
})

test('a step by a word counts although the page draws before the browser tells of it', async ({ page }) => {
  await page.evaluate((paragraphId) => {
    getSelection()!.modify('move', 'backward', 'word')
    getSelection()!.modify('move', 'backward', 'word')
    window.system.components.fields.editor(paragraphId)!.update({ label: 'Another' })
  }, id)
  await page.keyboard.type('still ')
  await expect.poll(() => line(page)).toBe('action: She still waits.')
})

test('the caret stays behind a letter that was typed just before others write in front of it', async ({ page }) => {
  // Theirs begins with the same letter: the text alone doesn't say which of the two is whose.
  const theirs = event('change-content', { id, textOps: [{ pos: 10, insert: ' One window.' }] })
  await page.evaluate(async (arrived) => {
    document.execCommand('insertText', false, ' ')
    for (let turn = 0; turn < 20; turn++) await undefined
    window.system.dispatch(arrived as AppEvent)
  }, theirs)
  await expect.poll(() => line(page)).toBe('action: She waits. One window. ')
  await page.keyboard.type('No clock.')
  await expect.poll(() => line(page)).toBe('action: She waits. One window. No clock.')
})
