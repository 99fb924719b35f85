/*
 * Gathers what is shown of a scene or a strip into one set of texts. `stripTexts` starts from an
 * entry of the board, `sheetTexts` from the scene itself, and both hand what differs between them
 * to `textsOf`, which weighs typed fields against the script's heading. The formatters at the end
 * turn minutes into text and share no state.
 */
import { type Document, titleCase } from '#domain/document'
import type { Id } from '#domain/ids'
import { pageEighths } from '#domain/layout/page-length'
import type { DayEntry, StripEntry } from './board-index'
import { type Entity, entityById, type SceneFields, stripsOfSheet } from './entities'
import { estimateOf } from './estimate'
import { type Scenes, sceneField } from './scenes'
import { settingsOf } from './settings'
import type { ScenePart } from './split-scenes'

export const resourceName = (document: Document, id: Id | undefined): string | undefined =>
  entityById(document, 'production/resource', id)?.content.text

/** What a board, a list or a report says about a scene or one of its strips. */
export interface StripTexts extends Pick<SceneFields, 'scriptDay' | 'screenTime' | 'shots' | 'shootDuration'> {
  number: string
  episode?: number
  intExt: string
  set: string
  timeOfDay: string
  synopsis: string
  cast: string
  eighths: number
  /** Minutes that it may take, where nobody has said how long. */
  estimate: number
  omitted: boolean
  heading: string
  /** What its heading has where somebody typed something else. */
  scriptSays: Readonly<Partial<Record<'intExt' | 'timeOfDay', string>>>
}

interface Found extends Pick<StripTexts, 'number' | 'eighths' | 'estimate' | 'omitted'> {
  needed: Pick<StripEntry, 'cast' | 'mainSetId' | 'part'>
  sheet: Entity<'schedule/sheet'> | undefined
  strip?: Entity<'schedule/strip'>
}

/**
 * `needed` is taken out here because the rest of `Found` is spread into the result as it is.
 */
function textsOf(document: Document, scenes: Scenes, { needed, sheet, strip, ...found }: Found): StripTexts {
  const heading = scenes.facts[sheet?.id ?? '']?.heading
  const field = <F extends keyof SceneFields>(name: F) => sceneField(sheet, strip, name)
  // Where a scene is split, its part takes the place of the sheet, so that a strip shows its share
  // of the time and shots and not those of the whole scene.
  const measure = <F extends keyof ScenePart>(name: F) => sceneField(needed.part ?? sheet, strip, name)
  // A missing heading becomes an empty text. Upper case on both sides keeps a typed "int." from
  // counting as different from "INT.".
  const [intExt, timeOfDay] = [heading?.intExt, heading?.timeOfDay].map((said = '') => said.trim().toUpperCase())
  const own = { intExt: field('intExt')?.toUpperCase(), timeOfDay: field('timeOfDay')?.toUpperCase() }
  // What the script says, if it says something and the typed text differs: with "INT." in the
  // script, a typed "EXT." gives "INT.", while nothing typed gives undefined. A typed empty text
  // counts as different.
  const otherwise = (said: string | undefined, typed: string | undefined) =>
    said && typed !== undefined && typed.trim() !== said ? said : undefined
  const setName = resourceName(document, needed.mainSetId) ?? heading?.location.trim() ?? ''
  return {
    ...found,
    episode: sheet?.episode,
    intExt: own.intExt ?? intExt ?? '',
    set: titleCase(setName),
    timeOfDay: own.timeOfDay ?? timeOfDay ?? '',
    synopsis: field('synopsis') ?? '',
    cast: needed.cast.join(', '),
    scriptDay: field('scriptDay'),
    screenTime: measure('screenTime'),
    shots: measure('shots') ?? scenes.facts[sheet?.id ?? '']?.listedShots,
    shootDuration: measure('shootDuration'),
    heading: sheet?.heading ?? '',
    scriptSays: { intExt: otherwise(intExt, own.intExt), timeOfDay: otherwise(timeOfDay, own.timeOfDay) },
  }
}

/**
 * Number, eighths and estimate come ready from the entry; an entry without times has an estimate
 * of 0.
 */
export function stripTexts(document: Document, scenes: Scenes, entry: StripEntry, stripId: Id): StripTexts {
  const strip = entityById(document, 'schedule/strip', stripId)
  return textsOf(document, scenes, {
    needed: entry,
    number: entry.number,
    eighths: entry.eighths,
    estimate: entry.times?.estimate ?? 0,
    omitted: strip?.omitted === true,
    sheet: entityById(document, 'schedule/sheet', strip?.sheetId),
    strip,
  })
}

/** The same of a scene, as one of its versions has it. It is omitted where all its strips on the board are. */
export function sheetTexts(document: Document, scenes: Scenes, sheetId: Id, boardId?: Id): StripTexts | undefined {
  const sheet = entityById(document, 'schedule/sheet', sheetId)
  const facts = scenes.facts[sheetId]
  if (!sheet || !facts) return undefined
  const eighths = pageEighths(sheet.pageLines ?? 0)
  const { minutesPerPage } = settingsOf(document, entityById(document, 'schedule/board', boardId))
  // Without a board there are no strips to ask, and the scene's own mark decides.
  const strips = boardId === undefined ? [] : stripsOfSheet(document, boardId, sheetId)
  // The estimate goes by pages, so 12 eighths go in as 1.5. The check for at least one strip is
  // needed because `every` is true of an empty list, which would make a scene without strips
  // omitted.
  return textsOf(document, scenes, {
    needed: facts,
    number: facts.number,
    eighths,
    estimate: estimateOf(eighths / 8, minutesPerPage, sheet.complexity).minutes,
    omitted: sheet.omitted === true || (strips.length > 0 && strips.every(({ omitted }) => omitted)),
    sheet,
  })
}

/** Hours and minutes: 1:05. */
export const durationText = (minutes: number): string =>
  `${Math.trunc(minutes / 60)}:${String(Math.round(minutes) % 60).padStart(2, '0')}`

/** How long is worked on a day. */
export const workText = ({ shownMinutes, hasEstimates }: DayEntry): string =>
  `${hasEstimates ? '~' : ''}${durationText(shownMinutes)}`

/** Minutes after midnight as the clock shows them: 08:05. */
export const clockText = (minutes: number): string =>
  [Math.floor(minutes / 60) % 24, Math.round(minutes) % 60].map((part) => String(part).padStart(2, '0')).join(':')
