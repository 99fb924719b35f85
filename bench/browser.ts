import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { type BrowserContext, chromium } from '@playwright/test'
import { TestClient } from '#server/testing/client'
import { startBuiltServer } from './built-server'
import type { Figure } from './figures'

export type BrowserPart = (context: BrowserContext, url: string, client: TestClient) => Promise<Figure[]>

/** What people feel, in a real browser against a real server, where somebody is signed in. */
export async function inBrowser(measure: BrowserPart): Promise<Figure[]> {
  const dataFolder = mkdtempSync(join(tmpdir(), 'velmora-bench-'))
  const server = await startBuiltServer(dataFolder)
  const browser = await chromium.launch({
    executablePath: process.env['VELMORA_CHROMIUM'],
    // A frame is drawn as soon as it can be, so that no figure holds the wait for the screen.
    args: ['--disable-frame-rate-limit', '--disable-gpu-vsync'],
  })
  try {
    const client = new TestClient(server.url)
    await client.signUp('bench@example.org')
    await client.connect()
    const context = await browser.newContext({ viewport: { width: 1440, height: 900 } })
    const signIn = await context.newPage()
    await signIn.goto(`${server.url}/login`)
    await signIn.getByLabel('Email address').fill('bench@example.org')
    await signIn.getByLabel('Password').first().fill('correct horse')
    await signIn.keyboard.press('Enter')
    await signIn.waitForURL('**/desk**')
    return await measure(context, server.url, client)
  } finally {
    await browser.close()
    await server.close()
    rmSync(dataFolder, { recursive: true })
  }
}
