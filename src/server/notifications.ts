import { newId } from '#domain/ids'
import type { ParagraphOp } from '#domain/operations'
import type { Id, Notification, NotificationLevels, UserSettings } from '#protocol'
import { mapOf, matches, oneOf, optional, record, type Shape, setOf, text } from '#protocol/shape'
import { findDraft } from './access'
import type { Context } from './context'
import type { AccountRow, CommentRow, NotificationRow, ReviewRow } from './store/rows'
import type { Store } from './store/store'
import { notificationView, peopleOfComment, peopleOfDraft, threadOf, titleOf } from './views'

type Payload = NotificationRow['data']

const levels: Shape<NotificationLevels> = record({
  level: optional(oneOf('all', 'mentions-and-replies', 'custom', 'none')),
  disabledKinds: optional(setOf(text)),
})
const wishes = record({
  levels: optional(levels),
  drafts: optional(mapOf(levels)),
  scripts: optional(mapOf(levels)),
  projects: optional(mapOf(levels)),
})

/** Nobody's own settings may keep others from writing. */
const wishesOf = ({ settings }: AccountRow) => (matches(wishes, settings.notifications) ? settings.notifications : {})

/** What somebody wants to hear about a document: said for the copy, its script or its project, else for all. */
function levelsFor(
  { drafts = {}, scripts = {}, projects = {}, levels = {} }: NonNullable<UserSettings['notifications']>,
  { draftId = '', scriptId = '', projectId = '' }: Payload,
): NotificationLevels {
  const own = [drafts[draftId], scripts[scriptId], projects[projectId]]
  return own.find((said) => said?.level !== undefined) ?? levels
}

const isWanted = ({ level, disabledKinds }: NotificationLevels, kind: string, isForThem: boolean): boolean =>
  level === 'none' || (level === 'mentions-and-replies' && !isForThem)
    ? false
    : !(level === 'custom' && disabledKinds?.has(kind))

/** Names of what it is about, as they were then: whoever is shut out of a script still reads which one it was. */
function names({ store, accountId }: Context, { draftId, scriptId }: Payload): Partial<Payload> {
  const found = draftId === undefined ? undefined : findDraft(store, draftId)
  const script = found?.script ?? (scriptId === undefined ? undefined : store.find('scripts', scriptId))
  const isCopy = found && found.script.mainDraftId !== found.draft.id
  return {
    scriptId: script?.id,
    projectId: script?.projectId,
    authorId: accountId,
    data: {
      authorName: store.find('accounts', accountId)?.name,
      scriptTitle: script && titleOf(store, script),
      ...(isCopy && { draftName: found.draft.name }),
    },
  }
}

function send(context: Context, accountId: Id, id: Id): void {
  const { services, store } = context
  context.afterwards(() => {
    const record: [string[], Notification | undefined] = [
      ['notifications', id],
      notificationView({ store, services, accountId, sessionId: undefined }, id),
    ]
    services.connections.push(services.connections.ofAccount(accountId), 'records-changed', { queryResults: [record] })
  })
}

function unseen(store: Store, subject: string, accountId?: Id): NotificationRow[] {
  const isNew = 'subject = ? AND seen = 0 AND bookmarked = 0'
  return accountId
    ? store.list('notifications', `${isNew} AND accountId = ?`, subject, accountId)
    : store.list('notifications', isNew, subject)
}

/** Takes back what nobody has seen yet. */
export function withdraw(context: Context, subject: string, accountId?: Id): void {
  const { store } = context
  for (const row of unseen(store, subject, accountId)) {
    store.remove('notifications', 'id = ?', row.id)
    send(context, row.accountId, row.id)
  }
}

/**
 * Tells people that something happened, as far as they want to hear of it, and whoever did it too: it followed from what
 * they did. `forThem`: those whom it concerns in person. An unseen one about the same subject gives way to this one.
 */
export function notifyAll(
  context: Context,
  people: Iterable<Id>,
  subject: string,
  payload: Payload,
  forThem: ReadonlySet<Id> = new Set(),
): void {
  const { store } = context
  const named = names(context, payload)
  const whole: Payload = { ...named, ...payload, data: { ...named.data, ...payload.data } }
  for (const accountId of new Set(people)) {
    const account = store.find('accounts', accountId)
    if (!account) continue
    const levels = levelsFor(wishesOf(account), whole)
    if (!isWanted(levels, whole.kind, forThem.has(accountId))) continue
    withdraw(context, subject, accountId)
    const id = newId()
    const marks = { seen: 0, bookmarked: 0, archived: 0 } as const
    store.insert('notifications', { id, accountId, subject, createdAt: Date.now(), ...marks, data: whole })
    send(context, accountId, id)
  }
}

/** Whoever did it knows. */
export function notify(
  context: Context,
  people: Iterable<Id>,
  subject: string,
  payload: Payload,
  forThem?: ReadonlySet<Id>,
): void {
  const others = [...people].filter((accountId) => accountId !== context.accountId)
  notifyAll(context, others, subject, payload, forThem)
}

/** A class comes by one link: one for all who came since its reader looked last. */
export function notifyOfJoining(context: Context, people: Iterable<Id>, place: Id, payload: Payload): void {
  const subject = `joined ${place}`
  for (const accountId of people) {
    const [before] = unseen(context.store, subject, accountId)
    const more = before && (before.data.data.more ?? 0) + 1
    notify(context, [accountId], subject, { ...payload, data: { ...payload.data, ...(more && { more }) } })
  }
}

const about = ({ id, parentId, draftId, reviewId }: CommentRow) => ({
  commentId: id,
  threadId: parentId,
  draftId,
  reviewId,
  data: {},
})

export function notifyOfCall(context: Context, comment: CommentRow): void {
  const { mentions } = comment.data
  const called = new Set([...peopleOfComment(context.store, comment)].filter((accountId) => mentions.has(accountId)))
  notify(context, called, `mention ${comment.id}`, { kind: 'comment-mention', ...about(comment) }, called)
}

/** One for each person and comment: who is called in it hears that, and of a chat nothing else. */
export function notifyOfComment(context: Context, comment: CommentRow): void {
  const { store } = context
  const thread = threadOf(store, comment)
  notifyOfCall(context, comment)
  if (comment.data.chat || thread.data.chat) return
  const others = [...peopleOfComment(store, comment)].filter((accountId) => !comment.data.mentions.has(accountId))
  const answered = thread.id === comment.id ? [] : [thread.author]
  notify(context, others, `thread ${thread.id}`, { kind: 'comment-new', ...about(comment) }, new Set(answered))
}

/** One for all that was said in it; what it says is the reader's last word. */
export function notifyOfReview(context: Context, { id, ownerId, draftId, data }: ReviewRow, first?: CommentRow): void {
  const { conclusion } = data
  if (!first && !conclusion) return
  const said = { ...(first ? about(first) : { draftId }), reviewId: id, data: { commentText: conclusion } }
  notify(context, [ownerId], `review ${id}`, { kind: 'comment-new', ...said }, new Set([ownerId]))
}

export function notifyOfReaction(context: Context, comment: CommentRow, reaction: string, on: boolean): void {
  const subject = `reaction ${comment.id} ${context.accountId}`
  const payload = { kind: 'comment-reaction', ...about(comment), data: { reaction } }
  if (on) notify(context, [comment.author], subject, payload)
  else withdraw(context, subject)
}

/** All that is told of a comment: the news of its thread or review, who is called in it, and what others think of it. */
function newsOfComment(store: Store, accountId: Id, commentId: Id): NotificationRow[] {
  const comment = store.find('comments', commentId)
  if (!comment) return []
  const { parentId = commentId, reviewId = '' } = comment
  const named = 'accountId = ? AND seen = 0 AND subject IN (?, ?, ?)'
  const reactions = 'accountId = ? AND seen = 0 AND subject > ? AND subject < ?'
  return [
    ...store.list(
      'notifications',
      named,
      accountId,
      `thread ${parentId}`,
      `mention ${commentId}`,
      `review ${reviewId}`,
    ),
    ...store.list('notifications', reactions, accountId, `reaction ${commentId} `, `reaction ${commentId}!`),
  ].filter(({ data }) => data.commentId === commentId)
}

/** Whoever has read what was said needn't hear that it was. */
export function seenWithComments(context: Context, commentIds: ReadonlySet<string>): void {
  const { store, accountId } = context
  const seen = [...commentIds].flatMap((commentId) => newsOfComment(store, accountId, commentId))
  for (const { id } of seen) store.update('notifications', id, { seen: 1 })
  context.changed([accountId], ...seen.map(({ id }) => ['notifications', id] as const))
}

/** What people may read no more isn't quoted to them under the bell either. */
export function visibilityChanged(context: Context, comments: readonly CommentRow[]): void {
  const subjects = comments.flatMap(({ id }) => [`thread ${id}`, `mention ${id}`])
  const rows = subjects.flatMap((subject) => context.store.list('notifications', 'subject = ?', subject))
  for (const { accountId, id } of rows) context.changed([accountId], ['notifications', id])
}

/** What was said is gone, and so is the news of it. */
export function withdrawComment(context: Context, { id, parentId = id }: CommentRow): void {
  const { store } = context
  const subjects = [`thread ${parentId}`, `mention ${id}`]
  const rows = subjects.flatMap((subject) => store.list('notifications', 'subject = ?', subject))
  for (const row of rows.filter(({ data }) => data.commentId === id)) {
    store.remove('notifications', 'id = ?', row.id)
    send(context, row.accountId, row.id)
  }
}

const accountIds = (value: unknown): Id[] =>
  Array.isArray(value) ? value.filter((id): id is Id => typeof id === 'string') : []

/** What one message may tell of beats; nobody reads more at once. */
const mostAboutBeats = 300

/** Whoever is given a beat to work on hears of it, if the script is theirs to open. Where it changes hands again and again the last word counts. */
export function notifyOfBeats(context: Context, draftId: Id, ops: readonly ParagraphOp[]): void {
  const { store, services } = context
  const changes = new Map<Id, { before: Id[]; after: Id[] }>()
  for (const [kind, params] of ops) {
    if (kind !== 'set-fields' || params.id === undefined || !('assignees' in params.new)) continue
    const before = changes.get(params.id)?.before ?? accountIds(params.old['assignees'])
    changes.set(params.id, { before, after: accountIds(params.new['assignees']) })
  }
  const found = changes.size > 0 ? findDraft(store, draftId) : undefined
  if (!found) return
  const people = peopleOfDraft(store, found.draft, found.script)
  let told = 0
  for (const [beatId, { before, after }] of changes) {
    if (told >= mostAboutBeats) return
    const subject = `beat ${beatId} ${draftId}`
    const [had, has] = [new Set(before), new Set(after)]
    const given = [...has].filter((id) => people.has(id) && !had.has(id))
    const lost = [...had].filter((id) => people.has(id) && !has.has(id))
    told += given.length + lost.length
    for (const accountId of lost) withdraw(context, subject, accountId)
    if (given.length === 0) continue
    const beatTitle = services.drafts.document(draftId).paragraphs[beatId]?.title?.text.slice(0, 100)
    notify(context, given, subject, { kind: 'draft-beat-assigned', draftId, data: { beatTitle } })
  }
}
