/*
 * Refuses an export that the script's project forbids to this account, and otherwise gives the
 * watermark to print, filled in for the account. A script without a project is never refused here.
 */
import { fillWatermark } from '#domain/layout'
import { roleAtLeast } from '#domain/roles'
import { projectRole } from './access'
import type { Context } from './context'
import { forbidden } from './refusal'
import type { ScriptRow } from './store/rows'

/** What the project demands of everybody who takes its texts out of the house. */
export function exportRule({ store, accountId, account }: Context, { projectId }: ScriptRow): { watermark?: string } {
  const project = projectId ? store.find('projects', projectId) : undefined
  const { exportPermission, watermark: template } = project?.info.settings.exportSettings ?? {}
  const isAdmin = projectId !== undefined && roleAtLeast(projectRole(store, accountId, projectId), 'admin')
  // The setting names who is barred, not who may: 'all' stops admins too.
  if (exportPermission === 'all' || (exportPermission === 'non-admin' && !isAdmin)) {
    throw forbidden('Export is disabled for this project.')
  }
  const watermark = fillWatermark(template, account)
  return watermark ? { watermark } : {}
}
