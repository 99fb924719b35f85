/*
 * Handles what people do with threads that already exist: open, step through, resolve, react,
 * edit, delete and mark as read. Opening goes through 'close-comment-thread', which is handed the
 * selection as its next event. Resolving, visibility, reactions, edits and deletion change the
 * record at once and put the old one into onFailure, so 'comment-change-failed' can undo them all
 * in the same way. The words of an edit lie in the drafts under editKey from the first typing
 * until they are saved or cancelled.
 */
import { steppedTo } from '#domain/comments'
import { defineEvents, dissoc, event, set } from '#page/core'
import { commentedDraft } from '../place'
import { documentPlaces, listedThreads } from '../subscriptions'
import { editKey, isBlank, stateOf, update, withoutDraft } from './state'

export const events = defineEvents({
  'open-comment-thread': ({ db, read }, { threadId, paragraphId, fromList }) => {
    // From a paragraph no thread is named, so the first thread of its topmost marked line is
    // taken.
    const first = threadId ?? read('marked-lines', paragraphId ?? '')[0]?.threadIds[0]
    // A paragraph without marked threads leads to a new comment instead.
    if (first === undefined)
      return { dispatch: [event('new-comment-at', { ...(paragraphId && { paragraphId }), useSelection: true })] }
    // Choosing the open thread again closes it. This doesn't hold for a choice from the list or
    // for a paragraph: there the thread is selected anew.
    if (first === stateOf(db).openThread && threadId !== undefined && !fromList)
      return { dispatch: [event('close-comment-thread', {})] }
    return {
      dispatch: [
        event('close-comment-thread', {
          next: event('select-comment-thread', { threadId: first, fromList: fromList ?? false }),
        }),
      ],
    }
  },
  'step-comment': ({ db, read }, { backwards = false, unread = false }) => {
    const placeOf = documentPlaces(read)
    const { openThread: open } = stateOf(db)
    // indexOf gives -1 when no paragraph has the focus; it is raised to 0 below, so stepping then
    // starts from the top of the document.
    const caret = db.document?.order.indexOf(db.ui.focusState?.paragraphId ?? '') ?? -1
    const from = { open, caret: Math.max(0, caret), placeOf }
    // Stepping follows the order of the page, whatever order the list is set to, and passes over
    // chats.
    const ids = listedThreads(read, 'page').filter((id) => {
      const thread = read('comment-thread', id)
      // The one that is open was read just now, and still is where one stands.
      return !thread?.root.info.chat && (!unread || id === open || (thread?.unread ?? 0) > 0)
    })
    const threadId = steppedTo(ids, backwards ? -1 : 1, from)
    // Nothing happens when there is no thread to step to or the step ends on the one already open.
    return threadId === undefined || threadId === open
      ? undefined
      : { dispatch: [event('open-comment-thread', { threadId, fromList: true })] }
  },
  'point-at-threads': ({ db }, { threadIds }) => ({ dbUpdates: [update(db, { pointed: threadIds ?? [] })] }),
  'close-comment-mode': () => ({
    dispatch: [
      event('close-comment-thread', { next: event('select-left-sidebar-tab', { tab: 'nav', selectOnly: true }) }),
    ],
  }),
  'toggle-comments': ({ read }) => ({
    dispatch: [
      read('comments-shown?') ? event('close-comment-mode') : event('show-left-sidebar-tab', { tab: 'comments' }),
    ],
  }),

  'toggle-comment-resolved': ({ db, now, translate }, { threadId }) => {
    const comment = db.comments?.[threadId]
    if (!comment) return undefined
    // The state that is wanted, not the present one: a comment without resolvedAt gives true and
    // gets the current time.
    const resolved = comment.resolvedAt === undefined
    return {
      dbUpdates: [set(['comments', threadId, 'resolvedAt'], resolved ? now : undefined)],
      analytics: [['comment-completed']],
      backendRequests: [
        {
          request: ['set-comment-resolved', { commentId: threadId, resolved }],
          requestKey: `set-comment-resolved ${threadId}`,
          onFailure: event('comment-change-failed', {
            comment,
            text: translate(
              'comments.not-resolved',
              'Error marking comment as resolved. Please check your internet connection or contact support.',
            ),
          }),
        },
      ],
      dispatch: resolved && stateOf(db).openThread === threadId ? [event('close-comment-thread', {})] : [],
    }
  },
  'comment-change-failed': ({ db }, { comment, text, words }) => {
    // An edit begun meanwhile keeps its field. If b is being edited when the change of a is
    // refused, editing stays b and the refused words wait under 'edit a'; with no edit open, the
    // field of a opens again.
    const { editing = comment.id, drafts } = stateOf(db)
    // Only 'save-comment-edit' passes words; for the other refused changes the drafts aren't
    // touched.
    const kept = words && update(db, { editing, drafts: { ...drafts, [editKey(comment.id)]: words } })
    return {
      dbUpdates: [set(['comments', comment.id], comment), ...(kept ? [kept] : [])],
      dispatch: [event('add-toast', { kind: 'error', text })],
    }
  },
  'set-comment-visibility': ({ db, translate }, { threadId, visibility }) => {
    const comment = db.comments?.[threadId]
    // An unknown comment gives undefined, so neither the page nor the server is asked to change
    // anything.
    return (
      comment && {
        dbUpdates: [set(['comments', threadId, 'visibility'], visibility)],
        backendRequests: [
          {
            request: ['set-comment-visibility', { commentId: threadId, visibility }],
            requestKey: `set-comment-visibility ${threadId}`,
            onFailure: event('comment-change-failed', {
              comment,
              text: translate('comments.not-changed', 'The comment could not be changed.'),
            }),
          },
        ],
      }
    )
  },
  'add-comment-reaction': ({ db, translate }, { commentId, reaction }) => {
    const comment = db.comments?.[commentId]
    const accountId = db.currentAccount?.id
    if (!comment || !accountId) return undefined
    // new Set(undefined) is empty, so the first reaction of a kind needs no case of its own. The
    // copy also leaves the record for onFailure unchanged.
    const people = new Set(comment.info.reactions?.[reaction])
    // The same reaction a second time takes it back: `delete` finds the account and `on` becomes
    // false.
    const on = !people.delete(accountId)
    if (on) people.add(accountId)
    return {
      dbUpdates: [set(['comments', commentId, 'info', 'reactions', reaction], people)],
      backendRequests: [
        {
          request: ['add-comment-reaction', { commentId, reaction, on }],
          requestKey: `add-comment-reaction ${commentId}`,
          onFailure: event('comment-change-failed', {
            comment,
            text: translate('comments.not-changed', 'The comment could not be changed.'),
          }),
        },
      ],
    }
  },
  'start-comment-edit': ({ db }, { commentId }) =>
    db.comments?.[commentId] && { dbUpdates: [update(db, { editing: commentId })] },
  'save-comment-edit': ({ db, translate }) => {
    const { editing = '', drafts } = stateOf(db)
    const comment = db.comments?.[editing]
    const content = drafts?.[editKey(editing)]
    // No words under the key means that nothing was typed, so saving simply ends the edit.
    if (!comment || !content) return { dispatch: [event('cancel-comment-edit')] }
    // Words that are only spaces are not saved, and the field stays open.
    if (isBlank(content)) return undefined
    // `comment` and `content` were read before these updates, so onFailure still holds the old
    // record and the words that withoutDraft takes out of the drafts.
    return {
      dbUpdates: [
        set(['comments', editing, 'content'], content),
        update(db, { editing: undefined, drafts: withoutDraft(db, editKey(editing)) }),
      ],
      backendRequests: [
        {
          request: ['edit-comment', { commentId: editing, content }],
          requestKey: `edit-comment ${editing}`,
          onFailure: event('comment-change-failed', {
            comment,
            text: translate('comments.not-changed', 'The comment could not be changed.'),
            words: content,
          }),
        },
      ],
    }
  },
  'cancel-comment-edit': ({ db }) => {
    const { editing } = stateOf(db)
    // Leaving the edit throws its words away too; an answer to the same comment has another key
    // and stays.
    return editing === undefined
      ? undefined
      : { dbUpdates: [update(db, { editing: undefined, drafts: withoutDraft(db, editKey(editing)) })] }
  },
  'delete-comment': ({ db, translate }, { commentId }) => {
    const comment = db.comments?.[commentId]
    // The record is kept and merely flagged, so a refusal can replace it with the old one. If it
    // is the open chat, the chat closes as well.
    return (
      comment && {
        dbUpdates: [set(['comments', commentId, 'deleted'], true)],
        dispatch: db.ui.chat?.chatId === commentId ? [event('toggle-chat', { close: true })] : [],
        backendRequests: [
          {
            request: ['delete-comment', { commentId }],
            requestKey: `delete-comment ${commentId}`,
            onFailure: event('comment-change-failed', {
              comment,
              text: translate('comments.not-deleted', 'The comment could not be deleted.'),
            }),
          },
        ],
      }
    )
  },
  'copy-comment-link': ({ db, translate }, { commentId }) => ({
    copyText: `${location.origin}/drafts/${commentedDraft(db.topic)}?comment-id=${commentId}`,
    dispatch: [
      event('add-toast', {
        text: translate('comments.link-copied', 'Link copied'),
        kind: 'success',
        duration: 2000,
        bubble: true,
      }),
    ],
  }),
  'mark-comments-read': ({ db }, { commentIds }) => {
    // Ids that are read already or unknown fall out: with a read and b unread, [a, b] sends [b].
    // An empty rest sends no request.
    const unread = commentIds.filter((id) => db.comments?.[id]?.unread)
    return unread.length === 0
      ? undefined
      : {
          dbUpdates: unread.map((id) => dissoc(['comments', id], 'unread')),
          backendRequests: [{ request: ['mark-comments-read', { commentIds: unread }], onFailure: event('noop') }],
        }
  },
  'set-comment-filter': ({ db }, { changes }) => ({
    dbUpdates: [update(db, { filter: { ...stateOf(db).filter, ...changes } })],
  }),
})
