/*
 * Derives what views and events ask about comments from the raw records. 'comment-threads' narrows
 * the records to the open topic and groups them; 'text-moves' joins the loaded moves with those of
 * this window. From both, 'threads-by-paragraph' gives candidates and 'thread-places' the exact
 * spots, on which marks, margin lines and the page order are built. The exported helpers take the
 * subscribing function as an argument, so that an event can pass its `read` instead.
 */
import {
  type AnchorCopy,
  type AnchorPlace,
  findAnchor,
  passesFilter,
  reachedFrom,
  sortThreads,
  type TextMoves,
  type ThreadOrder,
  type ThreadPlace,
  threadsOf,
  withMoves,
} from '#domain/comments'
import type { Id } from '#domain/ids'
import { roleAtLeast } from '#domain/roles'
import { at, defineSubscriptions, type Subscribe, setting, stable } from '#page/core'
import { lineAt, lineSpans, type TextDecoration } from '#page/editor'
import { belongsTo, commentedDraft, isCommented, isVersion } from './place'
import type { MarkedLine } from './types'

/**
 * One empty array for all empty results, so they stay identical from one run to the next.
 */
const nothing: readonly never[] = []
const noMoves: TextMoves = new Map()

/** In the order in which they stand in the document. */
const placeIn =
  (subscribe: Subscribe, indexOf: ReadonlyMap<Id, number>) =>
  (threadId: string): ThreadPlace => {
    // A thread with several places is sorted by the first of them.
    const [first] = subscribe('thread-places', threadId)
    const index = first && indexOf.get(first.paragraphId)
    // A paragraph missing from the order goes behind all others: with 12 paragraphs, numbered 0 to
    // 11, it gets 12. A thread without a place gives undefined.
    return first && [index ?? indexOf.size, first.start]
  }

/**
 * Each call builds the whole index anew, so keep the returned function for a full pass instead of
 * calling this for every thread.
 */
export const documentPlaces = (subscribe: Subscribe) =>
  placeIn(subscribe, new Map((subscribe('order-ids') ?? nothing).map((id, index) => [id, index])))

/**
 * Filters before it sorts, so places are worked out for sorting only where a thread passes.
 */
export const listedThreads = (subscribe: Subscribe, order: ThreadOrder): readonly string[] => {
  const known = {
    tagIds: new Set(subscribe('comment-tags').map(({ id }) => id)),
    // A function rather than a ready set: the places of a thread are looked up only if
    // passesFilter asks.
    isGone: (threadId: string) => subscribe('deleted-text?', threadId),
  }
  const filter = subscribe('comment-filter')
  const passing = [...subscribe('comment-threads').values()].filter((thread) => passesFilter(thread, filter, known))
  // Only the page order needs places; the other orders don't subscribe to the paragraphs at all.
  const placeOf = order === 'page' ? documentPlaces(subscribe) : () => undefined
  return sortThreads(passing, order, placeOf).map(({ id }) => id)
}

function placesOf(subscribe: Subscribe, copies: readonly AnchorCopy[] = nothing): readonly AnchorPlace[] {
  // Returns before 'text-moves' is read, so whatever has no anchors doesn't depend on the moves.
  if (copies.length === 0) return nothing
  const moves = subscribe('text-moves')
  // An anchor that isn't found adds nothing: three copies with one lost give two places. If all
  // are lost the result is empty, which 'deleted-text?' takes as its sign.
  return copies.flatMap(
    (copy) => findAnchor(copy, reachedFrom(copy.id, moves), (id) => subscribe('paragraph-by-id', id)) ?? [],
  )
}

/**
 * Being open or pointed at comes before being resolved, so a resolved thread still stands out
 * while one looks at it.
 */
function markClass(subscribe: Subscribe, threadId: string): string {
  const { openThread, pointed } = subscribe('comments-ui') ?? {}
  if (openThread === threadId || pointed?.includes(threadId)) return 'commented-now'
  return subscribe('comment-thread', threadId)?.root.resolvedAt === undefined ? 'commented' : 'commented-resolved'
}

export const subscriptions = defineSubscriptions({
  'comments-ui': () => at('ui', 'commentsUi'),
  'comment-records': () => at('comments'),
  'comment-tag-records': () => at('commentTags'),
  'loaded-comments': (draftId) => at('draftComments', draftId),
  'loaded-text-moves': (draftId) => at('draftComments', draftId, 'textMoves'),
  'main-comments-from': () => (subscribe) => {
    // Gives an id only for a draft that is a copy set to show the main comments; elsewhere it is
    // undefined, and belongsTo then adds no threads of another draft.
    const [kind, draftId = ''] = subscribe('topic')
    const copy = kind === 'drafts' ? subscribe('draft-info', draftId) : undefined
    return copy?.options.mainComments ? copy.mainDraftId : undefined
  },
  'comment-tags': () =>
    stable((subscribe) => {
      // Tags belong to a draft, so threads shown from the main draft need its tags in the list
      // too.
      const draftIds = [commentedDraft(subscribe('topic')), subscribe('main-comments-from')]
      return Object.values(subscribe('comment-tag-records') ?? {})
        .filter((tag) => tag !== undefined)
        .filter((tag) => draftIds.includes(tag.draftId))
        .sort((a, b) => a.name.localeCompare(b.name))
    }),
  'comment-threads': () => (subscribe) => {
    const topic = subscribe('topic')
    // Topics that can't be commented on get an empty map of threads, without reading the records.
    const records = isCommented(topic) ? Object.values(subscribe('comment-records') ?? {}) : []
    return threadsOf(
      records.filter((comment) => comment !== undefined).filter(belongsTo(topic, subscribe('main-comments-from'))),
    )
  },
  'comment-thread': (threadId) => (subscribe) => subscribe('comment-threads').get(threadId),
  'text-moves': () => (subscribe) => {
    const loaded = subscribe('loaded-text-moves', subscribe('topic')[1] ?? '') ?? nothing
    return withMoves(subscribe('comments-ui')?.textMoves ?? noMoves, loaded)
  },
  'threads-by-paragraph': () => (subscribe) => {
    const moves = subscribe('text-moves')
    const found = new Map<Id, string[]>()
    for (const { id: threadId, root } of subscribe('comment-threads').values()) {
      // Two anchors of one thread can reach the same paragraph; the set keeps the thread from
      // being listed there twice.
      const candidates = new Set(root.info.paragraphs.flatMap(({ id }) => [...reachedFrom(id, moves)]))
      for (const id of candidates) {
        const threads = found.get(id)
        if (threads) threads.push(threadId)
        else found.set(id, [threadId])
      }
    }
    // These are candidates by moves alone. 'threads-in' keeps those whose places really lie in the
    // paragraph, and so has to place a few threads instead of all.
    return found
  },
  'thread-places': (threadId) =>
    stable((subscribe) => placesOf(subscribe, subscribe('comment-thread', threadId)?.root.info.paragraphs)),
  'composer-places': () => stable((subscribe) => placesOf(subscribe, subscribe('comments-ui')?.composer?.paragraphs)),
  'deleted-text?': (threadId) => (subscribe) =>
    (subscribe('comment-thread', threadId)?.root.info.paragraphs.length ?? 0) > 0 &&
    subscribe('thread-places', threadId).length === 0,
  'threads-in': (paragraphId) =>
    stable((subscribe) =>
      (subscribe('threads-by-paragraph').get(paragraphId) ?? nothing).filter((threadId) =>
        subscribe('thread-places', threadId).some((place) => place.paragraphId === paragraphId),
      ),
    ),
  'marked-lines': (paragraphId) =>
    stable((subscribe) => {
      const threadIds = subscribe('threads-in', paragraphId)
      if (threadIds.length === 0) return nothing
      const { resolved } = subscribe('comment-filter')
      const open = subscribe('comments-ui')?.openThread
      // A paragraph without an analysis counts as one empty line.
      const spans = lineSpans(subscribe('paragraph-analysis', paragraphId)?.lines ?? [''])
      const lines = new Map<number, string[]>()
      for (const threadId of threadIds) {
        // A thread gets its sign at its first place only, even when it covers several paragraphs.
        const [first] = subscribe('thread-places', threadId)
        const isResolved = subscribe('comment-thread', threadId)?.root.resolvedAt !== undefined
        // Resolved threads have no sign unless the filter includes them or the thread is open.
        if (first?.paragraphId !== paragraphId || (isResolved && !resolved && open !== threadId)) continue
        // A place in another field than the content has no line of its own and goes to the first,
        // 0.
        const line = first.field === 'content' ? lineAt(spans, first.start) : 0
        lines.set(line, [...(lines.get(line) ?? []), threadId])
      }
      return Array.from(lines, ([line, ids]): MarkedLine => ({ line, threadIds: ids })).sort((a, b) => a.line - b.line)
    }),
  'commented-parts': (paragraphId, field) =>
    stable((subscribe) => {
      const { resolved } = subscribe('comment-filter')
      const threadIds = subscribe('threads-in', paragraphId)
      const marked = threadIds.map(
        (threadId) => [markClass(subscribe, threadId), subscribe('thread-places', threadId)] as const,
      )
      // What the composer is tied to is marked like an open thread, before there is any comment.
      // It comes without a thread id, hence as an entry of its own.
      const all = [...marked, ['commented-now', subscribe('composer-places')] as const]
      return all.flatMap(([className, places]) =>
        places.flatMap((place): TextDecoration[] =>
          place.paragraphId !== paragraphId ||
          place.field !== field ||
          (className === 'commented-resolved' && !resolved)
            ? []
            : [{ start: place.start, end: place.end, className }],
        ),
      )
    }),
  'comment-filter': () =>
    stable((subscribe) => {
      // The stored filter holds a yes or no; here it becomes the id of the current account, so the
      // filter needn't know who is looking.
      const { mentioningMe, ...filter } = subscribe('comments-ui')?.filter ?? {}
      return {
        ...filter,
        mentioned: mentioningMe ? subscribe('current-account')?.id : undefined,
        withoutDeletedText: subscribe('user-setting', setting('comments', 'excludeDeletedText')) === true,
      }
    }),
  'listed-threads': () =>
    stable((subscribe) =>
      listedThreads(subscribe, subscribe('user-setting', setting('comments', 'sort')) ?? 'last-reply'),
    ),
  'comments-shown?': () => (subscribe) => {
    // A narrow screen has one view at a time, so the state of the left sidebar says nothing there.
    if (subscribe('narrow-screen?')) return subscribe('narrow-view') === 'comments'
    const { open, tab } = subscribe('left-sidebar') ?? {}
    return open === true && tab === 'comments'
  },
  'thread-shown-in': (threadId) => (subscribe) => {
    // The kind of document decides first: a schedule uses the drawer, whatever room there is.
    if (subscribe('document-kind') === 'schedule') return 'drawer'
    const hasRoom = subscribe('right-space')?.commentMargin?.shown && !subscribe('narrow-screen?')
    const { composer } = subscribe('comments-ui') ?? {}
    // A comment that is still being written is in no thread yet, so its places come from the
    // composer.
    const places = composer?.id === threadId ? subscribe('composer-places') : subscribe('thread-places', threadId)
    const hasLine = places.some(({ paragraphId }) => subscribe('order-ids')?.includes(paragraphId))
    // The margin needs both room and a paragraph that is in the present order; a thread whose text
    // is gone goes to the panel.
    return hasRoom && hasLine ? 'margin' : 'panel'
  },
  'can-comment?': () => (subscribe) => {
    // Each kind of topic has its own right: reviews ask for a reviewer, versions for the role on
    // the draft they came from, drafts for the role on the topic. Anything else gives false.
    const topic = subscribe('topic')
    if (topic[0] === 'reviews') return subscribe('reviewer?')
    if (isVersion(topic))
      return roleAtLeast(
        subscribe('script-role', subscribe('current-script-id') ?? '', commentedDraft(topic)),
        'comment',
      )
    return topic[0] === 'drafts' && roleAtLeast(subscribe('topic-role'), 'comment')
  },
  'can-answer?': (threadId) => (subscribe) => {
    const draftId = subscribe('comment-thread', threadId)?.root.draftId
    const mainDraftId = subscribe('main-comments-from')
    // A thread shown from the main draft needs the role there; the right to comment on the copy
    // isn't enough.
    if (mainDraftId === undefined || draftId !== mainDraftId) return subscribe('can-comment?')
    return roleAtLeast(subscribe('script-role', subscribe('current-script-id') ?? '', mainDraftId), 'comment')
  },
  'assistant-answers?': () => (subscribe) =>
    subscribe('topic')[0] === 'drafts' &&
    subscribe('document-kind') !== 'schedule' &&
    subscribe('ai-available?') &&
    subscribe('can-edit-topic?'),
  'comment-people': () =>
    stable((subscribe) => {
      const script = subscribe('current-script')
      const draftId = commentedDraft(subscribe('topic'))
      const ids = Object.values(subscribe('memberships') ?? {}).flatMap((share) => {
        if (!share || share.removedAt !== undefined) return []
        // Spells out all three ids, so each can be read whichever of them the share has.
        const place = { projectId: undefined, scriptId: undefined, draftId: undefined, ...share }
        // A share on the draft, on its script or on the project around it is enough. The check for
        // undefined keeps a share without a project from matching a script without one.
        const reaches =
          place.draftId === draftId ||
          place.scriptId === script?.id ||
          (place.projectId !== undefined && place.projectId === script?.projectId)
        return reaches ? [share.accountId] : []
      })
      // Somebody with shares on both the script and the project would otherwise be listed twice.
      return [...new Set(ids)]
        .flatMap((id) => {
          // Accounts that aren't known on the page are left out.
          const account = subscribe('account-by-id', id)
          return account ? [{ id, name: account.name, image: account.image, color: account.color }] : []
        })
        .sort((a, b) => (a.name ?? '').localeCompare(b.name ?? '')) as never
    }),
  /** What is resolved stands in no list until somebody asks for it; the bell tells what is answered there. */
  'unread-comments': () => (subscribe) =>
    [...subscribe('comment-threads').values()]
      .filter(({ root }) => root.resolvedAt === undefined)
      .reduce((sum, { unread }) => sum + unread, 0),
  'unsent-comment?': (commentId) => (subscribe) => {
    // The key must stay the same as the requestKey that `post` gives, or the state of sending is
    // never found.
    const { loading, done, error } = subscribe('request-state', `comment ${commentId}`) ?? {}
    return loading ? 'sending' : error && !done ? 'failed' : undefined
  },
  'chat-ui': () => at('ui', 'chat'),
  'chat-threads': () => (subscribe) => [...subscribe('comment-threads').values()].filter(({ root }) => root.info.chat),
})
