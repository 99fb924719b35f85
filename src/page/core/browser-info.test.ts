/*
 * Feeds user agent strings to browserInfo and checks who is blocked and who is warned. The
 * versions sit on both sides of each limit.
 */
import { expect, test } from 'vitest'
import { browserInfo } from './browser-info'

const chrome = (version: number) =>
  `Mozilla/5.0 (Windows NT 10.0; Win64; x64) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/${version}.0.0.0 Safari/537.36`
const safari = (version: number) =>
  `Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7) AppleWebKit/605.1.15 (KHTML, like Gecko) Version/${version}.1 Safari/605.1.15`

// The Edge string contains a Chrome version as well, so it also checks which pattern is tried
// first.
test('browsers that are too old are refused, unknown ones only warned about', () => {
  const cases: [string, object][] = [
    [chrome(50), { browser: 'chrome', platform: 'windows', browserBlocked: true }],
    [chrome(51), { browser: 'chrome', browserBlocked: false, browserWarned: false }],
    [safari(16), { browser: 'safari', platform: 'mac', browserBlocked: true }],
    [safari(17), { browser: 'safari', browserBlocked: false }],
    [`${chrome(140)} Edg/140.0`, { browser: 'edge', browserBlocked: false, browserWarned: true }],
    ['Something/1.0', { browser: 'other', browserBlocked: false, browserWarned: true }],
  ]
  for (const [userAgent, expected] of cases) expect(browserInfo({ userAgent }), userAgent).toMatchObject(expected)
  // Version 40 would be blocked in a browser, but the desktop program isn't.
  expect(browserInfo({ userAgent: chrome(40), desktop: true }).browserBlocked).toBe(false)
})
