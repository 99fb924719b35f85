/*
 * Handles opening the schedule and moving between its views. If a move would leave unsaved changes
 * behind, a prompt is opened instead, and its answers send 'open-schedule-view' again marked as
 * settled, directly or by way of 'save-view'.
 */
import { entityById, savedKind, viewKinds } from '#domain/schedule'
import { defineEvents, event } from '#page/core'
import { remoteQuery } from '#protocol'
import { addressOf, goTo } from '../address'

export const events = defineEvents({
  'open-schedule': ({ db, read }) => {
    // Without a project id there is nothing to fetch contacts for, and the schedule opens all the
    // same.
    const projectId = read('readable-contacts')
    return {
      ...addressOf(db.ui.production ?? {}),
      // Sheets name people, also when there is no line by then.
      remoteFetches: projectId === undefined ? [] : [remoteQuery('project-contacts', projectId)],
      dispatch: [event('complete-schedule-settings'), event('show-commented-entity')],
    }
  },
  'open-schedule-view': ({ db, read, translate }, { kind: wanted, viewId, settled }) => {
    if (db.document?.kind !== 'schedule') return undefined
    // The kind stored with a saved view wins over the one asked for, which counts only where no
    // saved view is found.
    const kind = entityById(db.document, 'schedule/view', viewId)?.viewKind ?? wanted
    if (kind === undefined || !viewKinds.includes(kind)) return undefined
    const saved = savedKind(kind)
    const isHere = kind === read('schedule-view') && viewId === read('view-id', saved)
    // Asks only when moving between views of the same kind. A move to another kind leaves the
    // changes where they are kept, under their view or kind.
    const leaves = kind === read('schedule-view') && !isHere && !settled
    if (leaves && read('view-changed?', saved) && read('can-edit-topic?')) {
      // settled stops the second round from asking again.
      const next = { kind, viewId, settled: true } as const
      return {
        dispatch: [
          event('open-prompt', {
            message: translate('schedule.save-view-question', 'Save current changes?'),
            buttons: [
              {
                label: translate('schedule.discard-view-changes', "Don't save"),
                events: [event('clear-view-changes'), event('open-schedule-view', next)],
              },
              { label: translate('schedule.save-view', 'Save'), event: event('save-view', { next }), primary: true },
            ],
          }),
        ],
      }
    }
    // 'unscheduled' has no saved views, so no viewId is stored for it. Focus and selection survive
    // only when the view asked for is already open.
    return goTo(db, {
      view: kind,
      ...(kind !== 'unscheduled' && { viewIds: { ...db.ui.production?.viewIds, [kind]: viewId } }),
      naming: undefined,
      ...(kind === 'sheet' && { sheets: undefined }),
      ...(!isHere && { focus: undefined, selection: {}, anchorId: undefined }),
    })
  },
})
