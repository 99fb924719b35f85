import { defineSubscriptions } from '#page/core'
import './types'

export const subscriptions = defineSubscriptions({
  'status-history': (scriptId) => ['statusHistory', scriptId],
  'audit-log': (draftId) => ['auditLog', draftId],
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
