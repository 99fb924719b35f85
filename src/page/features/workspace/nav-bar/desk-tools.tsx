import type { Id } from '#domain/ids'
import { view } from '#page/core'
import { LoadingDots, timeAgo, UiDropdown, UiKitButton, useClock } from '#page/kit'

const minute = 60_000

const Freshness = view('editor.components.nav-bar/desk-status', (_props, { subscribe, translate }) => {
  const now = useClock(minute)
  const { fetchedAt, receivedAt = fetchedAt, inFlight, failed } = subscribe('desk-data') ?? {}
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
          event={['fetch-desk', { force: true }]}
        />
      )}
    </span>
  )
})

const Templates = view<{ projectId: Id | undefined }>(
  'editor.components.nav-bar/templates',
  ({ projectId }, { subscribe, translate }) => {
    const { outline = [], format = [] } = subscribe('desk-data')?.templates ?? {}
    const templates = [...outline, ...format]
    if (templates.length === 0) return null
    return (
      <UiDropdown
        icon="phosphor/caret-down"
        align="end"
        tooltip={translate('nav-bar.use-template', 'Use template')}
        items={[
          { header: true, label: translate('nav-bar.use-template', 'Use template') },
          ...templates.map(({ id, name }) => ({
            key: id,
            label: <span className="tw:written">{name}</span>,
            event: ['open-new-script-dialog', { templateId: id, projectId }] as const,
          })),
        ]}
      />
    )
  },
)

/** On the desk: how fresh the list is, and what can be made there. */
export const DeskTools = view('editor.components.nav-bar/desk-tools', (_props, { subscribe, translate }) => {
  const { projectId } = subscribe('desk-ui') ?? {}
  return (
    <>
      <Freshness />
      <UiKitButton
        variant="outline"
        size="sm"
        className="tw:ml-2"
        label={
          projectId === undefined
            ? translate('nav-bar.new-script', 'New Script')
            : translate('nav-bar.new-script-in-project', 'New Script in Project')
        }
        event={['open-new-script-dialog', { projectId }]}
      />
      <Templates projectId={projectId} />
    </>
  )
})
