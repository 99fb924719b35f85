/*
 * Renders a notification's sentence: the kind's own message function writes it, messageParts cuts
 * it into styled pieces, and each piece becomes a span. Before that, the key of a status is
 * replaced by the label people know.
 */
import { view } from '#page/core'
import { cn } from '#page/kit'
import type { Notification } from '#protocol'
import { shownStatuses } from '../../desk'
import { messageParts, notificationKinds } from '../kinds'

/** What happened, in a sentence. */
export const Message = view<{ notification: Notification; quiet: boolean }>(
  'notifications/message',
  ({ notification, quiet }, { subscribe, translate }) => {
    const { payload } = notification
    const { status } = payload.data
    // A project's own statuses, if it has any, decide the label. The value may also be a falsy
    // projectId, which is why it is turned into undefined below.
    const own = payload.projectId && subscribe('project-record', payload.projectId)?.settings.statuses
    const label =
      status && shownStatuses(own || undefined, 'script', translate).find(({ key }) => key === status)?.label
    // Works on a copy, as the payload belongs to the store. If no status has this key any more,
    // label is undefined and the sentence shows the key itself.
    const named = { ...payload, data: { ...payload.data, ...(label && { status: label }) } }
    return (
      <p className={cn('tw:break-words', !payload.data.invited && 'tw:line-clamp-3')}>
        {messageParts(notificationKinds[payload.kind]!.message(translate, named)).map(({ text, style }, index) => (
          <span
            key={index}
            className={cn(
              style === 'name' && !quiet && 'tw:font-medium',
              style === 'written' && 'tw:written tw:text-xs',
            )}
          >
            {text}
          </span>
        ))}
      </p>
    )
  },
)
