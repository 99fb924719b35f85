/*
 * Moves through the changes of a review and records what is decided on them. Opening a section
 * leads through 'merge/step' to 'merge/select', which marks the current hunk. Decisions on one
 * hunk or a whole section both end in 'merge/set-decisions', which shows them at once and sends
 * them to the server. 'merge-decided' replaces the page's list with the one it carries, and a
 * failed send starts the comparison again.
 */
import { decideHunk, decideSection, type ReviewSection, withDecisions } from '#domain/merge'
import { defineEvents, event, mergeEffects, saveSetting, set, setting, uiValue } from '#page/core'
import { sameTopic } from '#page/sync'
import { compareAgain } from './opening'

const isOfBeats = (section: ReviewSection | undefined) => section?.orderPath.at(-1) === 'beats'

export const events = defineEvents({
  'merge/open-section': ({ db }, { key }) => {
    const sections = db.ui.merge?.review?.sections ?? []
    // A key that is missing or unknown opens the first section. 'merge/follow-view' counts on this
    // when it passes undefined to leave the beats.
    const section = sections.find((each) => each.key === key) ?? sections[0]
    // The current hunk is cleared before the step runs, so stepping by 1 finds no place to start
    // from and selects the first hunk of the new section instead of the second.
    return {
      dbUpdates: [
        set(['ui', 'merge', 'sectionKey'], section?.key),
        set(['ui', 'values', 'workspace-view'], isOfBeats(section) ? 'board' : undefined),
        set(['ui', 'merge', 'current'], undefined),
        set(['ui', 'merge', 'tried'], undefined),
      ],
      dispatchAfter: [event('merge/step', { by: 1 })],
    }
  },
  'merge/follow-view': ({ db }) => {
    const { status, review, sectionKey } = db.ui.merge ?? {}
    const wantsBeats = uiValue(db, 'workspace-view') === 'board'
    const sections = review?.sections ?? []
    // Nothing is to be done when view and section agree, as they do after 'merge/open-section',
    // which sets both.
    if (status !== 'ready' || wantsBeats === isOfBeats(sections.find(({ key }) => key === sectionKey))) return undefined
    const beats = sections.find(isOfBeats)
    if (!wantsBeats || beats)
      return { dispatchAfter: [event('merge/open-section', { key: wantsBeats ? beats?.key : undefined })] }
    // The copy changed none of them: they stand there as they are.
    const copyId = db.topic[1]!
    // The setting is saved under the copy's id, so that the board is the view stored for the draft
    // the page switches to.
    return {
      dispatch: [
        saveSetting(setting('drafts', copyId, 'openView'), 'board'),
        event('switch-topic', { topic: ['drafts', copyId] }),
      ],
    }
  },
  'merge/select': (_context, { id }) => ({ dbUpdates: [set(['ui', 'merge', 'current'], id)] }),
  'merge/step': ({ read }, { by }) => {
    // Steps go through the filtered list, so hunks hidden by the filter are passed over.
    const hunks = read('merge-list')
    const current = read('merge-current-id')
    const place = hunks.findIndex(({ paragraphIds }) => current !== undefined && paragraphIds.includes(current))
    // With five hunks and the third current, place is 2: by 1 gives index 3, by -1 gives 1 and by
    // 0 stays. With no current hunk in the list, going back starts at index 4 and anything else at
    // 0. An index past either end finds no hunk, and the selection stays as it is.
    const next = hunks[place < 0 ? (by < 0 ? hunks.length - 1 : 0) : place + by]
    return next && { dispatchAfter: [event('merge/select', { id: next.paragraphIds[0] })] }
  },
  'merge/try': (_context, { tried }) => ({ dbUpdates: [set(['ui', 'merge', 'tried'], tried)] }),
  'merge/decide': ({ db, read }, { id, action }) => {
    const { review } = db.ui.merge ?? {}
    // Any paragraph of the hunk will do as the id, not only its first.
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
  'merge/set-decisions': ({ db }, { decisions }) => {
    const { status, decisions: known = [] } = db.ui.merge ?? {}
    // Decisions are taken only in the 'ready' state, so none can slip in while the merge is being
    // applied or compared anew.
    if (status !== 'ready' || db.topic[0] !== 'merge') return undefined
    // The page keeps the known decisions joined with the new ones, while the command carries the
    // new ones only.
    return {
      dbUpdates: [
        set(['ui', 'merge', 'decisions'], withDecisions(known, decisions)),
        set(['ui', 'merge', 'tried'], undefined),
      ],
      channelMessages: [
        {
          command: ['merge-decisions', { topic: db.topic, decisions: [...decisions] }],
          onFailure: event('merge/not-decided', { topic: db.topic }),
        },
      ],
    }
  },
  /** The merge takes what the server has: the page shows nothing else. */
  'merge/not-decided': ({ db, translate }, { topic }) => {
    if (!sameTopic(topic, db.topic)) return undefined
    const text = translate('merge.not-kept', "Your decision couldn't be saved.")
    // The renewed comparison brings the server's list of decisions, which overwrites the one that
    // could not be saved.
    return mergeEffects(compareAgain, { dispatch: [event('add-toast', { kind: 'warn', text })] })
  },
  'merge-decided': ({ db }, { mergeId, decisions }) =>
    db.topic[0] === 'merge' && db.topic[1] === mergeId && db.ui.merge
      ? { dbUpdates: [set(['ui', 'merge', 'decisions'], decisions)] }
      : undefined,
})
