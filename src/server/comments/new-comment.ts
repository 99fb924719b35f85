import type { RichText } from '#domain/document'
import { assistantAccountId } from '#domain/ids'
import { roleAtLeast } from '#domain/roles'
import { encode, type Id, type NewComment } from '#protocol'
import { draftRole } from '../access'
import type { Context } from '../context'
import { notifyOfComment } from '../notifications'
import { invalid, notFound } from '../refusal'
import type { CommentRow } from '../store/rows'
import { peopleOfDraft } from '../views'
import { commentChanged, type FoundComment, tellOfComment, threadWith } from './comments'

/** With all that it is about. */
const longestRecord = 500_000
/** Of all comments on a draft, which are read together, and of one person's: whoever only comments leaves room to writers. */
const rooms = { writer: { shared: 20_000_000, own: 10_000_000 }, commenter: { shared: 10_000_000, own: 3_000_000 } }

/** What others can read of those who are still there: removing somebody gives back the room that they took. */
const sharedWith = `draftId = ? AND id != ? AND private = 0 AND author IN
  (SELECT accountId FROM memberships WHERE removedAt IS NULL AND (draftId = ? OR scriptId = ? OR projectId = ?))`

type CommentedDraft = Pick<FoundComment, 'draft' | 'script'>

/** The ids that a text names by this mark. */
const marked = ({ ranges = [] }: RichText, mark: 'mention' | 'tag'): Id[] =>
  ranges.flatMap(({ attrs }) => attrs[mark] ?? [])

export function threadFor(context: Context, parentId: string, draftId: Id): CommentRow {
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

export const tagsOf = ({ store }: Context, draftId: Id, ids: Iterable<Id>): Set<Id> =>
  new Set([...ids].filter((tagId) => store.first('commentTags', 'id = ? AND draftId = ?', tagId, draftId)))

/** A new thread of a chat is known under an id of another form, so that the page can tell that it is stored. */
export const storedId = ({ id, parentId, chat }: NewComment) => (chat && !parentId ? `chat-${id}` : id)

/** Whoever manages the script isn't kept out by what others have said there. */
export function mustFit(
  { store, accountId }: Context,
  { id, draftId, author, data, private: isPrivate }: CommentRow,
  { draft, script }: CommentedDraft,
): void {
  const size = Buffer.byteLength(encode(data))
  if (size > longestRecord) throw invalid('This comment is too long.')
  const role = draftRole(store, accountId, draft, script)
  const room = rooms[roleAtLeast(role, 'author') ? 'writer' : 'commenter']
  const places = [draftId, script.id, script.projectId]
  const own = store.bytesOfLong('comments', 'data', 0, 'draftId = ? AND id != ? AND author = ?', draftId, id, author)
  const shared = isPrivate ? 0 : store.bytesOfLong('comments', 'data', 0, sharedWith, draftId, id, ...places)
  const isFull =
    (author !== assistantAccountId && own + size > room.own) ||
    (!roleAtLeast(role, 'admin') && shared + size > room.shared)
  if (isFull) throw invalid('There is no more room for comments on this draft. Delete some first.')
}

/** Stores what somebody says, and tells whom it concerns. */
export function writeComment(
  context: Context,
  params: NewComment,
  commented: CommentedDraft,
  more: Partial<CommentRow> = {},
) {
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
  mustFit(context, comment, commented)
  store.insert('comments', comment)
  tellOfComment(context, comment)
  // What the assistant says waits beside the text, and rings no bell.
  if (comment.author === accountId) notifyOfComment(context, comment)
  commentChanged(context, comment)
  return { commentId }
}
