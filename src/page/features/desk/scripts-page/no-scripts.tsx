import { event, type ViewContext, view } from '#page/core'
import { UiEmptyState, UiKitButton } from '#page/kit'

/** In a project it says what exactly has no scripts. */
function title({ subscribe, translate }: ViewContext): string {
  const { projectId } = subscribe('desk-ui') ?? {}
  if (subscribe('desk-section') !== 'projects' || projectId === undefined)
    return translate('desk.first-script', 'Get started on your first script')
  if (!subscribe('folder-panel-open?')) return translate('desk.empty-project', 'Empty project')
  const folderId = subscribe('open-folder')?.id
  if (subscribe('project-folders', projectId).some(({ parentId }) => parentId === folderId))
    return translate('folders.no-scripts', 'No scripts in this folder')
  return folderId === undefined
    ? translate('desk.empty-project', 'Empty project')
    : translate('folders.empty', 'Empty folder')
}

/** What a new writer sees, and whoever has just made a project or a folder. `quiet`: others wait for something else. */
export const NoScripts = view<{ quiet?: boolean }>('desk/no-scripts', ({ quiet = false }, context) => (
  <UiEmptyState
    className="tw:pt-24"
    title={title(context)}
    content={
      <UiKitButton
        variant={quiet ? 'outline' : 'primary'}
        label={context.translate('desk.start-script', 'Start a new script')}
        event={event('open-new-script-dialog')}
      />
    }
  />
))
