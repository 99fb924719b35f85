import { type Edition, editionNames } from '#domain/document'
import { isUuid } from '#domain/ids'
import type { Account } from '#protocol'
import type { ClientConfig } from '#protocol/client-config'
import type { BrowserFacts } from './browser-info'
import { browserInfo } from './browser-info'
import type { ClientStorage } from './storage'
import type { StartUpData } from './topics/resolve-route'
import type { AppDb, Topic } from './types'

/** Where in a document the page's address points; used up once a draft has loaded. */
export interface PendingNavigation {
  view?: string
  paragraphId?: string
  commentId?: string
  noteId?: string
  settings?: string
  viewId?: string
  boardId?: string
  mode?: string
  /** Of a schedule's resources, whose list is open. */
  resources?: string
  /** Of which script a schedule's sheets are shown, and in which version: 'SCRIPT.VERSION'. */
  sheets?: string
  rowId?: string
  /** A paper of the schedule, and of which day: 'call-sheet.ID'. */
  paper?: string
  navFocusId?: string
}

declare module './types' {
  interface AppDb {
    pendingNavigation?: PendingNavigation
    startUpData?: StartUpData
  }
  interface SessionState {
    /** The parameters of the address that the page started with. */
    startQueryParams?: Readonly<Record<string, string>>
  }
  interface Environment {
    timezoneOffset?: number
    /** Only people whom a team has invited can sign up at this server. */
    invitedOnly?: true
  }
}

const navigationParameters: Record<string, keyof PendingNavigation> = {
  view: 'view',
  'paragraph-id': 'paragraphId',
  'comment-id': 'commentId',
  'note-id': 'noteId',
  settings: 'settings',
  'view-id': 'viewId',
  'board-id': 'boardId',
  mode: 'mode',
  resources: 'resources',
  sheets: 'sheets',
  'row-id': 'rowId',
  paper: 'paper',
  'nav-focus-id': 'navFocusId',
}

/** The query says more than the hash; a hash names a paragraph after "p" or "pid=". */
export function pendingNavigation(query: Readonly<Record<string, string>>, hash = ''): PendingNavigation | undefined {
  const found = Object.entries(navigationParameters).flatMap(([parameter, key]) =>
    query[parameter] === undefined ? [] : [[key, query[parameter]] as const],
  )
  if (found.length > 0) return Object.fromEntries(found)
  const paragraphId = /(?:p|pid=)([0-9a-z-]{36})/.exec(hash)?.[1]
  return isUuid(paragraphId) ? { paragraphId } : undefined
}

export interface StartFacts {
  topic: Topic
  csrfToken?: string
  invitedOnly?: true
  appId: Edition
  version: string
  account?: Account
  /** Chosen by the account, else that of the browser. */
  locale?: 'en' | 'fr'
  storage: Pick<ClientStorage, 'storedValues' | 'guestTokens' | 'usesSession'>
  query: Readonly<Record<string, string>>
  hash?: string
  browser: BrowserFacts
  clientConfig?: ClientConfig
  systemTheme?: 'day' | 'night'
  startUpData?: StartUpData
  windowSize?: readonly [width: number, height: number]
  ephemeralWindow?: boolean
}

/** All that the page knows before the first event. */
export function initialAppDb(facts: StartFacts): AppDb {
  const { topic, appId, account, storage, query, browser, windowSize } = facts
  return {
    topic,
    appId,
    currentAccount: account,
    authToken: storage.storedValues['auth-token'] as string | undefined,
    csrfToken: facts.csrfToken,
    sessionState: { startQueryParams: query },
    startUpData: facts.startUpData,
    pendingNavigation: pendingNavigation(query, facts.hash),
    env: {
      ...browserInfo(browser),
      appName: editionNames[appId],
      version: facts.version,
      clientConfig: facts.clientConfig,
      locale: facts.locale,
      storedValues: storage.storedValues,
      guestTokens: storage.guestTokens,
      invitedOnly: facts.invitedOnly,
      sessionOnly: storage.usesSession,
      systemTheme: facts.systemTheme,
      desktop: browser.desktop,
      iosApp: browser.iosApp,
      native: browser.desktop || browser.iosApp,
      timezoneOffset: new Date().getTimezoneOffset(),
      window: windowSize && { size: windowSize, narrow: windowSize[0] <= 768 },
    },
    ui: { ephemeralWindow: facts.ephemeralWindow },
  }
}
