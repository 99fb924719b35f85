import { type AppDb, defineEvents, type EffectsMap, saveSetting, setting } from '#page/core'
import type { Account } from '#protocol'

const timeZoneHere = () => Intl.DateTimeFormat().resolvedOptions().timeZone

export const events = defineEvents({
  /** The days of those who write begin where they write. */
  'note-time-zone': ({ db, read }) => {
    const timeZone = timeZoneHere()
    return db.currentAccount && read('can-edit-topic?') && db.currentAccount.userSettings.timeZone !== timeZone
      ? { dispatch: [saveSetting(setting('timeZone'), timeZone)] }
      : undefined
  },
})

/** Remembers with which systems, browsers and programs an account was used, and where it was first. */
export function noteUsedClient({ env }: AppDb, { userSettings }: Account): EffectsMap {
  const program = env.desktop ? 'desktop' : env.iosApp ? 'ios-app' : 'browser'
  const known = userSettings.usedClients ?? new Set()
  const all = new Set([...known, env.platform, env.browser ?? 'unknown', program])
  const zone = userSettings.timeZone ? [] : [saveSetting(setting('timeZone'), timeZoneHere())]
  if (all.size === known.size) return { dispatch: zone }
  const { platform, browser } = env
  return {
    dispatch: [saveSetting(setting('usedClients'), all), ...zone],
    analytics: known.has(program) ? [] : [['used-client', { client: program, platform, browser }]],
  }
}
