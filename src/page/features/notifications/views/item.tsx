/*
 * Draws one row of the panel from its id: avatar, kind icon, message, age and the actions for
 * archiving, bookmarking and marking as seen. The row reads its record from the store by itself
 * and changes nothing locally; each action sends mark-notifications, and the row is drawn anew
 * when the record changes. The main button and the actions lie side by side in the list item,
 * since a button must not hold other buttons.
 */
import type { Id } from '#domain/ids'
import { event, view } from '#page/core'
import { cn, timeAgo, UiAccountAvatar, UiIcon, UiKitButton, useClock } from '#page/kit'
import { notificationKinds } from '../kinds'
import { Message } from './message'

const minute = 60_000

/** One notification; a press leads to what it is about. */
export const Item = view<{ notificationId: Id }>('notifications/item', (props, context) => {
  const { notificationId } = props
  const { subscribe, dispatch, translate } = context
  // Brings the age up to date as time passes. The clock may lag behind a notification that has
  // just come, so the age is worked out from at least createdAt + 1: with a clock at 1000 and
  // createdAt at 1030, now counts as 1031 and the age is never negative.
  const now = useClock(minute)
  const notification = subscribe('notification-records')?.[notificationId]
  // The record can be missing for an id that is still being drawn, and then there is no row.
  if (!notification) return null
  const { seen, bookmarked, payload } = notification
  const { authorId, createdAt, data } = payload
  // Only what is seen and not bookmarked is toned down; a bookmark keeps a seen notification in
  // full colour.
  const quiet = seen === true && !bookmarked
  // There may be no author id, or no account loaded for it; the avatar then takes its name from
  // data.authorName in the payload.
  const author = authorId === undefined ? undefined : subscribe('account-by-id', authorId)
  // Builds the event without sending it, for the buttons below to dispatch. Only the changed field
  // is named, so archiving says nothing about seen or bookmarked.
  const mark = (changes: { seen?: true; bookmarked?: boolean; archived?: true }) =>
    event('mark-notifications', { ids: [notificationId], changes })
  const action = { variant: 'quiet', size: 'xs', iconSize: 14 } as const
  return (
    <li
      className="tw:group tw:relative tw:min-h-24 tw:transition-colors tw:hover:bg-light-ui-off"
      data-unseen={seen ? undefined : true}
    >
      <button
        type="button"
        className="tw:flex tw:w-full tw:items-start tw:gap-3 tw:px-3 tw:py-2.5 tw:pr-8 tw:phone:pb-8 tw:text-left tw:focus-visible:-outline-offset-4"
        onClick={() => dispatch(event('open-notification', { notificationId }))}
      >
        <span className="tw:relative tw:shrink-0">
          <UiAccountAvatar account={{ ...author, name: author?.name ?? data.authorName }} />
          <span
            className={cn(
              'tw:absolute tw:-right-1.5 tw:-bottom-1.5 tw:grid tw:size-4 tw:place-items-center tw:rounded-full tw:bg-popover tw:shadow-small',
              quiet ? 'tw:text-faint-foreground' : 'tw:text-foreground',
            )}
          >
            <UiIcon icon={notificationKinds[payload.kind]!.icon} size={10} />
          </span>
        </span>
        <span className={cn('tw:min-w-0 tw:flex-1', quiet && 'tw:text-muted-foreground')}>
          <Message notification={notification} quiet={quiet} />
          <span className="tw:text-xs tw:text-muted-foreground">
            {timeAgo(createdAt, { translate, now: Math.max(now, createdAt + 1) })}
          </span>
        </span>
      </button>
      <span className="tw:pointer-events-none tw:absolute tw:top-3 tw:right-3 tw:flex tw:gap-1">
        {bookmarked && <UiIcon icon="phosphor/bookmark-simple" filled size={12} className="tw:text-muted-foreground" />}
        {!seen && (
          <span
            role="img"
            aria-label={translate('notifications.unseen', 'Unseen')}
            className="tw:size-2 tw:rounded-full tw:bg-new"
          />
        )}
      </span>
      <span className="tw:absolute tw:right-2 tw:bottom-2 tw:phone:bottom-0 tw:flex tw:opacity-0 tw:group-hover:opacity-100 tw:group-focus-within:opacity-100 tw:touch:opacity-100">
        <UiKitButton
          {...action}
          icon="phosphor/archive"
          tooltip={translate('notifications.archive', 'Archive')}
          event={mark({ archived: true })}
        />
        <UiKitButton
          {...action}
          icon="phosphor/bookmark-simple"
          filledIcon={bookmarked === true}
          pressed={bookmarked === true}
          tooltip={translate('notifications.bookmark', 'Bookmark')}
          event={mark({ bookmarked: !bookmarked })}
        />
        {!seen && (
          <UiKitButton
            {...action}
            icon="phosphor/eye"
            tooltip={translate('notifications.mark-seen', 'Mark seen')}
            event={mark({ seen: true })}
          />
        )}
      </span>
    </li>
  )
})
