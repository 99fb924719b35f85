import { defineSubscriptions } from '#page/core'
import type { Script } from '#protocol'
import { listScripts } from './script-list'
import type { ListSettings } from './types'

const defaults: ListSettings = { tab: 'all', sort: 'last-updated', view: 'list' }

/** Of a placeholder only the title and the main draft are known. */
const canOpen = ({ placeholder, draftIds }: Script) => placeholder === true || draftIds.length > 0

export const subscriptions = defineSubscriptions({
  'desk-ui': () => ['deskUi'],
  'desk-data': () => ['deskData'],
  'desk-script-entries': () => ['deskScriptEntries'],
  scripts: () => ['scripts'],

  'desk-section': () => (subscribe) => subscribe('desk-ui')?.section ?? 'dashboard',
  'list-settings': (section) => (subscribe) => ({
    ...defaults,
    ...(section === 'projects' && !subscribe('prose-edition?') && { sort: 'episode' }),
    ...subscribe('desk-ui')?.listSettings?.[section],
  }),
  'desk-scripts': () => (subscribe) =>
    (subscribe('desk-data')?.scriptIds ?? [])
      .map((id) => subscribe('scripts')?.[id] ?? subscribe('desk-script-entries')?.[id])
      .filter((script) => script?.id !== undefined && canOpen(script))
      .filter((script) => script !== undefined),
  'desk-script-list': (section, unfiltered) => (subscribe) => {
    const pinned = subscribe('pinned-script-ids')
    const projectId = subscribe('desk-ui')?.projectId
    const scripts = subscribe('desk-scripts').filter(
      (script) =>
        (section !== 'starred' || pinned.has(script.id)) && (section !== 'projects' || script.projectId === projectId),
    )
    const settings = unfiltered ? undefined : subscribe('list-settings', section)
    return listScripts(scripts, section, subscribe('current-account')?.id, settings)
  },
  'pinned-script-ids': () => (subscribe) =>
    (subscribe('user-setting', ['pinnedScripts']) as ReadonlySet<string> | undefined) ?? new Set(),

  'script-by-id': (id) => ({ query: ['scripts', id], cachePath: ['scripts', id], maxAge: 360_000 }),
  'project-by-id': (id) => ({ query: ['projects', id], cachePath: ['projects', id], maxAge: 60_000 }),
  'current-script-id': () => ['ui', 'draft', 'scriptId'],
  'current-script': () => (subscribe) => {
    const id = subscribe('current-script-id')
    return id === undefined ? undefined : subscribe('script-by-id', id)
  },
  'current-project-id': () => (subscribe) => subscribe('current-script')?.projectId,
})
