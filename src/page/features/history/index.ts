/*
 * Registers the history feature with the page: its events, topic hooks, panel, dialog, settings
 * page and toolbar parts. What is needed from the start is imported directly, while larger views
 * and the later events sit behind dynamic imports. The when and hidden callbacks decide from
 * subscribed state whether a part appears.
 */
import { defineFeature } from '#page/core'
import { lazyPart } from '#page/kit'
import { commandContexts, commands } from './commands'
import * as drafts from './drafts'
import { TouchedMark } from './playback/touched-mark'
import { subscriptions } from './subscriptions'
import * as takeSnapshot from './take-snapshot'
import { DraftSwitch, SnapshotsMenu } from './toolbar/draft-switch'
import './types'
import { isVersionTopic, versionTopicKinds } from './versions-of-topic'
import * as entering from './view/entering'
import * as navigation from './view/navigation'

export type { ChangeRange, DraftPlace, VersionPlace, VersionView } from './types'
export { versionTitle } from './version-title'

/**
 * The import sits inside the callback, so loading this module does not pull in the panel. A static
 * import of the same module here would undo that.
 */
const DraftsPanel = lazyPart(async () => (await import('./panel/drafts-panel')).DraftsPanel)
const PlaybackBar = lazyPart(async () => (await import('./playback/playback-bar')).PlaybackBar)
const VersionTools = lazyPart(async () => (await import('./toolbar/version-parts')).VersionTools)
const RevisionOrderPage = lazyPart(async () => (await import('./revision-order-page')).RevisionOrderPage)
const RevisionDialog = lazyPart(async () => (await import('./dialog/revision-dialog')).RevisionDialog)

/**
 * Gives all version topic kinds the same handler, so a kind added to versionTopicKinds is covered
 * without a change here.
 */
const forAll = <T>(entry: T) => Object.fromEntries(versionTopicKinds.map((kind) => [kind, entry]))

/** Everything that a draft ever was: versions that people named and those that were saved by themselves. */
export const history = defineFeature({
  name: 'history',
  events: { ...drafts.events, ...entering.events, ...navigation.events, ...takeSnapshot.events },
  laterEvents: async () => (await import('./later-events')).events,
  subscriptions,
  enterTopic: forAll(entering.enterVersion),
  leaveTopic: forAll(entering.leaveVersion),
  topicOnline: forAll(entering.versionOnline),
  pathWatchers: entering.pathWatchers,
  // The three run one after the other with the same system and event, and their return values are
  // dropped.
  beforeEvent: (system, event) => {
    takeSnapshot.bringTypedWords(system, event)
    takeSnapshot.askForMissed(system, event)
    entering.followOthers(system, event)
  },
  commands: { history: commands },
  commandContexts,
  modals: { revision: RevisionDialog },
  sidebarTabs: {
    drafts: {
      side: 'left',
      label: 'Drafts',
      order: 10,
      panel: DraftsPanel,
      // Whoever was given one draft alone has no others.
      hidden: (subscribe) => subscribe('current-script')?.accessScope === 'draft',
    },
  },
  marginSigns: { touched: { side: 'left', order: 5, view: TouchedMark } },
  settingsPages: {
    'production/revisions': {
      section: 'production',
      label: 'Revision Order',
      order: 30,
      view: RevisionOrderPage,
      // Needs a draft itself to be open, not a version of it, and the right to edit it.
      when: (subscribe) =>
        !subscribe('prose-edition?') && subscribe('topic')[0] === 'drafts' && subscribe('can-edit-topic?'),
    },
  },
  workspaceParts: {
    playback: {
      place: 'above-sheet',
      order: 10,
      view: PlaybackBar,
      // Compared with undefined, so any other playback value shows the bar.
      when: (subscribe) => subscribe('playback') !== undefined,
    },
    'draft-switch': {
      place: 'tool-row-start',
      order: 10,
      view: DraftSwitch,
      // In a series bible the switch appears just while a version is open; elsewhere it is there
      // regardless of topic.
      when: (subscribe) => !subscribe('series-bible?') || isVersionTopic(subscribe('topic')),
    },
    'version-tools': {
      place: 'tool-row-end',
      order: 40,
      view: VersionTools,
      // A version topic alone is not enough: the tools also wait for 'draft-ready?'.
      when: (subscribe) => isVersionTopic(subscribe('topic')) && subscribe('draft-ready?'),
    },
    'snapshots-menu': {
      place: 'tool-row-end',
      order: 50,
      view: SnapshotsMenu,
      // Whoever reviews a version has none of the others.
      when: (subscribe) => subscribe('current-script-id') !== undefined && !subscribe('series-bible?'),
    },
  },
})
