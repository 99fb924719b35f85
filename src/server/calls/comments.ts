/*
 * Declares the calls by which clients write, edit, hide, resolve, tag, react to and delete
 * comments, and the query that reads them. A call has a shape for its parameters and a right; what
 * the right finds is handed to `run` as its third argument, so `run` starts with a comment, thread
 * or draft that this account may act on. Changes to a single comment go through `change`, which
 * stores the fields and then announces the comment. Visibility has its own order of steps, because
 * there the circle of those who may see the rows changes between two announcements.
 */
import { isOfChat, reactions } from '#domain/comments'
import type { RichText } from '#domain/document'
import { assistantAccountId, newId } from '#domain/ids'
import type { Comment, Id, NewComment, Topic } from '#protocol'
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
import { richText } from '#protocol/shapes/rich-text'
import { topic } from '#protocol/shapes/topics'
import { draftFor, onDraft, onTopic, signedIn } from '../access'
import { answerIfAsked } from '../assistant/answering'
import { call, query } from '../call'
import {
  commentChanged,
  commentedDraft,
  commentedFor,
  commentFor,
  draftsHeardIn,
  onComment,
  onThread,
  ownComment,
  tellOfComment,
  tellTyping,
  textMovesFrom,
} from '../comments/comments'
import { mustFit, storedId, tagsOf, threadFor, writeComment } from '../comments/new-comment'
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
import type { CommentRow, DraftRow } from '../store/rows'
import { commentsOfDraft } from '../views'

const longestComment = 20_000
/**
 * `mostTags` is used twice: for the tags that a new comment may bring, and for the tags that a
 * draft may have.
 */
const [mostParagraphs, mostTags] = [128, 1000]

/**
 * The 20,000 characters limit what somebody says. The paragraphs that a comment is about are
 * limited in number here, to 128, and not in length.
 */
const content = both(richText, record({ text: textUpTo(longestComment) })) as Shape<RichText>
const paragraphs: Shape<Comment['info']['paragraphs']> = upTo(mostParagraphs, list(record({ id, content: richText })))

/**
 * Three calls share this shape, so what holds for one of them only, such as a snapshot having to
 * belong to the draft, is checked in that call's `run`.
 */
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

const reviewOfTopic = ([kind, id]: Topic): Id | undefined => (kind === 'reviews' ? id : undefined)

const onCommentedDraft = ({ store, accountId }: Context, { topic }: NewComment) =>
  draftFor(store, accountId, commentedDraft(topic), 'comment')

/** Whoever only reviews a draft speaks in the review, and nowhere else in the draft. */
const onCommentedReview = (context: Context, { topic }: NewComment) =>
  commentedFor(context, commentedDraft(topic), reviewOfTopic(topic), 'comment')

/**
 * `commentChanged` gets the row as it was before the update. Callers that alter a part of `data`
 * pass all of it, spread from the row they have, so that the rest isn't lost.
 */
const change = (context: Context, comment: CommentRow, fields: Partial<CommentRow>) => {
  context.store.update('comments', comment.id, fields)
  commentChanged(context, comment)
}

/** Everybody who wrote in it may end a chat; a comment is its author's, and the assistant's that of all who write. */
function deletable(context: Context, params: { commentId: string }) {
  // Finding the comment takes only the right to read. Whether it may be deleted is settled by the
  // checks below.
  const { comment } = commentFor(context, params.commentId, 'readonly')
  if (comment.author === assistantAccountId) return onComment('author')(context, params)
  // This is a function so that the store is asked only when it matters, for a chat that somebody
  // else began. A reply counts even if it has been deleted since, because its row stays.
  const isIn = () =>
    context.store.first('comments', 'parentId = ? AND author = ?', comment.id, context.accountId) !== undefined
  // Someone who replied in another's chat gets past this line; someone who replied in another's
  // ordinary thread gets not-found.
  if (comment.author !== context.accountId && !(comment.data.info.chat && isIn())) throw notFound()
  return onComment()(context, params)
}

const onTag = (context: Context, { tagId }: { tagId: Id }) => {
  const tag = context.store.find('commentTags', tagId)
  if (!tag) throw notFound()
  return draftFor(context.store, context.accountId, tag.draftId, 'comment')
}

/**
 * Works on a copy, so the set in the row at hand stays as it was. Adding what is there or removing
 * what isn't changes nothing. It serves for the people behind a reaction as well as for tags.
 */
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
    run(context, params, commented) {
      // This has to be asked before the comment is written, as afterwards it would be there in any
      // case. A comment sent again thus doesn't make the assistant answer twice.
      const isNew = !context.store.find('comments', storedId(params))
      const answer = writeComment(context, params, commented)
      if (isNew) answerIfAsked(context, answer.commentId)
      const chat = params.chat && context.store.find('comments', params.parentId ?? '')
      if (chat) context.afterwards(() => tellTyping(context, chat, context.accountId, true))
      return answer
    },
  }),
  call('create-version-comment', {
    params: newComment,
    right: onCommentedDraft,
    run(context, params, commented) {
      // Without a `snapshotId` the id in the topic is taken. Either one must name a snapshot of
      // this very draft, or the call ends as not found.
      const { topic, snapshotId = topic[1] ?? '' } = params
      const ofDraft = 'id = ? AND draftId = ?'
      if (!context.store.column('snapshots', 'id', ofDraft, snapshotId, commented.draft.id)[0]) throw notFound()
      return writeComment(context, params, commented, { snapshotId })
    },
  }),
  call('create-entity-comment', {
    params: newComment,
    right: onCommentedReview,
    run(context, params, commented) {
      // The right may have found the review already; if not, it is looked up by the topic. Where
      // there is none, this is an ordinary comment on the draft.
      const { review = context.store.find('reviews', reviewOfTopic(params.topic) ?? '') } = commented
      if (!review) return writeComment(context, params, commented)
      // A review of another draft and one that was removed are refused in the same way as one that
      // doesn't exist.
      if (review.draftId !== commented.draft.id || review.removedAt !== undefined) throw notFound()
      // What a reviewer says is told when the review is concluded.
      const isHeldBack = review.reviewerId === context.accountId && review.completedAt === undefined
      // With an open review, the reviewer's own comment gets 1 and a comment by anybody else gets
      // 0. Once `completedAt` is set, the reviewer's get 0 too.
      return writeComment(context, params, commented, { reviewId: review.id, heldBack: isHeldBack ? 1 : 0 })
    },
  }),
  call('edit-comment', {
    params: record({ commentId: id, content }),
    right: ownComment,
    run(context, { content }, { comment, ...commented }) {
      const data = { ...comment.data, content }
      // The comment is measured as it would be after the edit, and before anything is stored, so a
      // refused edit leaves the old text in place.
      mustFit(context, { ...comment, data }, commented)
      change(context, comment, { editedAt: Date.now(), data })
    },
  }),
  call('set-comment-resolved', {
    params: record({ commentId: id, resolved: flag }),
    right: onThread,
    run(context, { resolved }, { thread }) {
      // The wanted state is compared with the present one, so resolving a resolved thread keeps
      // its first date and announces nothing. An undefined date stands for an open thread.
      if (resolved !== (thread.resolvedAt !== undefined))
        change(context, thread, { resolvedAt: resolved ? Date.now() : undefined })
    },
  }),
  call('set-comment-visibility', {
    params: record({ commentId: id, visibility: oneOf('public', 'private') }),
    right: ownComment,
    run(context, { visibility }, { comment, thread, ...commented }) {
      // Replies follow the thread's first comment, which is the only one whose id equals the
      // thread's.
      if (comment.id !== thread.id) throw invalid('Only a whole thread can be private.')
      const isPrivate = visibility === 'private' ? 1 : 0
      // Stopping here keeps a repeated request from announcing and notifying a second time.
      if (isPrivate === comment.private) return
      const replies = context.store.list('comments', 'parentId = ?', comment.id)
      // Replies by the comment's own author and deleted ones don't count. With two of the author's
      // replies and a deleted one by somebody else, the thread can still be hidden.
      const isAnswered = replies.some(({ author, deletedAt }) => author !== comment.author && deletedAt === undefined)
      if (isPrivate && isAnswered) throw invalid('Others have answered here. What they said can’t be hidden from them.')
      // These are the rows as they will be. `comment` and `replies` stay as they were, since the
      // first announcement below needs them so. The default for `shown` only satisfies the types,
      // as the list starts with `comment`.
      const [shown = comment, ...answers] = [comment, ...replies].map((row) => ({
        ...row,
        private: isPrivate as 0 | 1,
      }))
      mustFit(context, shown, commented)
      // Those who no longer see it hear that it is gone, and those who see it now that it is there.
      commentChanged(context, comment, ...replies)
      // The writes stand between the two announcements: the one before is given the rows with
      // their old visibility, and the one after with the new. Moving them would leave out one of
      // the two groups of readers.
      for (const { id } of [shown, ...answers]) context.store.update('comments', id, { private: isPrivate })
      // Only the thread's first comment is told and notified of here, not each answer that appears
      // with it.
      if (visibility === 'public') {
        tellOfComment(context, shown)
        notifyOfComment(context, shown)
      }
      commentChanged(context, shown, ...answers)
      visibilityChanged(context, [shown, ...answers])
    },
  }),
  call('add-comment-reaction', {
    params: record({ commentId: id, reaction: oneOf(...reactions), on: flag }),
    right: onComment(),
    run(context, { reaction, on }, { comment }) {
      const { data } = comment
      // This comes before the change, so it is given the comment with its reactions as they were.
      notifyOfReaction(context, comment, reaction, on)
      const people = withTag(data.info.reactions?.[reaction] ?? new Set(), context.accountId, on)
      const all = { ...data.info.reactions, [reaction]: people }
      // A reaction that nobody holds any more is dropped altogether: if one account alone had 👍
      // and takes it back, the key goes and no empty set is kept. `all` is a new object, so the
      // row isn't touched.
      if (people.size === 0) delete all[reaction]
      change(context, comment, { data: { ...data, info: { ...data.info, reactions: all } } })
    },
  }),
  call('edit-chat-description', {
    params: record({ commentId: id, description: textUpTo(1000) }),
    right: onComment(),
    // The id may be that of any message in the chat; the description is kept on the thread. One of
    // nothing but blanks is stored as none.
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
      // Each id counts once, and only comments with news left for this account are cleared and
      // announced. Sending the same list again therefore announces no comment.
      const read = [...new Set(commentIds)].filter((commentId) => store.first('commentNews', own, accountId, commentId))
      for (const commentId of read) store.remove('commentNews', own, accountId, commentId)
      // Only the reader's own account hears of it, since nobody else's unread marks have changed.
      context.changed([accountId], ...read.map((commentId) => ['comments', commentId] as const))
      // All the ids asked for go on to the notifications, not just those that still had news.
      seenWithComments(context, new Set(commentIds))
    },
  }),
  call('create-comment-tag', {
    params: record({ draftId: id, name, color: optional(textUpTo(40)), commentId: optional(id), tagId: optional(id) }),
    right: onDraft('comment'),
    run(context, { draftId, name, color, commentId, tagId }, { draft }) {
      const { store } = context
      // Without a `tagId` the name decides, whatever its case: asking for `plot` where the draft
      // has `Plot` gives that tag back. With one, the id decides, so a request sent twice makes
      // one tag.
      const called = named(name)
      // A comment that is being written has it by its id.
      const known =
        tagId === undefined
          ? store.first('commentTags', 'draftId = ? AND lower(name) = lower(?)', draftId, called)
          : store.find('commentTags', tagId)
      if (known && known.draftId !== draftId) throw notFound()
      // The limit is for new tags only. In a draft with 1000 of them, asking for one that exists
      // still works and can still put it on a thread.
      if (!known && context.store.count('commentTags', 'draftId = ?', draftId) >= mostTags)
        throw invalid('There are too many tags. Delete some first.')
      const tag = known ?? { id: tagId ?? newId(), draftId, name: called, color }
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
      // Only putting a tag on needs the tag to exist in the draft. `delete-tag` removes the tag's
      // row and leaves the threads alone, so it must stay possible to take a vanished tag off.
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
      // An undefined name is left out. The colour goes by whether its key is there, so a key with
      // an undefined value is passed on to the store.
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
      // The draft was found by way of the tag before the tag went, so it can still be told here.
      tagChanged(context, draft, tagId)
    },
  }),
  call('delete-comment', {
    params: record({ commentId: id }),
    right: deletable,
    // The row stays with a date of deletion, so replies keep their parent. The text, the reactions
    // and everyone's unread marks go.
    run(context, _params, { comment }) {
      const { info, ...data } = comment.data
      const { reactions: _reactions, ...others } = info
      // What it was about is told to those who have answered.
      const isAnswered = context.store.first('comments', 'parentId = ? AND deletedAt IS NULL', comment.id)
      // One reply that isn't deleted is enough to keep the paragraphs. Without any they are
      // emptied, which also gives their room back to the author.
      const left = isAnswered ? others : { ...others, paragraphs: [] }
      context.store.remove('commentNews', 'commentId = ?', comment.id)
      withdrawComment(context, comment)
      change(context, comment, { deletedAt: Date.now(), data: { ...data, content: { text: '' }, info: left } })
    },
  }),
  call('chat-typing', {
    params: record({ topic, chatId: id }),
    right: onTopic('comment'),
    // Nothing is stored for this: it goes straight to the connections that listen to the topic.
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
    // A review is read on its own draft alone. Elsewhere several drafts may be heard, as when a
    // copy also shows the comments on the main draft.
    const draftIds = reviewId === undefined ? draftsHeardIn(context.viewer, { draft, script }) : [draftId]
    const found = await Promise.all(draftIds.map((each) => commentsOfDraft(context.viewer, each, reviewId)))
    // Comments from the other drafts are let in, but their chats aren't: a chat shows only in the
    // draft it belongs to.
    const comments = found.flat().filter((comment) => comment.draftId === draftId || !isOfChat(comment))
    const tags = review ? [] : draftIds.flatMap((each) => store.list('commentTags', 'draftId = ? ORDER BY name', each))
    // The records travel beside the answer under their paths, and the answer itself names the
    // comments by id only.
    context.includeRead(
      ...tags.map((tag): [string[], unknown] => [['commentTags', tag.id], tag]),
      ...comments.map((comment): [string[], unknown] => [['comments', comment.id], comment]),
    )
    // Moves are looked up only for paragraphs that a comment found here is about; where other text
    // went isn't sent.
    const anchored = comments.flatMap(({ info }) => info.paragraphs.map(({ id }) => id))
    return {
      ids: comments.map(({ id }) => id),
      textMoves: draftIds.flatMap((each) => textMovesFrom(store, each, anchored)),
    }
  }),
]
