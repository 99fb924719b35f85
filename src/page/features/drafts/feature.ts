/*
 * Joins the modules of this folder into one feature that the page core can run. The core calls the
 * hooks for entering and leaving a draft and for going on- and offline, and the watchers turn
 * changes of state into events: a change at fatalError leads to 'draft-crashed', one of the
 * connection to 'look-through-disk'. Those handlers check the state again, because a change alone
 * doesn't say in which direction it went. The event maps are spread into one object, so of two
 * handlers with the same name the last would silently win.
 */
import { at, defineFeature, event, type Subscribe, type System, whenQuiet } from '#page/core'
import { lazyPart, shownWhen } from '#page/kit'
import * as connection from './connection'
import * as crash from './crash'
import * as installing from './installing'
import * as leaving from './leaving'
import * as navigation from './navigation'
import * as offline from './offline'
import * as opening from './opening'
import * as recovery from './recovery'
import * as savedByItself from './saved-by-itself'
import { subscriptions } from './subscriptions'
import * as syncStatus from './sync-status'

/**
 * The import stands inside the function, so loading this feature doesn't pull in the view as well.
 */
const ConnectionMonitor = lazyPart(async () => (await import('./views/connection-monitor')).ConnectionMonitor)
const NoScript = lazyPart(async () => (await import('./views/no-script')).NoScript)
const NoContents = lazyPart(async () => (await import('./views/no-script')).NoContents)
/**
 * Shared by the center and the contents below, so that both show their replacement under the same
 * condition.
 */
const hasNoScript = (subscribe: Subscribe) => subscribe('script-access-denied?')

/** Whoever is on the desk opens something soon. */
const prepareOpening = ({ db }: System) => {
  // This is asked once, at the start. A page that opens straight into a draft skips the rehearsal,
  // and on the desk it waits for a quiet moment.
  if (db.topic[0] === 'desk') whenQuiet(async () => (await import('./rehearsal')).rehearseOpening(db.appId))
}

/** Opening a draft, leaving it and coming back to it, without losing a word on any of the ways. */
export const drafts = defineFeature({
  name: 'drafts',
  events: {
    ...connection.events,
    ...crash.events,
    ...installing.events,
    ...leaving.events,
    ...navigation.events,
    ...offline.events,
    ...opening.events,
    ...recovery.events,
    ...savedByItself.events,
  },
  // These handlers are fetched separately, so nothing that is needed at once should move there.
  laterEvents: async () => (await import('./later-events')).events,
  subscriptions: { ...subscriptions, ...offline.subscriptions, ...syncStatus.subscriptions },
  editRules: { 'read-only': installing.refuseReaders },
  enterTopic: { drafts: opening.enterDraft },
  leaveTopic: { drafts: leaving.leaveDraft },
  topicOnline: { drafts: connection.draftOnline },
  topicOffline: { drafts: connection.draftOffline },
  navigationTargets: navigation.targets,
  start: prepareOpening,
  beforeEvent: leaving.bringLastWords,
  overlays: {
    'connection-monitor': shownWhen(
      (subscribe) => subscribe('ui-flag-open?', syncStatus.monitorFlag) === true,
      ConnectionMonitor,
    ),
  },
  workspaceParts: {
    // The board and the other views of such a copy come first.
    'no-script': { place: 'center', order: 90, view: NoScript, when: hasNoScript },
    'no-contents': { place: 'contents', order: 90, view: NoContents, when: hasNoScript },
  },
  afterEvent: installing.keepFirstLine,
  commands: { drafts: savedByItself.commands },
  pathWatchers: {
    'draft-crashed': { paths: [at('fatalError')], event: event('draft-crashed') },
    'left-on-disk': {
      paths: [at('env', 'connected'), at('currentAccount', 'complete')],
      event: event('look-through-disk'),
    },
    'draft-roles': {
      paths: [at('memberships'), at('scripts'), at('ui', 'joined')],
      event: event('refresh-draft-roles'),
    },
    'window-name': { paths: [at('scripts')], event: event('name-window') },
  },
})
