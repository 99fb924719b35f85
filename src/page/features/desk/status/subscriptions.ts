import { at, defineSubscriptions } from '#page/core'
import { remoteQuery } from '#protocol'
import './types'

export const subscriptions = defineSubscriptions({
  // The latest entries are asked for when something may have changed; older ones stay as they are.
  'status-history': (scriptId, before) =>
    before === undefined ? at('statusHistory', scriptId) : remoteQuery('status-history', scriptId, before),
  'audit-log': (draftId, before) =>
    before === undefined ? at('auditLog', draftId) : remoteQuery('audit-log', draftId, before),
  'settings-project-id': () => (subscribe) =>
    subscribe('topic')[0].startsWith('desk') ? subscribe('desk-ui')?.projectId : subscribe('current-project-id'),
  'status-owner': () => (subscribe) => {
    const projectId = subscribe('settings-project-id')
    if (projectId !== undefined) return { projectId }
    const scriptId = subscribe('current-script-id')
    return scriptId === undefined ? undefined : { scriptId }
  },
  'status-lists': () => (subscribe) => {
    const owner = subscribe('status-owner')
    if (!owner) return undefined
    const { settings } =
      'projectId' in owner
        ? (subscribe('project-record', owner.projectId) ?? {})
        : (subscribe('script-record', owner.scriptId) ?? {})
    return settings?.statuses
  },
})
