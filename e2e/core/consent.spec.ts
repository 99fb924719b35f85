/*
 * Loads the served consent.js into a small page with a banner and follows what it reports and
 * stores. A first visit accepts everything, a second finds the answer remembered, and saving
 * without ticked boxes takes it back. Both visits share one browser context and origin, so
 * localStorage carries over between them.
 */
import { expect, type Page, test } from '@playwright/test'

/**
 * The stand-alone gtag function keeps the third argument of each call, which is where the granted
 * and denied values are read from.
 */
const banner = `<!doctype html>
  <style>.dn { display: none }</style>
  <div id="cookies-banner" class="dn">
    <label><input type="checkbox" id="ads-toggle" />Ads</label>
    <label><input type="checkbox" id="analytics-toggle" />Analytics</label>
    <button id="save-cookies">Save</button><button id="accept-all-cookies">Accept all</button>
  </div>
  <script>const told = []; function gtag(...words) { told.push(words[2]) }</script>
  <script src="/consent.js"></script>`

async function visit(page: Page, query = ''): Promise<void> {
  await page.route('**/carries-a-banner*', (route) => route.fulfill({ contentType: 'text/html', body: banner }))
  await page.goto(`/carries-a-banner${query}`)
}

const lastTold = (page: Page) => page.evaluate('told.at(-1)')
const stored = (page: Page) => page.evaluate(() => ({ ...localStorage }))

test('a visitor is asked once, and can take back what was allowed', async ({ page }) => {
  // The values arrive encoded and must be stored decoded: "a+paper" becomes "a paper", and "50%25"
  // becomes "50%".
  await visit(page, '?utm_source=a+paper&utm_campaign=50%25')
  await page.getByRole('button', { name: 'Accept all' }).click()
  await expect(page.getByText('Accept all')).toBeHidden()
  expect(await lastTold(page)).toEqual({ ad_storage: 'granted', analytics_storage: 'granted' })
  expect(await stored(page)).toMatchObject({ utm_source: 'a paper', utm_campaign: '50%' })

  await visit(page)
  await expect(page.getByText('Accept all')).toBeHidden()
  expect(await lastTold(page)).toEqual({ ad_storage: 'granted', analytics_storage: 'granted' })

  await page.evaluate('saveCookies()')
  expect(await lastTold(page)).toEqual({ ad_storage: 'denied', analytics_storage: 'denied' })
  // Unlike toMatchObject above, toEqual allows no further keys, so the stored campaign values must
  // be gone as well.
  expect(await stored(page)).toEqual({ 'cookies-accepted': 'true' })
})
