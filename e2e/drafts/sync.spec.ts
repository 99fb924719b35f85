/*
 * Drives two or more browser pages against a running server with real keystrokes and compares the
 * text they end with, both with a connection and across a lost one. A first page signs up and
 * makes a script. A second view of it then comes through `elsewhere`, through `invited`, or as
 * another page of the same browser context, which shares its storage and its offline state. Most
 * steps wait for `settled` or for the offline label before the next one, because cutting the
 * network or closing a page too early would change what is tested.
 */
import { expect, type Page, test } from '@playwright/test'
import { elsewhere, invited, newScript, paragraphs, settled, signUp } from '../people'

/**
 * `innerText` gives letters as CSS draws them, capitals included, so lower case makes the
 * comparison depend on what was typed and not on how the paragraph's kind is styled.
 */
const shown = async (page: Page) => (await paragraphs(page).allInnerTexts()).join('\n').toLowerCase()

/**
 * Makes texts comparable when the order of their letters is open: "a0b" and "0ab" both become
 * "0ab", while a lost or doubled letter still shows.
 */
const sorted = (text: string) => [...text].sort().join('')

test('two who type into one line at once end with the same text, and all of it', async ({ browser, baseURL }) => {
  const one = await signUp(browser, baseURL!)
  await newScript(one, 'Slack Water')
  const two = await elsewhere(browser, one)
  await paragraphs(two).first().click()
  const [first, second] = ['abcdefghijklmnopqrstuvwxyz', '01234567890123456789']
  // 26 letters at 15 ms take about 390 ms and 20 digits at 20 ms about 400 ms, so the two overlap
  // nearly from start to end.
  await Promise.all([one.keyboard.type(first, { delay: 15 }), two.keyboard.type(second, { delay: 20 })])
  await Promise.all([settled(one), settled(two)])
  // How the two strings interleave isn't fixed, so this first asks for the full set of letters on
  // one page. The next line then asks the other page for the very same order, which sorting would
  // hide.
  await expect.poll(async () => sorted(await shown(one))).toBe(sorted(first + second))
  await expect.poll(() => shown(two)).toBe(await shown(one))
})

test('two who write in one line have their own words there, and see each other behind them', async ({
  browser,
  baseURL,
}) => {
  const ida = await signUp(browser, baseURL!)
  await newScript(ida, 'Neap Tide')
  await ida.keyboard.type('Rain falls on the roofs of the little town')
  await settled(ida)
  const sam = await invited(browser, baseURL!, ida)
  // Tracking is switched on after the first sentence has settled, so that sentence carries no
  // insertion mark. Sam waits for the notice before typing, or his words could come before the
  // switch and stay unmarked.
  await ida.getByRole('switch', { name: 'Changes' }).click()
  await sam.getByText('Change tracking was').waitFor()
  await paragraphs(sam).first().click()
  await sam.keyboard.press('End')
  await paragraphs(ida).first().click()
  await ida.keyboard.press('Home')
  await Promise.all([
    ida.keyboard.type('Cold and grey ', { delay: 30 }),
    sam.keyboard.type(' and the harbour', { delay: 35 }),
  ])
  await Promise.all([settled(ida), settled(sam)])
  await expect(paragraphs(ida).first().locator('.field-text')).toHaveText(
    'Cold and grey Rain falls on the roofs of the little town and the harbour',
  )

  // One writer's words may be spread over several marks, so they are joined by colour class.
  // Object keys keep the order in which they were added and marks come in document order, hence
  // Ida's words at the start of the line come first.
  const wordsByColor = () =>
    ida.locator('.changemark-ins').evaluateAll((marks) => {
      const words: Record<string, string> = {}
      for (const { className, textContent } of marks) {
        // A mark without a colour class is gathered under the empty key and becomes an additional
        // entry, which fails the comparison below.
        const [color = ''] = /collab-\w+/.exec(className) ?? []
        words[color] = (words[color] ?? '') + textContent
      }
      return Object.values(words).map((text) => text.trim())
    })
  await expect.poll(wordsByColor).toEqual(['Cold and grey', 'and the harbour'])
  // Distance in pixels between the right edge of the line's last drawn box and the caret of the
  // other writer. Sam typed at the very end, so his caret belongs there.
  const gap = () =>
    ida.evaluate(() => {
      const text = document.createRange()
      text.selectNodeContents(document.querySelector('#page-text-area .field-text')!)
      const end = [...text.getClientRects()].at(-1)!.right
      return Math.abs(document.querySelector('.remote-caret')!.getBoundingClientRect().left - end)
    })
  await expect.poll(gap).toBeLessThan(3)
})

test('words written without network outlast the page, and reach the others once', async ({ browser, baseURL }) => {
  const page = await signUp(browser, baseURL!)
  await newScript(page, 'Night Ferry')
  await page.keyboard.type('The lamp turns. ')
  await settled(page)
  const context = page.context()
  await context.setOffline(true)
  await page.keyboard.type('Nobody sees it.')
  // A field hands its letters over once they are painted.
  await page.waitForTimeout(300)
  // The words have reached no server yet. Closing the page before this label shows could lose
  // them, as what the browser has stored is their one way back.
  await page.getByLabel('Offline. Saved locally.').waitFor()
  const address = page.url()
  // The page closes while still offline, but its context stays open, so the stored words are there
  // for the page opened next.
  await page.close()
  await context.setOffline(false)
  const again = await context.newPage()
  await again.goto(address)
  const text = 'The lamp turns. Nobody sees it.'
  await expect(paragraphs(again)).toHaveText([text], { ignoreCase: true })
  await settled(again)
  // A page that didn't write the words shows what the server holds. Had they been sent twice, the
  // sentence would stand there twice.
  const other = await elsewhere(browser, again)
  await expect(paragraphs(other)).toHaveText([text], { ignoreCase: true })
})

test('a second window takes a script over with its latest words, and the first one hears when they arrived', async ({
  browser,
  baseURL,
}) => {
  const first = await signUp(browser, baseURL!)
  await newScript(first, 'Tide Table')
  await first.keyboard.type('High water ')
  await settled(first)
  const context = first.context()
  const second = await context.newPage()
  await second.goto('/desk')
  const script = second.getByRole('link', { name: 'Tide Table' }).first()
  // The desk must have loaded its link before the network goes, as the click on it happens
  // offline. "at six." can then reach the second window only from within the browser.
  await script.waitFor()
  await context.setOffline(true)
  await first.keyboard.type('at six.')
  await first.getByLabel('Offline. Saved locally.').waitFor()
  await script.click()
  await expect(paragraphs(second)).toHaveText(['High water at six.'], { ignoreCase: true })
  await first.waitForURL('**/desk**')
  await expect(first.getByText('This script is open in another window now.')).toBeVisible()
  const unsynced = first.getByText('Unsynced changes')
  // The first window has given up the script but still reports its words as unsynced. The notice
  // may go once the second window, back online, has delivered them.
  await expect(unsynced).toBeVisible()
  await context.setOffline(false)
  await settled(second)
  await expect(unsynced).toBeHidden()
})

test('words that were written offline in a copy are found on the desk, in that copy', async ({ browser, baseURL }) => {
  const page = await signUp(browser, baseURL!)
  await newScript(page, 'Tide Table')
  await page.keyboard.type('High water ')
  await settled(page)
  const main = page.url()
  await page.getByRole('button', { name: 'New Branch Copy' }).click()
  await page.getByRole('menuitem', { name: 'Private Copy for Me' }).click()
  await page.getByRole('button', { name: 'Create Branch Copy' }).click()
  // Waits until the page has left the main script; otherwise the words typed below could land
  // there and not in the copy.
  await expect(page).not.toHaveURL(main)
  await paragraphs(page).first().click()
  await settled(page)
  // The desk's links carry a path without the host, so just the path is kept for the comparison.
  const copy = new URL(page.url()).pathname
  await page.context().setOffline(true)
  // The click above put the caret wherever it hit the line; End brings it behind "High water " so
  // that the sentence reads on.
  await page.keyboard.press('End')
  await page.keyboard.type('at six.')
  await page.getByLabel('Offline. Saved locally.').waitFor()
  await page.getByRole('button', { name: 'Go to Desk' }).click()
  const unsynced = page.getByRole('region', { name: 'Unsynced changes' })
  await expect(unsynced.getByRole('link')).toHaveAttribute('href', copy)
  await unsynced.getByRole('link').click()
  await expect(paragraphs(page)).toHaveText(['High water at six.'], { ignoreCase: true })
  await page.context().setOffline(false)
  await settled(page)
  await page.getByRole('button', { name: 'Go to Desk' }).click()
  await expect(page.getByRole('link', { name: 'Tide Table' }).first()).toBeVisible()
  await expect(unsynced).toBeHidden()
})
