import { expect, type Page, test } from '@playwright/test'
import { elsewhere, newScript, paragraphs, settled, signUp } from '../people'

const shown = async (page: Page) => (await paragraphs(page).allInnerTexts()).join('\n').toLowerCase()

const sorted = (text: string) => [...text].sort().join('')

test('two who type into one line at once end with the same text, and all of it', async ({ browser, baseURL }) => {
  const one = await signUp(browser, baseURL!)
  await newScript(one, 'Slack Water')
  const two = await elsewhere(browser, one)
  await paragraphs(two).first().click()
  const [first, second] = ['abcdefghijklmnopqrstuvwxyz', '01234567890123456789']
  await Promise.all([one.keyboard.type(first, { delay: 15 }), two.keyboard.type(second, { delay: 20 })])
  await Promise.all([settled(one), settled(two)])
  await expect.poll(async () => sorted(await shown(one))).toBe(sorted(first + second))
  await expect.poll(() => shown(two)).toBe(await shown(one))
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
  await page.getByLabel('Offline. Saved locally.').waitFor()
  const address = page.url()
  await page.close()
  await context.setOffline(false)
  const again = await context.newPage()
  await again.goto(address)
  const text = 'The lamp turns. Nobody sees it.'
  await expect(paragraphs(again)).toHaveText([text], { ignoreCase: true })
  await settled(again)
  const other = await elsewhere(browser, again)
  await expect(paragraphs(other)).toHaveText([text], { ignoreCase: true })
})

test('a second window takes a script over with its latest words', async ({ browser, baseURL }) => {
  const first = await signUp(browser, baseURL!)
  await newScript(first, 'Tide Table')
  await first.keyboard.type('High water at six.')
  const second = await first.context().newPage()
  await second.goto(first.url())
  await expect(paragraphs(second)).toHaveText(['High water at six.'], { ignoreCase: true })
  await first.waitForURL('**/desk**')
  await expect(first.getByText('This script is open in another window now.')).toBeVisible()
})
