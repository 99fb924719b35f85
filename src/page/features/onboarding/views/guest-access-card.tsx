/*
 * Shows guests on the dashboard what an account offers, and nothing to anybody else. The sign-up
 * button sends `logout`, not an event of its own for signing up.
 */
import { event, view } from '#page/core'
import { EditionPitch } from '#page/features/account'
import { EditionMark, UiKitButton } from '#page/kit'

/** Tells a guest what an account would open. */
export const GuestAccessCard = view('onboarding/guest-access-card', (_props, { subscribe, translate }) => {
  // An absent account counts as no guest, so the card stays away until the current account is
  // there.
  if (!subscribe('current-account')?.guest) return null
  return (
    <section className="tw:mt-6 tw:flex tw:max-w-128 tw:gap-4">
      <span className="tw:text-primary-text">
        <EditionMark size={32} />
      </span>
      <div className="tw:flex tw:flex-col tw:items-start tw:gap-3">
        <h2 className="tw:text-lg tw:font-semibold">{translate('guest.title', 'Guest access')}</h2>
        <p>{translate('guest.text', 'You are signed in as a guest. To access all areas, create a free account.')}</p>
        <EditionPitch />
        <UiKitButton label={translate('guest.sign-up', 'Sign up')} event={event('logout', {})} />
      </div>
    </section>
  )
})
