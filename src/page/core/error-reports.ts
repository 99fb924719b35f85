import { encode, redact, transitType } from '#protocol'
import { logger, recentLog } from './log'
import { defineEffects } from './registries'
import type { System } from './system'

const log = logger('page')

export interface ErrorReport {
  /** The area, two hyphens and what happened. */
  kind: string
  error?: unknown
  data?: Record<string, unknown>
  level?: 'error' | 'warning' | 'info'
}

declare global {
  interface Window {
    /** Errors from before the application ran; the page's own script collects them. */
    __vmStartupErrors?: {
      fail: (error: unknown, text?: string) => void
      handoff: (report: (error: unknown, source: string) => void) => void
    }
  }
}

declare module './types' {
  interface Effects {
    reportError: ErrorReport
    /** Things that happened, counted by name. */
    analytics: readonly (readonly [name: string, properties?: Record<string, unknown>])[]
  }
}

/** What can be written down: views keep elements, functions and handles in the state, too. */
function plain(value: unknown): unknown {
  if (typeof value === 'string' || typeof value === 'boolean' || Number.isFinite(value)) return value
  if (Array.isArray(value)) return value.map(plain)
  if (value instanceof Set) return new Set([...value].map(plain))
  if (value instanceof Error) return { name: value.name, message: value.message, stack: value.stack }
  if (typeof value !== 'object' || value === null || Object.getPrototypeOf(value) !== Object.prototype) return undefined
  if ('$$typeof' in value) return undefined
  return Object.fromEntries(Object.entries(value).map(([key, inner]) => [key, plain(inner)]))
}

/** The only form in which anything about the page leaves it: written down, and without what opens a door. */
export const reportable = (value: unknown): unknown => redact(plain(value))

/** The server takes no more than ten in an hour from one address. */
const mostReports = 8
const breadcrumbs = 40
const sent = new Set<string>()

/** Nobody waits for a report, and a report that fails is no reason for another one. */
async function send({ db, history }: System, { kind, error, data, level = 'error' }: ErrorReport): Promise<void> {
  const { crashReport } = db.env.clientConfig ?? {}
  const { name, message, stack } = error instanceof Error ? error : { message: error === undefined ? kind : `${error}` }
  const key = [kind, message, stack].join('\n')
  if (!crashReport?.enabled || sent.has(key) || sent.size === mostReports) return
  sent.add(key)
  const { version, platform, browser, browserVersion } = db.env
  const report = {
    kind,
    level,
    error: { name, message, stack },
    data,
    page: { appId: db.appId, version, platform, browser, browserVersion, topic: db.topic },
    accountId: db.currentAccount?.id,
    // What was done, not what was written.
    events: history.slice(-breadcrumbs).map(([event]) => event),
    log: recentLog.slice(-breadcrumbs).map(({ time, area, message }) => ({ time, area, message })),
  }
  try {
    await fetch(crashReport.url, {
      method: 'POST',
      credentials: 'include',
      headers: { 'Content-Type': transitType, 'X-CSRF-Token': db.csrfToken ?? '' },
      body: encode(reportable(report)),
    })
  } catch {
    log.info('an error report could not be sent')
  }
}

const logLevels = { error: 'error', warning: 'warn', info: 'info' } as const

export function reportError(system: System, report: ErrorReport): void {
  const { kind, error, data, level = 'error' } = report
  log[logLevels[level]](kind, error, data)
  void send(system, report)
}

/** Errors that nobody caught, those from before the start included. */
export function listenToErrors(system: System): void {
  window.addEventListener('error', ({ error, message }) =>
    reportError(system, { kind: 'window--uncaught-error', error: error ?? message }),
  )
  window.addEventListener('unhandledrejection', (event) => {
    event.preventDefault()
    const kind = 'promise--unhandled-rejection'
    reportError(system, { kind, error: event.reason ?? new Error(kind), level: 'warning' })
  })
  window.__vmStartupErrors?.handoff((error, source) =>
    reportError(system, { kind: 'startup--error', error, data: { source } }),
  )
}

/** The service counts nothing else. */
const counted: ReadonlySet<string> = new Set(['browser_compatibility_checked'])

export const effects = defineEffects({
  reportError,
  analytics: (system, happened) => {
    if (!system.db.env.clientConfig?.crashReport.enabled) return
    for (const [name, properties] of happened)
      if (counted.has(name)) system.dispatch(['data-request', { request: ['track-event', { name, properties }] }])
  },
})
