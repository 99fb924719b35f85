import { at, defineFeature, event } from '#page/core'
import { everywhere } from '../commands'
import * as backups from './backups'
import { listenToProgram } from './bridge'
import * as changeServer from './change-server'
import * as links from './links'
import * as menu from './menu'
import * as quitting from './quitting'
import * as systemInfo from './system-info'
import { UpdatePill } from './update-pill'
import * as updates from './updates'
import './types'

export { unsupportedSystem } from './system-info'

/** The page's side of the desktop program. Browsers never load it. */
export const desktop = defineFeature({
  name: 'desktop',
  events: {
    ...backups.events,
    ...changeServer.events,
    ...links.events,
    ...menu.events,
    ...quitting.events,
    ...systemInfo.events,
    ...updates.events,
  },
  effects: { ...changeServer.effects, ...quitting.effects },
  draftLoaded: { backups: { for: 'all', event: event('watch-for-backup') } },
  subscriptions: updates.subscriptions,
  commands: {
    updates: everywhere([
      {
        labels: ['Check for app updates', 'Update app', 'Install app update', 'Check for app upgrades', 'Upgrade app'],
        icon: 'phosphor/download-simple',
        events: [event('check-updates')],
        whenAny: ['desktop'],
      },
    ]),
  },
  overlays: { updates: UpdatePill },
  pathWatchers: {
    'kept-link': { paths: [at('currentAccount')], event: event('follow-kept-link') },
    'native-menu': {
      paths: [at('topic'), at('ui', 'loading'), at('ui', 'focusState', 'paragraphId')],
      event: event('refresh-menu'),
    },
  },
  beforeEvent: backups.backUpOnLeaving,
  sensitiveEvents: { 'snapshot-read': true, 'deep-link': true },
  start: listenToProgram,
})
