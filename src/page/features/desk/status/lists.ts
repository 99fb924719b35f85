/*
 * Changes the status lists of a project or of a single script, whichever `status-owner` names.
 * Each change is made twice: `change` edits the local lists with a function from the domain, and a
 * backend request asks the server for the same. If the server refuses, `refused` shows a notice
 * and fetches the owner again, which replaces the local guess. Without an owner neither half
 * happens.
 */
import { defaultStatusLists, deleteStatus, reorderStatuses, saveStatus } from '#domain/statuses'
import { at, defineEvents, type EffectsMap, type EventContext, event, type Subscriptions, set } from '#page/core'
import { remoteQuery, type Statuses } from '#protocol'

/** What changes shows at once; the server makes the same change to the lists that it has. */
function change({ read }: EventContext, edit: (lists: Statuses) => Statuses): Pick<EffectsMap, 'dbUpdates'> {
  const owner = read('status-owner')
  if (!owner) return {}
  // The owner holds either a `projectId` or a `scriptId`, and the one present decides where the
  // lists are stored.
  const place =
    'projectId' in owner
      ? at('projects', owner.projectId, 'settings', 'statuses')
      : at('scripts', owner.scriptId, 'settings', 'statuses')
  // An owner without lists of its own starts from the defaults, so its first edit stores the
  // complete lists and not just the changed status.
  return { dbUpdates: [set(place, edit(read('status-lists') ?? defaultStatusLists))] }
}

type StatusOwner = NonNullable<ReturnType<Subscriptions['status-owner']>>

/** After a refusal, of which the writer hears, the lists are as the server has them. */
function refused(
  { translate }: EventContext,
  owner: StatusOwner,
  text = translate('status.list-not-saved', 'The statuses could not be changed. Please try again.'),
) {
  // The lists are part of the project or script record, so that whole record is fetched.
  const query = 'projectId' in owner ? remoteQuery('projects', owner.projectId) : remoteQuery('scripts', owner.scriptId)
  // Forced, as the record is already there and the fetch should still go out.
  return { errorNotice: { text }, onFailure: event('remote-query-fetch', { ...query, force: true }) }
}

export const events = defineEvents({
  'reorder-statuses': (context, { kind, order }) => {
    const owner = context.read('status-owner')
    return (
      owner && {
        ...change(context, (lists) => reorderStatuses(lists, kind, order)),
        backendRequests: [
          {
            request: ['reorder-statuses', { ...owner, kind, order: [...order] }],
            ...refused(context, owner, context.translate('status.not-reordered', 'Error re-ordering status.')),
          },
        ],
      }
    )
  },
  'save-status': (context, { kind, status, isNew }) => {
    const owner = context.read('status-owner')
    if (!owner) return undefined
    // The owner's id and the fields of the status lie side by side, as in { projectId, kind, key,
    // color }.
    const params = { ...owner, kind, ...status }
    return {
      ...change(context, (lists) => saveStatus(lists, kind, status)),
      backendRequests: [
        isNew
          ? { request: ['add-status', params], ...refused(context, owner) }
          : { request: ['update-status', params], ...refused(context, owner) },
      ],
    }
  },
  'ask-delete-status': ({ read, translate }, { label, ...status }) => {
    // The label is split off above, as it serves just the question; the deletion needs the kind
    // and the key.
    const remove = event('delete-status', status)
    const projectId = read('settings-project-id')
    // Archived scripts are not counted, nor are those of other projects.
    const having = read('desk-scripts').filter(
      (script) => script.projectId === projectId && !script.archived && script.workflow?.status === status.key,
    )
    // Asks only when a script would lose its status. Drafts and beats are not counted, so their
    // statuses go without a question.
    if (status.kind !== 'script' || having.length === 0) return { dispatch: [remove] }
    return {
      dispatch: [
        event('open-prompt', {
          severity: 'warn',
          message: translate('status.delete-sure', 'Delete “%1”?', [label]),
          info:
            having.length === 1
              ? translate('status.one-has-it', '1 script has this status. It will have none.')
              : translate('status.some-have-it', '%1 scripts have this status. They will have none.', [having.length]),
          okLabel: translate('status.delete', 'Delete status'),
          okEvent: remove,
        }),
      ],
    }
  },
  'delete-status': (context, { kind, key }) => {
    const owner = context.read('status-owner')
    return (
      owner && {
        ...change(context, (lists) => deleteStatus(lists, kind, key)),
        backendRequests: [{ request: ['delete-status', { ...owner, kind, key }], ...refused(context, owner) }],
      }
    )
  },
})
