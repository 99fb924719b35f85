import type { ComponentType } from 'react'
import type { Id } from '#domain/ids'
import { type Modals, view } from '#page/core'
import { DayDetails } from './day-details'
import { StripDetails } from './strip-details'

declare module '#page/core' {
  interface Modals {
    /** A day, a strip or a scene. */
    'schedule-details': { entityId: Id }
  }
}

const dialogs: Readonly<Record<string, ComponentType<{ id: Id }>>> = {
  'schedule/day': DayDetails,
  'schedule/strip': StripDetails,
  'schedule/sheet': StripDetails,
}

/** All that can be typed about one thing of the schedule. It is gone as soon as somebody takes that away. */
export const ScheduleDetails = view<{ info: Modals['schedule-details'] }>(
  'production/schedule-details',
  ({ info: { entityId } }, { subscribe }) => {
    const Dialog = dialogs[subscribe('paragraph-kind', entityId) ?? '']
    return Dialog ? <Dialog key={entityId} id={entityId} /> : null
  },
)
