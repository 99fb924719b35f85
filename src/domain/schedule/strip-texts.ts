import type { Document } from '#domain/document'
import type { Id } from '#domain/ids'
import type { StripEntry } from './board-index'
import { entityById, type SceneFields } from './entities'
import { type Scenes, sceneField } from './scenes'

/** Every word with a capital, as names of places are shown that headings shout. */
export const titleCase = (text: string): string =>
  text.toLowerCase().replace(/(?<![\p{L}\p{N}'’])\p{L}/gu, (letter) => letter.toUpperCase())

export const resourceName = (document: Document, id: Id | undefined): string | undefined =>
  entityById(document, 'production/resource', id)?.content.text

/** What a board, a list or a report says about a strip. */
export interface StripTexts extends Pick<SceneFields, 'scriptDay' | 'screenTime' | 'shots' | 'shootDuration'> {
  number: string
  episode?: number | undefined
  intExt: string
  set: string
  timeOfDay: string
  synopsis: string
  cast: string
  eighths: number
  omitted: boolean
  heading: string
}

export function stripTexts(document: Document, scenes: Scenes, entry: StripEntry, stripId: Id): StripTexts {
  const strip = entityById(document, 'schedule/strip', stripId)
  const sheet = entityById(document, 'schedule/sheet', strip?.sheetId)
  const heading = scenes.facts[strip?.sheetId ?? '']?.heading
  const field = <F extends keyof SceneFields>(name: F) => sceneField(sheet, strip, name)
  const setName = resourceName(document, entry.mainSetId) ?? heading?.location.trim() ?? ''
  return {
    number: entry.number,
    episode: sheet?.episode,
    intExt: (field('intExt') ?? heading?.intExt ?? '').toUpperCase(),
    set: titleCase(setName),
    timeOfDay: (field('timeOfDay') ?? heading?.timeOfDay.trim() ?? '').toUpperCase(),
    synopsis: field('synopsis') ?? '',
    cast: entry.cast.join(', '),
    eighths: entry.eighths,
    scriptDay: field('scriptDay'),
    screenTime: field('screenTime'),
    shots: field('shots'),
    shootDuration: field('shootDuration'),
    omitted: strip?.omitted === true,
    heading: sheet?.heading ?? '',
  }
}

/** Hours and minutes: 1:05. */
export const durationText = (minutes: number): string =>
  `${Math.trunc(minutes / 60)}:${String(Math.round(minutes) % 60).padStart(2, '0')}`
