import { decideHunk, decideSection, withDecisions } from '#domain/merge'
import { defineEvents, event, set } from '#page/core'

export const events = defineEvents({
  'merge/open-section': ({ db }, { key }) => {
    const [script] = db.ui.merge?.review?.sections ?? []
    return {
      dbUpdates: [
        set(['ui', 'merge', 'sectionKey'], key ?? script?.key),
        set(['ui', 'merge', 'current'], undefined),
        set(['ui', 'merge', 'tried'], undefined),
      ],
      dispatchAfter: [event('merge/step', { by: 1 })],
    }
  },
  'merge/select': (_context, { id }) => ({ dbUpdates: [set(['ui', 'merge', 'current'], id)] }),
  'merge/step': ({ read }, { by }) => {
    const hunks = read('merge-list')
    const current = read('merge-current-id')
    const place = hunks.findIndex(({ paragraphIds }) => current !== undefined && paragraphIds.includes(current))
    const next = hunks[place < 0 ? (by < 0 ? hunks.length - 1 : 0) : place + by]
    return next && { dispatchAfter: [event('merge/select', { id: next.paragraphIds[0] })] }
  },
  'merge/try': (_context, { tried }) => ({ dbUpdates: [set(['ui', 'merge', 'tried'], tried)] }),
  'merge/decide': ({ db, read }, { id, action }) => {
    const { review } = db.ui.merge ?? {}
    const hunk = read('merge-hunk', id)
    return review && hunk
      ? { dispatchAfter: [event('merge/set-decisions', { decisions: decideHunk(review, hunk, action) })] }
      : undefined
  },
  'merge/decide-section': ({ db }, { key, action }) => {
    const { review } = db.ui.merge ?? {}
    const section = review?.sections.find((each) => each.key === key)
    return review && section
      ? { dispatchAfter: [event('merge/set-decisions', { decisions: decideSection(review, section, action) })] }
      : undefined
  },
  /** They are kept with the copy: whoever opens its review again goes on where it was left. */
  'merge/set-decisions': ({ db, translate }, { decisions }) => {
    const { status, decisions: known = [] } = db.ui.merge ?? {}
    if (status !== 'ready' || db.topic[0] !== 'merge') return undefined
    const text = translate('merge.not-kept', "Your decision couldn't be saved. It counts as long as this page is open.")
    return {
      dbUpdates: [
        set(['ui', 'merge', 'decisions'], withDecisions(known, decisions)),
        set(['ui', 'merge', 'tried'], undefined),
      ],
      channelMessages: [
        {
          command: ['merge-decisions', { topic: db.topic, decisions: [...decisions] }],
          onFailure: event('add-toast', { kind: 'warn', text }),
        },
      ],
    }
  },
})
