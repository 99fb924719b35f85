/*
 * Types into a prose document as a writer would and checks what the editor makes of it: markers
 * that turn into headings and lists, ways out of them, deletion across drawn lines, line breaks by
 * typeface, composed input and text that runs from the right. Each test starts in the empty title
 * of a new document, so most type a title line first to reach ordinary paragraphs. Where the
 * layout matters, the tests measure boxes in the page instead of comparing text.
 */
import { expect } from '@playwright/test'
import { paragraphs, settled } from '../people'
import { ofKind, test, typeLines } from './writer'

test('a document grows by keyboard alone: title, headings, lists with levels, a quotation', async ({
  document: page,
}) => {
  const { keyboard } = page
  await expect(page.getByText('Your title...')).toBeVisible()
  // “# ” and “- ” turn their lines into a heading and a list. Enter goes on with the list, so
  // “Oil” needs no dash.
  await typeLines(page, 'The Tide Tables', 'It is late.', '# What to bring', '- A lamp', 'Oil')
  // The caret is in the new, empty item after “Oil”: Tab moves it a level in before it is written,
  // and Shift+Tab later does the reverse for “Bread”.
  await keyboard.press('Tab')
  await typeLines(page, 'Of whales')
  await keyboard.press('Shift+Tab')
  await typeLines(page, 'Bread', '')
  // An empty string presses Enter in an empty item, which ends the list, so that the next marker
  // starts in an ordinary paragraph.
  await typeLines(page, '1. Read the gauge', 'Write it down', '', '[] Lamp lit', '', '> No.', '## The end')

  await expect(ofKind(page, 'title')).toHaveText('The Tide Tables')
  await expect(ofKind(page, 'heading-1')).toHaveText('What to bring')
  await expect(ofKind(page, 'list')).toHaveText(['A lamp', 'Oil', 'Of whales', 'Bread'])
  // Four bullets, two numbers that count on by themselves, and an empty marker for the item with
  // the checkbox.
  await expect(page.locator('.list-marker')).toHaveText(['•', '•', '•', '•', '1.', '2.', ''])
  await expect(ofKind(page, 'quote')).toHaveText('No.')
  const left = async (text: string) => (await ofKind(page, 'list').filter({ hasText: text }).boundingBox())!.x
  // The item one level in has to start more than 10 pixels further right than its neighbour.
  expect(await left('Of whales')).toBeGreaterThan((await left('Oil')) + 10)

  const contents = page.getByRole('navigation', { name: 'Contents' }).getByRole('button')
  // The digit at the end is the page that the heading stands on, so “What to bring1” becomes “What
  // to bring2” after the page break.
  await expect(contents).toHaveText(['What to bring1', 'The end1'])
  await expect(page.getByLabel('Document breadcrumbs')).toContainText('The Tide Tables')

  const heading = ofKind(page, 'heading-1')
  await heading.click({ button: 'right' })
  await page.getByRole('menuitem', { name: 'Begin on a new page' }).click()
  await expect(contents).toHaveText(['What to bring2', 'The end2'])
  await heading.click()
  await keyboard.press('Home')
  // At the start of the heading, Backspace takes away the page break first and doesn't join the
  // heading to the list or text before it.
  await keyboard.press('Backspace')
  await expect(contents).toHaveText(['What to bring1', 'The end1'])
  await expect(heading).toHaveText('What to bring')

  await page.getByRole('checkbox', { name: 'Done' }).click()
  await settled(page)
  await page.reload()
  await expect(page.getByRole('checkbox', { name: 'Done' })).toBeChecked()
  await expect(ofKind(page, 'heading-2')).toHaveText('The end')
})

test('an empty item leaves its list by Enter or by Backspace, and an empty heading becomes text', async ({
  document: page,
}) => {
  const { keyboard } = page
  await typeLines(page, 'Lists', '- One', '')
  await keyboard.type('Text')
  await expect(ofKind(page, 'general')).toHaveText('Text')
  await typeLines(page, '', '* * *')
  // A line of stars stays text. The empty third paragraph is where Enter left the caret, and “-
  // Two” is typed there.
  await expect(ofKind(page, 'general')).toHaveText(['Text', '* * *', ''])
  await typeLines(page, '- Two')
  await keyboard.press('Tab')
  await keyboard.press('Backspace')
  // One, Two and the empty item: the first Backspace after Tab must not yet take the item out of
  // the list, the second does.
  await expect(ofKind(page, 'list')).toHaveCount(3)
  await keyboard.press('Backspace')
  await expect(ofKind(page, 'list')).toHaveText(['One', 'Two'])
  await keyboard.type('# ')
  await expect(ofKind(page, 'heading-1')).toHaveCount(1)
  await keyboard.press('Enter')
  await expect(ofKind(page, 'heading-1')).toHaveCount(0)
})

test('a speech may begin with a dash: the list that came of it goes, and the dash stays', async ({
  document: page,
}) => {
  const { keyboard } = page
  await typeLines(page, 'Speeches')
  // Both keys have to undo the list but keep the typed “- ”. Enter at the end of each round gives
  // the next one a fresh paragraph.
  for (const [index, key] of ['Backspace', 'Control+z'].entries()) {
    await keyboard.type('- ')
    await expect(ofKind(page, 'list')).toHaveCount(1)
    await keyboard.press(key)
    await expect(ofKind(page, 'list')).toHaveCount(0)
    await keyboard.type(`Never ${index}.`)
    await keyboard.press('Enter')
  }
  await expect(ofKind(page, 'general')).toHaveText(['- Never 0.', '- Never 1.', ''])
})

test('Backspace and Delete reach over the end of a drawn line', async ({ document: page }) => {
  // Long enough to be drawn on more than one line, though it is a single paragraph.
  const words = 'The keeper read the gauge again and wrote the number down, as he had done every morning of his life.'
  await typeLines(page, 'Lines')
  const { keyboard } = page
  await keyboard.insertText(words)
  // Up and End lead to the end of an upper drawn line, and one step right crosses over to the
  // next. The deletion that follows therefore has to reach back over the break.
  await keyboard.press('ArrowUp')
  await keyboard.press('End')
  await keyboard.press('ArrowRight')
  await keyboard.press('ControlOrMeta+Backspace')
  const text = ofKind(page, 'general').first()
  const left = (await text.textContent())!
  // More than two characters must be gone: a word was deleted, not merely the space or the break
  // between the lines.
  expect(words.length - left.length).toBeGreaterThan(2)
  await keyboard.press('Backspace')
  // One more Backspace takes exactly one character: if 95 were left, the pattern asks for 94.
  await expect(text).toHaveText(new RegExp(`^.{${left.length - 1}}$`))
})

test('lines end where they were measured, and in every typeface with the words that they end with on paper', async ({
  document: page,
}) => {
  const text = 'Nobody reads the gauge — not even Ines — since “Yvonne” left Tomas waiting for a while. '
  await typeLines(page, 'Lines')
  await page.keyboard.insertText(text.repeat(12))
  /** How far the longest line comes from the right edge of the text: none may cross it, nor end long before it. */
  const spare = () =>
    ofKind(page, 'general')
      .first()
      .evaluate((element) => {
        // The range yields a rectangle for each drawn piece of text, and the one that reaches
        // furthest right decides. A negative result means that a line crosses the edge.
        const range = new Range()
        range.selectNodeContents(element.querySelector('.field-text')!)
        const edge = element.getBoundingClientRect().right
        return edge - Math.max(...Array.from(range.getClientRects(), ({ right }) => right))
      })
  // The breaks stand in the text as br elements, so their count tells how many times the paragraph
  // was broken.
  const lines = () => ofKind(page, 'general').first().locator('br').count()
  const inInter = await lines()
  expect(await spare()).toBeGreaterThanOrEqual(0)
  expect(await spare()).toBeLessThan(40)

  await page.keyboard.press('ControlOrMeta+,')
  await page.getByLabel('Document font').click()
  await page.getByRole('option', { name: 'PT Serif' }).click()
  await page.keyboard.press('Escape')
  await expect(paragraphs(page).first()).toHaveCSS('font-family', /PT Serif/)
  // The style can name the typeface before its file has loaded; measuring then would measure a
  // substitute.
  await page.evaluate(() => document.fonts.ready)
  // The new typeface must not change the number of breaks. Its lines may end earlier than before,
  // so only the right edge is checked again.
  expect(await lines()).toBe(inInter)
  expect(await spare()).toBeGreaterThanOrEqual(0)
})

test('a word in italics is composed while its line is broken before it', async ({ document: page }) => {
  const { keyboard } = page
  await keyboard.insertText('Rain and sea counts while agaifmoney. ')
  // Only the number of letters counts: eight steps left put the caret between “agai” and “fmoney”.
  for (const _letter of 'fmoney. ') await keyboard.press('ArrowLeft')
  await keyboard.press('ControlOrMeta+i')
  // Playwright's keyboard has no way to compose, so the steps of an input method are sent through
  // Chromium's own protocol. Each call replaces the composition before it.
  const input = await page.context().newCDPSession(page)
  for (const text of ['h', 'he', 'hel', 'hell', 'hello'])
    await input.send('Input.imeSetComposition', { text, selectionStart: text.length, selectionEnd: text.length })
  // Commits the composition. “hello” must then stand in the text once, with nothing left over from
  // “h” to “hell”.
  await input.send('Input.insertText', { text: 'hello' })
  await expect(ofKind(page, 'title')).toHaveText('Rain and sea counts while agaihellofmoney. ')
})

test('where a text runs from the right, its title, headings and lists keep to the right edge', async ({
  document: page,
}) => {
  await typeLines(page, 'הספר', 'המים עולים.', '# פרק', '- לחם')
  const rightOf = (kind: string) =>
    ofKind(page, kind)
      .first()
      .evaluate((text) => text.getBoundingClientRect().right)
  // An ordinary paragraph sets the edge; title and heading may differ from it by less than 2
  // pixels.
  const edge = await rightOf('general')
  for (const kind of ['title', 'heading-1']) expect(Math.abs((await rightOf(kind)) - edge)).toBeLessThan(2)
  const dot = await page.locator('.list-marker').first().boundingBox()
  // The left side of the bullet lies at or beyond the right side of the item's text, give or take
  // 2 pixels: the marker stands on the right.
  expect(dot!.x).toBeGreaterThan((await rightOf('list')) - 2)
})
