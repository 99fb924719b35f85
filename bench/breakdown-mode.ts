/*
 * Measures three waits of somebody who tags words in a long script: a key press beside tagged
 * words, a category's letter until its colour shows, and the opening of the element manager. The
 * project is made first, because the script's taggings need its category ids. Plain key presses
 * are timed before Breakdown Mode is switched on, since in that mode a letter tags the chosen
 * word.
 */
import type { BrowserContext, Page } from '@playwright/test'
import { newId } from '#domain/ids'
import type { CreateScriptAnswer, Project } from '#protocol'
import type { TestClient } from '#server/testing/client'
import { taggedScript } from './breakdown'
import { timeToChange } from './change'
import { type Figure, median } from './figures'
import { keyPresses } from './keys'

const size = { pages: 120, taggings: 800, marks: 2000 }

/** The first word in each line that is no thing yet. */
const freeWords = (page: Page): Promise<{ x: number; y: number }[]> =>
  page.locator('#page-text-area .paragraph-text').evaluateAll((lines) =>
    lines.flatMap((line) => {
      const texts = document.createTreeWalker(line, NodeFilter.SHOW_TEXT)
      // Passes over text without a word and text that is already highlighted. The first free word
      // ends the search, so a line gives one point at most.
      while (texts.nextNode()) {
        const { parentElement, textContent } = texts.currentNode
        const word = /\w+/.exec(textContent!)
        if (!word || parentElement!.closest('[class*="highlight-"]')) continue
        const range = document.createRange()
        range.setStart(texts.currentNode, word.index)
        range.setEnd(texts.currentNode, word.index + word[0].length)
        // The word's centre in viewport coordinates, which the mouse takes as well: left 100 and
        // width 40 give x 120. The point goes stale as soon as the page scrolls or the line moves.
        const { left, top, width, height } = range.getBoundingClientRect()
        return [{ x: left + width / 2, y: top + height / 2 }]
      }
      // An empty list makes flatMap leave the line out.
      return []
    }),
  )

/**
 * A newly tagged word adds a class name to the joined list, or changes one in it, and that ends
 * the wait.
 */
const colours = { after: 'keydown', shown: '#page-text-area [class*="highlight-"]', by: 'className' } as const

/** From the letter until the frame in which the chosen word has its colour. */
async function timeToColour(page: Page, word: { x: number; y: number }, letter: string): Promise<number> {
  // The double click selects the word. It has to happen before timeToChange, which notes the state
  // of the page first and then starts its clock at the letter.
  await page.mouse.dblclick(word.x, word.y)
  await page.waitForTimeout(100)
  return timeToChange(page, colours, () => page.keyboard.press(letter))
}

/** What somebody feels who breaks a feature down. */
export async function measureBreakdownMode(
  context: BrowserContext,
  url: string,
  client: TestClient,
): Promise<Figure[]> {
  const projectId = newId()
  await client.request('create-project', { id: projectId, name: 'Estuary' })
  // The tags carry the shortcut letters, while tagOrder has the ids that the sample's things are
  // spread over.
  const { tags = {}, tagOrder = [] } = (await client.query<Project>('projects', projectId)).settings.production ?? {}
  const { draftId } = await client.post<CreateScriptAnswer>('/scripts', {
    edition: 'velmorapro',
    projectId,
    meta: { title: 'Broken down' },
    document: taggedScript({ ...size, categoryIds: tagOrder }),
  })
  const page = await context.newPage()
  await page.goto(`${url}/drafts/${draftId}`)
  const lines = page.locator('#page-text-area .paragraph-text')
  await lines.nth(1).click()
  await page.waitForTimeout(1000)
  const presses = await keyPresses(page, 100)

  await page.locator('#nav-bar-production-menu').click()
  await page.getByText('Breakdown Mode').click()
  await page.getByRole('toolbar', { name: 'Breakdown categories' }).waitFor()
  await page.waitForTimeout(1000)
  // A category without a shortcut becomes an empty list and so drops out.
  const letters = Object.values(tags).flatMap(({ shortcut }) => shortcut ?? [])
  const times: number[] = []
  // Looked up once the toolbar is there, so that its appearing can't shift the points afterwards.
  const words = await freeWords(page)
  // Eight letters at most, each with a word from another line, so that no tagging meets the one
  // before.
  for (const [index, letter] of letters.slice(0, 8).entries())
    times.push(await timeToColour(page, words[index]!, letter))
  const opening = await timeToChange(page, { after: 'click', shown: '[data-element]' }, () =>
    page.getByRole('button', { name: 'View breakdown elements' }).click(),
  )
  await page.close()

  return [
    { what: `key press beside ${size.marks} tagged words: median`, value: median(presses), limit: 8, unit: 'ms' },
    { what: "from a category's letter to its colour: median", value: median(times), limit: 16, unit: 'ms' },
    { what: `opening the manager of ${size.taggings} elements`, value: opening, limit: 100, unit: 'ms' },
  ]
}
