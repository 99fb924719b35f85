import { view } from '#page/core'
import { UiEmptyState, UiKitButton } from '#page/kit'

/** What a new writer sees. */
export const NoScripts = view('editor.components.desk/no-scripts', (_props, { translate }) => (
  <UiEmptyState
    className="tw:pt-24"
    title={translate('desk.first-script', 'Get started on your first script')}
    content={
      <UiKitButton label={translate('desk.start-script', 'Start a new script')} event={['open-new-script-dialog']} />
    }
  />
))
