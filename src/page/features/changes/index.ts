import { defineFeature } from '#page/core'
import { ChangesControl } from './changes-control'
import { ChangeBar, RevisionStars } from './margins'
import { subscriptions } from './marks'
import * as stepping from './stepping'
import * as tracking from './tracking'
import './types'

/** What changed since another version: marked in the text and beside it, and the way from one change to the next. */
export const changes = defineFeature({
  name: 'changes',
  events: { ...stepping.events, ...tracking.events },
  subscriptions,
  onDocOps: tracking.noteOwnChanges,
  beforeEvent: tracking.noteChangesOfOthers,
  paragraphMargins: {
    'change-bar': { side: 'left', order: 10, view: ChangeBar },
    'revision-stars': { side: 'left', order: 20, view: RevisionStars },
  },
  workspaceParts: { changes: { place: 'tool-row-end', order: 60, view: ChangesControl } },
})
