/*
 * Writes text the way input methods, dead keys and phones do, and checks that the script receives
 * it once and in the right place. Playwright's keyboard can't hold a composition open, so the
 * tests speak to the browser through a DevTools session, which exists in Chromium only.
 * `startWriting` or `writeTwoLines` prepares the sheet and returns that session; `compose` then
 * replaces the unfinished text as often as needed and `commit` settles it. Ordinary keys, undo and
 * changes from others are mixed in between, since those are the moments at which composed text
 * could be lost or doubled.
 */
import { type CDPSession, devices, expect, type Page, test } from '@playwright/test'
import { event } from '#page/core/types'
import { send } from '../send'
import { caret, openSheet, orderOf, paragraphText, written } from './sheet'

/** Text on its way to becoming another, as input methods, dead keys and phones write it. */
const compose = async (keyboard: CDPSession, text: string) =>
  keyboard.send('Input.imeSetComposition', { text, selectionStart: text.length, selectionEnd: text.length })

/**
 * Puts the final text in the place of an open composition; with none open it inserts the text at
 * the caret, as an emoji picker does.
 */
const commit = (keyboard: CDPSession, text: string) => keyboard.send('Input.insertText', { text })

/**
 * Leaves a scene heading and an action reading "Rain ", with the caret behind the space. The
 * session belongs to this page, so its input arrives where the keyboard's does.
 */
async function startWriting(page: Page): Promise<CDPSession> {
  await openSheet(page)
  await page.locator('.paragraph-text').click()
  await page.keyboard.type('Int. Hall')
  await page.keyboard.press('Enter')
  await page.keyboard.type('Rain ')
  return page.context().newCDPSession(page)
}

/**
 * Ends with the actions "Rain falls." and "Night." below the heading and the caret behind
 * "Night.".
 */
async function writeTwoLines(page: Page): Promise<CDPSession> {
  const keyboard = await startWriting(page)
  await page.keyboard.type('falls.')
  await page.keyboard.press('Enter')
  await page.keyboard.type('Night.')
  return keyboard
}

test('composed text arrives once, whatever it went through', async ({ page }) => {
  const keyboard = await startWriting(page)
  // Each call replaces the one before, so the five stages must leave nothing behind; if they added
  // up, the line would hold "kか" and so on in front of the final word.
  for (const text of ['k', 'か', 'かn', 'かんj', 'かんじ']) await compose(keyboard, text)
  await commit(keyboard, '漢字')
  await compose(keyboard, '´')
  await commit(keyboard, 'é')
  // No composition comes before this one. The emoji consists of several code points held together
  // by a joiner, which must not be torn apart.
  await commit(keyboard, '👩‍🚀')
  await page.keyboard.type(' ok')
  await expect.poll(() => written(page)).toEqual(['scene: Int. Hall', 'action: Rain 漢字é👩‍🚀 ok'])
})

test('a word is composed in front of letters of another width, where others were deleted', async ({ page }) => {
  const keyboard = await startWriting(page)
  await page.keyboard.press('Enter')
  for (const text of ['に', 'にほん']) await compose(keyboard, text)
  await commit(keyboard, '日本')
  // Two steps bring the caret in front of both letters of the word just committed, to the start of
  // the paragraph.
  await page.keyboard.press('ArrowLeft')
  await page.keyboard.press('ArrowLeft')
  // Each Latin letter is typed and deleted again, so the text is unchanged but the place where the
  // next word is composed has just been edited twice.
  for (const letter of 'gb') {
    await page.keyboard.press(letter)
    await page.keyboard.press('Backspace')
  }
  for (const text of ['k', 'か', 'かn', 'かんj', 'かんじ']) await compose(keyboard, text)
  await commit(keyboard, '漢字')
  await expect.poll(() => written(page)).toEqual(['scene: Int. Hall', 'action: Rain ', 'action: 漢字日本'])
})

test('a composed word stays, however soon Enter or a press elsewhere follows', async ({ page }) => {
  const keyboard = await startWriting(page)
  // Not awaited, so Enter is sent while the page may still be busy with the composition. Commands
  // of one session go out in order, hence the word still comes before the key.
  void compose(keyboard, 'かん')
  void commit(keyboard, '漢字')
  await keyboard.send('Input.dispatchKeyEvent', {
    type: 'keyDown',
    key: 'Enter',
    windowsVirtualKeyCode: 13,
    text: '\r',
  })
  // The same haste with a click: the press in the first paragraph takes the caret away right
  // behind the commit, and the word must stay in the paragraph where it was composed.
  void compose(keyboard, 'かん')
  void commit(keyboard, '缶')
  await page.locator('.paragraph-text').first().click()
  await expect.poll(() => written(page)).toEqual(['scene: Int. Hall', 'action: Rain 漢字', 'action: 缶'])
})

test('text composed over whole selected paragraphs takes their place', async ({ page }) => {
  const keyboard = await writeTwoLines(page)
  await page.keyboard.press('Enter')
  await page.keyboard.type('Wind.')
  await page.keyboard.press('ArrowUp')
  await page.keyboard.press('End')
  // 11 and 6 letters make 17 steps. The break between two paragraphs takes no step of its own, so
  // this count reaches exactly from the end of "Night." to the start of "Rain falls.".
  for (let step = 0; step < 'Rain falls.Night.'.length; step++) await page.keyboard.press('Shift+ArrowLeft')
  await compose(keyboard, 'かん')
  await compose(keyboard, 'かんじ')
  await commit(keyboard, '漢字')
  await page.keyboard.type(' ok')
  await expect.poll(() => written(page)).toEqual(['scene: Int. Hall', 'action: 漢字 ok', 'action: Wind.'])
  // A single undo covers the removed paragraphs, the composed word and the " ok" typed behind it.
  await send(page, event('undo'))
  await expect
    .poll(() => written(page))
    .toEqual(['scene: Int. Hall', 'action: Rain falls.', 'action: Night.', 'action: Wind.'])
})

test('undo takes back in one what was composed over paragraphs selected from the first to the last', async ({
  page,
}) => {
  const keyboard = await writeTwoLines(page)
  await page.keyboard.press('ArrowUp')
  await page.keyboard.press('Home')
  // The same 17 steps as a selection made forwards, so that its moving end lies in the last
  // paragraph and not in the first.
  for (let step = 0; step < 'Rain falls.Night.'.length; step++) await page.keyboard.press('Shift+ArrowRight')
  for (const text of ['k', 'か', 'かん']) await compose(keyboard, text)
  await commit(keyboard, '缶')
  await expect.poll(() => written(page)).toEqual(['scene: Int. Hall', 'action: 缶'])
  await send(page, event('undo'))
  await expect.poll(() => written(page)).toEqual(['scene: Int. Hall', 'action: Rain falls.', 'action: Night.'])
})

test('the caret stands behind what is composed over the ends of two paragraphs, from its first letter', async ({
  page,
}) => {
  const keyboard = await writeTwoLines(page)
  await page.keyboard.press('Home')
  // From the start of "Night." the first step already takes the full stop of the line above. Three
  // steps select "ls." and leave "Rain fal".
  for (let step = 0; step < 3; step++) await page.keyboard.press('Shift+ArrowLeft')
  await compose(keyboard, 'か')
  // Reads the browser's own selection, not the editor's state: the text of the caret's node up to
  // the caret. It is asked before the commit, as the caret has to be right while the first letter
  // is still being composed.
  const before = () =>
    page.evaluate(() => {
      const { anchorNode, anchorOffset } = getSelection()!
      return anchorNode?.textContent?.slice(0, anchorOffset)
    })
  await expect.poll(before).toBe('Rain falか')
  await commit(keyboard, '蚊')
  await expect.poll(() => written(page)).toEqual(['scene: Int. Hall', 'action: Rain fal蚊Night.'])
})

test('keys that belong to the input method do nothing else', async ({ page }) => {
  const keyboard = await startWriting(page)
  await compose(keyboard, 'かん')
  // Browsers report key code 229 for a key that the input method handles itself. Were Enter taken
  // at its name here, a third paragraph would appear and the count below would not be 2.
  for (const key of ['Enter', 'ArrowDown', 'Tab'])
    await keyboard.send('Input.dispatchKeyEvent', { type: 'rawKeyDown', key, code: key, windowsVirtualKeyCode: 229 })
  expect((await orderOf(page)).length).toBe(2)
  await commit(keyboard, '缶')
  await expect.poll(() => written(page)).toEqual(['scene: Int. Hall', 'action: Rain 缶'])
  // With the composition over, the same key counts again and begins the third paragraph.
  await page.keyboard.press('Enter')
  await expect.poll(() => written(page).then((all) => all.length)).toBe(3)
})

test('a phone that names no keys begins and joins paragraphs', async ({ page }) => {
  const keyboard = await startWriting(page)
  // The key has no usable name; `commands` makes the browser carry out the editing action itself.
  // The page therefore has to act on the input and can't go by the key.
  const press = (command: string) =>
    keyboard.send('Input.dispatchKeyEvent', {
      type: 'rawKeyDown',
      key: 'Unidentified',
      windowsVirtualKeyCode: 229,
      commands: [command],
    })
  await compose(keyboard, 'falls.')
  await commit(keyboard, 'falls.')
  await press('insertNewline')
  await compose(keyboard, 'W')
  await commit(keyboard, 'W')
  await expect.poll(() => written(page)).toEqual(['scene: Int. Hall', 'action: Rain falls.', 'action: W'])
  // The first deletion takes the "W" and the second joins the empty paragraph to the one above.
  // The "!" committed afterwards shows that the caret went along to the end of that line.
  await press('deleteBackward')
  await press('deleteBackward')
  await expect.poll(() => written(page)).toEqual(['scene: Int. Hall', 'action: Rain falls.'])
  await commit(keyboard, '!')
  await expect.poll(() => written(page).then((all) => all[1])).toBe('action: Rain falls.!')
})

test('on Android, Enter right after Backspace leaves the text whole', async ({ browser, baseURL }) => {
  // `defaultBrowserType` is an entry for the test configuration and no option of a context, so it
  // is taken out. A context made by hand also has to be given the base URL.
  const { defaultBrowserType: _, ...phone } = devices['Pixel 7']
  const page = await (await browser.newContext({ ...phone, baseURL: baseURL! })).newPage()
  await openSheet(page)
  await page.locator('.paragraph-text').tap()
  await page.keyboard.type('Int. Hall')
  for (const word of ['Rain', 'Wind', 'Snow']) {
    await page.keyboard.press('Enter')
    await page.keyboard.type(word)
    // Empties the word letter by letter; one more letter is then typed and deleted so that Enter
    // follows a Backspace at once. That Enter meets an empty paragraph and must add none, or the
    // list below would have gaps.
    for (const _letter of word) await page.keyboard.press('Backspace')
    await page.keyboard.type('x')
    await page.keyboard.press('Backspace')
    await page.keyboard.press('Enter')
    await page.keyboard.press('Escape')
    await page.keyboard.type(`${word}.`)
  }
  await expect
    .poll(() => written(page))
    .toEqual(['scene: Int. Hall', 'action: Rain.', 'action: Wind.', 'action: Snow.'])
})

test('others may write around what is being composed, and undo takes it back in one', async ({ page }) => {
  const keyboard = await startWriting(page)
  await page.keyboard.type('falls')
  const [, id] = await orderOf(page)
  // Plays another writer by sending the change straight into the page, without touching focus or
  // selection.
  const remote = (pos: number, insert: string) =>
    send(page, event('change-content', { id: id!, textOps: [{ pos, insert }] }))
  await send(page, event('focus-paragraph', { paragraphId: id, offset: 5 }))
  await compose(keyboard, 'にほ')
  await remote(0, 'Hard ')
  // "Hard Rain falls" has 15 letters, so this is its end. The position doesn't count the two
  // letters being composed; with them, 15 would fall inside "falls".
  await remote(15, ' now')
  await compose(keyboard, 'にほん')
  await commit(keyboard, '日本')
  const action = () => written(page).then((all) => all[1])
  await expect.poll(action).toBe('action: Hard Rain 日本falls now')
  // The script's data and the drawn field are separate, so the field is read as well: a change
  // could reach one and be missing or doubled in the other.
  expect(await paragraphText(page, id!).textContent()).toBe('Hard Rain 日本falls now')
  // Takes back the composed word alone; "Hard " and " now" belong to others and stay.
  await send(page, event('undo'))
  await expect.poll(action).toBe('action: Hard Rain falls now')
})

test('a line that grows while it is composed wraps, and composing goes on', async ({ page }) => {
  const keyboard = await startWriting(page)
  await page.keyboard.type('and wind and rain and wind and rain and wind and rain an')
  let text = ''
  // Eleven compositions, each one letter longer, start right behind "an", which gives
  // "anhandwriting". The line wraps on the way, and the open composition has to outlive that.
  for (const letter of 'handwriting') await compose(keyboard, (text += letter))
  await commit(keyboard, 'handwriting')
  await page.keyboard.type(' goes on.')
  await expect
    .poll(() => written(page).then((all) => all[1]))
    .toBe('action: Rain and wind and rain and wind and rain and wind and rain anhandwriting goes on.')
})

test('edits of others enter the field that is typed in, without an echo', async ({ page }) => {
  await startWriting(page)
  const [, id] = await orderOf(page)
  await page.keyboard.type('falls')
  // Paragraph 1, offset 10, the end of "Rain falls". The changes below are placed against that
  // text, so they must wait until it has arrived.
  await expect.poll(() => caret(page)).toEqual([1, 10])
  const remote = (pos: number, insert: string) =>
    send(page, event('change-content', { id: id!, textOps: [{ pos, insert }] }))
  await remote(0, 'Hard ')
  // The first change moves the caret from 10 to 15, and this one inserts exactly there. The caret
  // stays in front of it, which is why "!" ends up between "falls" and " now".
  await remote(15, ' now')
  await page.keyboard.type('!')
  await expect.poll(() => written(page).then((all) => all[1])).toBe('action: Hard Rain falls! now')
  expect(await paragraphText(page, id!).textContent()).toBe('Hard Rain falls! now')
})
