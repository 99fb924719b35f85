import { at, set } from './places'
import { defineEffects, defineEvents, defineSubscriptions } from './registries'
import type { System } from './system'
import { event } from './types'

declare module './types' {
  interface Effects {
    /** Asks the server whether this page is still the one that it sends. */
    versionCheck: { evenIfYoung: boolean }
  }
  interface Environment {
    /** The writer was told of a newer page. */
    outdated?: boolean
  }
  interface AppDb {
    /** The server refuses to work with a page as old as this one. */
    upgradeRequired?: { minimumVersion: string; later?: true }
  }
  interface Subscriptions {
    'upgrade-required': () => AppDb['upgradeRequired']
  }
  interface Events {
    'upgrade-required': { minimumVersion: string; later?: true }
    'upgrade-later': NoParams
    'check-version': { partIsMissing?: boolean }
    'new-version-found': NoParams
  }
}

/** A page that has just come is no older than its server. */
const youth = 60_000

/** Every build names its script anew, so another page names another one. */
async function isOutdated(): Promise<boolean> {
  const { pathname } = new URL(
    document.querySelector<HTMLScriptElement>('script[type=module][src]')?.src ?? '/',
    location.href,
  )
  const response = await fetch('/desk', { cache: 'no-store' })
  const html = await response.text()
  // What stands between may answer with a page of its own.
  return response.ok && html.includes('data-edition=') && !html.includes(pathname)
}

export const events = defineEvents({
  'check-version': ({ db: { env } }, { partIsMissing = false }) =>
    env.connected && !env.native && (partIsMissing || !env.outdated)
      ? { versionCheck: { evenIfYoung: partIsMissing } }
      : undefined,
  'upgrade-required': (_context, upgrade) => ({ dbUpdates: [set(['upgradeRequired'], upgrade)] }),
  'upgrade-later': () => ({ dbUpdates: [set(['upgradeRequired'], undefined)] }),
  'new-version-found': ({ db, translate }) => ({
    dbUpdates: [set(['env', 'outdated'], true)],
    dispatch: [
      event('add-toast', {
        kind: 'info',
        heading: translate('version.new', 'There is a new version of %1', [db.env.appName]),
        text: translate('version.new-text', 'Reload when it suits you. What you wrote is kept.'),
        action: { label: translate('version.reload', 'Reload'), event: event('reload-app'), keepOk: true },
      }),
    ],
  }),
})

export const subscriptions = defineSubscriptions({ 'upgrade-required': () => at('upgradeRequired') })

export const effects = defineEffects({
  versionCheck: ({ dispatch }, { evenIfYoung }) => {
    if (!evenIfYoung && performance.now() < youth) return
    isOutdated().then(
      (outdated) => outdated && dispatch(event('new-version-found')),
      () => undefined,
    )
  },
})

/** A server that comes back may be a newer one, and so may one that no longer has a part of this page. */
export function watchVersion({ dispatch }: System): void {
  window.addEventListener('vite:preloadError', () => dispatch(event('check-version', { partIsMissing: true })))
}
