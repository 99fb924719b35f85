import { documentTitle } from '#domain/document'
import { entriesHere, event, useClickActions, type ViewContext, view } from '#page/core'
import { cn, type MenuItems, namesakeHints, UiBreadcrumb, UiDropdown } from '#page/kit'
import type { Script } from '#protocol'
import { draftName } from '../../drafts'

/** Bars where the names will stand. */
const Loading = () => (
  <span aria-hidden className="tw:ml-2 tw:flex tw:items-center tw:gap-2">
    <span className="tw:h-2.5 tw:w-24 tw:rounded-sm tw:bg-ui-off" />
    <span className="tw:text-faint-foreground">/</span>
    <span className="tw:h-2.5 tw:w-20 tw:rounded-sm tw:bg-ui-off" />
  </span>
)

const RenameMenu = view<{ scriptId: string }>('workspace/rename-menu', ({ scriptId }, { translate }) => (
  <UiDropdown
    finalFocus={false}
    closeEvent={event('return-to-text')}
    icon="phosphor/dots-three"
    tooltip={translate('top-bar.script-menu', 'Script options')}
    items={[{ label: translate('top-bar.rename', 'Rename'), event: event('rename-script', { scriptId }) }]}
  />
))

/** The other scripts of the same project, one click away. */
function menuOf({ subscribe, translate }: ViewContext, scripts: readonly Script[]): MenuItems | undefined {
  if (scripts.length < 2) return undefined
  const open = subscribe('current-script-id')
  const hints = namesakeHints(scripts, translate)
  return scripts.map((script) => ({
    key: script.id,
    label: documentTitle(script, { translate }),
    description: hints[script.id],
    written: true,
    checked: script.id === open,
    radio: true,
    event: event('switch-topic', { topic: ['drafts', script.mainDraftId] }),
  }))
}

/** Which document this is, and where it belongs. */
export const Breadcrumbs = view('workspace/breadcrumbs', (_props, context) => {
  const { subscribe, translate, dispatch } = context
  const draft = subscribe('current-draft')
  const isVersion = subscribe('topic')[0] !== 'drafts'
  const { navigateOnClick } = useClickActions()
  const script = subscribe('current-script')
  const project = script?.projectId === undefined ? undefined : subscribe('project-record', script.projectId)
  const isSchedule = subscribe('document-kind') === 'schedule'
  if (!script || !subscribe('draft-ready?') || subscribe('topic-blocked?')) return <Loading />
  const projectName = project?.name ?? script.projectName
  const bible = subscribe('series-bible?')
  const isNamed = !bible && !isSchedule
  const scripts = subscribe('desk-scripts').filter(
    ({ projectId, archived }) => projectId !== undefined && projectId === script.projectId && !archived,
  )
  const menu = menuOf(context, scripts)
  const inside = entriesHere(context.system.registry('documentCrumbs'), subscribe).flatMap(
    ([, { item }]) => item(context) ?? [],
  )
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
          label: bible ? translate('desk.bible', 'Bible') : documentTitle(script, { translate }),
          className: cn(!bible && 'tw:written', isNamed && !script.title && 'tw:italic'),
          current: !isVersion && inside.length === 0,
          ...(menu && { menu }),
          suffix: !isVersion && isNamed && subscribe('script-editor-role?') && <RenameMenu scriptId={script.id} />,
        },
        ...inside,
        isVersion && {
          label: draft?.mainDraft ? translate('draft.main', 'Main Draft') : draftName(context, draft?.id ?? ''),
          className: cn('tw:whitespace-nowrap', !draft?.mainDraft && 'tw:written'),
          current: true,
          onClick: ({ shiftKey }) => dispatch(event('back-to-current-version', { newWindow: shiftKey })),
        },
      ]}
    />
  )
})
