/*
 * Gathers from the page's state what a paper is made of, and hands it to `paperSource`. The moment
 * at which a dialog was opened travels with it, so that the time printed on the paper stays the
 * same while the data behind it changes.
 */
import { momentText, type PaperSource, paperSource } from '#domain/reports/papers'
import { at, defineSubscriptions, type Subscribe } from '#page/core'
import { remoteQuery } from '#protocol'
import './types'

function sourceOf(subscribe: Subscribe, openedAt: number): PaperSource | undefined {
  const document = subscribe('document')
  const index = subscribe('schedule-index')
  const schedule = subscribe('current-script')
  const production = subscribe('production-settings')
  // All four are needed, and a schedule without a project has no papers either. Callers get
  // undefined until everything has arrived.
  if (!document || !index || !schedule?.projectId || !production) return undefined
  // Whoever has a share in the schedule alone knows nothing of the project's other scripts.
  const project = schedule.production ? undefined : subscribe('project-by-id', schedule.projectId)
  // Scripts that haven't arrived are dropped here, so the list may be shorter than `scriptIds` and
  // grows as they come in.
  const scripts = (project?.scriptIds ?? []).flatMap((id) => subscribe('script-by-id', id) ?? [])
  return paperSource(
    document,
    {
      projectName: project?.name ?? schedule.projectName ?? '',
      scheduleId: schedule.id,
      filesUrl: subscribe('files-url') ?? location.origin,
      production,
      scripts: Object.fromEntries(scripts.map(({ id, title, settings }) => [id, { title, episode: settings.episode }])),
      contacts: Object.fromEntries(
        (subscribe('project-contacts', schedule.projectId) ?? []).map((own) => [own.id, own]),
      ),
      generatedAt: momentText(openedAt, undefined, production.language),
    },
    index,
  )
}

export const subscriptions = defineSubscriptions({
  'files-url': () => at('env', 'clientConfig', 'filesUrl'),
  'scene-pages': (parts, language) => remoteQuery('scene-pages', parts, language),
  'schedule-export': () => at('ui', 'scheduleExport'),
  'paper-source': () => (subscribe) => {
    // The dialog of papers goes before the call sheet where both are open. With neither open there
    // is no moment, and nothing is gathered.
    const openedAt = subscribe('schedule-export')?.openedAt ?? subscribe('call-sheet-state')?.openedAt
    return openedAt === undefined ? undefined : sourceOf(subscribe, openedAt)
  },
})
