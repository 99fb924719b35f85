import { at, defineFeature, defineSubscriptions, type Subscribe } from '#page/core'
import { lazyPart, wingPart } from '#page/kit'
import { remoteQuery } from '#protocol'
import { answerProgram, effects } from './hand-off'

export { signInPage } from './hand-off'
export { installersFor } from './installers'
export type { LinkParams, PlaceInTopic } from './types'

const BackupsPage = lazyPart(async () => (await import('./backups-page')).BackupsPage)
const DownloadDialog = wingPart(async () => (await import('./download-dialog')).DownloadDialog)
const AppPage = lazyPart(async () => (await import('./app-page')).AppPage)

const hasAccount = (subscribe: Subscribe) => subscribe('current-account')?.guest !== true

/** What every page, in a browser too, has to do with the installed program. */
export const desktopApp = defineFeature({
  name: 'desktop-app',
  laterEvents: async () => (await import('./events')).events,
  effects,
  subscriptions: defineSubscriptions({ backups: () => at('backups'), installers: () => remoteQuery('installers') }),
  modals: { download: DownloadDialog },
  settingsPages: {
    'account/backups': { section: 'account', for: 'all', label: 'Backups', order: 60, view: BackupsPage },
    'account/app': { section: 'account', for: 'all', label: 'App', order: 70, view: AppPage, when: hasAccount },
  },
  sensitiveEvents: { 'login-token-received': true },
  start: answerProgram,
})
