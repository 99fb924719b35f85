import { defineFeature, defineSubscriptions, type Subscribe } from '#page/core'
import { lazyPart } from '#page/kit'
import { answerProgram, effects } from './hand-off'

export { signInPage } from './hand-off'
export type { LinkParams, PlaceInTopic } from './types'

const BackupsPage = lazyPart(async () => (await import('./backups-page')).BackupsPage)
const AppPage = lazyPart(async () => (await import('./app-page')).AppPage)

const hasAccount = (subscribe: Subscribe) => subscribe('current-account')?.guest !== true

/** What every page, in a browser too, has to do with the installed program. */
export const desktopApp = defineFeature({
  name: 'desktop-app',
  laterEvents: async () => (await import('./events')).events,
  effects,
  subscriptions: defineSubscriptions({ backups: () => ['backups'] }),
  settingsPages: {
    'account/backups': { section: 'account', for: 'all', label: 'Backups', order: 60, view: BackupsPage },
    'account/app': { section: 'account', for: 'all', label: 'App', order: 70, view: AppPage, when: hasAccount },
  },
  sensitiveEvents: { 'login-token-received': true },
  start: answerProgram,
})
