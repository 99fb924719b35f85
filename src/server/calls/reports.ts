import { documentTitle } from '#domain/document'
import type { ScriptReport } from '#domain/reports'
import { id, list, record, tuple, upTo } from '#protocol/shape'
import { scriptRole } from '../access'
import { query } from '../call'
import { sidesJobs } from '../exports/sides'

const inOrder = 'projectId = ? AND deletedAt IS NULL AND archivedAt IS NULL ORDER BY createdAt'

const scenes = record({ scriptId: id, versionId: id, sceneIds: upTo(20_000, list(id)) })

export const reportQueries = [
  /** Of each script that the asker may read, one after the other. */
  query('project-report-data', tuple(record({ projectId: id })), async ({ store, accountId, services }, scope) => {
    const episodes = store
      .list('scripts', inOrder, scope.projectId)
      .filter(({ info: { settings } }) => !settings.seriesBible && !settings.schedule)
      .filter((script) => scriptRole(store, accountId, script) !== undefined)
      .sort((a, b) => (a.info.settings.episode ?? Infinity) - (b.info.settings.episode ?? Infinity) || 0)
    const scripts: ({ title: string } & ScriptReport)[] = []
    for (const { title, mainDraftId, info } of episodes) {
      const version = services.drafts.stored(mainDraftId)
      const report = await services.workers.run(accountId, 'report', { version, edition: services.edition })
      scripts.push({ title: documentTitle({ title, subtitle: info.subtitle }), ...report })
    }
    return { scripts }
  }),
  query('scene-pages', tuple(upTo(100, list(scenes))), async (context, parts) => {
    const { services, accountId } = context
    const jobs = await sidesJobs(context, parts, { name: '', edition: 'velmorapro' })
    return { sheets: await services.workers.run(accountId, 'lay-out-sides', jobs) }
  }),
]
