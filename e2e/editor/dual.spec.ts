/*
 * Checks selecting and deleting around a paragraph that holds two speeches side by side, each with
 * its name. The sheet is set up as one action above, the dual paragraph and one action below, and
 * the tests compare the texts drawn as selected (`marked`) with those left in the script (`said`).
 * The rule they share is that a selection which leaves one speech takes both speeches with their
 * names, whereas one that stays inside a speech touches that speech alone.
 */
import { expect, type Page, test } from '@playwright/test'
import { event } from '#page/core/types'
import { send } from '../send'
import { openSheet, orderOf } from './sheet'

/**
 * Known ids let the tests address paragraphs without asking the page. The index has to be a single
 * digit, or the last group would grow beyond its twelve places.
 */
const idOf = (index: number) => `00000000-0000-4000-8000-00000000001${index}`
const [above, dual, below] = [idOf(0), idOf(1), idOf(2)]

const speeches = {
  character: { text: 'ANN' },
  content: { text: 'Where is the boat that we left here last night?' },
  rightCharacter: { text: 'BOB' },
  rightContent: { text: 'It left at six.' },
}

/** All that the script says, each text for itself. */
const said = (page: Page) =>
  page.evaluate(() => {
    const { order = [], paragraphs = {} } = window.system.db.document ?? {}
    // Fields are read in a fixed order and missing ones are left out, so an action gives one text
    // and the dual paragraph four: left name, left speech, right name, right speech.
    return order.flatMap((id) =>
      ['character', 'content', 'rightCharacter', 'rightContent'].flatMap((field) => {
        const text = paragraphs[id]?.[field] as { text: string } | undefined
        return text ? text.text : []
      }),
    )
  })

const both = Object.values(speeches).map(({ text }) => text)
/**
 * Six texts in script order, used as the measure throughout; index 4, for one, is Bob's speech.
 */
const whole = ['The pier is empty.', ...both, 'They wait.']

/**
 * Without a name the id ends in `-text`, as for an action; with one it ends in, say,
 * `-text-rightContent`.
 */
const field = (page: Page, id: string, name = '') => page.locator(`[id="p${id}-text${name && `-${name}`}"] .field-text`)
const bobs = (page: Page) => field(page, dual, 'rightContent')

/** A place so far into a text that is drawn, from 0 to 1. */
async function placeIn(text: ReturnType<typeof field>, share: number): Promise<[x: number, y: number]> {
  // A range around the contents measures the words and not the field, which may be wider. A share
  // of 0.5 is thus the middle of the words.
  const range = await text.evaluate((root) => {
    const words = document.createRange()
    words.selectNodeContents(root)
    const { x, y, width, height } = words.getBoundingClientRect()
    return { x, y, width, height }
  })
  return [range.x + share * range.width, range.y + range.height / 2]
}

async function drag(page: Page, from: [number, number], to: [number, number]): Promise<void> {
  await page.mouse.move(...from)
  await page.mouse.down()
  // A stop halfway gives the page a movement between start and end, as a hand would: from (100,
  // 50) to (300, 90) it passes (200, 70).
  await page.mouse.move((from[0] + to[0]) / 2, (from[1] + to[1]) / 2)
  await page.mouse.move(...to)
  await page.mouse.up()
}

const marked = (page: Page) => page.locator('.page-text-selected').allTextContents()

test.beforeEach(async ({ page }) => {
  await openSheet(page)
  const [empty] = await orderOf(page)
  const paragraphs = [
    { id: above, kind: 'action', content: { text: whole[0]! } },
    { id: dual, kind: 'dual', ...speeches },
    { id: below, kind: 'action', content: { text: whole.at(-1)! } },
  ]
  // The three paragraphs go in behind the empty one the sheet opens with, and that one is deleted
  // afterwards, so the script isn't without a paragraph in between.
  await send(
    page,
    event('insert-paragraphs-after', { paragraphs, noFocus: true }),
    event('delete-paragraph', { paragraphId: empty! }),
  )
  await expect(page.locator('.paragraph')).toHaveCount(3)
})

test('whoever selects on beyond one of two speeches takes both, and loses nothing that is not marked', async ({
  page,
}) => {
  const lineBelow = () => placeIn(field(page, below), 0.5)
  // Places are functions because undo draws the paragraphs anew and they must be measured in each
  // round. In the third case the drag starts in the middle of "The pier is empty.", so "The pier "
  // stays, and though it ends inside Bob's speech, both speeches go.
  for (const [from, to, left] of [
    [() => placeIn(bobs(page), 0.5), lineBelow, [whole[0], 'wait.']],
    [() => placeIn(field(page, dual, 'rightCharacter'), 0.5), lineBelow, [whole[0], 'wait.']],
    [() => placeIn(field(page, above), 0.5), () => placeIn(bobs(page), 0.9), ['The pier ', whole.at(-1)]],
  ] as const) {
    await drag(page, await from(), await to())
    await expect.poll(() => marked(page).then((texts) => texts.join(' '))).toContain(both.join(' '))
    await page.keyboard.press('Delete')
    await expect.poll(() => said(page)).toEqual(left)
    await send(page, event('undo'))
    await expect(page.locator('.paragraph')).toHaveCount(3)
  }
})

test('the keyboard selects out of a speech, over both and back into it', async ({ page }) => {
  await send(page, event('focus-paragraph', { paragraphId: dual, field: 'rightContent', offset: 3 }))
  await page.keyboard.press('Shift+ArrowDown')
  // The line below may be partly marked too, so just the first four texts are compared.
  await expect.poll(() => marked(page).then((texts) => texts.slice(0, 4))).toEqual(both)
  await page.keyboard.press('Shift+ArrowUp')
  await expect.poll(() => marked(page)).toEqual([])
  // Coming back gives the caret its old place, offset 3 with nothing selected. Shift+End then
  // selects "left at six." and the typed words replace it.
  await expect.poll(() => page.evaluate(() => window.system.db.ui.focusState)).toMatchObject({ offset: 3, length: 0 })
  await page.keyboard.press('Shift+End')
  await page.keyboard.type('was late.')
  await expect.poll(() => said(page).then((texts) => texts[4])).toBe('It was late.')
  // At these edges the next text is the other speech, yet stepping out has to take the whole pair
  // and not run from one speech into the other.
  for (const [place, key] of [
    [{ field: 'content', offset: 'end' }, 'Shift+ArrowRight'],
    [{ field: 'content', offset: 'end' }, 'Shift+ArrowDown'],
    [{ field: 'rightContent', offset: 0 }, 'Shift+ArrowLeft'],
  ] as const) {
    await send(page, event('focus-paragraph', { paragraphId: dual, ...place }))
    await page.keyboard.press(key)
    await expect.poll(() => marked(page).then((texts) => texts.join(' '))).toContain('ANN Where')
  }
  await send(page, event('focus-paragraph', { paragraphId: above, offset: 0 }))
  await page.keyboard.press('Shift+ArrowDown')
  await expect.poll(() => marked(page)).toEqual([whole[0]])
  await page.keyboard.press('Shift+ArrowDown')
  // The line above and the four texts of the dual paragraph make five. Deleting them leaves the
  // last line.
  await expect.poll(() => marked(page).then((texts) => texts.length)).toBe(5)
  await page.keyboard.press('Backspace')
  await expect.poll(() => said(page)).toEqual([whole.at(-1)])
})

test('in a speech that ends the script, the keys for its edges stay in it', async ({ page }) => {
  await send(page, event('delete-paragraph', { paragraphId: below }))
  await expect(page.locator('.paragraph')).toHaveCount(2)
  // With no field named, the caret goes into the left speech, behind "Where ". The selection to
  // the end must stop at the end of that speech, so Bob's name and words remain.
  await send(page, event('focus-paragraph', { paragraphId: dual, offset: 6 }))
  await page.keyboard.press('Control+Shift+End')
  await page.keyboard.type('next?')
  await expect.poll(() => said(page)).toEqual([whole[0], 'ANN', 'Where next?', ...both.slice(2)])
})
