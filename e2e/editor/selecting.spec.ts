/*
 * Drives selections by keys, mouse and events, and checks them by what is marked, what is stored
 * and where the caret ends up. Each test starts from the five paragraphs of the short scene; those
 * that need a longer, empty or read-only sheet load the page again. A selection across paragraphs
 * is read from the marked elements, one within a read-only text from the browser itself. State is
 * mostly polled, because the page may still be working on a key when the press returns.
 */
import { expect, test } from '@playwright/test'
import { event } from '#page/core/types'
import { send } from '../send'
import { caret, openScene, openSheet, orderOf, paragraphText, scene, sceneAsWritten, written } from './sheet'

test.beforeEach(({ page }) => openScene(page))

/**
 * One entry for each marked piece, in document order, and an empty list when nothing is marked.
 */
const selectedText = (page: import('@playwright/test').Page) => page.locator('.page-text-selected').allTextContents()

test('Shift and arrows select over the edges of paragraphs, and back', async ({ page }) => {
  // Offset 5 lies behind "Rain ", so the anchor stands before "falls.".
  await send(page, event('focus-paragraph', { paragraphId: scene[1]!.id, offset: 5 }))
  await page.keyboard.press('Shift+ArrowDown')
  await expect.poll(() => selectedText(page)).toEqual(['falls.'])
  await page.keyboard.press('Shift+ArrowDown')
  await expect.poll(() => selectedText(page)).toEqual(['falls.', 'Ines'])
  await page.keyboard.press('Shift+ArrowUp')
  await page.keyboard.press('Shift+ArrowUp')
  await expect.poll(() => selectedText(page)).toEqual([])
  // The x lands at offset 5 and replaces nothing: the selection is gone and the caret is back at
  // its anchor.
  await page.keyboard.type('x')
  await expect.poll(async () => (await written(page))[1]).toBe('action: Rain xfalls.')
})

test('with Shift every key that moves the caret selects, over any number of paragraphs', async ({ page }) => {
  await send(page, event('focus-paragraph', { paragraphId: scene[1]!.id, offset: 5 }))
  // Each key goes on from the selection that the one before it left, so the order matters. The
  // anchor stays before "falls." throughout, which is why the last key turns the selection round
  // and marks "Rain " in front of it. A paragraph entered only at its start adds no entry, as
  // after Shift+Home.
  for (const [key, selected] of [
    ['Shift+ArrowDown', ['falls.']],
    ['Shift+End', ['falls.', 'Ines']],
    ['Control+Shift+ArrowRight', ['falls.', 'Ines', 'It']],
    ['Shift+Home', ['falls.', 'Ines']],
    ['Control+Shift+ArrowDown', ['falls.', 'Ines', 'It is late.']],
    ['Control+Shift+End', ['falls.', 'Ines', 'It is late.', 'She waits.']],
    ['Control+Shift+Home', ['Int. Hall', 'Rain ']],
  ] as const) {
    await page.keyboard.press(key)
    await expect.poll(() => selectedText(page), key).toEqual(selected)
  }
  // Without Shift the selection ends and the caret goes to the end of the line where its moving
  // end was: "Int. Hall" has 9 characters.
  await page.keyboard.press('End')
  expect(await caret(page)).toEqual([0, 9])
})

test('what is typed over several paragraphs takes their place, and undo brings them back', async ({ page }) => {
  const [from, to] = [paragraphText(page, scene[1]!.id), paragraphText(page, scene[4]!.id)]
  const [start, end] = [(await from.boundingBox())!, (await to.boundingBox())!]
  // The width of a letter in pixels. Five of them, about 44, reach the place behind "Rain ", and
  // four, about 35, the one behind "She ".
  const cell = 8.83
  await page.mouse.move(start.x + 5 * cell, start.y + 5)
  await page.mouse.down()
  // A stop on the way makes the pointer leave the first paragraph before it reaches the last.
  await page.mouse.move(start.x + 60, start.y + 30)
  await page.mouse.move(end.x + 4 * cell, end.y + 5)
  await page.mouse.up()
  await expect.poll(() => selectedText(page)).toEqual(['falls.', 'Ines', 'It is late.', 'She '])
  await page.keyboard.type('then ')
  await expect.poll(() => written(page)).toEqual(['scene: Int. Hall', 'action: Rain then waits.'])
  // The five letters of "then " follow the five of "Rain ", so the caret is at 10 in the paragraph
  // that remains.
  expect(await caret(page)).toEqual([1, 10])
  await send(page, event('undo'))
  await expect.poll(() => written(page)).toEqual(sceneAsWritten)
})

test('a selection dragged to the edge of the page takes the page along', async ({ page }) => {
  await openSheet(page, 5)
  const [first] = await orderOf(page)
  const { x, y } = (await paragraphText(page, first!).boundingBox())!
  await page.mouse.move(x + 20, y + 5)
  await page.mouse.down()
  await page.mouse.move(x + 20, y + 60)
  // The pointer now rests here with the button held. No further move is sent, so the selection has
  // to grow while the page scrolls by itself.
  await page.mouse.move(x + 20, 898)
  const head = () =>
    page.evaluate(() => window.system.db.document!.order.indexOf(window.system.db.ui.blockSelection!.head.paragraphId))
  // The button is released after this, since the scrolling depends on the drag going on.
  await expect.poll(head).toBeGreaterThan(40)
  await page.mouse.up()
})

test('a key for an element is for all selected lines, and they stay selected', async ({ page }) => {
  await send(page, event('focus-paragraph', { paragraphId: scene[3]!.id, offset: 2 }))
  await page.keyboard.press('Shift+ArrowDown')
  // The digit is looked up in the page's own table, so the test holds whichever digit stands for a
  // character.
  const digits = await page.evaluate(() => window.system.read('element-shortcuts').digits)
  const [key] = Object.entries(digits).find(([, kind]) => kind === 'character')!
  await page.keyboard.press(`Control+${key}`)
  // Both lines are selected just in part, yet each changes its kind as a whole.
  await expect
    .poll(() => written(page))
    .toEqual([...sceneAsWritten.slice(0, 3), 'character: It is late.', 'character: She waits.'])
  await expect.poll(() => selectedText(page)).toHaveLength(2)
})

test('everything is selected at once and can be removed', async ({ page }) => {
  await paragraphText(page, scene[2]!.id).click()
  await page.keyboard.press('Control+A')
  await expect.poll(() => selectedText(page)).toEqual(scene.map(({ content }) => content.text))
  await page.keyboard.press('Backspace')
  // An emptied script keeps one empty action to write in.
  await expect.poll(() => written(page)).toEqual(['action: '])
})

test('whatever is held with them, Backspace and Delete join lines and remove what is selected', async ({ page }) => {
  for (const held of ['Shift', 'Control', 'Alt']) {
    await send(page, event('focus-paragraph', { paragraphId: scene[4]!.id, offset: 0 }))
    await page.keyboard.press(`${held}+Backspace`)
    // The joined paragraph keeps the kind of the earlier one, and no blank is put between the
    // texts.
    await expect
      .poll(() => written(page), held)
      .toEqual([...sceneAsWritten.slice(0, 3), 'dialogue: It is late.She waits.'])
    await send(page, event('undo'))
    await send(page, event('focus-paragraph', { paragraphId: scene[1]!.id, offset: 5 }))
    await page.keyboard.press('Shift+ArrowDown')
    await page.keyboard.press('Shift+ArrowDown')
    await page.keyboard.press(`${held}+Delete`)
    // "Rain " is joined to the speech at whose start the selection ends; the name between them
    // goes.
    await expect
      .poll(() => written(page), held)
      .toEqual([sceneAsWritten[0], 'action: Rain It is late.', sceneAsWritten[4]])
    await send(page, event('undo'))
    // The next round starts from the whole scene, so this waits until the undo has arrived.
    await expect.poll(() => written(page)).toEqual(sceneAsWritten)
  }
})

test('less than everything can be selected from the first paragraph, wherever the caret was', async ({ page }) => {
  await paragraphText(page, scene[2]!.id).click()
  // After Control+A the anchor must be at the start of the script, not where the click was.
  // Control+Shift+Home then leaves nothing selected, and three steps to the right take "Int".
  for (const key of ['Control+A', 'Control+Shift+Home', 'Shift+ArrowRight', 'Shift+ArrowRight', 'Shift+ArrowRight'])
    await page.keyboard.press(key)
  await page.keyboard.type('ext')
  await expect.poll(() => written(page)).toEqual(['scene: ext. Hall', ...sceneAsWritten.slice(1)])
})

test('whoever takes back a line after selecting everything writes on', async ({ page }) => {
  await paragraphText(page, scene[3]!.id).click()
  for (const key of ['End', 'Enter', 'Control+A']) await page.keyboard.press(key)
  // Undo removes the new line while everything is selected. The selection must go as well, or the
  // next letters would replace the whole script.
  await send(page, event('undo'))
  await expect.poll(() => written(page)).toEqual(sceneAsWritten)
  await page.keyboard.type(' Too late.')
  await expect.poll(() => written(page).then((all) => all[3])).toBe('dialogue: It is late. Too late.')
})

test('a step by a word leaves what is selected up to the end of the script', async ({ page }) => {
  await openSheet(page)
  await page.locator('.paragraph-text').click()
  await page.keyboard.type('Hall one')
  // Three steps back from the end of the eight letters reach offset 5, and three with Shift select
  // "one" up to 8.
  for (let step = 0; step < 3; step++) await page.keyboard.press('ArrowLeft')
  for (let step = 0; step < 3; step++) await page.keyboard.press('Shift+ArrowRight')
  await page.keyboard.press('Control+ArrowRight')
  // The mark is added behind "one"; had the selection stayed, it would have replaced the word.
  await page.keyboard.type('!')
  await expect.poll(() => written(page)).toEqual(['scene: Hall one!'])
})

test('a double click selects a word also where one may only read', async ({ page }) => {
  await openScene(page, '&reading')
  const [, id] = await orderOf(page)
  // At some 8.8 pixels a letter, 60 lies in the seventh character, inside "falls".
  await paragraphText(page, id!).dblclick({ position: { x: 60, y: 8 } })
  expect(await page.evaluate(() => getSelection()?.toString())).toBe('falls')
})

test('a press near the edge of the window leaves the page where it is, so a double click meets its word', async ({
  page,
}) => {
  await openSheet(page, 5)
  const ids = await orderOf(page)
  const line = paragraphText(page, ids[31]!)
  await line.click()
  for (const block of ['end', 'start'] as const) {
    await line.evaluate((element, block) => element.scrollIntoView({ block }), block)
    // The line is measured after it was scrolled to the edge. The press goes in 5 pixels from that
    // edge, and y must be the same afterwards to within half a pixel.
    const { x, y, height } = (await line.boundingBox())!
    await page.mouse.dblclick(x + 12, block === 'end' ? y + height - 5 : y + 5)
    expect(await caret(page).then(([place]) => place)).toBe(31)
    expect((await line.boundingBox())!.y).toBeCloseTo(y, 0)
  }
})

test('where a text runs from the right, left leads on, and speech is set in from there', async ({ page }) => {
  await openSheet(page)
  await page.locator('.paragraph').first().click()
  // Names of keys begin with a Latin capital and are pressed; the Hebrew texts don't and are
  // typed.
  for (const key of ['המים עולים.', 'Enter', 'Tab', 'דן', 'Enter', 'מאוחר.'])
    await (/^[A-Z]/.test(key) ? page.keyboard.press(key) : page.keyboard.type(key))
  await page.keyboard.press('Control+Home')
  await page.keyboard.press('ArrowLeft')
  await expect.poll(() => caret(page)).toEqual([0, 1])
  await page.keyboard.press('End')
  await page.keyboard.press('ArrowLeft')
  await expect.poll(() => caret(page)).toEqual([1, 0])
  await page.keyboard.press('ArrowRight')
  // The first text has 11 characters, so a step right from the start of the second paragraph leads
  // behind its last one.
  await expect.poll(() => caret(page)).toEqual([0, 11])
  const [action, cue, speech] = await page
    .locator('.paragraph-text')
    .evaluateAll((texts) => texts.map((text) => text.getBoundingClientRect().right))
  // Indents are measured from the right here: the name is set in furthest, the speech less and the
  // action least.
  expect(cue).toBeLessThan(speech!)
  expect(speech).toBeLessThan(action!)
})

test('in a text from the right a step leads over the ends of its lines', async ({ page }) => {
  await openSheet(page)
  await page.locator('.paragraph').first().click()
  // Seven times 11 characters make 77, enough for a second line.
  await page.keyboard.type('המים עולים '.repeat(7))
  await page.keyboard.press('Home')
  // Home goes to the start of the last drawn line, not of the paragraph, so an offset above zero
  // proves that the text wrapped.
  const start = Number((await caret(page))[1])
  expect(start).toBeGreaterThan(0)
  await page.keyboard.press('ArrowRight')
  await expect.poll(() => caret(page)).toEqual([0, start - 1])
  await page.keyboard.press('End')
  // From the end of the first line one step leads to the first letter of the second, without a
  // stop in between.
  await page.keyboard.press('ArrowLeft')
  await expect.poll(() => caret(page)).toEqual([0, start])
  await page.keyboard.press('ArrowUp')
  // The start of the first line, as the caret keeps its column; the way down leads back to the
  // same offset.
  await expect.poll(() => caret(page)).toEqual([0, 0])
  await page.keyboard.press('ArrowDown')
  await expect.poll(() => caret(page)).toEqual([0, start])
})
