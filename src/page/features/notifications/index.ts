import { at, defineFeature, event } from '#page/core'
import { lazyPart } from '#page/kit'
import { events, noteFirstWindow, subscriptions } from './state'
import './types'
import { Bell } from './views/bell'

const NotificationsPage = lazyPart(async () => (await import('./views/settings-page')).NotificationsPage)
const DocumentSettings = lazyPart(async () => (await import('./views/settings-dialog')).DocumentSettings)

/** What others did that concerns the writer: said once, quietly, and only as far as they want to hear it. */
export const notifications = defineFeature({
  name: 'notifications',
  events,
  laterEvents: async () => (await import('./later-events')).events,
  subscriptions,
  start: (system) => void noteFirstWindow(system),
  workspaceParts: { notifications: { place: 'nav-bar-start', order: 20, view: Bell, for: 'all' } },
  settingsPages: {
    'account/notifications': {
      section: 'account',
      for: 'all',
      // Only whoever writes scripts gets mail.
      label: (subscribe) =>
        subscribe('prose-edition?') || subscribe('current-account')?.guest ? 'Notifications' : 'Notifications & News',
      order: 40,
      view: NotificationsPage,
    },
  },
  modals: { 'notification-settings': DocumentSettings },
  pathWatchers: {
    'mute-of-last-visit': {
      paths: [at('env', 'appReopened'), at('currentAccount', 'id')],
      event: event('end-mute-of-last-visit'),
    },
  },
})
