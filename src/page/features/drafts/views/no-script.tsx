import { event, view } from '#page/core'
import { UiKitButton } from '#page/kit'

/** In place of the sheet, in a copy that was made without the script. */
export const NoScript = view('drafts/no-script', (_props, { subscribe, translate }) => (
  <div className="tw:flex tw:h-full tw:flex-col tw:items-center tw:justify-center tw:gap-4">
    <p className="tw:font-semibold">{translate('drafts.no-script', "This draft doesn't have access to the script")}</p>
    {!subscribe('beats-access-denied?') && (
      <UiKitButton
        variant="outline"
        label={translate('drafts.open-board', 'Open Board')}
        event={event('open-board-view', { kind: 'board' })}
      />
    )}
  </div>
))
