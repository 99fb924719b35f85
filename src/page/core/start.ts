import type { Edition } from '#domain/document/types'
import { type Account, type DataAnswer, decode, encode, type Query, transitType, type VisitorAnswer } from '#protocol'
import type { ClientConfig } from '#protocol/client-config'
import { resolveAppHost } from './app-host'
import { loadClientConfig } from './client-config-source'
import { type LoadTexts, loadTranslator } from './dictionaries/translator'
import { earlyAnswer } from './early-answers'
import { initialAppDb } from './initial-app-db'
import { logger } from './log'
import type { Feature } from './registries'
import { ClientStorage } from './storage'
import { System } from './system'
import { resolveRoute, windowTopic } from './topics/resolve-route'
import { event } from './types'
import { heldNames } from './window-locks'

const log = logger('start')

/** The token that every later request needs. Without an answer the page starts all the same, and asks again later. */
async function greetServer({ apiUrl }: ClientConfig): Promise<VisitorAnswer | undefined> {
  const signal = AbortSignal.timeout(3000)
  const ask = async () => (await fetch(`${apiUrl}/hello`, { credentials: 'include', signal })).text()
  try {
    const early = apiUrl === location.origin ? await earlyAnswer('/hello') : undefined
    return decode(early ?? (await ask())) as VisitorAnswer
  } catch {
    log.info('the server does not answer')
    return undefined
  }
}

/** Some browsers store nothing for a site, so the page has forgotten who signed in. The session is good all the same. */
async function accountOfSession({ apiUrl }: ClientConfig, greeting?: VisitorAnswer): Promise<Account | undefined> {
  if (!greeting?.accountId) return undefined
  const headers = { 'content-type': transitType, 'x-csrf-token': greeting.csrfToken }
  const body = encode({ query: ['current-account'] satisfies Query })
  try {
    const answer = await fetch(`${apiUrl}/data`, { method: 'POST', credentials: 'include', headers, body })
    const { queryResults = [] } = decode(await answer.text()) as DataAnswer
    return queryResults.at(-1)?.[1] as Account | undefined
  } catch {
    return undefined
  }
}

/** What stands behind "#", or nothing where the address was cut off in the middle of a sign. */
export function hashText({ hash }: Pick<Location, 'hash'>): string {
  try {
    return decodeURIComponent(hash.slice(1))
  } catch {
    return ''
  }
}

/** Builds the page's system and sends its first event. */
export async function startPage(
  features: readonly Feature[],
  french: LoadTexts,
  appId: Edition,
  version: string,
): Promise<System> {
  log.info('Starting system', version)
  const appHost = resolveAppHost(location)
  const configSource = await loadClientConfig(undefined, { appHost })
  const clientConfig = configSource.effective
  const storage = new ClientStorage()
  const query = Object.fromEntries(new URLSearchParams(location.search))
  const desktop = window.electronBridge !== undefined
  const hash = hashText(location)
  const greeting = greetServer(clientConfig)
  const stored = storage.get('current-account') as Account | undefined
  const account = stored ?? (storage.keepsNothing ? await accountOfSession(clientConfig, await greeting) : undefined)
  const { topic, signOut } = resolveRoute({
    path: location.pathname,
    query,
    account,
    native: desktop,
    windowTopic: desktop ? windowTopic(hash) : undefined,
    storedValues: storage.storedValues,
    guestTokens: storage.guestTokens,
    // Each window holds the id of the document that it has open.
    openElsewhere: await heldNames(),
  })

  const chosen = account?.language ?? (storage.get('locale') as 'en' | 'fr' | undefined)
  const locale = chosen ?? (navigator.language.startsWith('fr') ? 'fr' : undefined)
  const [answer, translate] = await Promise.all([greeting, loadTranslator(locale, appId, french)])
  if (window.__vmStartupFailed) throw new Error('Startup prerequisites failed. Reload the app to try again.')
  const system = new System({
    features,
    translate,
    db: initialAppDb({
      csrfToken: answer?.csrfToken,
      invitedOnly: answer?.invitedOnly,
      topic,
      appId,
      version,
      account,
      locale,
      storage,
      query,
      hash,
      clientConfig,
      browser: {
        userAgent: navigator.userAgent,
        desktop,
        popoverApi: 'popover' in HTMLElement.prototype,
      },
      systemTheme: matchMedia('(prefers-color-scheme: dark)').matches ? 'night' : 'day',
      windowSize: [innerWidth, innerHeight],
    }),
  })
  system.components.storage = storage
  system.components.clientConfig = configSource
  system.start()
  if (signOut) system.dispatch(event('logout', { force: true }))
  system.dispatch(event('app-started', { topic }))
  const isElsewhere =
    desktop || !location.protocol.startsWith('http') || appHost !== undefined || configSource.isOverridden
  const { origin } = new URL(clientConfig.webUrl)
  if (!isElsewhere && origin !== location.origin) system.dispatch(event('server-named-otherwise', { origin }))
  return system
}
