import type { Id } from '#domain/ids'
import { event, view } from '#page/core'
import { LoadingDots, timeAgo, UiDropdown, UiKitButton, useClock } from '#page/kit'
import { assignmentButton } from '../../assignments'

const minute = 60_000

const Freshness = view('workspace/freshness', (_props, { subscribe, translate }) => {
  const now = useClock(minute)
  const { receivedAt, inFlight, failed } = subscribe('fetch-state', 'desk') ?? {}
  const age =
    receivedAt === undefined ? undefined : timeAgo(receivedAt, { translate, now: Math.max(now, receivedAt + 1) })
  return (
    <span className="tw:flex tw:items-center tw:gap-1 tw:text-faint-foreground">
      <span className="tw:max-md:hidden">
        {failed
          ? translate('nav-bar.desk-error', 'Error fetching desk')
          : age && translate('nav-bar.updated', 'Updated %1', [age])}
      </span>
      {inFlight ? (
        <span className="tw:grid tw:size-7 tw:place-items-center">
          <LoadingDots size={16} />
        </span>
      ) : (
        <UiKitButton
          variant="quiet"
          size="sm"
          icon="phosphor/arrow-clockwise"
          tooltip={translate('nav-bar.refresh', 'Refresh')}
          event={
            subscribe('desk-section') === 'assignments'
              ? event('load-assignment', {})
              : event('fetch-desk', { force: true })
          }
        />
      )}
    </span>
  )
})

interface PlaceProps {
  projectId: Id | undefined
  folderId: Id | undefined
}

/** What else can be made here, beside an empty script. */
const CreateMenu = view<PlaceProps>('workspace/create-menu', ({ projectId, folderId }, context) => {
  const { subscribe, translate } = context
  const { outline = [], format = [] } = subscribe('desk-data')?.templates ?? {}
  const templates = [...outline, ...format]
  return (
    <UiDropdown
      icon="phosphor/caret-down"
      align="end"
      tooltip={translate('nav-bar.create', 'Create')}
      items={[
        projectId === undefined
          ? {
              icon: 'phosphor/film-slate',
              label: translate('nav-bar.new-project', 'New Project'),
              event: event('open-new-project'),
            }
          : {
              icon: 'phosphor/folder-plus',
              label:
                folderId === undefined
                  ? translate('nav-bar.new-folder-in-project', 'New Folder in Project')
                  : translate('nav-bar.new-folder-in-folder', 'New Folder in Folder'),
              event: event('add-folder', { projectId, parentId: folderId }),
            },
        subscribe('desk-section') === 'teams' &&
          subscribe('current-account')?.teacher === true && {
            icon: 'phosphor/chalkboard-teacher',
            label: translate('assignments.create', 'Create assignment'),
            event: event('open-create-assignment', {}),
          },
        ...(templates.length > 0
          ? [{ header: true as const, label: translate('nav-bar.use-template', 'Use template') }]
          : []),
        ...templates.map(({ id, name }) => ({
          key: id,
          label: <span className="tw:written">{name}</span>,
          event: event('open-new-script-dialog', { templateId: id, projectId }),
        })),
      ]}
    />
  )
})

/** On the desk: how fresh the list is, and what can be made there. */
export const DeskTools = view('workspace/desk-tools', (_props, context) => {
  const { subscribe, translate } = context
  const { projectId, folderId } = subscribe('desk-ui') ?? {}
  const ofAssignment = assignmentButton(context)
  if (ofAssignment)
    return (
      <>
        <Freshness />
        <UiKitButton variant="outline" size="sm" className="tw:ml-2" {...ofAssignment} />
      </>
    )
  return (
    <>
      <Freshness />
      <UiKitButton
        variant="outline"
        size="sm"
        className="tw:ml-2"
        label={
          projectId === undefined || subscribe('narrow-screen?')
            ? translate('nav-bar.new-script', 'New Script')
            : folderId === undefined
              ? translate('nav-bar.new-script-in-project', 'New Script in Project')
              : translate('nav-bar.new-script-in-folder', 'New Script in Folder')
        }
        event={event('open-new-script-dialog', { projectId })}
      />
      <CreateMenu projectId={projectId} folderId={folderId} />
    </>
  )
})
