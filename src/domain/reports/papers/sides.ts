import type { Document } from '#domain/document'
import type { Id } from '#domain/ids'
import { papers, type Sheet } from '#domain/layout'
import { entitiesOf, entityById, scheduleIndex } from '#domain/schedule'
import { layOutPages } from '../pages'
import { dayLabel, type PaperLanguage } from '../paper-language'
import { sceneName, unitName } from '../paper-source'
import { words } from './ink'

/** What a day needs of one published version of a script. */
export interface ScriptSides {
  scriptId: Id
  versionId: Id
  sceneIds: readonly Id[]
  /** What they are called, for those who have to do without their pages. */
  scenes: readonly string[]
  /** "Day 2 of 12  Mon, Jan 4, 2027": pages that lie about tell whose day they are of. */
  day?: string
}

/** It stands on one line above the pages. */
export const longestDayName = 200

/** The scenes that are shot on a day, by their scripts. What was omitted, or made in the schedule, is on no page. */
export function sidesOfDay(
  document: Document,
  dayId: Id,
  language: PaperLanguage,
  index = scheduleIndex(document),
): ScriptSides[] {
  const day = Object.values(index.boards).flatMap(({ days }) => days[dayId] ?? [])[0]
  const board = entityById(document, 'schedule/board', day?.boardId)
  const shot = new Set(
    entitiesOf(document, 'schedule/strip', day?.itemIds).flatMap(({ sheetId, omitted }) => (omitted ? [] : sheetId)),
  )
  const unit = day && unitName({ document, index, language }, day.boardId, day.date)
  const names = day && [dayLabel(language, day), day.date && language.date(day.date), unit]
  const label = names?.filter(Boolean).join('  ').slice(0, longestDayName)
  return entitiesOf(document, 'schedule/script-version', document.production?.['scriptVersions']).flatMap(
    ({ id: versionId, scriptId, sheetIds }) => {
      const printed = entitiesOf(
        document,
        'schedule/sheet',
        sheetIds.filter((id) => shot.has(id)),
      ).flatMap(({ id, sceneId, episode }) => (sceneId === undefined ? [] : [{ id, sceneId, episode }]))
      const nameOf = ({ id, episode }: (typeof printed)[number]) =>
        sceneName(language, board, { number: index.scenes.facts[id]?.number ?? '', episode })
      const [sceneIds, scenes] = [printed.map(({ sceneId }) => sceneId), printed.map(nameOf)]
      return printed.length > 0 ? [{ scriptId, versionId, sceneIds, scenes, day: label }] : []
    },
  )
}

/** A page of its own before the others, where scenes of the day have none. */
export function missingSides({ say }: PaperLanguage, scenes: readonly string[], day?: string): Sheet[] {
  if (scenes.length === 0) return []
  const why = say('Their script was deleted, or whoever made these pages may not read it.')
  const said = [day, say('Scenes without pages here: %1', scenes.join(', ')), why].filter(Boolean)
  const content = words(said.join('\n'), { size: 12, leading: 18 })
  const margins = { top: 72, right: 72, bottom: 72, left: 72 }
  return [...layOutPages([{ ...papers.letter, margins, content }]).sheets]
}
