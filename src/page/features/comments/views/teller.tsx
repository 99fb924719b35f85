import { view } from '#page/core'
import { cn, UiAccountAvatar, UiIcon } from '#page/kit'

/** Who began a thread, and how much there is to read in it; `small`: beside others, only whether there is something new. */
export const Teller = view<{ threadId: string; current?: boolean; small?: boolean }>(
  'comments/teller',
  ({ threadId, current = false, small = false }, { subscribe }) => {
    const thread = subscribe('comment-thread', threadId)
    if (!thread) return null
    const { root, replies, unread } = thread
    const resolved = root.resolvedAt !== undefined
    const account = { ...subscribe('account-by-id', root.author), id: root.author }
    const look = cn(resolved && 'tw:opacity-50 tw:grayscale', current && 'tw:ring-3 tw:ring-(--yellow-30)')
    if (small)
      return (
        <span className="tw:relative tw:block tw:shrink-0">
          <UiAccountAvatar account={account} size="xs" className={look} />
          {unread > 0 && (
            <i className="tw:absolute tw:-top-0.5 tw:-right-0.5 tw:size-2 tw:rounded-full tw:bg-new tw:ring-1 tw:ring-(--page)" />
          )}
        </span>
      )
    return (
      <span className="tw:relative tw:block tw:size-6 tw:shrink-0">
        <UiAccountAvatar account={account} className={look} />
        <b
          className={cn(
            'tw:absolute tw:top-3.5 tw:left-3.75 tw:grid tw:h-4 tw:min-w-4 tw:place-items-center tw:rounded-full tw:px-1 tw:text-xs tw:leading-4 tw:tabular-nums',
            unread > 0
              ? 'tw:bg-new tw:font-semibold tw:text-(--page) tw:ring-1 tw:ring-(--page)'
              : 'tw:bg-page tw:font-medium tw:text-muted-foreground tw:ring-1 tw:ring-dark-ui-off',
            resolved && unread === 0 && 'tw:px-0 tw:text-success',
          )}
        >
          {unread > 0 ? unread : resolved ? <UiIcon icon="phosphor/check" size={10} /> : replies.length + 1}
        </b>
      </span>
    )
  },
)
