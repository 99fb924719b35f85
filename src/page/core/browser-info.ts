/*
 * Reads the browser, its version and the system out of a user agent string by trying patterns in
 * order, then decides whether to block or to warn. The results also extend the shared Environment
 * type.
 */
import type { Environment } from './types'

type Browser = 'chrome' | 'edge' | 'ie' | 'firefox' | 'safari' | 'other'

declare module './types' {
  interface Environment {
    browserVersion?: string
    browserBlocked?: boolean
    browserWarned?: boolean
    popoverApi?: boolean
  }
}

export interface BrowserFacts {
  userAgent: string
  desktop?: boolean
  iosApp?: boolean
  popoverApi?: boolean
}

/** The oldest versions that can run the page. */
const oldest: Partial<Record<Browser, number>> = { chrome: 51, firefox: 29, safari: 17, edge: 14 }

/**
 * The first match wins, so the order matters: Edge also names Chrome, and would pass for it if it
 * came later.
 */
const browsers: [Browser, RegExp][] = [
  ['edge', /Edge?\/([\d.]+)/],
  ['chrome', /(?:Chrome|CriOS)\/([\d.]+)/],
  ['ie', /(?:MSIE |Trident.{0,100}rv:)([\d.]+)/],
  ['firefox', /(?:Firefox|FxiOS)\/([\d.]+)/],
  ['safari', /Version\/([\d.]+) .{0,100}Safari/],
]

const systems: [Environment['platform'], RegExp][] = [
  ['ios', /iPhone|iPad|iPod/],
  ['mac', /Macintosh/],
  ['windows', /Windows/],
  ['android', /Android/],
]

/** What the page needs to know of the browser and the machine it runs on. */
export function browserInfo({ userAgent, desktop, iosApp, popoverApi }: BrowserFacts) {
  const found = browsers.map(([name, pattern]) => ({ name, match: pattern.exec(userAgent) })).find(({ match }) => match)
  const browser: Browser = desktop ? 'chrome' : (found?.name ?? 'other')
  const version = found?.match?.[1] ?? ''
  const platform = iosApp ? 'ios' : (systems.find(([, pattern]) => pattern.test(userAgent))?.[0] ?? 'other')
  const native = desktop || iosApp
  const tooOld = browser === 'ie' || Number.parseFloat(version) < (oldest[browser] ?? 0)
  return {
    platform,
    browser,
    browserVersion: version,
    popoverApi,
    browserBlocked: !native && tooOld,
    browserWarned: !native && platform !== 'ios' && !['safari', 'firefox', 'chrome'].includes(browser),
  }
}
