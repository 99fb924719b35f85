/*
 * Draws a button that toggles the auto-adjust window and, when there is at least one outline or
 * format template, a second that opens the prompt for applying one.
 */
import { event, view } from '#page/core'
import { UiKitButton } from '#page/kit'

/** What changes many settings of the layout at once. */
export const LayoutTools = view('settings/layout-tools', (_props, { subscribe, translate }) => {
  // Missing desk data or templates count as two empty lists, so the second button stays away until
  // there is something to apply.
  const { outline = [], format = [] } = subscribe('desk-data')?.templates ?? {}
  return (
    <div className="tw:-mr-2 tw:flex tw:flex-wrap tw:gap-1">
      <UiKitButton
        variant="quiet"
        label={translate('layout.auto-adjust', 'Auto-adjust layout to reach page goal')}
        event={event('toggle-auto-adjust-layout')}
      />
      {outline.length + format.length > 0 && (
        <UiKitButton
          variant="quiet"
          label={translate('layout.apply-template', 'Apply template')}
          event={event('open-apply-template-prompt')}
        />
      )}
    </div>
  )
})
