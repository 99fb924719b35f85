import { nextNamedSnapshot } from '#domain/history'
import { set } from '#domain/operations'
import { type AppEvent, defineEvents, type Topic } from '#page/core'
import { isVersionTopic } from '../versions-of-topic'

export const events = defineEvents({
  'open-version': ({ read }, { snapshotId, draftId, range = 'this-version', newWindow }) => {
    const snapshots = read('draft-snapshots', draftId)
    const { revisionColor } = snapshots.find(({ id }) => id === snapshotId) ?? {}
    const older = nextNamedSnapshot(snapshots, snapshotId)
    const open = (topic: Topic): AppEvent => ['switch-topic', { topic, ...(newWindow && { newWindow }) }]
    if (range === 'since-version') return { dispatch: [['compare-to-current', { snapshotId, draftId }]] }
    if (range === 'this-revision' && revisionColor) return { dispatch: [open(['revisions', snapshotId, draftId])] }
    return {
      dispatch: [
        range !== 'none' && older
          ? open(['snapshots/compare', snapshotId, draftId, older.id])
          : open(['snapshots', snapshotId, draftId]),
      ],
    }
  },
  'compare-to-current': ({ db }, { snapshotId, draftId }) => {
    const compare: AppEvent = ['switch-topic', { topic: ['snapshots/compare-current', snapshotId, draftId] }]
    // What is on its way to the server belongs to the current version, too.
    const isOpen = db.topic[0] === 'drafts' && db.topic[1] === draftId
    return { dispatch: [isOpen ? ['once-sent', { topic: db.topic, next: compare }] : compare] }
  },
  'back-to-current-version': ({ db }, { newWindow }) =>
    isVersionTopic(db.topic)
      ? { dispatch: [['switch-topic', { topic: ['drafts', db.topic[2]!], ...(newWindow && { newWindow }) }]] }
      : undefined,
  'change-drafts-panel': ({ db }, changes) => ({
    dbUpdates: [set(['ui', 'draftsPanel'], { ...db.ui.draftsPanel, ...changes })],
  }),
})
