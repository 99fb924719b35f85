import type { StripColumn, StripTexts } from '#domain/schedule'
import { readCount, readDuration, readLength, readScreenTime, readText } from '../readers'
import { type TypedField, typedField } from '../typed-field'
import type { ViewColumn } from '../views/types'

interface Column extends ViewColumn {
  /** In pixels; `least`: as narrow as it may get by itself. */
  width?: number
  least?: number
  /** Takes what room there is. */
  grows?: true
  /** Says where a scene plays; a day writes its name over it. */
  isPlace?: true
  /** Left free for what a day comes to, by its name and its date. */
  isSum?: true
  /** Where that isn't what is shown. */
  sortedBy?: (texts: StripTexts) => string
  /** Where it can be written in. */
  typed?: TypedField
  written?: true
}

/** What a strip says, from the left; its number stands before. */
export const columns: Readonly<Partial<Record<StripColumn, Column>>> = {
  episode: {
    width: 32,
    isPlace: true,
    label: (translate) => translate('schedule.column-episode', 'Ep.'),
    when: (subscribe) => subscribe('scheduled-scripts').length > 1,
    fewValues: true,
  },
  intExt: {
    width: 40,
    isPlace: true,
    label: (translate) => translate('schedule.column-int-ext', 'I/E'),
    fewValues: true,
    typed: typedField('intExt', readText),
    written: true,
  },
  set: {
    width: 124,
    grows: true,
    isPlace: true,
    label: (translate) => translate('schedule.column-set', 'Set'),
    written: true,
  },
  timeOfDay: {
    width: 96,
    label: (translate) => translate('schedule.column-time-of-day', 'D/N'),
    fewValues: true,
    typed: typedField('timeOfDay', readText),
    written: true,
  },
  scriptDay: {
    label: (translate) => translate('schedule.script-day', 'Script day'),
    optional: true,
    fewValues: true,
    typed: typedField('scriptDay', readText),
    written: true,
  },
  synopsis: {
    width: 240,
    least: 40,
    grows: true,
    label: (translate) => translate('schedule.column-synopsis', 'Synopsis'),
    typed: typedField('synopsis', readText),
    written: true,
  },
  cast: {
    width: 104,
    least: 48,
    grows: true,
    isSum: true,
    label: (translate) => translate('schedule.column-cast', 'Cast'),
  },
  shots: {
    width: 48,
    isSum: true,
    label: (translate) => translate('schedule.shots', 'Shots'),
    optional: true,
    typed: typedField('shots', readCount),
  },
  pages: {
    width: 52,
    isSum: true,
    label: (translate) => translate('schedule.column-pages', 'Pages'),
    sortedBy: ({ eighths }) => String(eighths),
    typed: typedField('pageLines', readLength),
  },
  screenTime: {
    isSum: true,
    label: (translate) => translate('schedule.screen-time', 'Screen time'),
    optional: true,
    typed: typedField('screenTime', readScreenTime),
  },
  time: {
    isSum: true,
    label: (translate) => translate('schedule.column-time', 'Est. time'),
    sortedBy: ({ shootDuration, estimate }) => String(shootDuration || estimate),
    typed: typedField('shootDuration', readDuration),
  },
}
