/*
 * Has a worker sort the strips of a board and turns the order it finds into changes of the
 * document. `auto-sort-strips` only posts the request and shows a progress toast; the order
 * arrives later as `strips-sorted`, and `lay` makes operations or a warning of it. Success,
 * failure and the loss of the worker each take the progress toast away.
 */
import { layStrips } from '#domain/schedule/scheduler'
import { at, defineEvents, type EffectsMap, type EventContext, event, type ParamsOf, type Translate } from '#page/core'
import { sameTopic } from '#page/sync'

function lay(context: EventContext, { topic, boardId, order }: ParamsOf<'strips-sorted'>): EffectsMap {
  const { db, read, translate } = context
  const index = read('schedule-index')
  // By the time the order arrives, another topic may be open. Then nothing is laid, though
  // `strips-sorted` still ends the progress toast.
  if (!sameTopic(topic, db.topic) || !db.document || !index) return {}
  const { ops, remaining, missingIds } = layStrips(db.document, index, boardId, order)
  const warn = (text: string, duration = 5000) => ({
    dispatch: [event('add-toast', { kind: 'warn', text, duration })],
  })
  // All or nothing: if 39 of 40 strips find a day, the operations for them are dropped, too.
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
  // Matters only where there is nothing to change: any operations are saved without this warning.
  const isWaiting = read('unscheduled-ids', boardId).some((id) => read('strip-warning', id)?.kind === 'no-dates')
  return ops.length === 0 && isWaiting
    ? warn(translate('schedule.no-dates', 'No days available that could accommodate all resources.'))
    : { docOps: ops }
}

const progressId = 'auto-sort'
/**
 * Has to carry the id under which the progress toast was shown.
 */
const endProgress = event('dismiss-toast', { id: progressId })

const failed = (translate: Translate) =>
  event('add-toast', {
    kind: 'error',
    text: translate('schedule.not-sorted', 'The strips could not be sorted. Please try again.'),
  })

export const events = defineEvents({
  'auto-sort-strips': ({ db, translate }, { boardId }) =>
    db.env.workerGone
      ? { dispatch: [failed(translate)] }
      : {
          workerMessages: [['analyzer.schedule/sort', { boardId }]],
          dispatch: [
            event('show-progress-toast', { progressId, text: translate('schedule.sorting', 'Sorting strips...') }),
          ],
        },
  'strips-sorted': (context, sorted) => ({ dispatchBefore: [endProgress], ...lay(context, sorted) }),
  'strip-sort-failed': ({ translate }, { message, name = 'Error', stack }) => ({
    reportError: { kind: 'strip-sort-failed', error: Object.assign(new Error(message), { name, stack }) },
    dispatch: [endProgress, failed(translate)],
  }),
})

/** Of a worker that is gone nobody hears any more. */
export const pathWatchers = { 'sorting-worker': { paths: [at('env', 'workerGone')], event: endProgress } }
