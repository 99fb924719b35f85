import { durationText, readMinutes, readPages, type StripTexts } from '#domain/schedule'
import type { Translate } from '#page/core'
import type { Reader } from './cell'

export const readText: Reader = (typed) => ({ value: typed.trim() || undefined })

export const readDuration: Reader = (typed, translate) => {
  const read = readMinutes(typed)
  return read === 'unreadable'
    ? { problem: translate('schedule.duration-format', 'Please use minutes, or hours and minutes: 90 or 1:30.') }
    : read
}

const readLength: Reader = (typed, translate) => {
  const read = readPages(typed)
  return read === 'unreadable'
    ? { problem: translate('schedule.pages-format', 'Unsupported format, please use 1, 1.5, 1/8, or 1 1/4.') }
    : read
}

interface Column {
  label: (translate: Translate) => string
  text: (texts: StripTexts) => string
  /** Where that isn't what is shown. */
  sortedBy?: (texts: StripTexts) => string
  /** Where it can be written in: the field, and how it is read. */
  field?: string
  read?: Reader
  written?: true
}

const eighthsText = (eighths: number) =>
  [Math.floor(eighths / 8) || '', eighths % 8 ? `${eighths % 8}/8` : ''].filter(Boolean).join(' ')

/** What a strip says, from the left; its number stands before. */
export const columns: Readonly<Record<string, Column>> = {
  episode: {
    label: (translate) => translate('schedule.column-episode', 'Ep.'),
    text: ({ episode }) => String(episode ?? ''),
  },
  intExt: {
    label: (translate) => translate('schedule.column-int-ext', 'I/E'),
    text: ({ intExt }) => intExt,
    field: 'intExt',
    read: readText,
    written: true,
  },
  set: {
    label: (translate) => translate('schedule.column-set', 'Set'),
    text: ({ set }) => set,
    written: true,
  },
  timeOfDay: {
    label: (translate) => translate('schedule.column-time-of-day', 'D/N'),
    text: ({ timeOfDay }) => timeOfDay,
    field: 'timeOfDay',
    read: readText,
    written: true,
  },
  synopsis: {
    label: (translate) => translate('schedule.column-synopsis', 'Synopsis'),
    text: ({ synopsis }) => synopsis,
    field: 'synopsis',
    read: readText,
    written: true,
  },
  cast: { label: (translate) => translate('schedule.column-cast', 'Cast'), text: ({ cast }) => cast },
  pages: {
    label: (translate) => translate('schedule.column-pages', 'Pages'),
    text: ({ eighths }) => eighthsText(eighths),
    sortedBy: ({ eighths }) => String(eighths),
    field: 'pageLines',
    read: readLength,
  },
  time: {
    label: (translate) => translate('schedule.column-time', 'Est. time'),
    text: ({ shootDuration }) => (shootDuration ? durationText(shootDuration) : ''),
    sortedBy: ({ shootDuration, estimate }) => String(shootDuration || estimate),
    field: 'shootDuration',
    read: readDuration,
  },
}
