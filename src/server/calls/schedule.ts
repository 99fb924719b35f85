/*
 * Gives a project its one schedule, which is a script of its own with the setting `schedule`,
 * owned by the project's owner. The project's info holds its id, and `scheduleOf` follows that id
 * before anything new is made.
 */
import { newSchedule } from '#domain/document'
import type { Id } from '#protocol'
import { id, record } from '#protocol/shape'
import { onProject } from '../access'
import { call } from '../call'
import type { Context } from '../context'
import { projectChanged } from '../news'
import { createScript } from '../scripts/scripts'
import type { ProjectRow, ScriptRow } from '../store/rows'

/** A schedule that was deleted is none: its project can have another. */
export function scheduleOf({ store }: Pick<Context, 'store'>, { info }: ProjectRow): ScriptRow | undefined {
  // The id stays in the project's info after a deletion, so the row itself has to be looked at.
  const schedule = info.scheduleId ? store.find('scripts', info.scheduleId) : undefined
  return schedule?.deletedAt === undefined ? schedule : undefined
}

/**
 * Doesn't look for an existing schedule, so callers ask `scheduleOf` first, as the call below
 * does.
 */
export function createSchedule(context: Context, project: ProjectRow): { scheduleId: Id; draftId: Id } {
  const { services, store } = context
  const { scriptId, draftId } = createScript(services, store.find('accounts', project.ownerId)!, {
    edition: services.edition,
    projectId: project.id,
    meta: {},
    document: newSchedule(),
    settings: { schedule: true },
  })
  // Spreads the old info, because the update replaces `info` as a whole.
  store.update('projects', project.id, { info: { ...project.info, scheduleId: scriptId } })
  projectChanged(context, project.id, ['deskData'])
  return { scheduleId: scriptId, draftId }
}

export const scheduleCalls = [
  /** An empty one, for whoever fills it otherwise than by publishing a script. */
  call('create-schedule', {
    params: record({ projectId: id }),
    right: onProject('author'),
    run(context, _params, project) {
      // A repeated request gets the ids of the schedule that is there.
      const known = scheduleOf(context, project)
      return known ? { scheduleId: known.id, draftId: known.mainDraftId } : createSchedule(context, project)
    },
  }),
]
