import { mkdtempSync } from 'node:fs'
import { availableParallelism, tmpdir } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { defineConfig } from '@playwright/test'
import { findHeadlessBrowser } from './scripts/browser.mjs'
import { freePort } from './scripts/free-port.mjs'

// The workers read this file too, and find what was chosen for them in the environment.
process.env['VELMORA_DATA'] ??= mkdtempSync(join(tmpdir(), 'velmora-test-'))
process.env['VELMORA_TEST_PORTS'] ??= (await Promise.all([freePort(), freePort(), freePort()])).join()

/** A server of the built application, or the one for development with the widgets' gallery and the bare sheet. */
const server = (port: number, script: 'start' | 'dev', env: Record<string, string>) => ({
  command: `node scripts/${script}.mjs`,
  cwd: fileURLToPath(new URL('.', import.meta.url)),
  url: `http://127.0.0.1:${port}`,
  env: { VELMORA_PORT: String(port), VELMORA_SIGNUPS: '100000', CI: 'true', ...env },
  timeout: 180_000,
})

const folder = process.env['VELMORA_DATA']
const [journeys, workshop, prose] = process.env['VELMORA_TEST_PORTS'].split(',').map(Number) as [number, number, number]
export const addresses = {
  journeys: `http://127.0.0.1:${journeys}`,
  workshop: `http://127.0.0.1:${workshop}`,
  prose: `http://127.0.0.1:${prose}`,
}

/** The projects that the command line asks for by their names; without any, all. */
const asked = process.argv.flatMap((word, index, words) =>
  word === '--project' ? (words[index + 1] ?? []) : word.startsWith('--project=') ? word.slice(10) : [],
)
export const serverOf = {
  journeys: server(journeys, 'start', { VELMORA_DATA: folder }),
  workshop: server(workshop, 'dev', { VELMORA_DATA: join(folder, 'workshop') }),
  prose: server(prose, 'start', { VELMORA_DATA: join(folder, 'prose'), VELMORA_EDITION: 'quorvel' }),
}

/** Pages need no windows, and without them the browser takes a third less of the machine. */
const journeyBrowser = findHeadlessBrowser()

export default defineConfig({
  testDir: 'e2e',
  outputDir: 'test-results/browser',
  fullyParallel: true,
  // Each has a browser, and all share one server.
  workers: Number(process.env['VELMORA_TEST_WORKERS'] ?? Math.ceil(0.75 * Math.min(8, availableParallelism()))),
  // The shared machine may stand still for seconds; a journey that needs its second try is listed as flaky.
  retries: process.env['CI'] ? 2 : 0,
  // However slow the machine is, a journey that gets on may end; one that doesn't says so after a minute.
  timeout: 5 * 60_000,
  expect: { timeout: 60_000 },
  reporter: [['list'], ['json']],
  use: {
    actionTimeout: 60_000,
    viewport: { width: 1440, height: 900 },
    launchOptions: journeyBrowser ? { executablePath: journeyBrowser } : {},
    screenshot: 'only-on-failure',
  },
  projects: [
    {
      name: 'journeys',
      testIgnore: ['kit/**', 'editor/**', 'prose/**'],
      use: { baseURL: addresses.journeys },
    },
    {
      name: 'workshop',
      testMatch: ['kit/**/*.spec.ts', 'editor/**/*.spec.ts'],
      use: { baseURL: addresses.workshop },
    },
    { name: 'prose', testMatch: 'prose/**/*.spec.ts', use: { baseURL: addresses.prose } },
  ],
  webServer: Object.entries(serverOf).flatMap(([project, its]) =>
    asked.length === 0 || asked.includes(project) ? its : [],
  ),
})
