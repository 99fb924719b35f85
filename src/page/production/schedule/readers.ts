import {
  readClock,
  readDegrees as readDegreesText,
  readHours,
  readMinutes,
  readPages,
  readScreenTime as readSeconds,
  type Typed,
} from '#domain/schedule'
import type { Translate } from '#page/core'

/** What a field makes of what was typed, or why it can't. */
export type Reader<T extends string | number = string | number> = (
  typed: string,
  translate: Translate,
) => { value: T | undefined } | { problem: string }

export const readText: Reader<string> = (typed) => ({ value: typed.trim() || undefined })

const reader =
  (read: (typed: string) => Typed, problem: (translate: Translate) => string): Reader<number> =>
  (typed, translate) => {
    const result = read(typed)
    return result === 'unreadable' ? { problem: problem(translate) } : result
  }

export const readDuration = reader(readMinutes, (translate) =>
  translate('schedule.duration-format', 'Please use minutes, or hours and minutes: 90 or 1:30.'),
)

export const readWorkingHours = reader(readHours, (translate) =>
  translate('schedule.hours-format', 'Please use hours, or hours and minutes: 10 or 10:30.'),
)

export const readScreenTime = reader(readSeconds, (translate) =>
  translate('schedule.screen-time-format', 'Please use minutes, or minutes and seconds: 2 or 2:10.'),
)

export const readLength = reader(readPages, (translate) =>
  translate('schedule.pages-format', 'Unsupported format, please use 1, 1.5, 1/8, or 1 1/4.'),
)

export const readTime = reader(readClock, (translate) =>
  translate('schedule.time-format', 'Please use a time of day: 7:30 or 19:30.'),
)

const readNumber = (typed: string): Typed => {
  if (typed.trim() === '') return { value: undefined }
  return /^\d{1,5}$/.test(typed.trim()) ? { value: Number(typed) } : 'unreadable'
}

export const readCount = reader(readNumber, (translate) =>
  translate('schedule.count-format', 'Please use a whole number.'),
)

export const readDegrees = reader(readDegreesText, (translate) =>
  translate('schedule.count-format', 'Please use a whole number.'),
)
