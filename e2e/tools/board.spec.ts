/*
 * Plays the beat board against the script it belongs to: a beat that moves takes its scene along,
 * whether it is moved by keys, by mouse or from the contents. `writeBeats` has to run before
 * `writeScenes`, which fills the empty scenes that the beats brought with them. Most checks
 * compare whole lists of titles or paragraphs, so a wrong order fails as well as a missing entry.
 * Where a second page is open, both must end up with the same result.
 */
import { expect, type Locator, type Page, test } from '@playwright/test'
import { dropOnDesk, elsewhere, newScript, paragraphs, settled, signUp } from '../people'
import { keys } from '../writer/writing'
import { expectScript, runCommand } from './writing-tools'

const tab = (page: Page, name: string) => page.getByRole('tab', { name, exact: true })
const column = (page: Page, name: string) => page.locator('.beat-board').getByRole('region', { name })
/**
 * Looks for the words in the title alone, so a card that mentions them in its text isn't taken. A
 * part of the title is enough: "The toll" still finds the card once it is called "The toll is
 * paid".
 */
const card = (page: Page, title: string): Locator =>
  page.locator('.beat-card').filter({ has: page.locator('.beat-title', { hasText: title }) })

/** The titles on the cards of a column. */
const expectBeats = (page: Page, name: string, titles: readonly string[]) =>
  expect(column(page, name).locator('.beat-title')).toHaveText([...titles])

/** Three beats, written one after the other without a hand on the mouse. */
async function writeBeats(page: Page): Promise<void> {
  await tab(page, 'Beats').click()
  await column(page, 'Act 1').getByRole('button', { name: 'Add beat' }).click()
  const { keyboard } = page
  await keyboard.type('No high water')
  // Enter and Tab both lead from the title to the text of a card, and Shift+Enter starts the next
  // card, from wherever the caret is. This is why "The toll" becomes a title and "He wants
  // something." doesn't.
  await keyboard.press('Enter')
  await keyboard.type('She looks up.')
  await keyboard.press('Shift+Enter')
  await keyboard.type('The toll')
  await keyboard.press('Tab')
  await keyboard.type('He wants something.')
  await keyboard.press('Shift+Enter')
  await keyboard.type('The road')
  await expectBeats(page, 'Act 1', ['No high water', 'The toll', 'The road'])
}

async function writeScenes(page: Page): Promise<void> {
  await tab(page, 'Script').click()
  // One empty paragraph for each beat. Waiting for all three keeps the clicks below from counting
  // in a script that is still being built.
  await expect(paragraphs(page)).toHaveCount(3)
  for (const [index, heading] of ['int. office', 'int. toll house', 'ext. road'].entries()) {
    // Counts scene headings alone, because every round adds a line of action. In the second round
    // the heading wanted is the third paragraph, but still number 1 among the headings.
    await page.locator('.kind-scene .paragraph-text').nth(index).click()
    await page.keyboard.type(heading)
    await page.keyboard.press('Enter')
    await page.keyboard.type(`Line ${index + 1}.`)
  }
}

const written = ['int. office', 'Line 1.', 'int. toll house', 'Line 2.', 'ext. road', 'Line 3.']

test('beats are written and moved by keys, their scenes go along, and undo takes it all back', async ({
  browser,
  baseURL,
}) => {
  const page = await signUp(browser, baseURL!)
  await newScript(page, 'Slack Water')
  await writeBeats(page)
  await writeScenes(page)
  await expectScript(page, written)

  await tab(page, 'Beats').click()
  await card(page, 'The toll').focus()
  // The moved card keeps the focus, so the next key moves it on without finding it again: first
  // one place down, then out of the act into the Inbox on its left.
  await page.keyboard.press('Alt+ArrowDown')
  await expectBeats(page, 'Act 1', ['No high water', 'The road', 'The toll'])
  await expect(card(page, 'The toll')).toBeFocused()
  await page.keyboard.press('Alt+ArrowLeft')
  await expectBeats(page, 'Inbox', ['The toll'])
  await tab(page, 'Script').click()
  // A beat in the Inbox has no place in the script, so both lines of its scene are gone until the
  // undo brings them back.
  await expectScript(page, ['int. office', 'Line 1.', 'ext. road', 'Line 3.'])

  await tab(page, 'Beats').click()
  await card(page, 'The road').locator('.beat-title').click()
  // An empty spot on the board is clicked to leave the title, which was entered without being
  // changed. The undo then concerns the board and not the text of a field.
  await page.locator('.beat-board').click({ position: { x: 8, y: 400 } })
  await page.getByRole('toolbar', { name: 'Board tools' }).getByRole('button', { name: 'Undo' }).waitFor()
  // Two moves, two steps back: the first returns the card from the Inbox to the end of the act,
  // the second puts it between the others again.
  await page.locator('.beat-board').press('Control+z')
  await page.keyboard.press('Control+z')
  await expectBeats(page, 'Act 1', ['No high water', 'The toll', 'The road'])
  await tab(page, 'Script').click()
  await expectScript(page, written)
})

test('a beat is dragged while a colleague writes in its scene', async ({ browser, baseURL }) => {
  // Two pages, and all of it is typed.
  test.slow()
  const page = await signUp(browser, baseURL!)
  await newScript(page, 'Slack Water')
  await writeBeats(page)
  await writeScenes(page)
  await settled(page)
  const other = await elsewhere(browser, page)
  await expectScript(other, written)
  await tab(page, 'Beats').click()

  await paragraphs(other).nth(3).click()
  await other.keyboard.press('End')
  await other.keyboard.type(' He')
  // Six pixels from the top of the target means before it, so "The toll" becomes the first card.
  await card(page, 'The toll').dragTo(card(page, 'No high water'), { targetPosition: { x: 40, y: 6 } })
  await other.keyboard.type(' waits.')
  const moved = ['int. toll house', 'Line 2. He waits.', 'int. office', 'Line 1.', 'ext. road', 'Line 3.']
  await expectScript(other, moved)
  await expectBeats(page, 'Act 1', ['The toll', 'No high water', 'The road'])

  await tab(other, 'Outline').click()
  await other.getByText('He wants something.').click()
  await other.keyboard.press('End')
  await other.keyboard.type(' Now.')
  await expect(card(page, 'The toll')).toContainText('He wants something. Now.')
  await card(page, 'The toll').focus()
  await page.keyboard.press('Alt+ArrowLeft')
  await expectBeats(page, 'Inbox', ['The toll'])
  await expect(other.getByRole('heading', { name: 'Inbox' })).toBeVisible()
  // The same once more in the outline: the beat has gone to the Inbox while its text was being
  // written, and the words still have to reach it.
  await other.keyboard.type(' Or never.')
  await expect(card(page, 'The toll')).toContainText('He wants something. Now. Or never.')
})

test('while a beat is on its way nothing moves under it, and it lands where it was shown', async ({
  browser,
  baseURL,
}) => {
  test.slow()
  const page = await signUp(browser, baseURL!)
  await newScript(page, 'Slack Water')
  await writeBeats(page)
  await tab(page, 'Script').click()
  await settled(page)
  const other = await elsewhere(browser, page)
  for (const one of [page, other]) await tab(one, 'Beats').click()
  await expectBeats(other, 'Act 1', ['No high water', 'The toll', 'The road'])

  await card(page, 'No high water').hover()
  // `dragTo` would let go at once. With single mouse steps the card stays in the air while the
  // other page changes the board.
  await page.mouse.down()
  const { x, y, height } = (await card(page, 'The road').boundingBox())!
  await page.mouse.move(x + 40, y)
  // Stops four pixels above the lower edge of the last card, which opens the gap behind it. In an
  // act of three beats that is the end.
  await page.mouse.move(x + 40, y + height - 4, { steps: 4 })
  await expect(page.locator('.beat-gap')).toBeVisible()
  await card(other, 'The toll').focus()
  await other.keyboard.press('Shift+Enter')
  await other.keyboard.type('The ferry')
  await other.keyboard.press('Escape')
  await card(other, 'The road').focus()
  await other.keyboard.press('Alt+ArrowLeft')
  // The changes must have been sent before the next check. Otherwise the unchanged titles could
  // simply mean that nothing had arrived yet.
  await settled(other)
  await expectBeats(page, 'Act 1', ['No high water', 'The toll', 'The road'])
  await page.mouse.up()
  for (const one of [page, other]) {
    await expectBeats(one, 'Inbox', ['The road'])
    // "The road", behind which the gap was shown, has left the act, and "The ferry" has come in
    // behind "The toll". The end of the act is still the end, so the dropped card comes last on
    // both pages.
    await expectBeats(one, 'Act 1', ['The toll', 'The ferry', 'No high water'])
  }
})

test('a scene that is dropped in the contents joins the act there, and an act begins at the card that is chosen', async ({
  browser,
  baseURL,
}) => {
  const page = await signUp(browser, baseURL!)
  // Each letter becomes one beat with one scene, so `beats('DE')` gives "Beat D" with ROOM D and
  // "Beat E" with ROOM E.
  const beats = (names: string) =>
    [...names].map((name) => `## Beat ${name}\n\nINT. ROOM ${name} - DAY\n\nSomebody waits.\n`).join('\n')
  await dropOnDesk(
    page,
    'Ebb.fountain',
    `# Act 1\n\n${beats('ABC')}\n# Act 2\n\n${beats('DE')}\n# Act 3\n\n${beats('FG')}`,
  )
  const scene = (name: string) => page.locator('[data-scene]').filter({ hasText: `ROOM ${name} ` })
  await scene('F').dragTo(scene('B'))
  await tab(page, 'Beats').click()
  // Takes one string of letters per act, in order: `'ABFC'` as the first stands for the beats A,
  // B, F and C in Act 1. Acts beyond those given aren't looked at.
  const expectActs = async (...acts: readonly string[]) => {
    for (const [index, names] of acts.entries())
      await expectBeats(
        page,
        `Act ${index + 1}`,
        [...names].map((name) => `Beat ${name}`),
      )
  }
  await expectActs('ABFC', 'DE', 'G')
  await card(page, 'Beat F').locator('.beat-title').click()
  await page.keyboard.press('Control+Shift+A')
  // The act is split before the chosen card: A and B stay, F and C form Act 2, and the acts behind
  // move up by one number.
  await expectActs('AB', 'FC', 'DE', 'G')
  await page.keyboard.press('Control+z')
  await expectActs('ABFC', 'DE', 'G')
})

test('a scene gets its beat in the script, which then shows only that beat', async ({ browser, baseURL }) => {
  const page = await signUp(browser, baseURL!)
  await newScript(page, 'Slack Water')
  await page.keyboard.type('int. office')
  await page.keyboard.press('Enter')
  await page.keyboard.type('Rain.')
  await page.keyboard.press('Control+Shift+B')
  await page.keyboard.type('The rain')
  const panel = page.getByRole('region', { name: 'Beat', exact: true })
  await expect(panel.locator('.rich-input').first()).toHaveText('The rain')
  await page.keyboard.press('Enter')
  // The two brackets open a search, and the office can be found because the heading above has
  // named it. The chosen name replaces the brackets, and typing goes on behind it.
  await page.keyboard.type('Over the [[')
  await page.getByPlaceholder('Search ...').fill('off')
  await page.getByRole('option', { name: 'Office' }).click()
  await page.keyboard.type(' alone')
  await expect(panel).toContainText('Over the Office alone')
  await page.keyboard.press('Escape')
  await paragraphs(page).last().click()
  await page.keyboard.press('End')
  await page.keyboard.press('Enter')
  await page.keyboard.type('int. road')
  await runCommand(page, 'Add connected beat')
  await page.keyboard.type('The road')
  await page.locator('.beat-mark').first().click({ button: 'right' })
  await page.getByRole('menuitem', { name: 'Open note' }).click()
  await page.keyboard.type('It never stops.')
  await expect(page.getByText('It never stops.')).toBeVisible()
  await page.locator('.beat-mark').first().click({ button: 'right' })
  await page.getByRole('menuitem', { name: 'Focus script on beat' }).click()
  await expectScript(page, ['int. office', 'Rain.'])
})

/** Text on the clipboard of another program. */
const paste = (page: Page, text: string) =>
  page.evaluate((text) => {
    // This function runs inside the page, where variables of the test don't exist; the text is
    // therefore handed over as an argument.
    const clipboardData = new DataTransfer()
    clipboardData.setData('text/plain', text)
    // The browser inserts nothing for an event made by a script, so the field's own handler has to
    // do the work. The event must bubble to reach a handler further up, and be cancelable for
    // `preventDefault` to have an effect.
    const event = new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true })
    document.activeElement?.dispatchEvent(event)
  }, text)

test('the text of a beat and what is told of a character have lines, and stay one text', async ({
  browser,
  baseURL,
}) => {
  const page = await signUp(browser, baseURL!)
  await newScript(page, 'Slack Water')
  await tab(page, 'Beats').click()
  await column(page, 'Act 1').getByRole('button', { name: 'Add beat' }).click()
  await keys(page, 'The toll')
  // A title is one line, so the two breaks shrink to a single space. The same kind of paste into
  // the text below keeps its break.
  await paste(page, ' is\n\npaid')
  await keys(page, 'Enter')
  await paste(page, 'She looks up.\nHe wants something.')
  await keys(page, ' Now.')
  await expectBeats(page, 'Act 1', ['The toll is paid'])
  await expect(card(page, 'The toll').locator('.beat-text')).toHaveText('She looks up.\nHe wants something. Now.')

  await page.getByRole('button', { name: 'Add: Characters' }).click()
  await keys(page, 'zoe', 'Enter')
  await page.getByRole('button', { name: 'zoe' }).click()
  const about = page.getByRole('region', { name: 'zoe' })
  await about.locator('.paragraph-text').first().click()
  // Control+Home goes to the start of the description, not of the name. Backspace has nothing to
  // delete there and mustn't join the two, so "Very " ends up before "Tall." and the name stays
  // "zoe kern".
  await keys(page, 'End', ' kern', 'Enter', 'Tall.', 'Enter', 'Loud.', 'Control+Home', 'Backspace', 'Very ')
  await expect(about.locator('.beat-text')).toHaveText('Very Tall.\nLoud.')
  await page.getByRole('button', { name: 'All elements' }).click()
  // Buttons with an icon are left out, which leaves the names. Exactly one proves that the longer
  // name has replaced "zoe" and not been added beside it.
  const named = page
    .locator('#sidebar-right-panel')
    .getByRole('button')
    .filter({ hasNot: page.locator('svg') })
  await expect(named).toHaveText(['zoe kern'])
})
