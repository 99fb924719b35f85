import { logger } from './log'

const log = logger('start')

const storageKey = 'app-host-override'
const ownMachine = new Set(['127.0.0.1', 'localhost'])

/** A browser that keeps its storage to itself remembers nothing, and that is no reason not to start. */
const attempt = <T>(use: () => T): T | undefined => {
  try {
    return use()
  } catch {
    return undefined
  }
}

/** The host that a developer's page is to use in place of its own, as its address says or once said. */
export function resolveAppHost({ hostname, search }: Pick<Location, 'hostname' | 'search'>): string | undefined {
  if (!import.meta.env.DEV || !ownMachine.has(hostname)) return undefined
  const asked = new URLSearchParams(search).get('app-host')?.trim()
  const candidate = asked || attempt(() => localStorage.getItem(storageKey)?.trim())
  if (!candidate) return undefined
  const url = /^[a-z][a-z\d+.-]*:\/\//i.test(candidate) ? candidate : `http://${candidate}`
  if (!URL.canParse(url)) {
    log.warn('Ignoring invalid app-host override:', candidate)
    return undefined
  }
  const { host } = new URL(url)
  if (host && asked) attempt(() => localStorage.setItem(storageKey, host))
  return host || undefined
}
