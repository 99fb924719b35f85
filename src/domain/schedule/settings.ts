/*
 * Lays the working days, hours and pace of a schedule together from three layers: the defaults,
 * what the document's format has, and what a board has, the later one winning.
 */
import type { Document } from '#domain/document'
import type { Board, ScheduleSettings, WholeScheduleSettings } from './entities'

type Complete = ScheduleSettings & Required<Omit<ScheduleSettings, 'startDate' | 'extraWorkingDays' | 'daysOff'>>

export const defaultSettings: Complete = {
  shootingWeekdays: [1, 2, 3, 4, 5],
  dayStart: 480,
  dayLength: 480,
  minutesPerPage: 120,
}

export const wholeSettings = ({ format }: Document): WholeScheduleSettings =>
  (format?.['scheduleSettings'] as WholeScheduleSettings | undefined) ?? {}

export const degreeSigns = { metric: '°C', imperial: '°F' } as const

/** Behind the degrees of the weather. */
export const degreeSign = (document: Document) => degreeSigns[wholeSettings(document).unitSystem ?? 'metric']

/**
 * A key that is there but undefined would, once spread, wipe out the value of the layer below, so
 * it is dropped; 0 or an empty list stays and wins.
 */
const given = (settings: ScheduleSettings = {}) =>
  Object.fromEntries(Object.entries(settings).filter(([, value]) => value !== undefined))

/** What holds on a board: its own settings, over those of the schedule. */
export const settingsOf = (document: Document, board?: Board): Complete => ({
  ...defaultSettings,
  ...given(wholeSettings(document)),
  ...given(board?.settings),
})
