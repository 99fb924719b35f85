import type { Id } from '#domain/ids'
import { event, type ViewContext } from '#page/core'
import type { MenuItems } from '#page/kit'

/** What can be done with one resource. */
export function resourceMenu({ subscribe, translate }: ViewContext, resourceId: Id): MenuItems {
  const { deleted } = subscribe('resource', resourceId) ?? {}
  const disabled = !subscribe('can-edit-topic?')
  const resourceIds = [resourceId]
  return [
    {
      label: translate('papers.export-report', 'Export report'),
      disabled: deleted || subscribe('exporting?'),
      event: event('print-selection-report', { reportKind: 'resource', ids: resourceIds }),
    },
    !deleted && {
      label: translate('resources.edit', 'Edit details'),
      disabled,
      event: event('open-modal', { modalKey: 'schedule-details', info: { entityId: resourceId } }),
    },
    !deleted && {
      label: translate('resources.link-to-all', 'Link to all sheets'),
      disabled,
      event: event('link-resource-to-all-sheets', { resourceId }),
    },
    deleted
      ? {
          label: translate('resources.undelete', 'Undelete Resource'),
          disabled,
          event: event('undelete-resources', { resourceIds }),
        }
      : {
          label: translate('resources.delete', 'Delete Resource'),
          disabled,
          destructive: true,
          event: event('confirm-delete-resources', { resourceIds }),
        },
  ]
}
