import { defineEvents, dissoc, event, set } from '#page/core'
import { belongsTo } from '../place'
import { isBlank, keptWords, keptWordsKey, stateOf, unsent, update } from './state'

export const events = defineEvents({
  /** What isn't in the list any more was made private, or was lost with a right. */
  'comments-loaded': ({ db, read }) => {
    const { comments = {}, draftComments, topic } = db
    const [, draftId = ''] = topic
    const ids = draftComments?.[draftId]?.ids
    if (!ids) return undefined
    const kept = new Set([...ids, ...unsent(db).map(({ id }) => id)])
    const belongs = belongsTo(topic, read('main-comments-from'))
    const gone = Object.values(comments).filter((comment) => comment && belongs(comment) && !kept.has(comment.id))
    const linked = db.ui.linkedComment
    const words = stateOf(db).drafts ? undefined : keptWords(db)[draftId]
    const begun = words && {
      ...words,
      composer:
        words.composer && !isBlank(words.drafts?.[words.composer.id]) ? { ...words.composer, kept: true } : undefined,
    }
    return {
      dbUpdates: [...gone.map((comment) => dissoc(['comments'], comment!.id)), ...(begun ? [update(db, begun)] : [])],
      dispatch: [
        ...(db.ui.chat?.chatId === undefined ? [] : [event('sync-chat-state')]),
        ...(db.ui.chat?.isAwaited ? [event('toggle-chat', { open: true, isLate: true })] : []),
        ...(linked ? [event('open-linked-comment', { commentId: linked })] : []),
      ],
    }
  },
  'open-linked-comment': ({ db }, { commentId }) => {
    const { comments, draftComments, topic } = db
    const comment = comments?.[commentId]
    if (!comment && !draftComments?.[topic[1] ?? '']?.ids)
      return { dbUpdates: [set(['ui', 'linkedComment'], commentId)] }
    return {
      dbUpdates: [set(['ui', 'linkedComment'], undefined)],
      dispatch: comment
        ? [event('open-comment-thread', { threadId: comment.parentId ?? commentId, fromList: true })]
        : [],
    }
  },
  'keep-comment-words': ({ db }) => {
    const [, id] = db.topic
    const { drafts, composer } = stateOf(db)
    // A page that was left has taken its words along.
    if (!id || !drafts) return undefined
    const { [id]: _before, ...others } = keptWords(db)
    const hasWords = Object.values(drafts).some((words) => !isBlank(words))
    const kept = hasWords ? { ...others, [id]: { drafts, composer } } : others
    return { dbUpdates: [set(['env', 'keptWords'], kept)], storage: { current: { [keptWordsKey]: kept } } }
  },
  'words-of-other-window': (_context, { kept }) => ({ dbUpdates: [set(['env', 'keptWords'], kept)] }),
})
