import {
  type AppEvent,
  answeredName,
  defineEvents,
  type EventContext,
  event,
  formState,
  saveSetting,
  set,
  setting,
  uiValue,
  undoToast,
} from '#page/core'
import { longestName } from '#protocol'

const toast = (kind: 'success' | 'warn' | 'error', text: string): AppEvent =>
  event(
    'add-toast',
    kind === 'success'
      ? { bubble: true, icon: 'phosphor/check', text, duration: 2000 }
      : { kind, text, duration: 3000 },
  )

const projectList: AppEvent = event('switch-topic', { topic: ['desk', 'projects'] })

const nameOf = ({ db }: EventContext, projectId: string): string => db.projects?.[projectId]?.name ?? ''

const setArchived = ({ translate }: EventContext, projectId: string, archived: boolean) => ({
  backendRequests: [
    {
      request: ['set-project-archived', { projectId, archived }] as const,
      requestKey: `set-project-archived ${projectId}` as const,
      errorNotice: {
        text: translate('projects.not-archived', 'The project could not be archived. Please try again.'),
      },
    },
  ],
})

export const newProjectRequest = 'create-project'

export const events = defineEvents({
  'open-new-project': () => ({
    dispatch: [
      event('clear-request-state', { requestKey: newProjectRequest }),
      event('fill-form', { form: 'new-project', values: { name: '', kind: 'folder' } }),
      event('open-modal', { modalKey: 'new-project' }),
    ],
  }),
  'submit-new-project': ({ db, newId, translate }) => {
    const { name = '', kind = 'folder', teamId } = formState(db, 'new-project')
    if (!name.trim()) return { dispatch: [toast('warn', translate('projects.no-name', 'Project needs a name'))] }
    const projectId = newId()
    return {
      backendRequests: [
        {
          request: ['create-project', { id: projectId, name: name.trim(), kind, teamId: teamId || undefined }],
          requestKey: newProjectRequest,
          onSuccess: event('project-created', { projectId }),
          // The dialog is still open and says why.
          onFailure: event('noop'),
        },
      ],
    }
  },
  'project-created': (_context, { projectId }) => ({
    dispatch: [
      event('close-modal'),
      event('fetch-desk', { force: true }),
      event('switch-topic', { topic: ['desk', 'projects', projectId] }),
    ],
  }),

  'ask-rename-project': (context, { projectId }) => ({
    dispatch: [
      event('open-prompt', {
        message: context.translate('projects.rename', 'Rename project'),
        inputs: [
          {
            label: context.translate('projects.name', 'Project Name'),
            valueKey: 'project-name',
            default: nameOf(context, projectId),
            maxLength: longestName,
            faultOf: (name) => (name.trim() ? undefined : context.translate('templates.no-name', 'Name is required!')),
          },
        ],
        okLabel: context.translate('desk.rename-ok', 'Rename'),
        okEvent: event('rename-project', { projectId }),
      }),
    ],
  }),
  'rename-project': (context, { projectId, name: typed }) => {
    const { db, translate } = context
    const name = typed?.trim() ?? answeredName(db, 'project-name', nameOf(context, projectId))
    if (!name) return { dispatch: [toast('warn', translate('templates.no-name', 'Name is required!'))] }
    if (name === nameOf(context, projectId)) return undefined
    return {
      backendRequests: [
        {
          request: ['rename-project', { projectId, name }],
          onSuccess: toast('success', translate('projects.renamed', 'Project renamed')),
          errorNotice: { text: translate('projects.not-renamed', 'Error renaming project') },
        },
      ],
    }
  },
  'toggle-pin-project': ({ read }, { projectId }) => {
    const pinned = new Set(read('pinned-project-ids'))
    if (!pinned.delete(projectId)) pinned.add(projectId)
    return { dispatch: [saveSetting(setting('pinnedProjectIds'), pinned)] }
  },
  'ask-transfer-project': ({ db, read, translate }, { projectId }) => ({
    dispatch: [
      event('open-prompt', {
        message: translate('projects.to-team', 'Move project to team'),
        valueKey: 'team-choice',
        select: {
          placeholder: translate('projects.choose-team', 'Choose team'),
          options: read('working-teams')
            .filter(({ teamId }) => teamId !== db.projects?.[projectId]?.teamId)
            .map(({ teamId, name }) => [name, teamId] as const),
          required: true,
        },
        okLabel: translate('projects.move', 'Move project'),
        okEvent: event('transfer-project', { projectId }),
      }),
    ],
  }),
  'transfer-project': ({ db, translate }, { projectId }) => {
    const teamId = uiValue(db, 'team-choice')
    const project = db.projects?.[projectId]
    if (!teamId || project?.role !== 'owner' || project.teamId === teamId) return undefined
    return {
      dispatch: [
        event('open-prompt', {
          severity: 'warn',
          message: translate('projects.transfer', 'Transfer project ownership?'),
          info: translate(
            'projects.transfer-text',
            'Moving this project transfers ownership of the project and all its scripts to the selected team.',
          ),
          okLabel: translate('projects.move', 'Move project'),
          okEvent: event('give-project-to-team', { projectId, teamId }),
        }),
      ],
    }
  },
  'give-project-to-team': ({ translate }, { projectId, teamId }) => ({
    backendRequests: [
      {
        request: ['transfer-project', { projectId, teamId }],
        errorNotice: { text: translate('projects.not-moved', 'The project could not be moved. Please try again.') },
      },
    ],
  }),
  'archive-project': (context, { projectId }) => {
    const { translate } = context
    const text = translate('desk.archived-one', '%1 archived', [nameOf(context, projectId)])
    return {
      ...setArchived(context, projectId, true),
      dispatch: [undoToast(translate, text, event('unarchive-project', { projectId }))],
    }
  },
  'unarchive-project': (context, { projectId }) => setArchived(context, projectId, false),

  'leave-project': ({ db, translate }, { projectId }) => {
    const own = Object.values(db.memberships ?? {}).find(
      (membership) =>
        membership &&
        'projectId' in membership &&
        membership.projectId === projectId &&
        membership.accountId === db.currentAccount?.id,
    )
    if (!own)
      return {
        dispatch: [toast('error', translate('projects.not-left', 'Unable to leave project. Please try again.'))],
      }
    return {
      dispatch: [
        event('open-prompt', {
          message: translate('projects.leave-sure', 'Are you sure you want to leave this project?'),
          okLabel: translate('projects.leave-ok', 'Leave'),
          okEvent: event('remove-collaborator', { membershipId: own.id, ownRow: true }),
        }),
      ],
    }
  },

  'ask-delete-project': (context, { projectId }) => {
    const { translate } = context
    const name = nameOf(context, projectId)
    return {
      dbUpdates: [set(['ui', 'values', 'delete-project-confirmation'], undefined)],
      dispatch: [
        event('open-prompt', {
          severity: 'error',
          message: translate('projects.delete-title', 'Delete Project "%1"', [name]),
          info: [
            translate('projects.delete-text', 'Nobody can open a deleted project, and after a month it is erased.'),
            translate('projects.delete-scripts', 'All linked scripts will be archived.'),
            translate('projects.delete-confirm', 'Please confirm by typing "%1" below.', [`delete ${name}`]),
          ].join(' '),
          inputs: [
            {
              label: translate('delete-script.confirmation', 'Confirmation'),
              valueKey: 'delete-project-confirmation',
            },
          ],
          okLabel: translate('desk.delete', 'Delete'),
          okEvent: event('delete-project', { projectId }),
        }),
      ],
    }
  },
  'delete-project': (context, { projectId }) => {
    const { db, translate } = context
    if (uiValue(db, 'delete-project-confirmation') !== `delete ${nameOf(context, projectId)}`)
      return { dispatch: [toast('warn', translate('projects.wrong-words', 'Invalid delete confirmation'))] }
    return {
      backendRequests: [
        {
          request: ['delete-project', { projectId }],
          onSuccess: event('project-deleted'),
          errorNotice: { text: translate('projects.not-deleted', 'Error deleting project') },
        },
      ],
    }
  },
  'project-deleted': () => ({ dispatch: [event('fetch-desk', { force: true }), projectList] }),
})
