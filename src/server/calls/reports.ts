/*
 * Answers with the report data of a project's scripts, and with laid-out sheets for chosen scenes.
 * Both queries leave the heavy work to workers, which run under the asker's account.
 */
import { documentTitle } from '#domain/document'
import type { ScriptReport } from '#domain/reports'
import { longestDayName, paperLanguageIds } from '#domain/reports/papers'
import { id, list, oneOf, optional, record, textUpTo, tuple, upTo } from '#protocol/shape'
import { scriptRole } from '../access'
import { query } from '../call'
import { sidesJob } from '../exports/sides'

/**
 * The order by creation matters beyond the query: the sort below is stable, so scripts with equal
 * episode numbers keep it.
 */
const inOrder = 'projectId = ? AND deletedAt IS NULL AND archivedAt IS NULL ORDER BY createdAt'

const scenes = record({
  scriptId: id,
  versionId: id,
  sceneIds: upTo(20_000, list(id)),
  scenes: upTo(20_000, list(textUpTo(200))),
  day: optional(textUpTo(longestDayName)),
})

export const reportQueries = [
  /** Of each script that the asker may read, one after the other. */
  query('project-report-data', tuple(record({ projectId: id })), async ({ store, accountId, services }, scope) => {
    // Access is decided script by script, and those that the asker can't read drop out silently.
    // Scripts without a number go last. Two of them give Infinity - Infinity, which is NaN, and ||
    // 0 makes that a tie.
    const episodes = store
      .list('scripts', inOrder, scope.projectId)
      .filter(({ info: { settings } }) => !settings.seriesBible && !settings.schedule)
      .filter((script) => scriptRole(store, accountId, script) !== undefined)
      .sort((a, b) => (a.info.settings.episode ?? Infinity) - (b.info.settings.episode ?? Infinity) || 0)
    const scripts: ({ title: string } & ScriptReport)[] = []
    // Each report is awaited before the next starts, so one request never has several running.
    for (const { title, mainDraftId, info } of episodes) {
      const version = services.drafts.stored(mainDraftId)
      const report = await services.workers.run(accountId, 'report', { version, edition: services.edition })
      scripts.push({ title: documentTitle({ title, subtitle: info.subtitle }), ...report })
    }
    return { scripts }
  }),
  query('scene-pages', tuple(upTo(100, list(scenes)), oneOf(...paperLanguageIds)), async (context, parts, language) => {
    const { services, accountId } = context
    const job = await sidesJob(context, parts, { name: '', edition: 'velmorapro' }, language)
    return { sheets: await services.workers.run(accountId, 'lay-out-sides', job) }
  }),
]
