import type { Id } from '#domain/ids'
import { csvOf } from '#domain/reports'
import { type PaperChoice, type PaperKind, type PaperText, resourceTable } from '#domain/reports/papers'
import { entityById } from '#domain/schedule'
import { type AppDb, defineEvents, type EffectsMap, type EventContext, event, type Subscribe, set } from '#page/core'
import { formatDateYmdTime } from '#page/kit'
import { remoteQuery } from '#protocol'
import { exportFileName } from '../../../features/exchange'
import { resourcesMeant } from './in-sight'
import { paperLanguage } from './language'
import type { ScheduleExport } from './types'

const statePath = ['ui', 'scheduleExport'] as const

const change = ({ ui }: AppDb, changes: Partial<ScheduleExport>): EffectsMap | undefined =>
  ui.scheduleExport && { dbUpdates: [set([...statePath], { ...ui.scheduleExport, ...changes })] }

/** The day that a paper begins with. */
const dayFor = ({ read, registry }: EventContext, kind: PaperKind): Id | undefined =>
  registry('schedulePapers')[kind]?.isOfDay ? read('day-in-focus') : undefined

const toggled = (ids: Readonly<Record<Id, true>>, id: Id): Record<Id, true> => {
  const { [id]: was, ...others } = ids
  return was ? others : { ...others, [id]: true }
}

const shotKinds: readonly PaperKind[] = ['shot-list', 'storyboard']

/** Schedules seldom have a title; whose they are tells them apart on a disk. `label`: what the paper is about. */
export function paperFileName({ read, now }: EventContext, paper?: PaperText, label?: string): string {
  const { title, projectId = '', projectName } = read('current-script') ?? {}
  const name = title || projectName || read('project-by-id', projectId)?.name
  const parts = [paper && paperLanguage(read).say(paper), label, formatDateYmdTime(now)]
  return exportFileName(name ?? '', parts.filter(Boolean).join(' '))
}

function refusal({ translate }: EventContext): EffectsMap {
  const text = translate('export.restricted', 'Export is disabled for this project.')
  return { dispatch: [event('add-toast', { kind: 'error', text, duration: 5000 })] }
}

/** The server writes it, from what is in the schedule by then. */
export function printPaper(context: EventContext, report: PaperChoice, name: string): EffectsMap {
  if (context.read('export-restricted?')) return refusal(context)
  const params = { exportKind: 'schedule-report', format: 'pdf', name, edition: context.db.appId, report } as const
  return { dispatch: [event('request-export', { params, done: event('schedule-export-close') })] }
}

const nothingMatches = ({ translate }: EventContext): EffectsMap => ({
  dispatch: [
    event('add-toast', {
      kind: 'info',
      text: translate('papers.no-resources-match', 'No resources match this selection.'),
    }),
  ],
})

/**
 * A table without the numbers of its people would look as if they had none. Whoever has a share in the schedule alone
 * never sees them.
 */
function lacksContacts({ db, read }: EventContext, ids: readonly Id[]): boolean {
  const projectId = read('readable-contacts')
  const hasContact = ids.some((id) => entityById(db.document!, 'production/resource', id)?.contact !== undefined)
  return hasContact && projectId !== undefined && read('project-contacts', projectId) === undefined
}

function contactsMissing({ read, translate }: EventContext): EffectsMap {
  const text = translate('papers.contacts-missing', 'Could not load resource contacts. Please try exporting again.')
  const query = remoteQuery('project-contacts', read('current-project-id')!)
  return {
    dispatch: [event('remote-query-fetch', { ...query, force: true }), event('add-toast', { kind: 'error', text })],
  }
}

function tableFile(context: EventContext, choice: PaperChoice, name: string): EffectsMap {
  const { read } = context
  if (read('export-restricted?')) return refusal(context)
  const source = read('paper-source')
  if (!source || !choice.ids?.length) return nothingMatches(context)
  if (lacksContacts(context, choice.ids)) return contactsMissing(context)
  return {
    saveFile: { name: `${name}.csv`, type: 'text/csv', content: csvOf(resourceTable(source, choice)) },
    dispatchAfter: [event('schedule-export-close')],
  }
}

/** A report about one thing is called after it. */
function nameOfOnly(read: Subscribe, ids: readonly Id[] = []): string | undefined {
  const [id = ''] = ids
  if (ids.length !== 1) return undefined
  const day = read('day-entry', id)
  const strip = read('strip-texts', id)
  const { say } = paperLanguage(read)
  return day ? say('Day %1', day.number) : strip ? say('Strip #%1', strip.number) : read('resource-name', id)
}

const reportKinds = { strip: 'strip-report', day: 'day-report', resource: 'resources' } as const

export const events = defineEvents({
  'schedule-export-open': (context, { kind, dayId, categoryId, format = 'pdf', distribute, onClose }) => {
    if (context.db.document?.kind !== 'schedule') return undefined
    const known = kind && Object.hasOwn(context.registry('schedulePapers'), kind) ? kind : 'resources'
    const state: ScheduleExport = {
      kind: known,
      openedAt: context.now,
      dayId: dayId ?? dayFor(context, known),
      categoryId: known === 'dood' ? (categoryId ?? context.read('dood-category')) : undefined,
      scopeIds: {},
      relatedIds: {},
      format,
    }
    return {
      dbUpdates: [set([...statePath], state)],
      dispatchAfter: [
        distribute
          ? event('schedule-export-distribute')
          : event('open-modal', { modalKey: 'schedule-export', onClose }),
      ],
    }
  },
  'schedule-export-follows-board': ({ db, read }) => {
    const { dayId, scopeIds = {} } = db.ui.scheduleExport ?? {}
    const here = (id: Id) => read('row-here', id) ?? id
    return change(db, {
      dayId: dayId && here(dayId),
      scopeIds: Object.fromEntries(Object.keys(scopeIds).map((id) => [here(id), true])),
    })
  },
  'schedule-export-close': ({ read }) =>
    read('modal-entry')?.modalKey === 'schedule-export' ? { dispatchAfter: [event('close-modal')] } : undefined,
  'schedule-export-set-kind': (context, { kind }) => {
    const old = context.db.ui.scheduleExport
    if (!old || old.kind === kind) return undefined
    return change(context.db, {
      kind,
      resourceId: undefined,
      scopeIds: {},
      templateId: undefined,
      categoryId: kind === 'dood' ? context.read('dood-category') : undefined,
      dayId: shotKinds.includes(kind) && shotKinds.includes(old.kind) ? old.dayId : dayFor(context, kind),
    })
  },
  'schedule-export-set-format': ({ db }, { format }) => change(db, { format }),
  'schedule-export-set-scope': ({ db }, { categoryId, resourceId }) => change(db, { categoryId, resourceId }),
  'schedule-export-toggle-scope': ({ db }, { entityId }) =>
    change(db, { scopeIds: entityId === undefined ? {} : toggled(db.ui.scheduleExport?.scopeIds ?? {}, entityId) }),
  'schedule-export-toggle-resource': ({ db }, params) => {
    const { relatedIds = {} } = db.ui.scheduleExport ?? {}
    if ('id' in params) return change(db, { relatedIds: toggled(relatedIds, params.id) })
    const typeOf = (id: Id) => entityById(db.document!, 'production/resource', id)?.tagType ?? 'board'
    const others = Object.entries(relatedIds).filter(([id]) => typeOf(id) !== params.type)
    return change(db, { relatedIds: Object.fromEntries(others) })
  },
  'schedule-export-clear-filters': ({ db }) => change(db, { relatedIds: {} }),
  'schedule-export-select-day': ({ db }, { dayId }) => change(db, { dayId }),
  'schedule-export-select-template': ({ db }, { templateId }) => change(db, { templateId }),
  'schedule-export-run': (context) => {
    const { read, registry } = context
    const chosen = read('schedule-export')
    const boardId = read('current-board-id')
    const paper = chosen && registry('schedulePapers')[chosen.kind]
    const choice = paper?.choice(read, chosen!)
    if (!chosen || !paper || !choice || boardId === undefined) return undefined
    const label = [paper.label?.(read, chosen), choice.filter && paperLanguage(read).say('filtered')]
    const name = paperFileName(context, paper.title, label.filter(Boolean).join(' '))
    const write = chosen.kind === 'resources' && chosen.format === 'csv' ? tableFile : printPaper
    return write(context, { kind: chosen.kind, boardId, ...choice }, name)
  },
  'schedule-export-edit': ({ read, registry }) => {
    const chosen = read('schedule-export')
    const edit = chosen && registry('schedulePapers')[chosen.kind]?.edit?.(chosen)
    return edit && { dispatchAfter: [event('schedule-export-close'), edit] }
  },
  'print-selection-report': (context, { reportKind, ids }) => {
    const { read, registry } = context
    const boardId = read('current-board-id')
    if (boardId === undefined) return undefined
    const kind = reportKinds[reportKind]
    const shown = ids ?? (reportKind === 'resource' ? resourcesMeant(read, boardId) : undefined)
    const name = paperFileName(context, registry('schedulePapers')[kind]?.title, nameOfOnly(read, shown))
    return printPaper(context, { kind, boardId, ids: shown }, name)
  },
})
