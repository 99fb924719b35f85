import type { OpenDocument } from './document-copy'
import type { Jobs, Tell } from './worker'

/** Looks for the order in which the strips of a board are best shot, for about half a second. */
export const stripOrder = (current: () => OpenDocument | undefined, tell: Tell): Jobs<'analyzer.schedule/sort'> => ({
  'analyzer.schedule/sort': async ({ boardId }) => {
    try {
      const open = current()
      if (!open) throw new Error('The worker has no copy of the schedule')
      // Only schedules need it.
      const { cheapestStripOrder } = await import('#domain/schedule/scheduler')
      tell(['strips-sorted', { topic: open.topic, boardId, order: cheapestStripOrder(open.document, boardId) }])
    } catch (error) {
      const { name, message, stack } = error as Error
      tell(['strip-sort-failed', { name, message, stack }])
    }
  },
})
