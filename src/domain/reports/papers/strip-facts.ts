import type { Id } from '#domain/ids'
import { entityById, type StripEntry, type StripTexts, stripTexts } from '#domain/schedule'
import { hasSeveralScripts, type PaperBoard, type PaperSource, sceneName } from '../paper-source'

/** What the reports say about a strip. */
export interface StripFacts extends StripTexts {
  id: Id
  sheetId: Id
  dayId?: Id
  /** Its number, and the episode where there are several. */
  name: string
  /** INT. KITCHEN - DAY */
  sceneHeading: string
  /** Which script it is of, where the schedule has several. */
  script?: string
  /** When it is shot, as on the call sheet: behind the way to its set. */
  start?: number
  travel: number
  setup: number
  address?: string
}

const joined = (parts: readonly (string | undefined)[], between: string) =>
  parts.filter((part) => part?.trim()).join(between)

function scriptOf(
  { document, scripts, language }: PaperSource,
  { board }: PaperBoard,
  sheetId: Id,
): string | undefined {
  if (!hasSeveralScripts(board)) return undefined
  const versions = Object.entries(board.scriptVersions ?? {})
  const [scriptId = ''] =
    versions.find(([, id]) => entityById(document, 'schedule/script-version', id)?.sheetIds.includes(sheetId)) ?? []
  const { title, episode } = scripts[scriptId] ?? {}
  const number = entityById(document, 'schedule/sheet', sheetId)?.episode ?? episode
  return joined([title, number === undefined ? undefined : language.say('Episode %1', number)], ' · ') || undefined
}

export function stripFacts(source: PaperSource, place: PaperBoard, id: Id, entry: StripEntry): StripFacts {
  const { document, index } = source
  const texts = stripTexts(document, index.scenes, entry, id)
  const sheetId = entityById(document, 'schedule/strip', id)?.sheetId ?? ''
  const set = entityById(document, 'production/resource', entry.mainSetId)
  const { start, travel = 0, setup = 0 } = entry.times ?? {}
  const prefix = texts.intExt.replace(/\b(INT|EXT)\b\.?/g, '$1.')
  return {
    ...texts,
    id,
    sheetId,
    dayId: entry.dayId,
    name: sceneName(source.language, place.board, texts),
    sceneHeading: joined([joined([prefix, texts.set], ' '), texts.timeOfDay], ' - ').toUpperCase(),
    script: scriptOf(source, place, sheetId),
    start: start === undefined ? undefined : start + travel,
    travel,
    setup,
    address: set?.deleted ? undefined : set?.address?.trim() || undefined,
  }
}
