/*
 * Turns changed schedule settings into operations and leaves applying them to the caller. Settings
 * of the whole schedule are written under `format`, those of one board into that board's
 * paragraph. The unit system is the exception among them: changing it also rewrites the
 * temperatures already stored, in the same batch of operations, so that numbers and unit stay in
 * step.
 */
import type { Document } from '#domain/document'
import type { Day } from '#domain/ids'
import type { ParagraphOp } from '#domain/operations'
import { keyText } from '#domain/paths'
import { entitiesOf, type ScheduleSettings, type WholeScheduleSettings } from '../entities'
import { defaultSettings, wholeSettings } from '../settings'
import { setFields } from './steps'

/**
 * Each setting gets a key path of its own, so an operation names just the settings that change.
 * There is no `id`, because these fields belong to no paragraph.
 */
const setWhole = (settings: WholeScheduleSettings): ParagraphOp => [
  'set-fields',
  {
    old: {},
    new: Object.fromEntries(
      Object.entries(settings).map(([setting, value]) => [keyText(['format', 'scheduleSettings', setting]), value]),
    ),
  },
]

/** From now on every setting has a value of its own: the first day is a date, and not whatever day it is. */
export function completeSettings(document: Document, today: Day): ParagraphOp[] {
  const known = wholeSettings(document)
  // `startDate` comes after the spread, so `today` wins over a default one. Only `undefined`
  // counts as missing: a 0 that somebody chose stays.
  const missing = Object.entries({ ...defaultSettings, startDate: today }).filter(
    ([setting]) => known[setting as keyof ScheduleSettings] === undefined,
  )
  return known.setupComplete ? [] : [setWhole({ ...Object.fromEntries(missing), setupComplete: true })]
}

/**
 * Keyed by the unit to arrive at; the argument is in the other one. Results are whole degrees: 71
 * °F becomes 22 °C.
 */
const converted = {
  metric: (fahrenheit: number) => Math.round(((fahrenheit - 32) * 5) / 9),
  imperial: (celsius: number) => Math.round((celsius * 9) / 5 + 32),
}

/** As warm as so many degrees Celsius. */
export const degreesIn = (unitSystem: 'metric' | 'imperial', celsius: number): number =>
  unitSystem === 'metric' ? celsius : converted.imperial(celsius)

/** The degrees that were written down stay as warm as they were. */
function changeUnits(document: Document, unitSystem: 'metric' | 'imperial'): ParagraphOp[] {
  const { unitSystem: current = 'metric' } = wholeSettings(document)
  // Converting to the unit already in use would warm everything up: 20 °C, stored as 68 °F, would
  // turn into 154.
  if (unitSystem === current || !converted[unitSystem]) return []
  const boards = entitiesOf(document, 'schedule/board', document.production?.['boards'])
  // Degrees lie in two places: in a day's own `weather` and in the board's `skies` by date. `days`
  // also lists strips and banners, which `entitiesOf` drops.
  const skies = boards.flatMap(({ id, days, skies: byDate = {} }) => [
    ...entitiesOf(document, 'schedule/day', days).map((day) => ({ id: day.id, path: ['weather'], sky: day.weather })),
    ...Object.entries(byDate).map(([date, sky]) => ({ id, path: ['skies', date], sky })),
  ])
  const weather = skies.flatMap(({ id, path, sky }) =>
    (['high', 'low'] as const).flatMap((field) => {
      // Compared with `undefined`, since 0 is a real temperature: 0 °C has to become 32 °F.
      const degrees = sky?.[field]
      return degrees === undefined
        ? []
        : [setFields(id, { [keyText([...path, field])]: converted[unitSystem](degrees) })]
    }),
  )
  return [setWhole({ unitSystem }), ...weather]
}

/** A setting that holds on every board which has none of its own. */
export const setScheduleSetting = (
  document: Document,
  setting: keyof WholeScheduleSettings,
  value: unknown,
): ParagraphOp[] =>
  setting === 'unitSystem' ? changeUnits(document, value as 'metric' | 'imperial') : [setWhole({ [setting]: value })]

export const setBoardSettings = (boardId: string, settings: ScheduleSettings): ParagraphOp[] => {
  // An empty object yields no operation at all, rather than one without fields.
  const fields = Object.entries(settings).map(([setting, value]) => [keyText(['settings', setting]), value])
  return fields.length > 0 ? [setFields(boardId, Object.fromEntries(fields))] : []
}
