import { momentText, type PaperSource, paperSource } from '#domain/reports/papers'
import { defineSubscriptions, type Subscribe } from '#page/core'
import './types'

function sourceOf(subscribe: Subscribe, openedAt: number): PaperSource | undefined {
  const document = subscribe('document')
  const index = subscribe('schedule-index')
  const projectId = subscribe('current-project-id')
  const project = projectId === undefined ? undefined : subscribe('project-by-id', projectId)
  if (!document || !index || !project) return undefined
  const scripts = project.scriptIds.flatMap((id) => subscribe('script-by-id', id) ?? [])
  return paperSource(
    document,
    {
      projectName: project.name,
      production: project.settings.production,
      scripts: Object.fromEntries(scripts.map(({ id, title, settings }) => [id, { title, episode: settings.episode }])),
      contacts: Object.fromEntries((subscribe('project-contacts', project.id) ?? []).map((own) => [own.id, own])),
      generatedAt: momentText(openedAt),
    },
    index,
  )
}

export const subscriptions = defineSubscriptions({
  'schedule-export': () => ['ui', 'scheduleExport'],
  'paper-source': () => (subscribe) => {
    const openedAt = subscribe('schedule-export')?.openedAt ?? subscribe('call-sheet-state')?.openedAt
    return openedAt === undefined ? undefined : sourceOf(subscribe, openedAt)
  },
})
