import { isOfChat, reactions } from '#domain/comments'
import type { RichText } from '#domain/document'
import { newId } from '#domain/ids'
import { type Comment, encode, type Id, type NewComment, type Topic } from '#protocol'
import {
  both,
  flag,
  freshId,
  id,
  list,
  on,
  oneOf,
  optional,
  record,
  type Shape,
  setOf,
  textUpTo,
  tuple,
  upTo,
} from '#protocol/shape'
import { richText } from '#protocol/shapes/operations'
import { topic } from '#protocol/shapes/topics'
import { draftFor } from '../access'
import { call, query } from '../call'
import {
  commentChanged,
  commentedDraft,
  commentedFor,
  commentFor,
  draftsHeardIn,
  type FoundComment,
  onComment,
  onThread,
  ownComment,
  tellOfComment,
  textMovesFrom,
  threadWith,
} from '../comments'
import type { Context } from '../context'
import { name, named } from '../names'
import { draftChanged } from '../news'
import {
  notifyOfComment,
  notifyOfReaction,
  seenWithComments,
  visibilityChanged,
  withdrawComment,
} from '../notifications'
import { invalid, notFound } from '../refusal'
import { onDraft, onTopic, signedIn } from '../rights'
import type { CommentRow, DraftRow } from '../store/rows'
import { commentsOfDraft, peopleOfDraft } from '../views'

const longestComment = 20_000
/** With all that it is about; whoever opens the draft reads those of everybody. */
const longestRecord = 500_000
const [mostParagraphs, mostTags] = [128, 1000]

const content = both(richText, record({ text: textUpTo(longestComment) })) as Shape<RichText>
const paragraphs: Shape<Comment['info']['paragraphs']> = upTo(mostParagraphs, list(record({ id, content: richText })))

const newComment = record({
  id: freshId,
  topic,
  content,
  visibility: oneOf('public', 'private'),
  parentId: optional(id),
  draftId: optional(id),
  snapshotId: optional(id),
  tags: optional(upTo(mostTags, setOf(id))),
  chat: optional(on),
  info: optional(
    record({
      paragraphs: optional(paragraphs),
      clientId: optional(id),
      replyTo: optional(id),
      chat: optional(on),
      description: optional(textUpTo(1000)),
    }),
  ),
}) as Shape<NewComment>

type CommentedDraft = Pick<FoundComment, 'draft' | 'script'>

/** The ids that a text names by this mark. */
const marked = ({ ranges = [] }: RichText, mark: 'mention' | 'tag'): Id[] =>
  ranges.flatMap(({ attrs }) => attrs[mark] ?? [])

function threadFor(context: Context, parentId: string, draftId: Id): CommentRow {
  const { comment } = threadWith(context, parentId, 'comment')
  if (comment.parentId !== undefined || comment.draftId !== draftId) throw notFound()
  return comment
}

/** Only people who can open the draft can be called to it. */
function mentionedIn({ store }: Context, { draft, script }: CommentedDraft, content: RichText): Set<Id> {
  const mentioned = marked(content, 'mention')
  const people = mentioned.length > 0 ? peopleOfDraft(store, draft, script) : new Set()
  return new Set(mentioned.filter((accountId) => people.has(accountId)))
}

const tagsOf = ({ store }: Context, draftId: Id, ids: Iterable<Id>): Set<Id> =>
  new Set([...ids].filter((tagId) => store.first('commentTags', 'id = ? AND draftId = ?', tagId, draftId)))

/** A new thread of a chat is known under an id of another form, so that the page can tell that it is stored. */
const storedId = ({ id, parentId, chat }: NewComment) => (chat && !parentId ? `chat-${id}` : id)

function mustFit({ data }: Pick<CommentRow, 'data'>): void {
  if (encode(data).length > longestRecord) throw invalid('This comment is too long.')
}

function write(context: Context, params: NewComment, commented: CommentedDraft, more: Partial<CommentRow> = {}) {
  const { store, accountId } = context
  const draftId = commented.draft.id
  const commentId = storedId(params)
  const known = store.find('comments', commentId)
  if (known) {
    if (known.author !== accountId) throw notFound()
    context.include(['comments', commentId])
    return { commentId }
  }
  const { topic, content, parentId, visibility, chat, info = {} } = params
  const thread = parentId === undefined ? undefined : threadFor(context, parentId, draftId)
  const { paragraphs = [], replyTo, description } = info
  const comment: CommentRow = {
    id: commentId,
    draftId,
    parentId,
    author: accountId,
    createdAt: Date.now(),
    reviewId: thread?.reviewId,
    private: (thread ? thread.private === 1 : visibility === 'private') ? 1 : 0,
    heldBack: 0,
    ...more,
    data: {
      topic,
      content,
      chat,
      mentions: mentionedIn(context, commented, content),
      tags: thread ? new Set() : tagsOf(context, draftId, [...(params.tags ?? []), ...marked(content, 'tag')]),
      info: {
        paragraphs: thread ? thread.data.info.paragraphs : paragraphs,
        replyTo,
        description,
        ...(chat && !thread && { chat, clientId: params.id }),
      },
    },
  }
  mustFit(comment)
  store.insert('comments', comment)
  tellOfComment(context, comment)
  notifyOfComment(context, comment)
  commentChanged(context, comment)
  return { commentId }
}

const reviewOfTopic = ([kind, id]: Topic): Id | undefined => (kind === 'reviews' ? id : undefined)

const onCommentedDraft = ({ store, accountId }: Context, { topic }: NewComment) =>
  draftFor(store, accountId, commentedDraft(topic), 'comment')

/** Whoever only reviews a draft speaks in the review, and nowhere else in the draft. */
const onCommentedReview = (context: Context, { topic }: NewComment) =>
  commentedFor(context, commentedDraft(topic), reviewOfTopic(topic), 'comment')

const change = (context: Context, comment: CommentRow, fields: Partial<CommentRow>) => {
  context.store.update('comments', comment.id, fields)
  commentChanged(context, comment)
}

/** Everybody who wrote in it may end a chat; a comment is its author's. */
function deletable(context: Context, params: { commentId: string }) {
  const { comment } = commentFor(context, params.commentId, 'readonly')
  const isIn = () =>
    context.store.first('comments', 'parentId = ? AND author = ?', comment.id, context.accountId) !== undefined
  if (comment.author !== context.accountId && !(comment.data.info.chat && isIn())) throw notFound()
  return onComment()(context, params)
}

const onTag = (context: Context, { tagId }: { tagId: Id }) => {
  const tag = context.store.find('commentTags', tagId)
  if (!tag) throw notFound()
  return draftFor(context.store, context.accountId, tag.draftId, 'comment')
}

const withTag = (tags: ReadonlySet<Id>, tagId: Id, on: boolean): Set<Id> => {
  const next = new Set(tags)
  if (on) next.add(tagId)
  else next.delete(tagId)
  return next
}

const tagThread = (context: Context, thread: CommentRow, tagId: Id, on: boolean) =>
  change(context, thread, { data: { ...thread.data, tags: withTag(thread.data.tags, tagId, on) } })

const tagChanged = (context: Context, draft: DraftRow, tagId: Id) =>
  draftChanged(context, draft, ['commentTags', tagId])

export const commentCalls = [
  call('create-draft-comment', {
    params: newComment,
    right: onCommentedDraft,
    run: (context, params, commented) => write(context, params, commented),
  }),
  call('create-version-comment', {
    params: newComment,
    right: onCommentedDraft,
    run(context, params, commented) {
      const { topic, snapshotId = topic[1] ?? '' } = params
      const ofDraft = 'id = ? AND draftId = ?'
      if (!context.store.column('snapshots', 'id', ofDraft, snapshotId, commented.draft.id)[0]) throw notFound()
      return write(context, params, commented, { snapshotId })
    },
  }),
  call('create-entity-comment', {
    params: newComment,
    right: onCommentedReview,
    run(context, params, commented) {
      const { review = context.store.find('reviews', reviewOfTopic(params.topic) ?? '') } = commented
      if (!review) return write(context, params, commented)
      if (review.draftId !== commented.draft.id || review.removedAt !== undefined) throw notFound()
      // What a reviewer says is told when the review is concluded.
      const isHeldBack = review.reviewerId === context.accountId && review.completedAt === undefined
      return write(context, params, commented, { reviewId: review.id, heldBack: isHeldBack ? 1 : 0 })
    },
  }),
  call('edit-comment', {
    params: record({ commentId: id, content }),
    right: ownComment,
    run(context, { content }, { comment }) {
      const data = { ...comment.data, content }
      mustFit({ data })
      change(context, comment, { editedAt: Date.now(), data })
    },
  }),
  call('set-comment-resolved', {
    params: record({ commentId: id, resolved: flag }),
    right: onThread,
    run(context, { resolved }, { thread }) {
      if (resolved !== (thread.resolvedAt !== undefined))
        change(context, thread, { resolvedAt: resolved ? Date.now() : undefined })
    },
  }),
  call('set-comment-visibility', {
    params: record({ commentId: id, visibility: oneOf('public', 'private') }),
    right: ownComment,
    run(context, { visibility }, { comment, thread }) {
      if (comment.id !== thread.id) throw invalid('Only a whole thread can be private.')
      const shown: CommentRow = { ...comment, private: visibility === 'private' ? 1 : 0 }
      if (shown.private === comment.private) return
      const replies = context.store.list('comments', 'parentId = ?', comment.id)
      // Those who no longer see it hear that it is gone, and those who see it now that it is there.
      commentChanged(context, comment, ...replies)
      context.store.update('comments', comment.id, { private: shown.private })
      if (visibility === 'public') {
        tellOfComment(context, shown)
        notifyOfComment(context, shown)
      }
      commentChanged(context, shown, ...replies)
      visibilityChanged(context, [shown, ...replies])
    },
  }),
  call('add-comment-reaction', {
    params: record({ commentId: id, reaction: oneOf(...reactions), on: flag }),
    right: onComment(),
    run(context, { reaction, on }, { comment }) {
      const { data } = comment
      notifyOfReaction(context, comment, reaction, on)
      const people = withTag(data.info.reactions?.[reaction] ?? new Set(), context.accountId, on)
      const all = { ...data.info.reactions, [reaction]: people }
      if (people.size === 0) delete all[reaction]
      change(context, comment, { data: { ...data, info: { ...data.info, reactions: all } } })
    },
  }),
  call('edit-chat-description', {
    params: record({ commentId: id, description: textUpTo(1000) }),
    right: onComment(),
    run(context, { description }, { thread }) {
      const { data } = thread
      change(context, thread, {
        data: { ...data, info: { ...data.info, description: description.trim() || undefined } },
      })
    },
  }),
  call('mark-comments-read', {
    params: record({ commentIds: upTo(10_000, list(id)) }),
    right: signedIn,
    run(context, { commentIds }) {
      const { store, accountId } = context
      const own = 'accountId = ? AND commentId = ?'
      const read = [...new Set(commentIds)].filter((commentId) => store.first('commentNews', own, accountId, commentId))
      for (const commentId of read) store.remove('commentNews', own, accountId, commentId)
      context.changed([accountId], ...read.map((commentId) => ['comments', commentId] as const))
      seenWithComments(context, new Set(commentIds))
    },
  }),
  call('create-comment-tag', {
    params: record({ draftId: id, name, color: optional(textUpTo(40)), commentId: optional(id) }),
    right: onDraft('comment'),
    run(context, { draftId, name, color, commentId }, { draft }) {
      const { store } = context
      const called = named(name)
      const known = store.first('commentTags', 'draftId = ? AND lower(name) = lower(?)', draftId, called)
      const tag = known ?? { id: newId(), draftId, name: called, color }
      if (!known) store.insert('commentTags', tag)
      tagChanged(context, draft, tag.id)
      if (commentId !== undefined) tagThread(context, threadFor(context, commentId, draftId), tag.id, true)
      return { tagId: tag.id }
    },
  }),
  call('set-comment-tag', {
    params: record({ commentId: id, tagId: id, on: flag }),
    right: onThread,
    run(context, { tagId, on }, { thread }) {
      if (on && tagsOf(context, thread.draftId, [tagId]).size === 0) throw notFound()
      tagThread(context, thread, tagId, on)
    },
  }),
  call('rename-comment-tag', {
    params: record({
      tagId: id,
      changes: record({ name: optional(name), color: optional(textUpTo(40)) }),
    }),
    right: onTag,
    run(context, { tagId, changes }, { draft }) {
      const { name, color } = changes
      const fields = { ...(name !== undefined && { name: named(name) }), ...('color' in changes && { color }) }
      if (Object.keys(fields).length > 0) context.store.update('commentTags', tagId, fields)
      tagChanged(context, draft, tagId)
    },
  }),
  call('delete-tag', {
    params: record({ tagId: id }),
    right: onTag,
    run(context, { tagId }, { draft }) {
      context.store.remove('commentTags', 'id = ?', tagId)
      tagChanged(context, draft, tagId)
    },
  }),
  call('delete-comment', {
    params: record({ commentId: id }),
    right: deletable,
    run(context, _params, { comment }) {
      const { info, ...data } = comment.data
      const { reactions: _reactions, ...left } = info
      context.store.remove('commentNews', 'commentId = ?', comment.id)
      withdrawComment(context, comment)
      change(context, comment, { deletedAt: Date.now(), data: { ...data, content: { text: '' }, info: left } })
    },
  }),
  call('chat-typing', {
    params: record({ topic, chatId: id }),
    right: onTopic('comment'),
    run({ services, accountId, connection }, { topic, chatId }) {
      const others = services.topics.listeners(topic, connection)
      services.connections.push(others, 'chat-typing', { topic, chatId, accountIds: [accountId] })
    },
  }),
]

export const commentQueries = [
  query('draft-comments', tuple(topic), async (context, topic) => {
    const { store } = context
    const draftId = commentedDraft(topic)
    const reviewId = reviewOfTopic(topic)
    const { review, draft, script } = commentedFor(context, draftId, reviewId, 'readonly')
    const draftIds = reviewId === undefined ? draftsHeardIn(context.viewer, { draft, script }) : [draftId]
    const found = await Promise.all(draftIds.map((each) => commentsOfDraft(context.viewer, each, reviewId)))
    const comments = found.flat().filter((comment) => comment.draftId === draftId || !isOfChat(comment))
    const tags = review ? [] : draftIds.flatMap((each) => store.list('commentTags', 'draftId = ? ORDER BY name', each))
    context.includeRead(
      ...tags.map((tag): [string[], unknown] => [['commentTags', tag.id], tag]),
      ...comments.map((comment): [string[], unknown] => [['comments', comment.id], comment]),
    )
    const anchored = comments.flatMap(({ info }) => info.paragraphs.map(({ id }) => id))
    return {
      ids: comments.map(({ id }) => id),
      textMoves: draftIds.flatMap((each) => textMovesFrom(store, each, anchored)),
    }
  }),
]
