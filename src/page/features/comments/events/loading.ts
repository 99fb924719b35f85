import { movedTexts, withMoves } from '#domain/comments'
import { defineEvents, dissoc, event, set } from '#page/core'
import { remoteQuery } from '#protocol'
import { belongsTo, isCommented } from '../place'
import { isBlank, keptWords, keptWordsKey, stateOf, unsent, update } from './state'

const longestGreeting = 1_500

export const events = defineEvents({
  'load-comments': ({ db }, { force, alone }) => {
    const { topic } = db
    if (!isCommented(topic) || !topic[1]) return undefined
    // A page that has just started asks as soon as it is connected: then it misses nothing that is written meanwhile.
    const isConnecting = db.env.connected === undefined && db.currentAccount !== undefined
    if (isConnecting && !force && !alone)
      return { dispatch: [{ event: event('load-comments', { alone: true }), delayMs: longestGreeting }] }
    if (alone && !isConnecting) return undefined
    const asked = remoteQuery('draft-comments', topic)
    // Whoever comes back has heard nothing of this document meanwhile.
    const isBack = db.draftComments?.[topic[1]] !== undefined
    return {
      remoteFetches: [{ ...asked, ...((force || isBack) && { force: true }), onSuccess: event('comments-loaded') }],
    }
  },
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
  'comments-online': ({ db }) => ({
    dispatch: db.env.connected
      ? [event('load-comments', { force: true }), ...unsent(db).map(({ id }) => event('send-again', { commentId: id }))]
      : [],
  }),
  'commented-text-moved': ({ db }, { ops }) => {
    const before = stateOf(db).textMoves ?? new Map()
    const textMoves = withMoves(before, ops.flatMap(movedTexts))
    return textMoves === before ? undefined : { dbUpdates: [update(db, { textMoves })] }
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
  'fit-comment-margin': ({ db, read, registry }) => {
    const { openThread, composer } = stateOf(db)
    const hasLine = openThread !== undefined && read('thread-places', openThread).length > 0
    const wanted =
      isCommented(db.topic) &&
      db.document?.kind !== 'schedule' &&
      !read('narrow-screen?') &&
      read('right-sidebar')?.mode === undefined &&
      (read('comments-shown?') || hasLine || (composer?.paragraphs.length ?? 0) > 0)
    if (wanted === (db.ui.commentMarginWanted ?? false)) return undefined
    const { open, tab } = read('right-sidebar') ?? {}
    // A visitor would be gone with its room.
    const isVisited = open && tab !== undefined && registry('sidebarTabs')[tab]?.visiting
    return {
      dbUpdates: [set(['ui', 'commentMarginWanted'], wanted)],
      dispatchAfter: [event('restore-sidebars'), ...(isVisited ? [event('show-right-sidebar-tab', { tab })] : [])],
    }
  },
})
