import type { Id, Time } from '#domain/ids'

/** Something new that the application tells about. */
export interface FeedEntry {
  id?: Id
  date: Time
  excludedPlatforms?: readonly string[]
  hidden?: boolean
  unpublished?: boolean
  /** Shown, but nothing to call attention to. */
  notCounted?: boolean
}

interface Feed<E extends FeedEntry> {
  entries: readonly E[]
  /** The entries that still belong to it; those without an id always do. */
  ids: ReadonlySet<Id>
}

export const visibleFeedItems = <E extends FeedEntry>({ entries, ids }: Feed<E>, platform: string): E[] =>
  entries.filter(
    ({ id, hidden, excludedPlatforms }) =>
      !hidden && !excludedPlatforms?.includes(platform) && (id === undefined || ids.has(id)),
  )

/** How many entries came since the account last looked, or since it exists; nothing when nobody is signed in. */
export function newFeedEntryCount(
  feed: Feed<FeedEntry>,
  platform: string,
  account: { createdAt?: Time; lastLook?: Time } | undefined,
  now: Time = Date.now(),
): number | undefined {
  if (!account) return undefined
  const since = account.lastLook ?? account.createdAt ?? now
  return visibleFeedItems(feed, platform).filter(
    ({ date, unpublished, notCounted }) => date > since && !unpublished && !notCounted,
  ).length
}
