import { encode, redact, transitType } from '#protocol'
import { logger, recentLog } from './log'
import {
  captureEvent,
  type EventFacts,
  type ExceptionFacts,
  exceptionProperties,
  isCollected,
  usesAnalytics,
} from './product-analytics'
import { defineEffects } from './registries'
import type { System } from './system'
import { event } from './types'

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
    /** The page has said that it can't start; it must not do so behind that notice. */
    __vmStartupFailed?: boolean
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

/** Where texts of people stand, in documents, in operations and in what is looked up for them. */
const written: ReadonlySet<string> = new Set([
  ...['text', 'insert', 'delete', 'title', 'word', 'words', 'suggestions', 'query', 'results'],
  ...['locations', 'hiddenCompletions', 'highlightedCharacters'],
])
/** Where names from the script are the keys. */
const byName: ReadonlySet<string> = new Set(['characters', 'characterColors'])

/** How much somebody wrote may help to find a fault; what it was is nobody's business. */
function lengthOf(value: unknown): unknown {
  if (typeof value === 'string') return `${value.length} letters`
  if (value instanceof Set) return `${value.size} texts`
  return Array.isArray(value) ? `${value.length} texts` : plain(value)
}

const withoutNames = (value: unknown) =>
  typeof value === 'object' && value !== null ? Object.values(value).map(plain) : plain(value)

/** What can be written down: views keep elements, functions and handles in the state, too. */
function plain(value: unknown): unknown {
  if (typeof value === 'string' || typeof value === 'boolean' || Number.isFinite(value)) return value
  if (Array.isArray(value)) return value.map(plain)
  if (value instanceof Set) return new Set([...value].map(plain))
  if (value instanceof Error) return { name: value.name, message: value.message, stack: value.stack }
  if (typeof value !== 'object' || value === null || Object.getPrototypeOf(value) !== Object.prototype) return undefined
  if ('$$typeof' in value) return undefined
  const told = (key: string) => (written.has(key) ? lengthOf : byName.has(key) ? withoutNames : plain)
  return Object.fromEntries(Object.entries(value).map(([key, inner]) => [key, told(key)(inner)]))
}

/** The only form in which anything about the page leaves it: written down, and without what opens a door. */
export const reportable = (value: unknown): unknown => redact(plain(value))

const factsOf = (error: unknown): Pick<Error, 'message'> & Partial<Error> =>
  error instanceof Error ? { name: error.name, message: error.message, stack: error.stack } : { message: `${error}` }

/** The server takes no more than ten in an hour from one address. */
const mostReports = 8
const breadcrumbs = 40
const sent = new Set<string>()

/** Whether the report arrived. With it goes what was done last, not what was written. */
export async function postReport({ db, history }: System, report: ErrorReport): Promise<boolean> {
  const { kind, error, data, level = 'error' } = report
  const { clientConfig: config } = db.env
  if (!config?.crashReport.enabled) return false
  const { version, platform, browser, browserVersion } = db.env
  const content = {
    kind,
    level,
    error: factsOf(error ?? kind),
    data,
    page: { appId: db.appId, version, platform, browser, browserVersion, topic: db.topic },
    accountId: db.currentAccount?.id,
    events: history.slice(-breadcrumbs).map(([event]) => event),
    log: recentLog.slice(-breadcrumbs).map(({ time, area, message }) => ({ time, area, message })),
  }
  try {
    const { ok } = await fetch(usesAnalytics(config) ? `${config.apiUrl}/crash-reports` : config.crashReport.url, {
      method: 'POST',
      headers: { 'Content-Type': transitType },
      body: encode(reportable(content)),
    })
    return ok
  } catch {
    log.info('an error report could not be sent')
    return false
  }
}

const eventFacts = ({ db }: System): EventFacts => {
  const { version, platform } = db.env
  return { accountId: db.currentAccount?.id, appId: db.appId, version, platform }
}

const unhandled: ReadonlySet<string> = new Set(['window--uncaught-error', 'promise--unhandled-rejection'])

/** Errors go where the installation collects them; without such a place they lie with the server's own reports. */
async function collect(system: System, report: ErrorReport): Promise<unknown> {
  const { clientConfig: config } = system.db.env
  if (!config?.crashReport.enabled || !usesAnalytics(config)) return postReport(system, report)
  const { kind, error, level = 'error' } = report
  const facts = reportable({ kind, level, error: factsOf(error ?? kind), handled: !unhandled.has(kind) })
  const properties = exceptionProperties(facts as ExceptionFacts)
  return captureEvent(config, '$exception', eventFacts(system), properties).catch(() =>
    log.info('an error report could not be sent'),
  )
}

const logLevels = { error: 'error', warning: 'warn', info: 'info' } as const

export function reportError(system: System, report: ErrorReport): void {
  const { kind, error, data, level = 'error' } = report
  log[logLevels[level]](kind, error, data)
  const { message, stack } = factsOf(error ?? kind)
  const key = [kind, message, stack].join('\n')
  if (sent.has(key) || sent.size === mostReports) return
  sent.add(key)
  void collect(system, report)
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

export const effects = defineEffects({
  reportError,
  analytics: (system, happened) => {
    const { clientConfig: config } = system.db.env
    if (!config?.crashReport.enabled) return
    for (const [name, properties] of happened.filter(([name]) => isCollected(name))) {
      if (usesAnalytics(config))
        captureEvent(config, name, eventFacts(system), properties).catch(() => log.info(`'${name}' could not be sent`))
      else system.dispatch(event('data-request', { request: ['track-event', { name, properties }] }))
    }
  },
})
