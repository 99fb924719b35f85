import { type AppDb, type EffectsMap, saveSetting, setting } from '#page/core'
import type { Account } from '#protocol'

/** Remembers with which systems, browsers and programs an account was used, and once, where its days begin. */
export function noteUsedClient({ env }: AppDb, { userSettings }: Account): EffectsMap {
  const program = env.desktop ? 'desktop' : env.iosApp ? 'ios-app' : 'browser'
  const known = userSettings.usedClients ?? new Set()
  const all = new Set([...known, env.platform, env.browser ?? 'unknown', program])
  const { timeZone } = Intl.DateTimeFormat().resolvedOptions()
  const zone = userSettings.timeZone ? [] : [saveSetting(setting('timeZone'), timeZone)]
  if (all.size === known.size) return { dispatch: zone }
  const { platform, browser } = env
  return {
    dispatch: [saveSetting(setting('usedClients'), all), ...zone],
    analytics: known.has(program) ? [] : [['used-client', { client: program, platform, browser }]],
  }
}
