/*
 * Drives the built page in a browser and times opening, typing, finding, scrolling and going back
 * to an older version, and adds the compressed size of the first load. Two scripts with comments
 * are stored through the client first, then each is opened in a page of its own and taken through
 * the steps. Code inside evaluate runs in the browser and sees just what is passed to it; it hands
 * results back as a promise or leaves them on window. The steps build on each other, as each finds
 * the page as the one before left it.
 */
import { readFileSync } from 'node:fs'
import { brotliCompressSync } from 'node:zlib'
import type { BrowserContext, Page } from '@playwright/test'
import type { Document } from '#domain/document'
import { type Id, newId } from '#domain/ids'
import type { CreateScriptAnswer } from '#protocol'
import type { TestClient } from '#server/testing/client'
import { measureBoard, plannedScript } from './board'
import { inBrowser } from './browser'
import { type Figure, median, percentile } from './figures'
import { keyPresses } from './keys'

const beats = 300

/**
 * The slash at the end matters: without it, a file name resolved against this address would
 * replace the folder instead of standing in it.
 */
const builtPage = new URL('../page/', import.meta.url)

/** Scripts and styles that the browser needs before a letter can be typed, as they travel to all but the server's first visitor. */
function firstLoad(): number {
  const html = readFileSync(new URL('index.html', builtPage), 'utf8')
  // The leading slash is left out of the match, so that "/assets/a.js" becomes "assets/a.js" and
  // is found in the built folder; with the slash it would point to the root of the disk.
  const files = [...html.matchAll(/(?:src|href)="\/?([^"]+\.(?:js|css))"/g)].map(([, file]) => file!)
  // Each file is compressed by itself, as it would travel. Compressed sizes of 250,000 and 50,000
  // bytes give 300 kB.
  return files.reduce((sum, file) => sum + brotliCompressSync(readFileSync(new URL(file, builtPage))).length, 0) / 1000
}

const drawn = '#page-text-area .paragraph-text'

/** The most elements that stand in the page while it is scrolled from end to end. */
async function elementsWhileScrolling(page: Page): Promise<number> {
  return page.evaluate(async () => {
    const container = document.getElementById('page-container')!
    let most = 0
    for (let step = 0; step <= 20; step++) {
      // The browser stops at the lowest possible position, so step 20 lands at the end. The height
      // is read anew each time, because it can change as lines are drawn.
      container.scrollTop = (container.scrollHeight * step) / 20
      await new Promise((resolve) => setTimeout(resolve, 60))
      most = Math.max(most, document.querySelectorAll('*').length)
    }
    // Later steps pick a paragraph by its place among those drawn, so the page goes back to where
    // it began.
    container.scrollTop = 0
    return most
  })
}

/** From the click until the frame that shows the first lines has been painted. */
const timeToText = (page: Page): Promise<void> =>
  page.evaluate((text) => {
    // Listening in the capture phase starts the clock before handlers further down the tree do
    // their work. The result is kept on window, so the script has to open without a full page
    // load.
    document.addEventListener(
      'click',
      () => {
        const clickedAt = performance.now()
        const painted = () => Object.assign(window, { timeToText: performance.now() - clickedAt })
        const seen = new MutationObserver(() => {
          if (!document.querySelector(text)) return
          seen.disconnect()
          // The callback runs before its frame is painted; a task posted from there runs after it.
          // The high priority keeps other waiting work from getting in between and being counted.
          requestAnimationFrame(() => scheduler.postTask(painted, { priority: 'user-blocking' }))
        })
        seen.observe(document.body, { childList: true, subtree: true })
      },
      { capture: true, once: true },
    )
  }, drawn)

/**
 * Opens the script from the desk and leaves the page open for the caller to close. The listener
 * has to be in place before the click.
 */
async function openScript(
  context: BrowserContext,
  url: string,
  title: string,
): Promise<{ page: Page; opening: number }> {
  const page = await context.newPage()
  await page.goto(`${url}/desk/scripts`)
  const entry = page.getByText(title, { exact: true }).first()
  await entry.waitFor()
  await page.waitForTimeout(500)
  await timeToText(page)
  await entry.click()
  // Waits until the value is there; while it is undefined, the check is repeated.
  const opening = await page.waitForFunction(() => (window as unknown as { timeToText?: number }).timeToText)
  return { page, opening: (await opening.jsonValue())! }
}

/** From the end of the pause behind the last letter until the first match is marked, and until all are counted. */
async function finding(page: Page, word: string): Promise<{ first: number; all: number }> {
  // Taken off every time below, so that just the work after the pause counts: a match marked 290
  // ms after the input gives 40.
  const pause = 250
  await page.keyboard.press('ControlOrMeta+f')
  const field = page.locator('#search-input')
  const runs: { first: number; all: number }[] = []
  for (let run = 0; run < 7; run++) {
    await field.fill('')
    // Longer than the pause, so that marks and count of the run before have time to go.
    await page.waitForTimeout(400)
    // Not awaited yet: the listener has to be waiting before the word is filled in below.
    const measured = page.evaluate(
      (pause) =>
        new Promise<{ first: number; all: number }>((resolve) => {
          let typedAt = 0
          let first: number | undefined
          let counted = ''
          let all = 0
          const field = document.getElementById('search-input')!
          field.addEventListener('input', () => (typedAt = performance.now()), { once: true })
          const look = () => {
            const now = performance.now() - typedAt - pause
            // Zero in typedAt means that nothing was typed yet, so leftover marks don't count. The
            // first time seen is kept.
            if (typedAt && document.querySelector('#page-text-area .found')) first ??= now
            const count = document.querySelector('[role=search] [role=status]')?.textContent ?? ''
            // Each change of the count moves this time on, so what remains is the time of the last
            // change.
            if (first !== undefined && count !== counted) [counted, all] = [count, now]
            // Looking ends 700 ms after the pause. Without a match by then, the time reached
            // stands in for it, far above the limit of 50.
            if (typedAt && now > 700) resolve({ first: first ?? now, all })
            else requestAnimationFrame(look)
          }
          look()
        }),
      pause,
    )
    await field.fill(word)
    runs.push(await measured)
  }
  return { first: median(runs.map(({ first }) => first)), all: median(runs.map(({ all }) => all)) }
}

const commentCount = 2000

/** Comments all over a script, on words and on whole lines. */
async function talkAbout(client: TestClient, draftId: Id, { order, paragraphs }: Document): Promise<void> {
  const write = (index: number) => {
    // 7 and 2,000 share no factor, so in a script of at least 2,000 paragraphs each comment gets a
    // paragraph of its own: index 300 goes to 2,100 % 2,000 = 100.
    const id = order[(index * 7) % Math.min(order.length, commentCount)]!
    const { text } = paragraphs[id]!.content ?? { text: '' }
    // Odd comments mark the first half of the text, rounded up: of 11 letters, 0 to 6. Even ones
    // have no range and stand for the whole line.
    const ranges = index % 2 ? [{ start: 0, end: Math.ceil(text.length / 2), attrs: { highlight: 'true' } }] : []
    const info = { paragraphs: [{ id, content: { text, ranges } }] }
    const content = { text: 'Would he say walked? He would say went.' }
    return client.send('create-draft-comment', {
      id: newId(),
      topic: ['drafts', draftId],
      visibility: 'public',
      content,
      info,
    })
  }
  for (let start = 0; start < commentCount; start += 200)
    await Promise.all(Array.from({ length: 200 }, (_, index) => write(start + index)))
}

/** Typing while changes are marked, and the way to an older version of the same script. */
async function measureVersions(page: Page): Promise<Figure[]> {
  await page.locator('#drafts--track-toggle [role=switch]').click()
  await page.getByRole('button', { name: 'Next change' }).waitFor()
  await page.waitForTimeout(1000)
  // The click puts the caret into the third paragraph drawn; the letters typed here make it differ
  // from the older version, which the measurement below relies on.
  await page.locator(drawn).nth(2).click()
  const times = await keyPresses(page, 100)
  await page.locator('#sidebar-tab-drafts-btn').click()
  const version = page.getByRole('button', { name: /^Change Tracking Activated/ })
  await version.waitFor()
  await page.waitForTimeout(1000)
  const opened = page.evaluate(
    (text) =>
      new Promise<number>((resolve) => {
        const textNow = () => document.querySelectorAll(text)[2]?.textContent
        const before = textNow()
        const clicked = () => {
          const clickedAt = performance.now()
          const look = () => {
            // While the old text is gone and the new one not yet drawn, there is no third
            // paragraph; that gap doesn't count as shown.
            const shown = textNow()
            if (shown !== undefined && shown !== before) resolve(performance.now() - clickedAt)
            else requestAnimationFrame(look)
          }
          look()
        }
        document.addEventListener('click', clicked, { capture: true, once: true })
      }),
    drawn,
  )
  await version.click()
  return [
    {
      what: 'key press where changes are marked, in 120 pages: median',
      value: median(times),
      limit: 8,
      unit: 'ms',
    },
    { what: 'opening an older version of 120 pages, click to text', value: await opened, limit: 300, unit: 'ms' },
  ]
}

async function measureScripts(context: BrowserContext, url: string, client: TestClient): Promise<Figure[]> {
  const titles = { 120: 'Hundred and twenty pages', 400: 'Four hundred pages' }
  // Keys that look like whole numbers come in rising order and as strings. So 120 is first here
  // and below, and is compared as '120'.
  for (const [pages, title] of Object.entries(titles)) {
    const document = plannedScript({ pages: Number(pages), beats })
    const script = { edition: 'velmorapro', meta: { title }, document }
    const { draftId } = await client.post<CreateScriptAnswer>('/scripts', script)
    await talkAbout(client, draftId, document)
  }

  const figures: Figure[] = []
  const elements: number[] = []
  for (const [pages, title] of Object.entries(titles)) {
    const { page, opening } = await openScript(context, url, title)
    await page.getByRole('button', { name: 'Comments', exact: true }).click()
    await page.locator('[data-thread]').first().waitFor()
    await page.locator(drawn).nth(2).click()
    const times = await keyPresses(page, 100)
    figures.push(
      {
        what: `key press in a ${pages}-page script with ${commentCount} comments, until painted: median`,
        value: median(times),
        limit: 8,
        unit: 'ms',
      },
      { what: `key press in a ${pages}-page script: 95th of 100`, value: percentile(times, 95), limit: 16, unit: 'ms' },
    )
    if (pages === '120')
      figures.push({ what: 'opening a 120-page script, click to text', value: opening, limit: 200, unit: 'ms' })
    if (pages === '400') {
      const { first, all } = await finding(page, 'the')
      figures.push(
        { what: 'find in 400 pages, from the pause on: first matches', value: first, limit: 50, unit: 'ms' },
        { what: 'find in 400 pages: all matches', value: all, limit: 300, unit: 'ms' },
      )
      // The search has the focus; the click brings the caret back to the text while the matches
      // stay marked.
      await page.locator(drawn).nth(2).click()
      const whileSearching = await keyPresses(page, 40)
      figures.push({
        what: 'key press beside thousands of matches',
        value: median(whileSearching),
        limit: 8,
        unit: 'ms',
      })
      await page.keyboard.press('Escape')
    }
    // Counted before tracking or the board changes what the page shows.
    elements.push(await elementsWhileScrolling(page))
    if (pages === '120') figures.push(...(await measureVersions(page)))
    if (pages === '400') figures.push(...(await measureBoard(page, beats)))
    await page.close()
  }
  // 3,100 elements against 3,000 give 100; fewer in the longer script give 0.
  figures.push({
    what: 'more elements in 400 pages than in 120, while scrolling',
    value: Math.max(0, elements[1]! - elements[0]!),
    limit: 200,
    unit: 'elements',
  })
  return figures
}

/** What a writer feels. */
export const measurePage = async (): Promise<Figure[]> => [
  ...(await inBrowser(measureScripts)),
  { what: 'first load of the page, compressed', value: firstLoad(), limit: 400, unit: 'kB' },
]
