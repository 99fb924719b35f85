import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { type Browser, chromium, type Page } from '@playwright/test'
import { type RunningInChromium, runInChromium } from '#desktop/run-in-chromium'

export interface Started extends RunningInChromium {
  browser: Browser
  page: Page
}

interface StartOptions {
  dataFolder: string
  server: string
  args?: string[]
  /** Answers what the program asks in its windows. */
  answerDialog?: (text: string) => string | undefined
  /** What it opens in the browser of this machine. */
  openOutside?: (url: string) => void
}

/** The desktop program with its window as Playwright sees it; nothing when another one runs. */
export async function startProgram({ dataFolder, server, ...options }: StartOptions): Promise<Started | undefined> {
  const running = await runInChromium({
    executable: process.env['VELMORA_CHROMIUM'] ?? '/usr/bin/chromium',
    dataFolder,
    pageFolder: join(process.cwd(), 'dist/page'),
    findServer: async () => server,
    isHeadless: true,
    switches: ['--remote-debugging-port=0'],
    openOutside: () => undefined,
    ...options,
  })
  if (!running) return undefined
  const [port] = readFileSync(join(dataFolder, 'browser/DevToolsActivePort'), 'utf8').split('\n')
  const browser = await chromium.connectOverCDP(`http://127.0.0.1:${port}`)
  const context = browser.contexts()[0]!
  // Unless somebody listens, Playwright answers dialogs itself, and lets windows go that the program holds.
  context.on('dialog', () => undefined)
  const page = context.pages().find((one) => one.url().startsWith('http'))!
  return { ...running, browser, page }
}

export async function quit({ host }: Started): Promise<void> {
  host.quit()
  await host.ended
}
