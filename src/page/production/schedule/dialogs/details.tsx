import type { ComponentType } from 'react'
import type { Id } from '#domain/ids'
import { type Modals, type Registries, view } from '#page/core'
import { DayDetails } from './day-details'
import { StripDetails } from './strip-details'

declare module '#page/core' {
  interface Registries {
    /** Where all that can be typed about a paragraph stands, by its kind. */
    detailsDialogs: Record<string, ComponentType<{ id: Id }>>
  }
  interface Modals {
    /** A day, a strip, a scene or a resource. */
    'schedule-details': { entityId: Id }
  }
}

export const detailsDialogs: Registries['detailsDialogs'] = {
  'schedule/day': DayDetails,
  'schedule/strip': StripDetails,
  'schedule/sheet': StripDetails,
}

/** All that can be typed about one thing of the schedule. It is gone as soon as somebody takes that away. */
export const ScheduleDetails = view<{ info: Modals['schedule-details'] }>(
  'production/schedule-details',
  ({ info }, { subscribe, system }) => {
    const entityId = subscribe('row-here', info.entityId) ?? info.entityId
    const Dialog = system.registry('detailsDialogs')[subscribe('paragraph-kind', entityId) ?? '']
    return Dialog ? <Dialog key={entityId} id={entityId} /> : null
  },
)
