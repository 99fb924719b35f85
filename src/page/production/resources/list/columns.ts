import type { Id } from '#domain/ids'
import { availabilityStatus, dayAfter, type Entity, isAvailable, settingsOf } from '#domain/schedule'
import type { Subscribe, Translate } from '#page/core'
import type { ViewColumn } from '../../schedule'
import { useOf } from '../use'

type Resource = Entity<'production/resource'>

interface ResourceColumn extends ViewColumn {
  width: string
  /** As people read it, where that is something else. */
  shown?: (translate: Translate, text: string) => string
  text: (subscribe: Subscribe, boardId: Id, resource: Resource) => string
}

/** Of the days from the first date on, as many as are scheduled, those on which it can come: 12/20. */
function covered(subscribe: Subscribe, boardId: Id, { availability }: Resource): string {
  const document = subscribe('document')
  const span = subscribe('board-index', boardId)?.dayIds.length ?? 0
  const start = document && settingsOf(document).startDate
  if (!availability) return ''
  if (start === undefined) return `0/${span}`
  const dates = Array.from({ length: span }, (_, index) => dayAfter(start, index))
  return `${dates.filter((date) => isAvailable(availability, date)).length}/${span}`
}

export const statusNames = (translate: Translate) => ({
  unknown: translate('resources.unknown', 'Unknown'),
  always: translate('resources.always', 'Always'),
  dates: translate('resources.on-dates', 'On dates'),
})

/** What the list says of each resource behind its number and its name. */
export const resourceColumns: Readonly<Record<string, ResourceColumn>> = {
  strips: {
    label: (translate) => translate('resources.column-strips', 'Strips'),
    width: 'minmax(80px, 1fr)',
    text: (subscribe, boardId, { id }) => subscribe('strip-numbers', useOf(subscribe, boardId, id).stripIds).join(', '),
  },
  dayCount: {
    label: (translate) => translate('resources.column-days', 'Days'),
    width: '56px',
    text: (subscribe, boardId, { id }) => String(useOf(subscribe, boardId, id).dayIds.length || ''),
  },
  availabilityStatus: {
    label: (translate) => translate('resources.column-status', 'Status'),
    width: '84px',
    text: (_subscribe, _boardId, resource) => availabilityStatus(resource),
    shown: (translate, text) => statusNames(translate)[text as 'unknown'],
    optional: true,
  },
  availability: {
    label: (translate) => translate('resources.column-availability', 'Availability'),
    width: '92px',
    text: covered,
    shown: (translate, text) => text || translate('resources.always', 'Always'),
  },
  linkedCount: {
    label: (translate) => translate('resources.column-linked', 'Linked'),
    width: '60px',
    text: (_subscribe, _boardId, { linkedResources = {} }) => String(Object.keys(linkedResources).length || ''),
  },
}
