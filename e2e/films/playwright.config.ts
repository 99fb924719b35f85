import { defineConfig } from '@playwright/test'
import journeys, { addresses, serverOf } from '../../playwright.config'

/**
 * Records the application's own films into "src/page/public/films", by using the application, once in each edition.
 * `npm run films -- --grep the-stash --project quorvel` records one of them.
 */
export default defineConfig({
  ...journeys,
  testDir: '.',
  testMatch: '*.film.ts',
  outputDir: '../../test-results/films',
  // Letters that arrive late would be missing in the picture.
  workers: Number(process.env['VELMORA_TEST_WORKERS'] ?? 2),
  retries: 0,
  timeout: 20 * 60_000,
  reporter: 'list',
  use: { ...journeys.use, viewport: { width: 1280, height: 800 }, locale: 'en-US' },
  projects: [
    { name: 'velmorapro', use: { baseURL: addresses.journeys } },
    { name: 'quorvel', use: { baseURL: addresses.prose } },
  ],
  webServer: [serverOf.journeys, serverOf.prose],
})
