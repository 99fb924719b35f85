import type { Id } from '#domain/ids'
import type { Resource, SceneFields, ShootingDay, Strip, Weather } from '#domain/schedule'
import { type AppEvent, type Dispatch, event, type ParamsOf } from '#page/core'
import type { Reader } from './readers'

type WeatherFields = { [K in keyof Weather as `weather.${K}`]: Weather[K] }

/** What people write about strips, scenes, days and resources. */
export interface ScheduleFields
  extends SceneFields,
    Pick<Strip, 'mainSet'>,
    Pick<ShootingDay, 'dayLength' | 'callTime' | 'crewCall'>,
    Pick<Resource, 'categoryNumber' | 'department' | 'keyContact' | 'quantity'>,
    WeatherFields {}

/** Writes a field with a value that it can have. */
export const editField = <K extends keyof ScheduleFields>(entityId: Id, field: K, value: ScheduleFields[K]): AppEvent =>
  event('edit-schedule-field', { entityId, field, value } as ParamsOf<'edit-schedule-field'>)

/** How a field is read from what somebody types, and written: what a cell or a line for it needs. */
export type TypedField = (
  dispatch: Dispatch,
  entityId: Id,
) => { read: Reader; save: (value: string | number | undefined) => void }

export const typedField =
  <K extends keyof ScheduleFields>(field: K, read: Reader<Extract<ScheduleFields[K], string | number>>): TypedField =>
  (dispatch, entityId) => ({
    read: read as Reader,
    save: (value) => dispatch(editField(entityId, field, value as ScheduleFields[K])),
  })
