/*
 * Drives breakdown mode by mouse and keyboard: words are selected by dragging or with the arrow
 * keys, tagged by a letter, and found again in the sidebar, the bubble and the element manager.
 * The first test is one long path on which later parts build on the tags that earlier ones left.
 * The second puts two writers into one script and watches the tags through cut, paste and a split
 * paragraph.
 */
import { type Browser, expect, type Page, test } from '@playwright/test'
import { newDocument, newParagraph } from '#domain/document'
import { newId } from '#domain/ids'
import type { CreateScriptAnswer } from '#protocol'
import { invited, paragraphs, signUp } from '../people'

/**
 * The tests address these by index: 1 and 5 hold 'red car', 0 holds 'TOLL', and 4 is the heading
 * behind which the cut line is pasted.
 */
const lines = [
  ['scene', 'INT. TOLL HOUSE - DAY'],
  ['action', 'A red car stops. Ines leaves it.'],
  ['character', 'INES'],
  ['dialogue', 'Forty years.'],
  ['scene', 'EXT. SEABED ROAD - NIGHT'],
  ['action', 'The red car burns.'],
] as const

/** A script in a project, open in breakdown mode. */
async function breakDown(page: Page, draftId: string): Promise<void> {
  await page.goto(`/drafts/${draftId}`)
  await paragraphs(page).first().waitFor()
  await page.locator('#nav-bar-production-menu').click()
  await page.getByText('Breakdown Mode').click()
  await page.getByRole('toolbar', { name: 'Breakdown categories' }).waitFor()
  // An open menu could take the next press, since select clicks at bare coordinates and whatever
  // lies on top there gets it.
  await expect(page.getByRole('menu')).toBeHidden()
}

/**
 * Drags over a word with the mouse. The place is worked out inside the page with a Range, because
 * a locator's box is that of the whole paragraph.
 */
const select = async (page: Page, line: number, word: string) => {
  const box = await paragraphs(page)
    .nth(line)
    .evaluate((element, text) => {
      const walker = document.createTreeWalker(element, NodeFilter.SHOW_TEXT)
      for (let node = walker.nextNode(); node; node = walker.nextNode()) {
        const start = node.textContent!.indexOf(text)
        // The word has to lie within one text node, and the first match counts; a word that markup
        // parts in two ends in the error below.
        if (start < 0) continue
        const range = document.createRange()
        range.setStart(node, start)
        range.setEnd(node, start + text.length)
        const { left, right, top, bottom } = range.getBoundingClientRect()
        return { left, right, y: (top + bottom) / 2 }
      }
      throw new Error(`no ${text}`)
    }, word)
  // From one pixel inside the first letter to one past the last, at half the line's height: a word
  // drawn from 100 to 150 is dragged from 101 to 151.
  await page.mouse.move(box.left + 1, box.y)
  await page.mouse.down()
  await page.mouse.move(box.right + 1, box.y, { steps: 4 })
  await page.mouse.up()
}

/** Somebody with these lines in a script that belongs to a project, open in breakdown mode. */
async function breaker(browser: Browser, baseURL: string): Promise<Page> {
  let draftId = ''
  const page = await signUp(browser, baseURL, 'ada', async (account) => {
    const document = newDocument(
      'velmorapro',
      lines.map(([kind, text]) => newParagraph(kind, { content: { text } })),
    )
    const script = await account.post<CreateScriptAnswer>('/scripts', { edition: 'velmorapro', document })
    draftId = script.draftId
    await account.request('create-project', { id: newId(), name: 'Estuary', scriptId: script.scriptId })
  })
  await breakDown(page, draftId)
  return page
}

test('words are marked by a letter, and nothing that is pressed changes the text', async ({ browser, baseURL }) => {
  const page = await breaker(browser, baseURL!)
  await select(page, 1, 'red car')
  await page.keyboard.press('v')
  const sidebar = page.getByRole('complementary', { name: 'Right sidebar' })
  await expect(sidebar.getByRole('button', { name: 'Red car' })).toBeVisible()
  await expect(page.getByRole('status').getByText('red car: Vehicles')).toBeAttached()
  await expect(page.getByRole('main')).toBeFocused()
  // From here the keys alone reach the tagged word and open its dialog; Escape must give the focus
  // back to the main region.
  await page.keyboard.press('Control+ArrowLeft')
  await page.keyboard.press('Enter')
  await expect(page.getByRole('dialog', { name: 'red car' }).getByRole('textbox')).toBeFocused()
  await page.keyboard.press('Escape')
  await expect(page.getByRole('main')).toBeFocused()
  // Letters and Backspace must leave the text alone in this mode; the comparison with lines
  // further down would show a trace of them.
  await page.keyboard.type('xyz')
  await page.keyboard.press('Backspace')
  await paragraphs(page).nth(5).click()
  await page.keyboard.press('Home')
  // One press for each character: four carry the caret past 'The ', and seven more with Shift
  // select 'red car'.
  for (const _letter of 'The ') await page.keyboard.press('ArrowRight')
  for (const _letter of 'red car') await page.keyboard.press('Shift+ArrowRight')
  await page.keyboard.press('v')
  // The same words are an element already. Merged, both places belong to that one, hence 'Appears
  // 2 times' after the reload.
  await page.getByRole('button', { name: 'Merge', exact: true }).click()
  await sidebar.getByRole('button', { name: 'Add Cast and Location from script' }).click()
  expect(await paragraphs(page).allTextContents()).toEqual(lines.map(([, text]) => text))
  await page.reload()
  await page.getByRole('toolbar', { name: 'Breakdown categories' }).waitFor()
  await paragraphs(page).getByText('red car').first().click()
  const bubble = page.getByRole('dialog', { name: 'red car' })
  await expect(bubble.getByText('Appears 2 times')).toBeVisible()
  await bubble.getByRole('button', { name: 'Remove element' }).click()
  await expect(sidebar.getByRole('button', { name: 'Red car' })).toBeHidden()
  await page.keyboard.press('Control+z')
  await expect(sidebar.getByRole('button', { name: 'Red car' })).toBeVisible()

  // What is told of a thing, and a thing that the scene needs without a word for it.
  await sidebar.getByRole('button', { name: 'Red car' }).click()
  const inspector = sidebar.getByRole('region', { name: 'Breakdown element' })
  await inspector.getByRole('button', { name: 'Element actions' }).click()
  await page.getByRole('menuitem', { name: 'Rename' }).click()
  // Typed behind the old name, which gives 'Red car, old'. Lookups by 'Red car' still find it, as
  // a name matches by a part of it unless exact is set.
  await page.keyboard.type(', old')
  await page.keyboard.press('Enter')
  await page.keyboard.type('It needs a tow.')
  await sidebar.getByRole('button', { name: 'Add element' }).click()
  await page.keyboard.type('Gulls')
  await page.keyboard.press('Enter')
  await page.getByLabel('Category').click()
  await page.getByRole('option', { name: 'Animals' }).click()
  await page.getByRole('button', { name: 'Create', exact: true }).click()
  await expect(sidebar.getByRole('button', { name: 'Gulls' })).toBeVisible()
  await page.reload()
  await sidebar.getByRole('button', { name: 'Red car, old' }).click()
  await expect(inspector).toContainText('It needs a tow.')
  expect(await paragraphs(page).allTextContents()).toEqual(lines.map(([, text]) => text))

  await page.getByRole('button', { name: 'View breakdown elements' }).click()
  const manager = page.getByRole('dialog')
  await manager.getByRole('navigation').getByText('Vehicles').click()
  await manager.getByRole('option', { name: 'Red car' }).dblclick()
  await expect(manager.getByText('The red car burns.')).toBeVisible()
  // Looked up anew at each use, so the count can fall from two to one. Removing the last place
  // asks first, and Cancel has to keep it.
  const removeOne = manager.locator('section').getByRole('button', { name: 'Remove element' })
  await removeOne.first().click()
  await expect(removeOne).toHaveCount(1)
  await removeOne.click()
  await expect(page.getByRole('heading', { name: 'Remove element?' })).toBeVisible()
  await page.getByRole('button', { name: 'Cancel' }).click()
  await expect(removeOne).toHaveCount(1)
  await manager.getByRole('button', { name: 'Vehicles', exact: true }).first().click()
  await manager.getByRole('option', { name: 'Red car' }).dragTo(manager.getByRole('navigation').getByText('Props'))
  await manager.getByRole('navigation').getByText('Props').click()
  await expect(manager.getByRole('option', { name: 'Red car' })).toBeVisible()
})

test('words that a colleague cuts, pastes and parts stay tagged, and the colleague can tag, too', async ({
  browser,
  baseURL,
}) => {
  const ada = await breaker(browser, baseURL!)
  const sam = await invited(browser, baseURL!, ada)
  const tagged = (page: Page) => page.locator('#page-text-area [class*="highlight-"]')
  await select(ada, 1, 'red car')
  await ada.keyboard.press('v')
  await expect(tagged(sam)).toHaveText(['red car'])
  await paragraphs(sam).nth(1).click()
  for (const key of ['Home', 'Shift+End', 'Control+x']) await sam.keyboard.press(key)
  await expect(tagged(ada)).toHaveCount(0)
  await paragraphs(sam).nth(4).click()
  // With the caret behind the 32 pasted characters, 25 steps left put it after the seventh, 'A red
  // c'. Enter then splits the tagged words into 'red c' and 'ar', which is why the check joins the
  // pieces without a space.
  for (const key of ['End', 'Control+v', ...Array(25).fill('ArrowLeft'), 'Enter']) await sam.keyboard.press(key)
  await expect.poll(async () => (await tagged(ada).allTextContents()).join('')).toBe('red car')

  await breakDown(sam, /drafts\/([\w-]+)/.exec(sam.url())![1]!)
  await select(sam, 0, 'TOLL')
  await sam.keyboard.press('p')
  const sidebar = ada.getByRole('complementary', { name: 'Right sidebar' })
  // Puts Ada into the scene where Sam has just tagged TOLL before her sidebar is read.
  await paragraphs(ada).first().click()
  await expect(sidebar.getByRole('button', { name: 'Toll', exact: true })).toBeVisible()
})
