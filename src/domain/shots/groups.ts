import { listedName, taggingById } from '#domain/breakdown'
import { type Document, titleCase } from '#domain/document'
import type { Id } from '#domain/ids'
import { entityById, firstSheetOf, type ScheduleIndex } from '#domain/schedule'
import { type Shot, shotListsOf, shotsOfList } from '#domain/schedule/shots'

export interface NumberedShot {
  shot: Shot
  /** That of its scene and its own place there: "12.3". */
  number: string
  /** Where it can be moved: among the others of its scene. */
  sceneKey: Id
}

/** Shots that are looked at together. */
export interface ShotGroup {
  id: Id
  kind: 'scene' | 'day' | 'sheet' | 'lost'
  number: string
  /** A heading as it was written, or the name of a day. */
  name: string
  shots: readonly NumberedShot[]
}

/** A scene of a script as its shots are headed. */
export interface ShotScene {
  id: Id
  number: string
  text: string
}

const numbered = (shots: readonly Shot[], number: string, sceneKey: Id): NumberedShot[] =>
  shots.map((shot, index) => ({ shot, sceneKey, number: [number, index + 1].filter(Boolean).join('.') }))

/** Shots whose scene is no more stand in one group behind all others. */
export const lostShots = 'lost'

/** The scene in which what a shot covers stands now, as far as any of it is left. */
export const sceneCovered = ({ paragraphIds }: Shot, sceneOf: (paragraphId: Id) => Id | undefined): Id | undefined => {
  for (const id of paragraphIds) {
    const sceneId = sceneOf(id)
    if (sceneId !== undefined) return sceneId
  }
  return undefined
}

/** The shots of a script by its scenes, in their order; each scene is there, also without any. */
export function shotsByScene(
  document: Document,
  scenes: readonly ShotScene[],
  sceneOf: (paragraphId: Id) => Id | undefined,
): ShotGroup[] {
  const found = new Map<Id, Shot[]>(scenes.map(({ id }) => [id, []]))
  const lost: Shot[] = []
  for (const shot of shotListsOf(document).flatMap((list) => shotsOfList(document, list))) {
    const home = found.get(shot.sceneId) ?? found.get(sceneCovered(shot, sceneOf) ?? '') ?? lost
    home.push(shot)
  }
  const groups = scenes.map(({ id, number, text }): ShotGroup => {
    return { id, kind: 'scene', number, name: text.toUpperCase(), shots: numbered(found.get(id)!, number, id) }
  })
  if (lost.length === 0) return groups
  return [...groups, { id: lostShots, kind: 'lost', number: '', name: '', shots: numbered(lost, '', lostShots) }]
}

/** The shots of each scene of a schedule, by its sheet as it was first published. */
function shotsOfSheets(document: Document): ReadonlyMap<Id, readonly Shot[]> {
  const found = new Map<Id, Shot[]>()
  for (const list of shotListsOf(document)) {
    if (list.sheetId === undefined) continue
    const first = firstSheetOf(document, list.sheetId)
    found.set(first, [...(found.get(first) ?? []), ...shotsOfList(document, list)])
  }
  return found
}

export const shotsOfSheet = (document: Document, sheetId: Id): readonly Shot[] =>
  shotsOfSheets(document).get(firstSheetOf(document, sheetId)) ?? []

/** Each scene once, however many of these strips show a part of it. */
export const sheetsOfStrips = (document: Document, stripIds: readonly Id[]): Id[] => [
  ...new Set(stripIds.flatMap((id) => entityById(document, 'schedule/strip', id)?.sheetId ?? [])),
]

export interface ShotsOfBoard {
  days: readonly ShotGroup[]
  sheets: readonly ShotGroup[]
}

/** The shots of a schedule by the days of a board, and by its scenes. In a day they keep the numbers of their scenes. */
export function shotsOfBoard(document: Document, index: ScheduleIndex, boardId: Id): ShotsOfBoard {
  const board = index.boards[boardId]
  if (!board) return { days: [], sheets: [] }
  const shots = shotsOfSheets(document)
  const sheetIds = sheetsOfStrips(document, [
    ...board.dayIds.flatMap((id) => board.days[id]!.itemIds),
    ...board.unscheduledIds,
  ])
  const sheets = sheetIds.map((id): ShotGroup => {
    const number = index.scenes.facts[id]?.number ?? ''
    const first = firstSheetOf(document, id)
    return {
      id,
      kind: 'sheet',
      number,
      name: (entityById(document, 'schedule/sheet', id)?.heading ?? '').toUpperCase(),
      shots: numbered(shots.get(first) ?? [], number, first),
    }
  })
  const bySheet = new Map(sheets.map((sheet) => [sheet.id, sheet.shots]))
  const days = board.dayIds.map((id): ShotGroup => {
    const { number, itemIds } = board.days[id]!
    return {
      id,
      kind: 'day',
      number: String(number),
      name: entityById(document, 'schedule/day', id)?.title?.text.trim() ?? '',
      shots: sheetsOfStrips(document, itemIds).flatMap((sheetId) => bySheet.get(sheetId) ?? []),
    }
  })
  return { days, sheets }
}

/** Who is in a shot, by name; those who are no more are left out. */
export function castOfShot(document: Document, { cast }: Shot): string[] {
  const names = Object.keys(cast ?? {}).flatMap((id) => {
    const tagging = taggingById(document, id)
    const resource = entityById(document, 'production/resource', id)
    return tagging ? listedName(tagging) : resource && !resource.deleted ? titleCase(resource.content.text) : []
  })
  return [...new Set(names)]
}
