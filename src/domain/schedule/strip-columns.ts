/*
 * Turns the texts of a strip into what its columns show, one function per column, and derives the
 * column names from that table, so a new entry there becomes a valid name at once.
 */
import { durationText, type StripTexts } from './strip-texts'

/** Pages in eighths, which the trade never reduces: 1 4/8. */
export const eighthsText = (eighths: number) =>
  [Math.floor(eighths / 8) || '', eighths % 8 ? `${eighths % 8}/8` : ''].filter(Boolean).join(' ')

/** What a strip or a scene says in each column. */
export const stripColumns = {
  number: ({ number }) => number,
  episode: ({ episode }) => String(episode ?? ''),
  intExt: ({ intExt }) => intExt,
  set: ({ set }) => set,
  timeOfDay: ({ timeOfDay }) => timeOfDay,
  scriptDay: ({ scriptDay }) => scriptDay ?? '',
  synopsis: ({ synopsis }) => synopsis,
  cast: ({ cast }) => cast,
  shots: ({ shots }) => (shots ? String(shots) : ''),
  pages: ({ eighths }) => eighthsText(eighths),
  screenTime: ({ screenTime }) => (screenTime ? durationText(screenTime) : ''),
  time: ({ shootDuration }) => (shootDuration ? durationText(shootDuration) : ''),
} satisfies Record<string, (texts: StripTexts) => string>

export type StripColumn = keyof typeof stripColumns

/**
 * Own keys only, since names such as `toString` are inherited by the table and would pass with
 * `in`.
 */
export const isStripColumn = (column: string): column is StripColumn => Object.hasOwn(stripColumns, column)
