import { set } from '#domain/operations'
import { defaultStatusLists, deleteStatus, reorderStatuses, saveStatus } from '#domain/statuses'
import { defineEvents, type EffectsMap, type EventContext } from '#page/core'
import type { Statuses } from '#protocol'

/** What changes shows at once; the server makes the same change to the lists that it has. */
function change({ read }: EventContext, edit: (lists: Statuses) => Statuses): Pick<EffectsMap, 'dbUpdates'> {
  const owner = read('status-owner')
  if (!owner) return {}
  const place = 'projectId' in owner ? ['projects', owner.projectId] : ['scripts', owner.scriptId]
  return { dbUpdates: [set([...place, 'settings', 'statuses'], edit(read('status-lists') ?? defaultStatusLists))] }
}

const notSaved = ({ translate }: EventContext) => ({
  text: translate('status.list-not-saved', 'The statuses could not be changed. Please try again.'),
})

export const events = defineEvents({
  'reorder-statuses': (context, { kind, order }) => {
    const owner = context.read('status-owner')
    return (
      owner && {
        ...change(context, (lists) => reorderStatuses(lists, kind, order)),
        backendRequests: [
          {
            request: ['reorder-statuses', { ...owner, kind, order: [...order] }],
            errorNotice: { text: context.translate('status.not-reordered', 'Error re-ordering status.') },
          },
        ],
      }
    )
  },
  'save-status': (context, { kind, status, isNew }) => {
    const owner = context.read('status-owner')
    if (!owner) return undefined
    const params = { ...owner, kind, ...status }
    return {
      ...change(context, (lists) => saveStatus(lists, kind, status)),
      backendRequests: [
        isNew
          ? { request: ['add-status', params], errorNotice: notSaved(context) }
          : { request: ['update-status', params], errorNotice: notSaved(context) },
      ],
    }
  },
  'delete-status': (context, { kind, key }) => {
    const owner = context.read('status-owner')
    return (
      owner && {
        ...change(context, (lists) => deleteStatus(lists, kind, key)),
        backendRequests: [{ request: ['delete-status', { ...owner, kind, key }], errorNotice: notSaved(context) }],
      }
    )
  },
})
