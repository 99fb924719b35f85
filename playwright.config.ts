import { mkdtempSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { defineConfig } from '@playwright/test'

const dataFolder = (name: string) => mkdtempSync(join(tmpdir(), `velmora-${name}-`))

/** The built application, and beside it the development server with the widgets' gallery and the bare sheet. */
const built = 'http://127.0.0.1:8790'
const workshop = 'http://127.0.0.1:8791'

export default defineConfig({
  testDir: 'e2e',
  outputDir: 'test-results/browser',
  fullyParallel: true,
  workers: process.env['CI'] ? 4 : 4,
  retries: 0,
  timeout: 60_000,
  reporter: [['list'], ['json']],
  use: {
    viewport: { width: 1440, height: 900 },
    launchOptions: { executablePath: process.env['VELMORA_CHROMIUM'] ?? '/usr/bin/chromium' },
    screenshot: 'only-on-failure',
  },
  projects: [
    { name: 'journeys', testIgnore: ['kit/**', 'editor/**'], use: { baseURL: built } },
    { name: 'workshop', testMatch: ['kit/**', 'editor/**'], use: { baseURL: workshop } },
  ],
  webServer: [
    {
      command: 'node scripts/start.mjs',
      url: built,
      env: { VELMORA_PORT: '8790', VELMORA_DATA: dataFolder('journeys'), CI: 'true' },
      timeout: 180_000,
    },
    {
      command: 'node scripts/dev.mjs',
      url: workshop,
      env: { VELMORA_PORT: '8791', VELMORA_DATA: dataFolder('workshop') },
      timeout: 60_000,
    },
  ],
})
