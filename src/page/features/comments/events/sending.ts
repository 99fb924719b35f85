import type { Id } from '#domain/ids'
import type { PathOp } from '#domain/operations'
import {
  type AppDb,
  defineEvents,
  dissoc,
  type EffectsMap,
  type EventContext,
  event,
  set,
  type Topic,
} from '#page/core'
import type { RequestOptions } from '#page/sync'
import type { Comment, NewComment } from '#protocol'
import { commentedDraft, isVersion } from '../place'
import { isBlank, stateOf, unsent, unsentKey, update, withoutDraft } from './state'

const keepUnsent = (comments: readonly NewComment[]): EffectsMap => ({
  dbUpdates: [set(['env', 'unsentComments'], comments)],
  storage: { current: { [unsentKey]: comments.length > 0 ? comments : undefined } },
})

/** What the page shows until the server has the comment. */
const shown = ({ currentAccount }: AppDb, comment: NewComment, createdAt: number): PathOp => {
  const { info, tags = new Set<Id>(), topic, ...fields } = comment
  const record: Comment = {
    ...fields,
    topic,
    author: currentAccount?.id ?? '',
    createdAt,
    draftId: commentedDraft(topic)!,
    ...(topic[0] === 'reviews' && { reviewId: topic[1]!, heldBack: true }),
    tags,
    mentions: new Set(),
    info: { paragraphs: [], ...info },
  }
  return set(['comments', comment.id], record)
}

/** Whoever comments on one is quoted with its name; what is written now has none. */
const isStored = (topic: Topic) => isVersion(topic) && topic[0] !== 'snapshots/compare-current'

/** Puts a comment on the page at once, and keeps it until the server has it. */
export function post({ db, now }: EventContext, comment: NewComment): EffectsMap {
  const { dbUpdates = [], ...kept } = keepUnsent([...unsent(db).filter(({ id }) => id !== comment.id), comment])
  const options: RequestOptions = {
    requestKey: `comment ${comment.id}`,
    onSuccess: event('comment-sent', { commentId: comment.id }),
    onFailure: event('comment-refused', { commentId: comment.id }),
  }
  return {
    ...kept,
    dbUpdates: [shown(db, comment, now), ...dbUpdates],
    backendRequests: [
      comment.topic[0] === 'drafts'
        ? { request: ['create-draft-comment', comment], ...options }
        : isStored(comment.topic)
          ? { request: ['create-version-comment', comment], ...options }
          : { request: ['create-entity-comment', comment], ...options },
    ],
  }
}

export const events = defineEvents({
  'send-comment': (context, { threadId, about, next }) => {
    const { db, newId } = context
    const { composer, drafts = {} } = stateOf(db)
    const key = threadId ?? about?.id ?? composer?.id
    const content = key === undefined ? undefined : drafts[key]
    if (key === undefined || content === undefined || isBlank(content)) return undefined
    const thread = threadId === undefined ? undefined : db.comments?.[threadId]
    if (!(thread ? context.read('can-answer?', thread.id) : context.read('can-comment?'))) {
      const text = context.translate('comments.not-allowed', 'You can’t comment here any more. Your words stay.')
      return { dispatch: [event('add-toast', { kind: 'warn', text })] }
    }
    const comment: NewComment = {
      id: thread || about ? newId() : key,
      // What is said about a draft is answered there, also from a copy or a version of it.
      topic: thread?.draftId && db.topic[0] !== 'reviews' ? ['drafts', thread.draftId] : db.topic,
      content,
      visibility: thread?.visibility ?? (about ? undefined : composer?.visibility) ?? 'public',
      ...(thread
        ? { parentId: thread.id }
        : { info: { paragraphs: about ? [about] : [...(composer?.paragraphs ?? [])] } }),
    }
    const { dbUpdates = [], ...sending } = post(context, comment)
    const shownNow = thread ? {} : about ? { openThread: comment.id } : { composer: undefined, openThread: comment.id }
    return {
      ...sending,
      dbUpdates: [...dbUpdates, update(db, { ...shownNow, drafts: withoutDraft(db, key) })],
      // Whoever has begun a thread goes on in it, however long it takes to be drawn. On a phone one reads first.
      ...(!thread && !about && !next && !context.read('narrow-screen?') && { awaitText: 'here' }),
      dispatchAfter: [event('leave-selection')],
      dispatch: next ? [next] : [],
    }
  },
  'send-again': (context, { commentId }) => {
    const comment = unsent(context.db).find(({ id }) => id === commentId)
    return comment && post(context, comment)
  },
  'discard-unsent': ({ db }, { commentId }) => {
    const { dbUpdates = [], ...kept } = keepUnsent(unsent(db).filter(({ id }) => id !== commentId))
    return { ...kept, dbUpdates: [...dbUpdates, dissoc(['comments'], commentId)] }
  },
  'comment-sent': ({ db }, { commentId }) => {
    const sent = unsent(db).find(({ id }) => id === commentId)
    const { dbUpdates = [], ...kept } = keepUnsent(unsent(db).filter(({ id }) => id !== commentId))
    // The server gives a new chat an id of its own.
    const isChat = sent?.chat && sent.parentId === undefined
    return {
      ...kept,
      dbUpdates: isChat ? [...dbUpdates, dissoc(['comments'], commentId)] : dbUpdates,
      dispatch: isChat ? [event('sync-chat-state')] : [],
    }
  },
  /** It stays with its words, and can be sent again; when the line is back that happens by itself. */
  'comment-refused': () => undefined,
})
