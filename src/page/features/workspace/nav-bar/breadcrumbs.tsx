import { documentTitle } from '#domain/document'
import { useClickActions, view } from '#page/core'
import { UiBreadcrumb, UiDropdown } from '#page/kit'

/** Bars where the names will stand. */
const Loading = () => (
  <span aria-hidden className="tw:ml-2 tw:flex tw:items-center tw:gap-2">
    <span className="tw:h-2.5 tw:w-24 tw:rounded-sm tw:bg-ui-off" />
    <span className="tw:text-faint-foreground">/</span>
    <span className="tw:h-2.5 tw:w-20 tw:rounded-sm tw:bg-ui-off" />
  </span>
)

const RenameMenu = view<{ scriptId: string }>(
  'editor.components.top-bar/script-menu',
  ({ scriptId }, { translate }) => (
    <UiDropdown
      icon="phosphor/dots-three"
      tooltip={translate('top-bar.script-menu', 'Script options')}
      items={[{ label: translate('top-bar.rename', 'Rename'), event: ['rename-script', { scriptId }] }]}
    />
  ),
)

/** Which document this is, and where it belongs. */
export const Breadcrumbs = view('editor.components.top-bar/breadcrumbs', (_props, { subscribe, translate }) => {
  const { navigateOnClick } = useClickActions()
  const script = subscribe('current-script')
  const project = script?.projectId === undefined ? undefined : subscribe('project-record', script.projectId)
  if (!script || !subscribe('draft-ready?') || subscribe('topic-blocked?')) return <Loading />
  const projectName = project?.name ?? script.projectName
  return (
    <UiBreadcrumb
      aria-label={translate('nav-bar.breadcrumbs', 'Document breadcrumbs')}
      className="tw:ml-2 tw:shrink"
      items={[
        script.projectId !== undefined &&
          projectName !== undefined && {
            label: projectName,
            className: 'tw:written',
            onClick: navigateOnClick(['desk', 'projects', script.projectId]),
          },
        {
          label: documentTitle(script, { translate }),
          className: script.title ? 'tw:written' : 'tw:written tw:italic',
          current: true,
          suffix: subscribe('script-editor-role?') && <RenameMenu scriptId={script.id} />,
        },
      ]}
    />
  )
})
