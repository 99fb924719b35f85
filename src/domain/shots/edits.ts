/*
 * Works out the operations that add, move, delete or change a shot; nothing is applied here, and
 * the document passed in is only read. Adding looks for the list of the script or scene first,
 * then for the shot's place in it, and makes a list where there is none. The field setters don't
 * look at the document at all. Taking somebody out of a shot sends undefined and not false, since
 * `castOfShot` goes by the keys of `cast` and not by their values.
 */
import { type Document, newParagraph, type Paragraph, textsOf } from '#domain/document'
import type { Id } from '#domain/ids'
import type { ParagraphOp } from '#domain/operations'
import { keyText } from '#domain/paths'
import { firstSheetOf } from '#domain/schedule'
import { listOfShot, type ShotList, shotListsOf, shotListsOrder, shotsOfList, shotsOrder } from '#domain/schedule/shots'

export interface NewShot {
  id: Id
  sceneId: Id
  /**
   * The first one decides where the shot goes among those of its scene. If there is none, or it is
   * the scene itself, the shot is for the whole scene.
   */
  paragraphIds: readonly Id[]
  /** Its notes begin with what these paragraphs say. */
  quotes?: boolean
  /** In a schedule: for which scene. */
  sheetId?: Id
}

const empty = { text: '' }

const inserted = (list: Pick<ShotList, 'id'>, after: Id | undefined, shot: Paragraph): ParagraphOp => [
  'insert-paragraphs-after',
  { orderPath: shotsOrder(list.id), ...(after !== undefined && { after }), paragraphs: [shot] },
]

/**
 * Without a sheet only a list that has none either will do. Otherwise both sheets are traced back
 * to their first one, so a scene that was published again keeps its list.
 */
const listFor = (document: Document, sheetId: Id | undefined): ShotList | undefined =>
  shotListsOf(document).find((list) =>
    sheetId === undefined
      ? list.sheetId === undefined
      : list.sheetId !== undefined && firstSheetOf(document, list.sheetId) === firstSheetOf(document, sheetId),
  )

/** Before which shot of its scene it comes, as the script goes on; one for the whole scene is its last. */
function nextInScript(document: Document, list: ShotList, { sceneId, paragraphIds: [first] }: NewShot): Id | undefined {
  if (first === undefined || first === sceneId) return undefined
  const places = new Map(document.order.map((id, place) => [id, place]))
  // A paragraph that isn't in the order counts as -1, so a shot that begins with one is never
  // taken for the next. Shots that begin at the same paragraph aren't either, so a new one comes
  // behind them.
  const placeOf = (id: Id | undefined) => places.get(id ?? '') ?? -1
  return shotsOfList(document, list).find(
    (shot) => shot.sceneId === sceneId && placeOf(shot.paragraphIds[0]) > placeOf(first),
  )?.id
}

/** A new shot; the first one brings its list along. */
export function addShot(document: Document, shot: NewShot): ParagraphOp[] {
  const { id, sceneId, paragraphIds, quotes, sheetId } = shot
  const texts = quotes ? paragraphIds.flatMap((each) => document.paragraphs[each] ?? []) : []
  const paragraph = newParagraph('production/shot', {
    withId: id,
    title: empty,
    content: {
      text: texts
        .flatMap(textsOf)
        .map(({ text }) => text)
        .join(' '),
    },
    movement: empty,
    equipment: empty,
    sceneId,
    paragraphIds,
  })
  const list = listFor(document, sheetId)
  if (list) {
    const next = nextInScript(document, list, shot)
    // In a list of `whole` and `music`, a shot that belongs before `music` goes after `whole`. If
    // the next shot is the first of the list, the index is -1 and no `after` is sent.
    const after = next === undefined ? list.shotIds.at(-1) : list.shotIds[list.shotIds.indexOf(next) - 1]
    return [inserted(list, after, paragraph)]
  }
  // It starts empty because the shot comes with the second operation, which needs the list to be
  // there already.
  const created = newParagraph('production/shot-list', {
    content: { text: 'Shot List' },
    shotIds: [],
    ...(sheetId !== undefined && { sheetId }),
  })
  const lastList = document.production?.['shotLists']?.at(-1)
  return [
    [
      'insert-paragraphs-after',
      { orderPath: shotListsOrder, ...(lastList !== undefined && { after: lastList }), paragraphs: [created] },
    ],
    inserted(created, undefined, paragraph),
  ]
}

/** Before or behind another shot of its scene. */
export function moveShot(document: Document, shotId: Id, side: 'before' | 'after', otherId: Id): ParagraphOp[] {
  const from = listOfShot(document, shotId)
  const to = listOfShot(document, otherId)
  if (!from || !to || shotId === otherId) return []
  // The moved shot is taken out before its neighbour is looked up. Moving `a` before `b` in `a b
  // c` would otherwise put `a` after itself; this way `b` is first, and no `toAfter` is sent.
  const stays = to.shotIds.filter((id) => id !== shotId)
  const toAfter = side === 'after' ? otherId : stays[stays.indexOf(otherId) - 1]
  return [
    [
      'paragraphs/move',
      {
        ids: [shotId],
        fromPath: shotsOrder(from.id),
        toPath: shotsOrder(to.id),
        ...(toAfter !== undefined && { toAfter }),
      },
    ],
  ]
}

/**
 * Gives no operations when the shot stands in no list or has no paragraph.
 */
export function deleteShot(document: Document, shotId: Id): ParagraphOp[] {
  const list = listOfShot(document, shotId)
  const shot = document.paragraphs[shotId]
  return list && shot ? [['remove-paragraphs-after', { orderPath: shotsOrder(list.id), paragraphs: [shot] }]] : []
}

export const setShotField = (shotId: Id, field: 'shotType' | 'angle' | 'sceneId', value: string | undefined) =>
  [['set-fields', { id: shotId, old: {}, new: { [field]: value } }]] satisfies ParagraphOp[]

/** One more, or less, is in the picture; whoever else is there stays as others left it. */
export const setInShot = (shotId: Id, castId: Id, isIn: boolean) =>
  [
    ['set-fields', { id: shotId, old: {}, new: { [keyText(['cast', castId])]: isIn || undefined } }],
  ] satisfies ParagraphOp[]
