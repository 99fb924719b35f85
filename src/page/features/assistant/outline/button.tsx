/*
 * Draws a small button that sends `open-outline-prompts` and keeps no state of its own.
 */
import { event, view } from '#page/core'
import { UiKitButton } from '#page/kit'

export const OutlineAdviceButton = view('assistant/outline-advice-button', (_props, { translate }) => (
  <UiKitButton
    variant="quiet"
    size="sm"
    icon="phosphor/magic-wand"
    tooltip={translate('assistant.get-suggestions', 'Get Outlining Suggestions')}
    event={event('open-outline-prompts')}
  />
))
