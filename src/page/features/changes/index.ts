/*
 * Puts the feature together for the page: events, subscriptions, commands, margin signs and tools.
 * Own edits reach the tracking code through `onDocOps`, other events through `beforeEvent`.
 * Deletions are laid out again when the open draft, the snapshots or the user's draft settings
 * change, as each of these can alter what is compared or shown.
 */
import { at, defineFeature, event } from '#page/core'
import { ChangesControl } from './changes-control'
import { commandContexts, commands } from './commands'
import * as highlightChoice from './highlight-choice'
import { ChangeBar, RevisionStars } from './margins'
import { subscriptions } from './marks'
import { MarksTool } from './marks-tool'
import * as pageRevisions from './page-revisions'
import { RevertButton } from './revert-button'
import * as tracking from './tracking'
import './types'

/** What changed since another version: marked in the text and beside it, and the way from one change to the next. */
export const changes = defineFeature({
  name: 'changes',
  events: { ...highlightChoice.events, ...tracking.events },
  // Loaded by a dynamic import, so stepping and reverting don't weigh on the first load. Tracking
  // is imported directly because the hooks below call it synchronously.
  laterEvents: async () => (await import('./later-events')).events,
  subscriptions: { ...subscriptions, ...highlightChoice.subscriptions, ...pageRevisions.subscriptions },
  commands: { changes: commands },
  commandContexts,
  pathWatchers: {
    deletions: {
      paths: [at('ui', 'draft'), at('snapshots'), at('currentAccount', 'userSettings', 'drafts')],
      event: event('lay-out-deletions'),
    },
  },
  onDocOps: tracking.noteOwnChanges,
  // No event is filtered out here, so both functions have to recognise by themselves the events
  // that concern them.
  beforeEvent: (system, event) => {
    tracking.noteChangesOfOthers(system, event)
    tracking.followJoinedBase(system, event)
  },
  marginSigns: {
    'change-bar': { side: 'left', order: 10, view: ChangeBar },
    'revision-stars': { side: 'left', order: 20, view: RevisionStars },
    revert: { side: 'left', order: 30, view: RevertButton },
  },
  workspaceParts: {
    'marks-tool': {
      place: 'text-tools',
      order: 12,
      view: MarksTool,
      // Notes and the stash are no part of a revision.
      when: (subscribe) =>
        !subscribe('prose-edition?') &&
        !['notes', 'stash'].includes(subscribe('focus-state')?.place ?? '') &&
        (subscribe('can-edit-topic?') || (subscribe('topic')[0] === 'revisions' && subscribe('script-editor-role?'))),
    },
    changes: { place: 'tool-row-end', order: 60, view: ChangesControl },
  },
})
