import { layStrips } from '#domain/schedule/scheduler'
import { defineEvents, event } from '#page/core'
import { sameTopic } from '#page/sync'

export const events = defineEvents({
  'auto-sort-strips': (_context, { boardId }) => ({ workerMessages: [['analyzer.schedule/sort', { boardId }]] }),
  'strips-sorted': ({ db, read, translate }, { topic, boardId, order }) => {
    const index = read('schedule-index')
    if (!sameTopic(topic, db.topic) || !db.document || !index) return undefined
    const { ops, remaining, missingIds } = layStrips(db.document, index, boardId, order)
    const warn = (text: string, duration = 5000) => ({
      dispatch: [event('add-toast', { kind: 'warn', text, duration })],
    })
    if (remaining.length > 0) {
      const strips = remaining.map((id) => read('strip-texts', id)?.number).join(', ')
      const names = missingIds.map((id) => read('resource-name', id)).join(', ')
      return warn(
        translate(
          'schedule.infeasible',
          'INFEASIBLE: no day is left for strip %1. In the way are the available dates of %2.',
          [strips, names],
        ),
        30_000,
      )
    }
    const isWaiting = read('unscheduled-ids', boardId).some((id) => read('strip-warning', id)?.kind === 'no-dates')
    return ops.length === 0 && isWaiting
      ? warn(translate('schedule.no-dates', 'No days available that could accommodate all resources.'))
      : { docOps: ops }
  },
})
