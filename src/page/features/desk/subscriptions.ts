import { at, defineSubscriptions, setting } from '#page/core'
import { remoteQuery, type Script } from '#protocol'
import { listScripts } from './script-list'
import type { ListSettings } from './types'

const defaults: ListSettings = { tab: 'all', sort: 'last-updated', view: 'list' }

/** Of a placeholder only the title and the main draft are known. */
const canOpen = ({ placeholder, draftIds }: Script) => placeholder === true || draftIds.length > 0

export const subscriptions = defineSubscriptions({
  'desk-ui': () => at('deskUi'),
  'desk-data': () => at('deskData'),
  'desk-script-entry': (id) => at('deskScriptEntries', id),
  'script-record': (id) => at('scripts', id),
  'known-script': (id) => (subscribe) => subscribe('script-record', id) ?? subscribe('desk-script-entry', id),

  'desk-section': () => (subscribe) => subscribe('desk-ui')?.section ?? 'dashboard',
  'list-settings': (section) => (subscribe) => {
    const settings: ListSettings = {
      ...defaults,
      ...(section === 'projects' && !subscribe('prose-edition?') && { sort: 'episode' }),
      ...subscribe('desk-ui')?.listSettings?.[section],
    }
    // Cards need room.
    return settings.view === 'card' && subscribe('narrow-window?') ? { ...settings, view: 'list' } : settings
  },
  'desk-scripts': () => (subscribe) =>
    (subscribe('desk-data')?.scriptIds ?? [])
      .map((id) => subscribe('known-script', id))
      .filter((script) => script !== undefined)
      .filter(canOpen),
  'desk-script-list': (section, unfiltered) => (subscribe) => {
    const pinned = subscribe('pinned-script-ids')
    const settings = unfiltered ? undefined : subscribe('list-settings', section)
    const inProject = section === 'projects' && subscribe('desk-ui')?.projectId
    // Whoever searches looks through the whole project, whatever folder is open.
    const inFolder = inProject && !settings?.search?.trim() && subscribe('folder-panel-open?')
    const folderId = inFolder ? subscribe('open-folder')?.id : undefined
    const isOwnList = section === 'dashboard' || section === 'documents'
    const scripts = subscribe('desk-scripts').filter(
      (script) =>
        // What a class wrote is found where the class is, and by those who search.
        (!isOwnList || script.assignmentId === undefined || settings?.search?.trim()) &&
        (section !== 'starred' || (pinned.has(script.id) && !script.archived)) &&
        (section !== 'projects' || script.projectId === inProject) &&
        (!inFolder || script.folderId === folderId),
    )
    return listScripts(scripts, section, subscribe('current-account')?.id, settings)
  },
  'pinned-script-ids': () => (subscribe) => subscribe('user-setting', setting('pinnedScripts')) ?? new Set(),

  'pinned-project-ids': () => (subscribe) => subscribe('user-setting', setting('pinnedProjectIds')) ?? new Set(),
  'project-record': (id) => at('projects', id),
  'open-projects': () => (subscribe) =>
    (subscribe('desk-data')?.projectIds ?? [])
      .map((id) => subscribe('project-record', id))
      .filter((project) => project !== undefined)
      .filter(({ archived }) => !archived)
      .toSorted((a, b) => b.createdAt - a.createdAt),

  'script-by-id': (id) => remoteQuery('scripts', id),
  'project-by-id': (id) => remoteQuery('projects', id),
  'current-script-id': () => at('ui', 'draft', 'scriptId'),
  'current-script': () => (subscribe) => {
    const id = subscribe('current-script-id')
    return id === undefined ? undefined : subscribe('script-by-id', id)
  },
  'current-project-id': () => (subscribe) => subscribe('current-script')?.projectId,
})
