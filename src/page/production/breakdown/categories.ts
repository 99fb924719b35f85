import { withShortcut } from '#domain/breakdown'
import { at, defineEvents, type EventContext, event, set, within } from '#page/core'

/** The open script's project, and where the page keeps its settings. */
function projectOf({ db, read }: EventContext) {
  const scriptId = read('current-script-id')
  const projectId = read('current-project-id')
  const settings = projectId === undefined ? undefined : db.projects?.[projectId]?.settings.production
  return settings && scriptId !== undefined && projectId !== undefined
    ? { scriptId, projectId, settings, place: at('projects', projectId, 'settings', 'production') }
    : undefined
}

export const events = defineEvents({
  'add-breakdown-tag': (context) => {
    const project = projectOf(context)
    if (!project) return undefined
    const { translate, newId, now } = context
    const { scriptId, settings, place } = project
    const tag = { id: newId(), label: translate('breakdown.new-tag', 'New category'), color: 'red', createdAt: now }
    return {
      dbUpdates: [
        set(within(place, 'tags', tag.id), tag),
        set(within(place, 'tagOrder'), [...settings.tagOrder, tag.id]),
      ],
      dispatchAfter: [event('change-elements-manager', { categoryId: tag.id, openId: undefined, namedId: tag.id })],
      backendRequests: [
        {
          request: ['add-breakdown-tag', { scriptId, tag }],
          errorNotice: { text: translate('breakdown.not-added', 'Error adding category') },
        },
      ],
      dispatch: [event('focus-element', { id: `tag-label-${tag.id}` })],
    }
  },
  'edit-breakdown-tag': (context, { categoryId: tagId, changes }) => {
    const project = projectOf(context)
    const tag = project?.settings.tags[tagId]
    if (!project || !tag) return undefined
    const { scriptId, settings, place } = project
    const tags = { ...settings.tags, [tagId]: { ...tag, ...changes } }
    return {
      dbUpdates: [set(within(place, 'tags'), changes.shortcut ? withShortcut(tags, tagId, changes.shortcut) : tags)],
      backendRequests: [
        {
          request: ['edit-breakdown-tag', { scriptId, tagId, changes }],
          errorNotice: { text: context.translate('breakdown.not-edited', 'Error editing category') },
        },
      ],
    }
  },
  'set-merge-suggestions': (context, { skip }) => {
    const project = projectOf(context)
    return (
      project && {
        dbUpdates: [set(within(project.place, 'skipMergeSuggestions'), skip)],
        backendRequests: [{ request: ['skip-merge-suggestions', { projectId: project.projectId, skip }] }],
      }
    )
  },
  'set-paper-language': (context, { language }) => {
    const project = projectOf(context)
    return (
      project && {
        dbUpdates: [set(within(project.place, 'language'), language)],
        backendRequests: [
          { request: ['set-paper-language', { projectId: project.projectId, language }], notifyError: true },
        ],
      }
    )
  },
})
