/*
 * Draws the button with the count of unseen notifications and opens the panel from it. The count
 * comes from the notification list, is put to zero while muted, and decides both the badge and the
 * spoken name. The panel's code is loaded on demand through lazyPart, so Suspense has to surround
 * it.
 */
import { Suspense } from 'react'
import { view } from '#page/core'
import { lazyPart, UiKitButton, UiPopoverToggle } from '#page/kit'
import { panelFlag } from '../state'
import { useMuted } from './use-muted'

const Panel = lazyPart(async () => (await import('./panel')).Panel)

/** How much is new, and the way to it. While notifications are muted it says nothing. */
export const Bell = view('notifications/bell', (_props, { subscribe, translate }) => {
  // Asks for them once; what comes later is sent by the server.
  subscribe('notification-state')
  // Counted over all documents, so the badge stays the same when the panel is narrowed to one.
  const { unseen } = subscribe('notification-list')
  const muted = useMuted(subscribe('notifications-muted-until'))
  const title = translate('notifications.title', 'Notifications')
  const count = muted ? 0 : unseen
  // The name carries the exact number while the badge stops at 99: with 120 unseen it reads 120
  // new beside a badge of 99+.
  const name = count > 0 ? translate('notifications.new', 'Notifications (%1 new)', [count]) : title
  return (
    <UiPopoverToggle
      flagKey={panelFlag}
      aria-label={title}
      trigger={
        <UiKitButton
          id="notifications-button"
          variant="quiet"
          size="sm"
          className="tw:relative"
          icon={muted ? 'phosphor/bell-slash' : 'phosphor/bell'}
          aria-label={name}
          tooltip={subscribe('ui-flag-open?', panelFlag) ? undefined : name}
        >
          {count > 0 && (
            <span
              aria-hidden
              className="tw:absolute tw:-top-0.5 tw:-right-0.5 tw:grid tw:h-4 tw:min-w-4 tw:place-items-center tw:rounded-full tw:bg-new tw:px-1 tw:text-[10px] tw:font-semibold tw:text-(--page)"
            >
              {count > 99 ? '99+' : count}
            </span>
          )}
        </UiKitButton>
      }
    >
      <Suspense>
        <Panel />
      </Suspense>
    </UiPopoverToggle>
  )
})
