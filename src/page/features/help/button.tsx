/*
 * A small round question-mark button that sends `help/toggle`, which opens or closes the help
 * dialog.
 */
import { event, view } from '#page/core'
import { UiKitButton } from '#page/kit'

export const HelpButton = view('help/button', (_props, { translate }) => (
  <UiKitButton
    variant="quiet"
    size="sm"
    className="tw:rounded-full"
    icon="phosphor/question"
    tooltip={translate('help.open', 'Help')}
    event={event('help/toggle', {})}
  />
))
