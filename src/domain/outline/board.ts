import {
  type DocumentState,
  endsPart,
  mainOrder,
  type OrderPath,
  orderIds,
  type Paragraph,
  paragraphById,
  paragraphsOfOrder,
} from '#domain/document'
import type { Id } from '#domain/ids'

/** Every beat there is, in the order of the story as far as it has one. */
export const beatOrder: OrderPath = ['document', 'outline', 'beats']

export interface Act {
  /** Absent for beats that stand before the first act with a name. */
  name?: string
  beats: readonly Id[]
}

/**
 * The beats as they lie on the board. The script decides: a beat that begins at one of its paragraphs stands where that
 * paragraph does, every other one lies in the inbox. So both always agree, whoever changed which of them.
 */
export interface Board {
  inbox: readonly Id[]
  acts: readonly Act[]
}

/** Each beat of the script with the paragraph that it begins at. Where two name the same beat, the first one counts. */
export function beatStarts(state: DocumentState): ReadonlyMap<Id, Id> {
  const starts = new Map<Id, Id>()
  for (const { id, beatId } of paragraphsOfOrder(state, mainOrder))
    if (beatId && !starts.has(beatId) && paragraphById(state, beatId)) starts.set(beatId, id)
  return starts
}

/**
 * What a beat holds of the script: from the paragraph that it begins at up to the next beat. In a book it ends with its
 * chapter, since others may follow that have no beat.
 */
export function beatSection(state: DocumentState, beatId: Id): { ids: readonly Id[]; firstId: Id | undefined } {
  const starts = beatStarts(state)
  const firstId = starts.get(beatId)
  const first = paragraphById(state, firstId)
  if (!firstId || !first) return { ids: [], firstId }
  const order = orderIds(state)
  const others = new Set(starts.values())
  const from = order.indexOf(firstId)
  const next = order.findIndex(
    (id, index) => index > from && (others.has(id) || endsPart(first.kind, paragraphById(state, id)?.kind ?? '')),
  )
  return { ids: order.slice(from, next < 0 ? order.length : next), firstId }
}

/** The names of acts by the beat that begins each. An act outlives its first beat: the next one takes its name over. */
function actNames(state: DocumentState, isPlaced: (id: Id) => boolean): Map<Id, string> {
  const names = new Map<Id, string>()
  let orphaned: string | undefined
  for (const { id, act } of paragraphsOfOrder(state, beatOrder))
    if (isPlaced(id)) {
      const name = act ?? orphaned
      if (name) names.set(id, name)
      orphaned = undefined
    } else orphaned = act ?? orphaned
  return names
}

/** The beats in acts: one that carries an act's name begins the next. */
export function groupIntoActs<Beat extends Pick<Paragraph, 'act'>>(beats: readonly Beat[]): Beat[][] {
  const acts: Beat[][] = []
  for (const beat of beats)
    if (beat.act || !acts.length) acts.push([beat])
    else acts.at(-1)!.push(beat)
  return acts
}

/** `inScript`: the beats of the script in their order, for whoever knows them already. */
export function readBoard(state: DocumentState, inScript: Iterable<Id> = beatStarts(state).keys()): Board {
  const placed = new Set(inScript)
  const names = actNames(state, (id) => placed.has(id))
  const beats = [...placed].map((id) => ({ id, act: names.get(id) ?? paragraphById(state, id)?.act }))
  return {
    inbox: [...new Set(orderIds(state, beatOrder))].filter((id) => !placed.has(id) && paragraphById(state, id)),
    acts: groupIntoActs(beats).map((act) => ({ name: act[0]?.act, beats: act.map(({ id }) => id) })),
  }
}

/** The beats of the story in its order. */
export const placedBeats = ({ acts }: Board): Id[] => acts.flatMap(({ beats }) => beats)

/** All beats: first those that have no place yet, then the story. */
export const allBeats = (board: Board): Id[] => [...board.inbox, ...placedBeats(board)]
