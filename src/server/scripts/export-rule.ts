import { fillWatermark } from '#domain/layout'
import { roleAtLeast } from '#domain/roles'
import type { Id } from '#protocol'
import { projectRole } from '../access'
import type { Context } from '../context'
import { forbidden } from '../refusal'
import type { ScriptRow } from '../store/rows'
import type { Store } from '../store/store'

const exportSettings = (store: Store, { projectId }: ScriptRow) =>
  (projectId ? store.find('projects', projectId) : undefined)?.info.settings.exportSettings ?? {}

/** Whether the project's scripts may not leave it by everybody's hand: whoever reads them from outside gets no paper. */
export const keepsScripts = (store: Store, script: ScriptRow): boolean =>
  exportSettings(store, script).exportPermission !== undefined

/** Refuses who may not take the script out of its project's house. */
export function demandExport(store: Store, accountId: Id, script: ScriptRow): void {
  const { exportPermission } = exportSettings(store, script)
  const isAdmin = () => roleAtLeast(projectRole(store, accountId, script.projectId!), 'admin')
  if (exportPermission === 'all' || (exportPermission === 'non-admin' && !isAdmin())) {
    throw forbidden('Export is disabled for this project.')
  }
}

/**
 * A script that leaves its project leaves its rules behind. Who made them may let it go; and whose script somebody else
 * brought to a project that was never theirs may take it back.
 */
export function demandRelease(store: Store, accountId: Id, script: ScriptRow): void {
  const { projectId, ownerId } = script
  if (!projectId || projectRole(store, accountId, projectId) === 'owner') return
  const wasThere = store.first('memberships', 'accountId = ? AND projectId = ?', accountId, projectId)
  if (ownerId !== accountId || wasThere) demandExport(store, accountId, script)
}

/** What the project demands of everybody who may: its words across each page. */
export function exportRule({ store, accountId, account }: Context, script: ScriptRow): { watermark?: string } {
  demandExport(store, accountId, script)
  const watermark = fillWatermark(exportSettings(store, script).watermark, account)
  return watermark ? { watermark } : {}
}
