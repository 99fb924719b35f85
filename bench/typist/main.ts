/*
 * Types from seeds into real pages, several writers at a time, and reports where a run ends in a
 * fault. Each edition has its own server, and a writer gets a signed-in window per edition when a
 * seed first needs it. The writers share the counter `next` and take seeds from it until all runs
 * are given out. The exit code is 1 if there was any fault.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { type Browser, chromium } from '@playwright/test'
import type { Edition } from '#domain/document'
import { startServer } from '#server/main'
import { TestClient } from '#server/testing/client'
import { type Fault, type, type Workplace } from './run'

const keysOfRun = 300
const writers = Number(process.env['VELMORA_TYPISTS'] ?? 4)
const editions: readonly Edition[] = ['velmorapro', 'quorvel']

/** A window in which somebody has signed in, high enough to show all that is typed in one run. */
async function workplace(browser: Browser, url: string, edition: Edition, name: string): Promise<Workplace> {
  const email = `${name}@example.org`
  const client = await new TestClient(url).signUp(email)
  await client.connect()
  const context = await browser.newContext({ viewport: { width: 1280, height: 2200 } })
  // A machine that others use, too, may stand still for a while.
  context.setDefaultTimeout(300_000)
  const page = await context.newPage()
  await page.goto(`${url}/login`)
  await page.getByLabel('Email address').fill(email)
  await page.getByLabel('Password').first().fill('correct horse')
  await page.keyboard.press('Enter')
  await page.waitForURL('**/desk**')
  return { url, edition, page, client }
}

/**
 * Takes the number of keys and the first seed from the command line. Without a seed the clock
 * chooses one, and the log prints it so that it can be passed again.
 */
const [keys = 3000, first = Date.now() % 1e6] = process.argv.slice(2).map(Number)
/**
 * Runs are rounded up: 700 keys make 3 runs of 300. Fewer than 300 keys make one run of just that
 * many.
 */
const runs = Math.ceil(keys / keysOfRun)
const folder = mkdtempSync(join(tmpdir(), 'velmora-typist-'))
const browser = await chromium.launch({ executablePath: process.env['VELMORA_CHROMIUM'] })
/**
 * `Promise.all` keeps the order, so a server has the same index as its edition; `placeOf` picks
 * both by parity.
 */
const servers = await Promise.all(
  editions.map((edition) => startServer({ dataFolder: join(folder, edition), edition })),
)
const faults: Fault[] = []
let next = first
let done = 0

console.log(`${keys} keys from seed ${first}`)
const places = new Map<string, Workplace>()

/** Even seeds type screenplays, odd ones prose. */
async function placeOf(writer: number, seed: number): Promise<Workplace> {
  const parity = seed % 2
  const name = `writer-${writer}-${parity}`
  let place = places.get(name)
  // The name holds the writer's number, and a writer awaits one run at a time, so no window is
  // opened twice.
  if (!place) places.set(name, (place = await workplace(browser, servers[parity]!.url, editions[parity]!, name)))
  return place
}
await Promise.all(
  Array.from({ length: Math.min(writers, runs) }, async (_, writer) => {
    while (next < first + runs) {
      // Nothing is awaited between the check and the increment, so two writers can't get the same
      // seed.
      const seed = next++
      const fault = await type(await placeOf(writer, seed), seed, Math.min(keys, keysOfRun))
      done++
      if (fault) {
        faults.push(fault)
        console.log(`\nseed ${seed}: ${fault.keys}\n  ${fault.what}`)
      }
      if (done % 50 === 0) console.log(`${done * keysOfRun} keys done, ${faults.length} differences`)
    }
  }),
)
console.log(`${runs * Math.min(keys, keysOfRun)} keys, ${faults.length} differences`)
await browser.close()
await Promise.all(servers.map((server) => server.close()))
rmSync(folder, { recursive: true })
process.exit(faults.length > 0 ? 1 : 0)
