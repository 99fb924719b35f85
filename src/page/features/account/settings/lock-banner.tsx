/*
 * Tells how long sensitive settings stay unlocked and offers to lock or unlock them. The end of
 * that time comes from the sign-in facts in the desk data and is compared with a running clock, so
 * the banner turns to locked by itself when time runs out. Views that disable their controls use
 * the same comparison.
 */
import { useEffect } from 'react'
import { event, view } from '#page/core'
import { UiAlert, UiKitButton, useClock } from '#page/kit'

const minute = 60_000

/** Whether what is sensitive can be changed now. */
export const useUnlocked = (until = 0): boolean => useClock(minute / 4) < until

/** Says whether the account can be changed, and opens it to whoever knows the password. */
export const LockBanner = view<{ purpose: 'profile' | 'security' }>(
  'account/lock-banner',
  ({ purpose }, { subscribe, dispatch, translate }) => {
    // Whoever came straight to a script has no desk yet, and it knows about the sign-in.
    useEffect(() => dispatch(event('fetch-desk', {})), [dispatch])
    // Until the facts have arrived the end is 0, which lies in the past, so the banner starts out
    // locked.
    const { unlockedUntil = 0 } = subscribe('sign-in-facts') ?? {}
    // Whole minutes, rounded down: with 150 seconds left it says 2 minutes, with 90 seconds it is
    // 1 and the text for the last moments is shown. Once locked the number is negative and goes
    // unused.
    const left = Math.floor((unlockedUntil - useClock(minute / 4)) / minute)
    if (useUnlocked(unlockedUntil))
      return (
        <UiAlert
          role="status"
          className="tw:items-center"
          icon="phosphor/lock-simple-open"
          label={[
            translate('lock.open', 'Sensitive settings unlocked'),
            left > 1
              ? translate('lock.minutes', 'Locks in %1 minutes', [left])
              : translate('lock.soon', 'Locks any second'),
          ].join(' · ')}
          action={
            <UiKitButton
              variant="outline"
              size="sm"
              label={translate('lock.lock', 'Re-lock')}
              loading={subscribe('request-state', 'lock-settings')?.loading}
              event={event('lock-settings')}
            />
          }
        />
      )
    // The purpose goes along with the request to sign in again, besides choosing the text.
    return (
      <UiAlert
        role="status"
        className="tw:items-center"
        variant="info"
        icon="phosphor/lock-simple"
        label={
          purpose === 'profile'
            ? translate('lock.profile', 'Unlock to edit your profile or delete your account.')
            : translate('lock.security', 'Unlock to change your sign-in and security settings.')
        }
        action={
          <UiKitButton
            variant="outline"
            size="sm"
            label={translate('lock.unlock', 'Unlock')}
            event={event('request-reauthentication', { purpose })}
          />
        }
      />
    )
  },
)
