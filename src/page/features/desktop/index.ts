import { defineFeature } from '#page/core'
import * as backups from './backups'
import { listenToProgram } from './bridge'
import * as quitting from './quitting'
import * as systemInfo from './system-info'
import './types'

/** The page's side of the desktop program. Browsers never load it. */
export const desktop = defineFeature({
  name: 'desktop',
  events: { ...backups.events, ...quitting.events, ...systemInfo.events },
  subscriptions: backups.subscriptions,
  effects: quitting.effects,
  draftLoaded: { backups: ['watch-for-backup'] },
  beforeEvent: backups.backUpOnLeaving,
  sensitiveEvents: { 'snapshot-read': true, 'deep-link': true },
  start: listenToProgram,
})
