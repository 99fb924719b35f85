import { view } from '#page/core'
import { UiEmptyState, UiKitButton } from '#page/kit'

/** What a new writer sees, and whoever has just made a project. */
export const NoScripts = view('editor.components.desk/no-scripts', (_props, { subscribe, translate }) => (
  <UiEmptyState
    className="tw:pt-24"
    title={
      subscribe('desk-section') === 'projects'
        ? translate('desk.empty-project', 'Empty project')
        : translate('desk.first-script', 'Get started on your first script')
    }
    content={
      <UiKitButton label={translate('desk.start-script', 'Start a new script')} event={['open-new-script-dialog']} />
    }
  />
))
