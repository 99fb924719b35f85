import { expect, test } from '@playwright/test'
import { TestClient } from '#server/testing/client'
import { firstDifference } from '../../bench/typist/run'

/** Scripts that once lost a key or put one elsewhere, and one in which somebody else writes along. */
const seeds = [2018, 2034, 2042, 2004, 2010, 1002, 1015]
const keys = 300

test('two thousand hasty keys stand where they were typed', async ({ browser, baseURL }) => {
  test.setTimeout(600_000)
  const email = `typist.${process.pid}.${Date.now()}@example.org`
  const client = await new TestClient(baseURL!).signUp(email)
  await client.connect()
  // High enough to show all that is typed.
  const context = await browser.newContext({ baseURL: baseURL!, viewport: { width: 1280, height: 2200 } })
  const page = await context.newPage()
  await page.goto('/login')
  await page.getByLabel('Email address').fill(email)
  await page.getByLabel('Password').first().fill('correct horse')
  await page.keyboard.press('Enter')
  await page.waitForURL('**/desk**')
  for (const seed of seeds)
    expect(
      await firstDifference({ url: baseURL!, edition: 'velmorapro', page, client }, seed, keys),
      `seed ${seed}`,
    ).toBe(undefined)
})
