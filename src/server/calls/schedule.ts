import { newSchedule } from '#domain/document'
import { id, record } from '#protocol/shape'
import { call } from '../call'
import type { Context } from '../context'
import { projectChanged } from '../news'
import { onProject } from '../rights'
import { createScript } from '../scripts'
import type { ProjectRow } from '../store/rows'

/** A schedule that was deleted is none: its project can have another. */
function scheduleOf({ store }: Context, { info }: ProjectRow) {
  const schedule = info.scheduleId ? store.find('scripts', info.scheduleId) : undefined
  return schedule?.deletedAt === undefined ? schedule : undefined
}

export const scheduleCalls = [
  call('create-schedule', {
    params: record({ projectId: id }),
    right: onProject('author'),
    run(context, { projectId }, project) {
      const known = scheduleOf(context, project)
      if (known) return { scheduleId: known.id, draftId: known.mainDraftId }
      const { services, store } = context
      const { scriptId, draftId } = createScript(services, store.find('accounts', project.ownerId)!, {
        edition: services.edition,
        projectId,
        meta: {},
        document: newSchedule(),
        settings: { schedule: true },
      })
      store.update('projects', projectId, { info: { ...project.info, scheduleId: scriptId } })
      projectChanged(context, projectId, ['deskData'])
      return { scheduleId: scriptId, draftId }
    },
  }),
]
