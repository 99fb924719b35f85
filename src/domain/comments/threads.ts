import type { RichText } from '#domain/document'
import type { Id, Time } from '#domain/ids'
import type { AnchorCopy } from './anchors'

/** What threads are put together from. */
export interface Said {
  id: string
  author: Id
  createdAt: Time
  parentId?: string
  content: RichText
  info: { paragraphs: readonly AnchorCopy[]; chat?: true; description?: string }
  tags: ReadonlySet<Id>
  mentions: ReadonlySet<Id>
  resolvedAt?: Time
  deleted?: true
  unread?: true
}

/** A comment with what was answered to it, or a chat with its messages. */
export interface Thread<C extends Said = Said> {
  id: string
  root: C
  replies: readonly C[]
  lastActivity: Time
  unread: number
}

export const isOfChat = ({ chat, info }: { chat?: true; info: { chat?: true } }): boolean =>
  (chat ?? info.chat) === true

const isLeft = ({ deleted }: Said) => !deleted

/** In the order in which they were begun. A thread ends with the last of its comments; a chat with its own deletion. */
export function threadsOf<C extends Said>(comments: Iterable<C>): Map<string, Thread<C>> {
  const roots: C[] = []
  const replies = new Map<string, C[]>()
  for (const comment of comments) {
    const { parentId } = comment
    if (parentId === undefined) roots.push(comment)
    else if (replies.has(parentId)) replies.get(parentId)!.push(comment)
    else replies.set(parentId, [comment])
  }
  const threads = roots
    .sort((a, b) => a.createdAt - b.createdAt)
    .flatMap((root): [string, Thread<C>][] => {
      const all = (replies.get(root.id) ?? []).sort((a, b) => a.createdAt - b.createdAt)
      const isChat = root.info.chat === true
      const shown = isChat ? all : all.filter(isLeft)
      if (root.deleted && (isChat || shown.length === 0)) return []
      const everything = [root, ...shown]
      return [
        [
          root.id,
          {
            id: root.id,
            root,
            replies: shown,
            lastActivity: Math.max(...everything.map(({ createdAt }) => createdAt)),
            // What a chat begins with says nothing.
            unread: (isChat ? shown : everything).filter(({ unread }) => unread).length,
          },
        ],
      ]
    })
  return new Map(threads)
}

/** Stands for threads without a tag. */
export const untagged = 'untagged'

export interface ThreadFilter {
  author?: Id
  /** Or `untagged`. */
  tag?: Id
  /** Threads in which this account was called. */
  mentioned?: Id
  resolved?: boolean
  withoutDeletedText?: boolean
}

/** `isGone`: the thread was about a text that is no more. A tag that was deleted is none. */
export function passesFilter(
  { root, replies }: Thread,
  filter: ThreadFilter,
  { tagIds, isGone }: { tagIds: ReadonlySet<Id>; isGone: (threadId: string) => boolean },
): boolean {
  const { author, tag, mentioned, resolved, withoutDeletedText } = filter
  const tags = [...root.tags].filter((id) => tagIds.has(id))
  if (tag === untagged ? tags.length > 0 : tag !== undefined && !tags.includes(tag)) return false
  if (!resolved && root.resolvedAt !== undefined) return false
  if (author !== undefined && root.author !== author) return false
  if (mentioned !== undefined && ![root, ...replies].some(({ mentions }) => mentions.has(mentioned))) return false
  return !withoutDeletedText || !isGone(root.id)
}

export type ThreadOrder = 'last-reply' | 'date' | 'page'

/** Where a thread stands in the document: the place of its paragraph and in its text; nothing without one. */
export type ThreadPlace = readonly [paragraph: number, offset: number] | undefined

/** What has no place any more comes behind what has one, and comments on the whole document at the very end. */
const byPlace = ([a, placeA]: [Thread, ThreadPlace], [b, placeB]: [Thread, ThreadPlace]): number => {
  if (placeA && placeB) return placeA[0] - placeB[0] || placeA[1] - placeB[1] || a.root.createdAt - b.root.createdAt
  if (placeA || placeB) return placeA ? -1 : 1
  return Number(a.root.info.paragraphs.length === 0) - Number(b.root.info.paragraphs.length === 0)
}

export function sortThreads<T extends Thread>(
  threads: readonly T[],
  order: ThreadOrder,
  placeOf: (threadId: string) => ThreadPlace,
): T[] {
  if (order === 'date') return threads.toSorted((a, b) => b.root.createdAt - a.root.createdAt)
  if (order === 'last-reply') return threads.toSorted((a, b) => b.lastActivity - a.lastActivity)
  return threads
    .map((thread): [T, ThreadPlace] => [thread, placeOf(thread.id)])
    .sort(byPlace)
    .map(([thread]) => thread)
}

/**
 * The next or previous one of threads in the order of the document, round and round: from the one that is open, else
 * from the caret's paragraph.
 */
export function steppedTo(
  ids: readonly string[],
  by: 1 | -1,
  from: { open?: string; caret: number; placeOf: (threadId: string) => ThreadPlace },
): string | undefined {
  const open = from.open === undefined ? -1 : ids.indexOf(from.open)
  const before = ids.filter((id) => (from.placeOf(id)?.[0] ?? Number.POSITIVE_INFINITY) < from.caret).length
  const index = open >= 0 ? open + by : by === 1 ? before : before - 1
  return ids[(index + ids.length) % ids.length]
}
