/*
 * Registers branch copies with the page: a dialog, an edit rule, menu entries and a command that
 * starts a private copy. The menus and the command only name events to send. The handlers and the
 * dialog come through dynamic imports, while the edit rule and the menus are imported with the
 * feature itself.
 */
import { defineFeature, event } from '#page/core'
import { lazyPart } from '#page/kit'
import { combinations, pageField } from '../commands'
import { copyMenu, versionMenu } from './menus'
import { keepScope } from './scope-rule'
import './types'

const BranchCopyDialog = lazyPart(async () => (await import('./dialog')).BranchCopyDialog)

/** Copies of a draft, or of parts of it, in which somebody tries something out. */
export const copies = defineFeature({
  name: 'copies',
  laterEvents: async () => (await import('./events')).events,
  modals: { 'branch-copy': BranchCopyDialog },
  editRules: { 'copy-scope': keepScope },
  copyMenu,
  versionMenu,
  commands: {
    copies: [
      {
        labels: combinations(['Create', 'New', 'Start', 'Add'], ['branch copy', 'alternate version', 'working copy']),
        group: 'versions',
        shortcut: { mod: true, alt: true, keyCode: 83, keyLabel: 's' },
        // The id is read when the events are asked for, not when the feature is defined, so the
        // copy is made of the draft that is current by then.
        events: (read) => [event('create-private-branch-copy', { draftId: read('current-draft-id')! })],
        whenAll: ['editable-document'],
        visible: (read) => read('can-branch?'),
        inFocus: [pageField],
      },
    ],
  },
})
