import { layStrips } from '#domain/schedule/scheduler'
import { defineEvents, type EffectsMap, type EventContext, event, type ParamsOf } from '#page/core'
import { sameTopic } from '#page/sync'

function lay(context: EventContext, { topic, boardId, order }: ParamsOf<'strips-sorted'>): EffectsMap {
  const { db, read, translate } = context
  const index = read('schedule-index')
  if (!sameTopic(topic, db.topic) || !db.document || !index) return {}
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
}

const progressId = 'auto-sort'

export const events = defineEvents({
  'auto-sort-strips': ({ db, translate }, { boardId }) => ({
    workerMessages: [['analyzer.schedule/sort', { boardId }]],
    dispatch: db.env.workerGone
      ? []
      : [event('show-progress-toast', { progressId, text: translate('schedule.sorting', 'Sorting strips...') })],
  }),
  'strips-sorted': (context, sorted) => ({
    dispatchBefore: [event('dismiss-toast', { id: progressId })],
    ...lay(context, sorted),
  }),
})
