/*
 * Measures how soon a table read speaks and how long a recording takes, on a built server with a
 * temporary data folder. `listen` is put into the page before it loads and notes presses,
 * beginnings and ends of lines on `window`; `timeToWord` and `longestGap` read these notes through
 * `heardIn`. The first press starts the reading, the jumps continue it, and the gaps are taken
 * from the lines that follow. The recording goes through the client alone, after the page is
 * closed.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { chromium, type Page } from '@playwright/test'
import { sampleScript } from '#domain/document/sample-script'
import type { CreateScriptAnswer, ExportStatus, Topic } from '#protocol'
import { TestClient } from '#server/testing/client'
import { startBuiltServer } from './built-server'
import { type Figure, median } from './figures'

/** What the page does between two lines by itself. */
const pause = 250

/** When the listener pressed something last, when each line began and when the one before had ended. */
interface Heard {
  /**
   * All times come from `performance.now()` in the page, so they may be subtracted from each other
   * but not from times taken in Node.
   */
  pressed: number
  began: number[]
  ended: number[]
}

/** Nobody waits for whole lines: each goes by at four times its speed. */
const listen = () => {
  // This function is sent to the page as source text, so it can't use constants or imports from
  // around it.
  const heard: Heard = { pressed: 0, began: [], ended: [] }
  Object.assign(window, { heard })
  // Listening in the capture phase notes the press before the button's own handler can start a
  // line.
  document.addEventListener('click', () => (heard.pressed = performance.now()), true)
  const { play } = HTMLMediaElement.prototype
  // Patching the prototype reaches media elements that are created later, too. It takes a
  // `function`, since an arrow would have no `this` of its own.
  HTMLMediaElement.prototype.play = function (this: HTMLMediaElement) {
    heard.began.push(performance.now())
    this.muted = true
    this.playbackRate = 4
    // An element may be played again, and each play adds a listener. `once` removes it after its
    // end, so one end isn't noted twice.
    this.addEventListener('ended', () => heard.ended.push(performance.now()), { once: true })
    return play.call(this)
  }
}

/**
 * The answer is a copy made at that moment; later lines show up only in a new call.
 */
const heardIn = (page: Page): Promise<Heard> => page.evaluate(() => (window as unknown as { heard: Heard }).heard)

/** From the press until a line begins. */
async function timeToWord(page: Page, button: string): Promise<number> {
  // The count before the press is the index of the line that the press will start. If three lines
  // have begun, it waits for a fourth and reads `began[3]`.
  const { length } = (await heardIn(page)).began
  await page.getByRole('button', { name: button, exact: true }).click()
  await page.waitForFunction((count) => (window as unknown as { heard: Heard }).heard.began.length > count, length)
  const { pressed, began } = await heardIn(page)
  return began[length]! - pressed
}

/** The longest time between two lines that nobody has chosen. */
async function longestGap(page: Page, lines: number): Promise<number> {
  const start = (await heardIn(page)).began.length
  await page.waitForFunction(
    (count) => (window as unknown as { heard: Heard }).heard.began.length > count,
    start + lines,
    { timeout: 120_000 },
  )
  const { began, ended } = await heardIn(page)
  // Ends and beginnings can't be paired by index, because a line cut off by a jump may begin
  // without ending. Each end takes the first beginning after it instead. Ends at 100 and 500 with
  // beginnings at 0, 370 and 800 give gaps of 270 and 300. An end with nothing after it drops out;
  // as it can only stand last, `at` still fits.
  const gaps = ended.flatMap((end) => began.find((begin) => begin > end) ?? []).map((begin, at) => begin - ended[at]!)
  // Just the newest gaps count, so those around the jumps are left behind. A longest gap of 300
  // gives 50 beyond the pause of 250.
  return Math.max(...gaps.slice(-lines)) - pause
}

/** Milliseconds of work for each minute that the recording is long. */
async function timeToRecord(client: TestClient, pages: number): Promise<number> {
  const document = sampleScript({ pages, seed: 2 })
  const { draftId } = await client.post<CreateScriptAnswer>('/scripts', { edition: 'velmorapro', meta: {}, document })
  const topic: Topic = ['drafts', draftId]
  await client.connect()
  // The clock starts after the script is stored and the client connected, so neither counts as
  // recording.
  const begun = performance.now()
  await client.send('read-through-request', { topic, provider: 'murf', pause, paragraphIds: [...document.order] })
  let status: ExportStatus | undefined
  // Asking every 100 ms can make the result longer by about that much. A failed recording throws,
  // since it would not become ready and the loop would go on.
  while (status?.state !== 'ready') {
    await new Promise((resolve) => setTimeout(resolve, 100))
    status = (await client.send('refresh-export-status', { draftId })).status
    if (status?.state === 'failed') throw new Error(`The recording failed: ${status.message}`)
  }
  const took = performance.now() - begun
  const { byteLength } = await (await client.fetch(`/table_reads/${status.exportId}`)).arrayBuffer()
  // 64 kilobits are 8,000 bytes in a second.
  return took / (byteLength / 8000 / 60)
}

/** What somebody feels who hears a script of 120 pages. */
export async function measureTableRead(): Promise<Figure[]> {
  const dataFolder = mkdtempSync(join(tmpdir(), 'velmora-bench-'))
  const server = await startBuiltServer(dataFolder)
  const browser = await chromium.launch({
    executablePath: process.env.VELMORA_CHROMIUM,
    args: ['--autoplay-policy=no-user-gesture-required'],
  })
  try {
    const client = await new TestClient(server.url).signUp('bench@example.org')
    await client.request('save-user-settings', { changes: [[['welcome', 'setupDone'], true]] })
    const { draftId } = await client.post<CreateScriptAnswer>('/scripts', {
      edition: 'velmorapro',
      meta: { title: 'Heard' },
      document: sampleScript({ pages: 120 }),
    })
    const page = await browser.newPage()
    // Has to come before the first `goto`, as it takes effect on navigation. Each page load then
    // starts with empty notes.
    await page.addInitScript(listen)
    await page.goto(`${server.url}/login`)
    await page.getByLabel('Email address').fill('bench@example.org')
    await page.getByLabel('Password').first().fill('correct horse')
    await page.keyboard.press('Enter')
    await page.waitForURL('**/desk**')
    await page.goto(`${server.url}/drafts/${draftId}`)
    await page.locator('#page-text-area .paragraph-text').nth(2).click()
    await page.getByRole('button', { name: 'Table Read' }).click()
    await page.waitForTimeout(1000)
    const first = await timeToWord(page, 'Read')
    const jumps: number[] = []
    // One jump after the other: a second press during the first would overwrite `pressed`.
    for (let count = 0; count < 5; count++) jumps.push(await timeToWord(page, 'Next scene'))
    const gap = await longestGap(page, 20)
    await page.close()
    return [
      { what: 'table read, from the press to the first word', value: first, limit: 500, unit: 'ms' },
      { what: 'table read, to the next scene: median', value: median(jumps), limit: 500, unit: 'ms' },
      { what: 'table read, longest gap in 20 lines beyond the pause', value: gap, limit: 100, unit: 'ms' },
      {
        what: 'recording a minute of a script',
        value: await timeToRecord(client, 5),
        limit: 15_000,
        unit: 'ms',
      },
    ]
  } finally {
    // The browser goes before the server it talks to, and the folder goes last, when the server no
    // longer uses it.
    await browser.close()
    await server.close()
    rmSync(dataFolder, { recursive: true })
  }
}
