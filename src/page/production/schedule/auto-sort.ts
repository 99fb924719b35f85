import { layStrips } from '#domain/schedule/scheduler'
import { defineEvents, event } from '#page/core'
import { sameTopic } from '#page/sync'

export const events = defineEvents({
  'auto-sort-strips': (_context, { boardId }) => ({ workerMessages: [['analyzer.schedule/sort', { boardId }]] }),
  'strips-sorted': ({ db, read, translate }, { topic, boardId, order }) => {
    const index = read('schedule-index')
    if (!sameTopic(topic, db.topic) || !db.document || !index) return undefined
    const { ops, remaining } = layStrips(db.document, index, boardId, order)
    if (remaining.length === 0) return { docOps: ops }
    const strips = remaining.map((id) => read('strip-texts', id)?.number).join(', ')
    const text = translate(
      'schedule.infeasible',
      'INFEASIBLE: no day is left on which everybody can come for strip %1.',
      [strips],
    )
    return { dispatch: [event('add-toast', { kind: 'warn', text, duration: 5000 })] }
  },
})
