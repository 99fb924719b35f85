/*
 * Dispatches the given event on the second press only: the first one switches the button to its
 * destructive look and a confirming label. Losing focus takes that back, so a press made later has
 * to be confirmed again.
 */
import { useState } from 'react'
import { type AppEvent, view } from '#page/core'
import { UiKitButton, type UiKitButtonProps } from '#page/kit'

interface RemovalButtonProps
  extends Pick<UiKitButtonProps, 'variant' | 'label' | 'disabled' | 'loading' | 'className'> {
  event: AppEvent
}

/** Takes something away that doesn't come back, with the second press. */
export const RemovalButton = view<RemovalButtonProps>(
  'production/removal-button',
  ({ event: removal, variant = 'outline', label, ...button }, { dispatch, translate }) => {
    const [isSure, setSure] = useState(false)
    return (
      <UiKitButton
        {...button}
        variant={isSure ? 'destructive' : variant}
        label={isSure ? translate('contacts.remove-sure', 'Confirm removal?') : label}
        onBlur={() => setSure(false)}
        onClick={() => (isSure ? dispatch(removal) : setSure(true))}
      />
    )
  },
)
