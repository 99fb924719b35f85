import { linkTarget } from '#domain/document/link-target'
import type { Edition } from '#domain/document/types'
import { type DesktopRequest, encode, type Topic } from '#protocol'
import type { ErrorReport } from './error-reports'
import { logger } from './log'
import { at, set } from './places'
import { defineEffects, defineEvents, defineSubscriptions, type RemoteSubscription } from './registries'
import { event } from './types'
import { setting } from './ui-state'

const log = logger('page')

export interface FatalError {
  message: string
  title?: string
  text?: string
  details?: unknown
  /** Where to go instead, since the desk can't be reached from here. */
  wayOn?: { label: string; url: string; sameWindow?: boolean }
}

/** What the desktop program offers to the page. */
export interface PageBridge {
  /** An event as text. */
  sendEvent: (event: string) => void
  /** On "focused", "blured", "will-quit" and "app-dispatch". */
  receive: (channel: string, forward: (channel: string, data: unknown) => void) => void
  clientConfig: () => Promise<unknown>
  clientConfigStorage: (operation: string, value?: string) => Promise<unknown>
  clientConfigBackups: (payload: unknown) => Promise<unknown>
}

declare global {
  interface Window {
    electronBridge?: PageBridge
  }
}

declare module './types' {
  interface AppDb {
    /** What the error screen shows. */
    fatalError?: FatalError
  }
  interface Environment {
    window?: { size: readonly [width: number, height: number]; narrow: boolean }
    systemTheme?: 'day' | 'night'
    /** What the page speaks. */
    locale?: 'en' | 'fr'
    desktop?: boolean
    iosApp?: boolean
    native?: boolean
    browser?: string
  }
  interface Effects {
    openWindow: { url: string; target?: string }
    windowTitle: string
    reload: true
    /** What is asked of the desktop program that shows the page. */
    nativeBridge: readonly DesktopRequest[]
  }
  interface Subscriptions {
    'app-id': () => Edition
    env: () => Environment
    topic: () => Topic
    'fatal-error': () => FatalError | undefined
    platform: () => Environment['platform']
    'dark-mode?': () => boolean
    'prose-edition?': () => boolean
    'desktop-app?': () => boolean
    'window-size': () => readonly [width: number, height: number]
    /** A phone, or a window as small as one: replaces the chrome. */
    'narrow-screen?': () => boolean
    /** A window up to 768 px wide: for everything measured. */
    'narrow-window?': () => boolean
  }
  interface Events {
    noop: NoParams
    /** The first event of every page. */
    'app-started': { topic: Topic }
    /** It answers nobody who came by another address than the one that it says it has. */
    'server-named-otherwise': { origin: string }
    crash: {
      message: string
      remote?: boolean
      error?: unknown
      details?: unknown
      title?: string
      text?: string
      cleanWip?: boolean
    }
    'report-error': ErrorReport
    /** Goes on in this page after a crash, where no new one can be had. */
    'go-on-after-crash': { topic?: Topic }
    'reload-app': NoParams
    'open-url': { url: string; target?: string; sameWindow?: boolean }
    'window-resized': { size: readonly [width: number, height: number] }
    'system-theme-changed': { theme: 'day' | 'night' }
    /** The next start shows it from its first moment. */
    'theme-shown': { theme: 'day' | 'night' }
    'remote-query-fetch': RemoteSubscription & {
      force?: boolean
      timeout?: number
      onSuccess?: AppEvent
      onFailure?: AppEvent
    }
  }
}

/** Where no desktop program shows the page, nobody is asked. */
export const askProgram = (request: DesktopRequest): void => window.electronBridge?.sendEvent(encode(request))

export const events = defineEvents({
  noop: () => undefined,
  'app-started': ({ db, translate }, { topic }) => {
    const { browserBlocked, browserWarned, browser, browserVersion, platform, popoverApi } = db.env
    const result = browserBlocked ? 'blocked' : browserWarned ? 'warned' : undefined
    const checked = ['browser_compatibility_checked', { result, browser, browserVersion, platform }] as const
    const analytics = result && [checked]
    const reportError = popoverApi === false ? ({ kind: 'env--no-popover-api', level: 'warning' } as const) : undefined
    if (browserBlocked)
      return {
        analytics,
        reportError,
        dbUpdates: [
          set(['fatalError'], {
            wayOn: { label: translate('error.download', 'Download App'), url: '/download' },
            message: 'browser--warn',
            title: translate('start.browser-blocked', 'Browser not supported'),
            text: translate('start.browser-blocked-text', 'Download the app or upgrade your browser.'),
            details: { browser, browserVersion, platform },
          }),
        ],
      }
    return { analytics, reportError, dispatch: [event('switch-topic', { topic, init: true })] }
  },
  'server-named-otherwise': ({ translate }, { origin }) => ({
    dbUpdates: [
      set(['fatalError'], {
        message: 'server--named-otherwise',
        wayOn: { label: translate('start.go-there', 'Go there'), url: origin, sameWindow: true },
        title: translate('start.other-name', 'This server has another address'),
        text: translate(
          'start.other-name-text',
          'It answers only at %1. If you can’t go there, tell whoever runs it to say in VELMORA_URL how people reach it.',
          [origin],
        ),
      }),
    ],
  }),
  crash: (_context, { message, title, text, details, error }) => ({
    dbUpdates: [set(['fatalError'], { message, title, text, details })],
    reportError: { kind: 'crash', error, data: { message } },
  }),
  'report-error': (_context, report) => ({ reportError: report }),
  'go-on-after-crash': (_context, { topic = ['desk'] }) => ({
    dbUpdates: [set(['fatalError'], undefined)],
    dispatchAfter: [event('switch-topic', { topic, force: true })],
  }),
  'reload-app': () => ({ reload: true }),
  'open-url': (_context, { url, target = '_blank', sameWindow }) => ({
    openWindow: { url, target: sameWindow ? '_self' : target },
  }),
  'window-resized': (_context, { size }) => ({ dbUpdates: [set(['env', 'window'], { size, narrow: size[0] <= 768 })] }),
  'theme-shown': (_context, { theme }) => ({ storage: { local: { theme } } }),
  'system-theme-changed': (_context, { theme }) => ({ dbUpdates: [set(['env', 'systemTheme'], theme)] }),
})

export const subscriptions = defineSubscriptions({
  'app-id': () => at('appId'),
  env: () => at('env'),
  topic: () => at('topic'),
  'fatal-error': () => at('fatalError'),
  platform: () => at('env', 'platform'),
  'dark-mode?': () => (subscribe) => {
    const chosen = subscribe('user-setting', setting('display', 'theme'))
    return (chosen === 'day' || chosen === 'night' ? chosen : subscribe('env').systemTheme) === 'night'
  },
  'prose-edition?': () => (subscribe) => subscribe('app-id') === 'quorvel',
  'desktop-app?': () => (subscribe) => subscribe('env').desktop === true,
  'window-size': () => (subscribe) => subscribe('env').window?.size ?? [1440, 900],
  'narrow-screen?': () => (subscribe) => {
    const { window, platform } = subscribe('env')
    const shortSide = Math.min(...(window?.size ?? [1440, 900]))
    return (
      window !== undefined &&
      (window.size[0] < 450 || (shortSide < 450 && (platform === 'ios' || platform === 'android')))
    )
  },
  'narrow-window?': () => (subscribe) => subscribe('env').window?.narrow === true,
})

export const effects = defineEffects({
  openWindow: (_system, { url, target = '_blank' }) => {
    const safe = linkTarget(url)
    if (safe === undefined) log.warn('a link leads where none may lead')
    else if (target === '_self') window.location.assign(safe)
    else if (window.electronBridge) askProgram(['open-external-url', { url: safe }])
    else window.open(safe, target, 'noopener,noreferrer')
  },
  windowTitle: (_system, title) => {
    document.title = title
  },
  nativeBridge: (_system, sent) => {
    for (const request of sent) askProgram(request)
  },
  reload: () => window.location.reload(),
})
