import { fillWatermark } from '#domain/layout'
import { roleAtLeast } from '#domain/roles'
import type { Id } from '#protocol'
import type { Context } from '../context'
import { forbidden } from '../refusal'
import type { ScriptRow } from '../store/rows'
import type { Store } from '../store/store'
import { projectRole } from './works'

const exportSettings = (store: Store, { projectId }: ScriptRow) =>
  (projectId ? store.find('projects', projectId) : undefined)?.info.settings.exportSettings ?? {}

/** Whether the project's scripts may not leave it by everybody's hand: whoever reads them from outside gets no paper. */
export const keepsScripts = (store: Store, script: ScriptRow): boolean =>
  exportSettings(store, script).exportPermission !== undefined

function mayExport(store: Store, accountId: Id, script: ScriptRow): boolean {
  const { exportPermission } = exportSettings(store, script)
  if (exportPermission !== 'non-admin') return exportPermission === undefined
  return roleAtLeast(projectRole(store, accountId, script.projectId!), 'admin')
}

/** Refuses who may not take the script out of its project's house. */
export function demandExport(store: Store, accountId: Id, script: ScriptRow): void {
  if (!mayExport(store, accountId, script)) throw forbidden('Export is disabled for this project.')
}

/**
 * A script that leaves its project leaves its rules behind. Who made them may let it go; and whose script somebody else
 * brought there may take it back.
 */
function mayRelease(store: Store, accountId: Id, script: ScriptRow): boolean {
  const { projectId, ownerId, info } = script
  if (!projectId || projectRole(store, accountId, projectId) === 'owner') return true
  const wasThere = () => store.first('memberships', 'accountId = ? AND projectId = ?', accountId, projectId)
  return (ownerId === accountId && (info.broughtByOthers || !wasThere())) || mayExport(store, accountId, script)
}

export function demandRelease(store: Store, accountId: Id, script: ScriptRow): void {
  const { projectId, ownerId } = script
  // A project loses nothing by somebody who was only asked to help with one of its scripts.
  if (projectId && ownerId !== accountId && !roleAtLeast(projectRole(store, accountId, projectId), 'author'))
    throw forbidden("You don't have the right to do this.")
  if (!mayRelease(store, accountId, script)) throw forbidden('Export is disabled for this project.')
}

/** Whether somebody else moves a script that its owner was free to move until now. */
export const isBroughtByOthers = (store: Store, accountId: Id, script: ScriptRow): boolean =>
  script.ownerId !== accountId && mayRelease(store, script.ownerId, script)

/** What the project demands of everybody who may: its words across each page. */
export function exportRule({ store, accountId, account }: Context, script: ScriptRow): { watermark?: string } {
  demandExport(store, accountId, script)
  const watermark = fillWatermark(exportSettings(store, script).watermark, account)
  return watermark ? { watermark } : {}
}
