import type { ClientConfig } from '#protocol/client-config'

/**
 * What an installation learns from its pages by way of PostHog, where it has named a project key. Without one nothing
 * leaves for there.
 */

/** The facts that go with every event. */
export interface EventFacts {
  accountId?: string
  appId: string
  version: string
  platform: string
}

export interface ExceptionFacts {
  kind: string
  level: string
  error: Pick<Error, 'message'> & Partial<Error>
  handled: boolean
}

const mostFrames = 50
const longestMessage = 4000

/** "at name (file:1:2)" in Chromium, "name@file:1:2" in Firefox and Safari. */
const framePattern = /^\s*at (?:([^(]*) \()?(.+):(\d+):(\d+)\)?$|^([^@]*)@(.+):(\d+):(\d+)$/

function framesOf(stack = '') {
  const frames = stack.split('\n').flatMap((line) => {
    const found = framePattern.exec(line)
    if (!found) return []
    const [name, file, row, column] = found[2] === undefined ? found.slice(5) : found.slice(1, 5)
    return {
      platform: 'custom',
      lang: 'javascript',
      function: name || '<anonymous>',
      filename: file?.replace(/[?#].*$/, ''),
      lineno: Number(row),
      colno: Number(column),
    }
  })
  // The outermost call comes first there.
  return frames.slice(0, mostFrames).reverse()
}

/** An error as the service keeps it; everything about where the page was is left out. */
export const exceptionProperties = ({ kind, level, error, handled }: ExceptionFacts) => ({
  $exception_level: level,
  kind,
  $exception_list: [
    {
      type: error.name ?? 'Error',
      value: error.message.slice(0, longestMessage),
      mechanism: { handled, synthetic: !error.stack, type: 'generic' },
      stacktrace: { type: 'raw', frames: framesOf(error.stack) },
    },
  ],
})

/** The one thing that is counted; what people do all day is their own affair. */
export const isCollected = (event: string): boolean => event === 'browser_compatibility_checked'

export const usesAnalytics = ({ analyticsKey }: ClientConfig): boolean => analyticsKey !== 'none'

export async function captureEvent(
  { analyticsKey, crashReport }: ClientConfig,
  event: string,
  { accountId, appId, version, platform }: EventFacts,
  properties: object = {},
): Promise<void> {
  const own = {
    distinct_id: accountId ?? 'visitor',
    $process_person_profile: false,
    $geoip_disable: true,
    app: appId,
    app_version: version,
    release: version,
    environment: 'prod',
    account_id: accountId,
    exception_origin: 'client',
    service: 'editor',
    platform,
  }
  const body = JSON.stringify({ token: analyticsKey, event, properties: { ...properties, ...own } })
  await fetch(crashReport.url, { method: 'POST', headers: { 'Content-Type': 'text/plain' }, body })
}
