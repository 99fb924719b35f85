import type { Id } from '#protocol'
import type { Context } from './context'
import type { ScriptRow } from './store/rows'
import { peopleOfProject, peopleOfScript, type RecordRef } from './views'

// What has to be told when something changed, and to whom.

/** `lists`: it came, went or moved, so what lists it changed too. */
export function scriptChanged(context: Context, script: Pick<ScriptRow, 'id' | 'projectId'>, lists = false): void {
  const records: RecordRef[] = [
    ['scripts', script.id],
    ['deskScriptEntries', script.id],
  ]
  if (lists) records.push(['deskData'], ...(script.projectId ? [['projects', script.projectId] as const] : []))
  context.changed(peopleOfScript(context.store, script), ...records)
}

export function projectChanged(context: Context, projectId: Id, ...more: RecordRef[]): void {
  context.changed(peopleOfProject(context.store, projectId), ['projects', projectId], ...more)
}
