import { event, type Subscribe } from '#page/core'
import type { CommandEntry } from '#page/features/commands'

const kinds = { 'schedule/strip': 'strip', 'schedule/day': 'day', 'production/resource': 'resource' } as const
const labels = {
  strip: 'Export strip report',
  day: 'Export day report',
  resource: 'Export resource report',
} as const

type ReportKind = keyof typeof labels

/** What the inspector shows, as far as there are reports of it. */
function inspected(read: Subscribe): { reportKind: ReportKind; ids: string[] } | undefined {
  const { id = '' } = read('schedule-focus') ?? {}
  const reportKind = kinds[read('paragraph-kind', id) as keyof typeof kinds]
  return reportKind && !read('resource', id)?.deleted ? { reportKind, ids: [id] } : undefined
}

const command = (label: string, rest: Pick<CommandEntry, 'events' | 'visible'>): CommandEntry => ({
  labels: [label],
  icon: 'phosphor/export',
  for: 'schedule',
  ...rest,
})

/** Reports by their names, of what is looked at. */
export const commands: readonly CommandEntry[] = [
  ...(Object.keys(labels) as ReportKind[]).map((reportKind) =>
    command(labels[reportKind], {
      visible: (read) => inspected(read)?.reportKind === reportKind && !read('exporting?'),
      events: (read) => [event('print-selection-report', inspected(read) ?? { reportKind })],
    }),
  ),
  command('Export report for shown resources', {
    visible: (read) => read('schedule-state')?.view === 'resource' && !read('exporting?'),
    events: [event('print-selection-report', { reportKind: 'resource' })],
  }),
]
