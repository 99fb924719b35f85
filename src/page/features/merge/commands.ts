/*
 * Lists the keyboard and menu commands for merging: stepping through the changes during a review,
 * and opening the review from the copy. The two contexts declared here are computed in './index'.
 */
import { event } from '#page/core'
import type { CommandEntry } from '../commands'

declare module '../commands' {
  interface CommandContexts {
    'merge-review': true
    'mergeable-copy': true
  }
}

export const commands: readonly CommandEntry[] = [
  {
    labels: ['Next change'],
    group: 'versions',
    shortcut: { key: 'j' },
    events: [event('merge/step', { by: 1 })],
    whenAll: ['merge-review'],
  },
  {
    labels: ['Previous change'],
    group: 'versions',
    shortcut: { key: 'k' },
    events: [event('merge/step', { by: -1 })],
    whenAll: ['merge-review'],
  },
  {
    labels: ['Merge branch copy'],
    // The id may be asserted because 'mergeable-copy' holds only with a current draft.
    events: (read) => [event('merge/open', { mergeId: read('current-draft-id')! })],
    whenAll: ['editable-document', 'mergeable-copy'],
  },
]
