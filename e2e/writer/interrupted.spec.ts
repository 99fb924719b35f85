/*
 * Checks that two people in one script keep their words and their places when one changes the
 * structure under the other: joining, splitting, deleting lines or making speeches dual. Most
 * tests start from together, which gives two pages with the same script, and place carets with
 * pressAt. Conflicts come either from acting in the middle of the other's typing or from changes
 * made offline and merged on return. The tests end by polling script on both pages until they
 * agree.
 */
import { type Browser, expect, type Page, test } from '@playwright/test'
import { elsewhere, newScript, settled, signUp } from '../people'
import { keys, script } from './writing'

/** Two windows with one script of these lines. */
async function together(browser: Browser, baseURL: string, ...lines: string[]): Promise<[ida: Page, sam: Page]> {
  const ida = await signUp(browser, baseURL)
  await newScript(ida, 'Two Hands')
  await keys(ida, 'int. hall', 'Enter', lines.join('\n'))
  await settled(ida)
  const sam = await elsewhere(browser, ida)
  // Sam must have all lines before a test goes on, or a caret could be placed in text that is not
  // there yet.
  await expect.poll(() => script(sam)).toEqual(await script(ida))
  return [ida, sam]
}

/** A press at an offset of a paragraph's text. */
async function pressAt(page: Page, text: string, offset: number): Promise<void> {
  // The text matches as a substring, so several lines may contain it; the last one is taken.
  const line = page.locator('.paragraph-text', { hasText: text }).last()
  await line.click()
  // The click may land anywhere in the line, so the offset is counted from Home. That holds as
  // long as the paragraph fills a single line on the page.
  await keys(page, 'Home', ...Array.from({ length: offset }, () => 'ArrowRight'))
}

const words = ' and some more words that nobody tears apart'

/**
 * Ida rests at the end of the line with "Two"; place and act belong to Sam. The underscore in end
 * marks where Ida's words must stand.
 */
const whatOthersDo: [
  what: string,
  lines: string[],
  place: [text: string, offset: number],
  act: string[],
  end: string[],
][] = [
  ['join my line to the one above', ['One.', 'Two'], ['Two', 0], ['Backspace'], ['One.Two_']],
  ['join the next line to mine', ['Two', 'Three'], ['Three', 0], ['Backspace'], ['Two_Three']],
  ['delete the line above', ['One', 'Two'], ['One', 3], ['Shift+Home', 'Backspace', 'Backspace'], ['Two_']],
  ['split before my caret', ['One. Two'], ['One. Two', 5], ['Enter'], ['One. ', 'Two_']],
]

for (const [what, lines, place, act, end] of whatOthersDo)
  test(`a writer goes on while others ${what}`, async ({ browser, baseURL }) => {
    const [ida, sam] = await together(browser, baseURL!, ...lines)
    await pressAt(ida, 'Two', lines.find((line) => line.includes('Two'))!.length)
    await pressAt(sam, ...place)
    // Not awaited on purpose: 44 characters at 30 ms take about 1.3 seconds, so Sam's keys after
    // 400 ms fall in the middle of them.
    const typing = ida.keyboard.type(words, { delay: 30 })
    await sam.waitForTimeout(400)
    await keys(sam, ...act)
    await typing
    // For the first case "One.Two_" becomes "action: One.Two and some more words that nobody tears
    // apart".
    const expected = ['scene: Int. Hall', ...end.map((line) => `action: ${line.replace('_', words)}`)]
    await expect.poll(() => script(ida)).toEqual(expected)
    await expect.poll(() => script(sam)).toEqual(expected)
  })

test('whoever rests in a line that others remove without knowing writes on in it', async ({ browser, baseURL }) => {
  const [ida, sam] = await together(browser, baseURL!, 'One.', 'Two.', 'Six.')
  // Offline, Ida cannot learn that Sam is about to write in the line she deletes.
  await ida.context().setOffline(true)
  await pressAt(ida, 'One.', 4)
  // From the end of "One." the selection reaches the end of "Two.", so Backspace removes the line
  // break and the whole second line.
  await keys(ida, 'Shift+ArrowDown', 'Backspace')
  await expect.poll(() => script(ida)).toEqual(['scene: Int. Hall', 'action: One.', 'action: Six.'])
  await pressAt(sam, 'Two.', 4)
  // ArrowLeft leaves the caret before the last "e". The "!" typed after the merge must give
  // "mor!e", which proves that the caret was kept and not just the text.
  await keys(sam, ' And more', 'ArrowLeft')
  await settled(sam)
  // Long enough to count as a rest.
  await sam.waitForTimeout(2_000)
  await ida.context().setOffline(false)
  await expect.poll(() => script(ida)).toContain('action: Two. And more')
  await expect.poll(() => script(sam)).toEqual(await script(ida))
  await keys(sam, '!')
  const expected = ['scene: Int. Hall', 'action: One.', 'action: Two. And mor!e', 'action: Six.']
  for (const page of [ida, sam]) await expect.poll(() => script(page)).toEqual(expected)
})

test('composed text stands whole where others join its line to another', async ({ browser, baseURL }) => {
  const [ida, sam] = await together(browser, baseURL!, 'One.', 'Two')
  await pressAt(ida, 'Two', 3)
  await pressAt(sam, 'Two', 0)
  const input = await ida.context().newCDPSession(ida)
  const compose = (text: string) =>
    input.send('Input.imeSetComposition', { text, selectionStart: text.length, selectionEnd: text.length })
  // The composition stays open while Sam joins the line to the one above.
  await compose('に')
  await keys(sam, 'Backspace')
  // Sam's page shows nothing of the unfinished composition.
  await expect.poll(() => script(sam)).toEqual(['scene: Int. Hall', 'action: One.Two'])
  await ida.waitForTimeout(500)
  // The same composition goes on in the joined line and must be replaced as a whole, without
  // leaving an earlier step behind.
  await compose('にほん')
  await input.send('Input.insertText', { text: '日本' })
  await ida.waitForTimeout(10)
  await keys(ida, ' it is')
  const expected = ['scene: Int. Hall', 'action: One.Two日本 it is']
  await expect.poll(() => script(ida)).toEqual(expected)
  await expect.poll(() => script(sam)).toEqual(expected)
})

test('two who make the same speeches dual at once have the dialogue once', async ({ browser, baseURL }) => {
  const ida = await signUp(browser, baseURL!)
  await newScript(ida, 'Duet')
  await keys(ida, 'int. hall', 'Enter', 'Tab', 'ANNA', 'Enter', 'Go now.', 'Enter', 'BEN', 'Enter', 'You go')
  await settled(ida)
  const sam = await elsewhere(browser, ida)
  const before = ['scene: Int. Hall', 'character: ANNA', 'dialogue: Go now.', 'character: BEN', 'dialogue: You go']
  await expect.poll(() => script(sam)).toEqual(before)
  for (const page of [ida, sam]) await pressAt(page, 'Go now.', 0)
  // With Sam offline, both pages make the change from the same starting text, and neither knows of
  // the other's. Merging must not give two dual blocks or the speeches twice.
  await sam.context().setOffline(true)
  await Promise.all([ida, sam].map((page) => keys(page, 'Control+Alt+u')))
  await sam.context().setOffline(false)
  await settled(sam)
  const dual = ['scene: Int. Hall', 'dual: ANNA | Go now. | BEN | You go']
  await expect.poll(() => script(sam)).toEqual(dual)
  await expect.poll(() => script(ida)).toEqual(dual)
})

test('two who each delete one of the last two lines have one to write in', async ({ browser, baseURL }) => {
  const [ida, sam] = await together(browser, baseURL!, 'One.')
  for (const page of [ida, sam]) await page.context().setOffline(true)
  await pressAt(ida, 'One.', 4)
  // Ida removes the action and keeps the scene; Sam, below, removes the scene and keeps the
  // action. Applied together, the two deletions would leave no line at all, yet both pages must
  // end with one empty scene.
  await keys(ida, 'Shift+Home', 'Backspace', 'Backspace')
  await pressAt(sam, 'Int. Hall', 9)
  await keys(sam, 'Shift+Home', 'Backspace', 'Delete')
  for (const page of [ida, sam]) await page.context().setOffline(false)
  for (const page of [ida, sam]) await expect.poll(() => script(page)).toEqual(['scene: '])
  // No click comes first: Ida's caret must already be in the line that is left.
  await keys(ida, 'int. attic')
  for (const page of [ida, sam]) await expect.poll(() => script(page)).toEqual(['scene: Int. Attic'])
})

const typed = 'You go and take all that is yours with you'

for (const [what, acts, end] of [
  ['becomes dual', ['Control+Alt+u'], [`dual: ANNA | Go now. | BEN | ${typed}`]],
  [
    'becomes dual and parts again',
    ['Control+Alt+u', 'Control+z'],
    ['character: ANNA', 'dialogue: Go now.', 'character: BEN', `dialogue: ${typed}`],
  ],
] as const)
  test(`whose speech ${what} goes on writing in it`, async ({ browser, baseURL }) => {
    const ida = await signUp(browser, baseURL!)
    await newScript(ida, 'Duet')
    await keys(ida, 'int. hall', 'Enter', 'Tab', 'ANNA', 'Enter', 'Go now.', 'Enter', 'BEN', 'Enter', 'You go')
    await settled(ida)
    const sam = await elsewhere(browser, ida)
    await pressAt(sam, 'Go now.', 0)
    // "You go" is in the script already, so only the rest is typed: 36 characters at 40 ms, about
    // 1.4 seconds. The acts, each after a pause of 300 ms, fall within that time.
    const typing = ida.keyboard.type(typed.slice('You go'.length), { delay: 40 })
    for (const act of acts) {
      await sam.waitForTimeout(300)
      await keys(sam, act)
    }
    await typing
    await expect.poll(() => script(ida)).toEqual(['scene: Int. Hall', ...end])
    await expect.poll(() => script(sam)).toEqual(['scene: Int. Hall', ...end])
  })
