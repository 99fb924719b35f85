/*
 * Resolves a project's key list through a remote query and a single key by its store path.
 */
import { at, defineSubscriptions } from '#page/core'
import { remoteQuery } from '#protocol'
import './types'

export const subscriptions = defineSubscriptions({
  'project-api-keys': (projectId) => remoteQuery('project-api-keys', { projectId }),
  'api-key': (id) => at('apiKeys', id),
})
