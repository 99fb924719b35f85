import { event, view } from '#page/core'
import { UiKitButton, type UiKitButtonProps } from '../button/kit-button'

/** Leaves what is open; what is being typed there is kept as its field loses the keyboard. */
export const UiCloseButton = view<Partial<UiKitButtonProps>>('kit/ui-close-button', (props, { translate }) => (
  <UiKitButton
    variant="quiet"
    size="sm"
    icon="phosphor/x"
    tooltip={translate('dialog.close', 'Close')}
    onClick={() => (document.activeElement as HTMLElement | null)?.blur()}
    event={event('close-modal')}
    {...props}
  />
))
