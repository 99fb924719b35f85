import { defineFeature } from '#page/core'
import { lazyPart } from '#page/kit'
import * as dialog from './dialog/events'
import * as drafts from './drafts'
import { DraftsPanel } from './panel/drafts-panel'
import * as playback from './playback/events'
import { PlaybackBar, TouchedMark } from './playback/playback-bar'
import { subscriptions } from './subscriptions'
import * as takeSnapshot from './take-snapshot'
import { DraftSwitch, SnapshotsMenu } from './toolbar/draft-switch'
import './types'
import { versionTopicKinds } from './versions-of-topic'
import * as loading from './view/loading'
import * as navigation from './view/navigation'

export type { ChangeRange, DraftPlace, VersionPlace } from './types'

const RevisionDialog = lazyPart(async () => (await import('./dialog/revision-dialog')).RevisionDialog)

const forAll = <T>(entry: T) => Object.fromEntries(versionTopicKinds.map((kind) => [kind, entry]))

/** Everything that a draft ever was: versions that people named and those that were saved by themselves. */
export const history = defineFeature({
  name: 'history',
  events: {
    ...dialog.events,
    ...drafts.events,
    ...loading.events,
    ...navigation.events,
    ...playback.events,
    ...takeSnapshot.events,
  },
  subscriptions: { ...subscriptions, ...dialog.subscriptions, ...playback.subscriptions },
  enterTopic: forAll(loading.enterVersion),
  leaveTopic: forAll(loading.leaveVersion),
  topicOnline: forAll(() => ({})),
  pathWatchers: loading.pathWatchers,
  beforeEvent: takeSnapshot.bringTypedWords,
  modals: { revision: RevisionDialog },
  sidebarTabs: { drafts: { side: 'left', label: 'Drafts', order: 10, panel: DraftsPanel } },
  paragraphMargins: { touched: { side: 'left', order: 5, view: TouchedMark } },
  workspaceParts: {
    playback: {
      place: 'above-sheet',
      order: 10,
      view: PlaybackBar,
      when: (subscribe) => subscribe('playback') !== undefined,
    },
    'draft-switch': { place: 'tool-row-start', order: 10, view: DraftSwitch },
    'snapshots-menu': { place: 'tool-row-end', order: 50, view: SnapshotsMenu },
  },
})
