/*
 * Puts tags on threads and creates, renames and deletes the tags themselves. Changes are written
 * to the page's data together with the request; a refused tagging puts back the one saved comment,
 * while a refused change to a tag itself reloads the comments through asServerHas. Renaming runs
 * through three events: 'ask-tag-name' opens the prompt, 'save-tag-name' reads the answer and
 * 'rename-comment-tag' makes the change.
 */
import { answeredName, at, defineEvents, dissoc, event, set, setFields } from '#page/core'
import { commentedDraft } from '../place'
import { asServerHas } from './state'

export const events = defineEvents({
  'toggle-comment-tag': ({ db, translate }, { threadId, tagId }) => {
    const comment = db.comments?.[threadId]
    if (!comment) return undefined
    // A copy, because the old record with its own set goes into onFailure and must stay as it was.
    const tags = new Set(comment.tags)
    // `delete` tells whether the tag was there: with tags {a}, toggling a gives on = false,
    // toggling b gives on = true.
    const on = !tags.delete(tagId)
    if (on) tags.add(tagId)
    return {
      dbUpdates: [set(['comments', threadId, 'tags'], tags)],
      analytics: [['comment-tagged']],
      backendRequests: [
        {
          request: ['set-comment-tag', { commentId: threadId, tagId, on }],
          requestKey: `set-comment-tag ${threadId}`,
          onFailure: event('comment-change-failed', {
            comment,
            text: translate('comments.not-tagged', 'Error tagging comment'),
          }),
        },
      ],
    }
  },
  'create-comment-tag': ({ db, translate }, { name, threadId, tagId }) => {
    // The thread's own draft comes first, since a copy can show threads of its main draft; without
    // a thread the open topic decides.
    const draftId = db.comments?.[threadId ?? '']?.draftId ?? commentedDraft(db.topic)
    if (!draftId || !name.trim()) return undefined
    // Without a tagId there is no key to store the tag under, so nothing is shown at once.
    return {
      dbUpdates: tagId ? [set(['commentTags', tagId], { id: tagId, draftId, name })] : [],
      backendRequests: [
        {
          request: ['create-comment-tag', { draftId, name, tagId, ...(threadId && { commentId: threadId }) }],
          onFailure: asServerHas,
          errorNotice: { text: translate('comments.tag-not-made', 'The tag could not be created.') },
        },
      ],
    }
  },
  'ask-tag-name': ({ db, translate }, { tagId }) => ({
    dispatch: [
      event('open-prompt', {
        message: translate('comments.rename-tag', 'Rename tag'),
        okLabel: translate('comments.rename-ok', 'Rename'),
        inputs: [{ valueKey: 'tag-name', default: db.commentTags?.[tagId]?.name ?? '' }],
        okEvent: event('save-tag-name', { tagId }),
      }),
    ],
  }),
  'save-tag-name': ({ db }, { tagId }) => {
    const name = answeredName(db, 'tag-name', db.commentTags?.[tagId]?.name)
    return name ? { dispatch: [event('rename-comment-tag', { tagId, changes: { name } })] } : undefined
  },
  'rename-comment-tag': ({ translate }, { tagId, changes }) => ({
    dbUpdates: setFields(at('commentTags', tagId), changes),
    backendRequests: [
      {
        request: ['rename-comment-tag', { tagId, changes }],
        requestKey: `rename-comment-tag ${tagId}`,
        onFailure: asServerHas,
        errorNotice: { text: translate('comments.tag-not-changed', 'The tag could not be changed.') },
      },
    ],
  }),
  'delete-comment-tag': ({ translate }, { tagId }) => ({
    dbUpdates: [dissoc(['commentTags'], tagId)],
    backendRequests: [
      {
        request: ['delete-tag', { tagId }],
        onFailure: asServerHas,
        errorNotice: { text: translate('comments.tag-not-deleted', 'Error deleting tag') },
      },
    ],
  }),
})
