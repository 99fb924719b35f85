/*
 * Steps through the filtered list of changes and toggles the flag by which the merge screen lays
 * that list over the text.
 */
import { event, view } from '#page/core'
import { UiKitButton } from '#page/kit'

/** At the foot of a phone: from change to change, and the way to the list of all. */
export const PhoneSteps = view('merge/phone-steps', (_props, { subscribe, translate }) => {
  const hunks = subscribe('merge-list')
  const current = subscribe('merge-current-hunk')
  // Counted from 1. Without a current change, or when the filter hides it, indexOf gives -1 or is
  // skipped and the place is 0: "0 of 5", with the way back disabled. An empty list gives 0 of 0
  // and disables both arrows.
  const place = current ? hunks.indexOf(current) + 1 : 0
  const isListed = subscribe('ui-flag-open?', 'merge-list') === true
  return (
    <nav className="merge-steps" aria-label={translate('merge.changes', 'Changes of the copy')}>
      <UiKitButton
        variant="quiet"
        size="touch"
        icon="phosphor/arrow-up"
        tooltip={translate('changes.previous', 'Previous change')}
        disabled={isListed || place <= 1}
        event={event('merge/step', { by: -1 })}
      />
      <UiKitButton
        variant="quiet"
        size="touch"
        icon="phosphor/list-bullets"
        aria-expanded={isListed}
        label={translate('changes.count', '%1 of %2', [place, hunks.length])}
        event={event('toggle-ui-flag', { key: 'merge-list' })}
      />
      <UiKitButton
        variant="quiet"
        size="touch"
        icon="phosphor/arrow-down"
        tooltip={translate('changes.next', 'Next change')}
        disabled={isListed || place === hunks.length}
        event={event('merge/step', { by: 1 })}
      />
    </nav>
  )
})
