import { type Id, newId } from '#domain/ids'
import { type Act, firstAct } from './acts'
import { allBeats, type Board } from './board'

/** Where on the board a beat goes. */
export type BeatPlace =
  | { afterId: Id }
  /** In front of the first beat of an act it begins that act. */
  | { beforeId: Id }
  | { inbox: true }
  /** It begins an act of its own, behind the one that holds the other beat, or behind all. */
  | { newAct: string; afterId?: Id }
  /** The end of the story. */
  | { end: true }

const without = (ids: readonly Id[], id: Id) => ids.filter((each) => each !== id)

function beside(ids: readonly Id[], id: Id, place: { afterId: Id } | { beforeId: Id }): readonly Id[] {
  const index = 'afterId' in place ? ids.indexOf(place.afterId) + 1 : ids.indexOf(place.beforeId)
  return ids.toSpliced(index, 0, id)
}

/** The board without this beat; an act that is left without any is gone. */
export const takeBeat = ({ inbox, acts }: Board, id: Id): Board => ({
  inbox: without(inbox, id),
  acts: acts.map((act) => ({ ...act, beats: without(act.beats, id) })).filter(({ beats }) => beats.length > 0),
})

/** The board with an act that begins at this beat; nothing where one does already. */
export function beginAct({ inbox, acts }: Board, id: Id, name: string): Board | undefined {
  const index = acts.findIndex(({ beats }) => beats.includes(id))
  const act = acts[index]
  const place = act?.beats.indexOf(id)
  if (!act || !place) return undefined
  const parts = [
    { ...act, beats: act.beats.slice(0, place) },
    { id: newId(), name, beats: act.beats.slice(place) },
  ]
  return { inbox, acts: acts.toSpliced(index, 1, ...parts) }
}

/** The board with a beat at this place, wherever it was before. An act without beats is gone. */
export function putBeat(board: Board, id: Id, place: BeatPlace): Board {
  const inbox = without(board.inbox, id)
  const acts = board.acts.map((act): Act => ({ ...act, beats: without(act.beats, id) }))
  const done = (next: Partial<Board>): Board => {
    const { acts: all, ...rest } = { inbox, acts, ...next }
    return { ...rest, acts: all.filter(({ beats }) => beats.length > 0) }
  }
  if ('inbox' in place) return done({ inbox: [...inbox, id] })
  if ('newAct' in place) {
    const neighbour = place.afterId
    const index = neighbour === undefined ? -1 : acts.findIndex(({ beats }) => beats.includes(neighbour))
    const act = { id: newId(), name: place.newAct, beats: [id] }
    return done({ acts: acts.toSpliced(index < 0 ? acts.length : index + 1, 0, act) })
  }
  if ('end' in place) {
    const last = acts.findLast(({ beats }) => beats.length > 0) ?? acts.at(-1) ?? { id: firstAct, beats: [] }
    return done({ acts: [...acts.filter((act) => act !== last), { ...last, beats: [...last.beats, id] }] })
  }
  const neighbour = 'afterId' in place ? place.afterId : place.beforeId
  if (neighbour === id) return board
  const known = allBeats(board)
  // A colleague may have deleted it since.
  if (!known.includes(neighbour)) return known.includes(id) ? board : putBeat(board, id, { end: true })
  if (inbox.includes(neighbour)) return done({ inbox: beside(inbox, id, place) })
  return done({
    acts: acts.map((act) => (act.beats.includes(neighbour) ? { ...act, beats: beside(act.beats, id, place) } : act)),
  })
}

export type Direction = 'up' | 'down' | 'left' | 'right'

/** Where a beat comes to lie that is pushed one step over the board; nothing at its edge. */
export function placeBeside(board: Board, id: Id, direction: Direction): BeatPlace | undefined {
  const columns = [board.inbox, ...board.acts.map(({ beats }) => beats)]
  const column = columns.findIndex((beats) => beats.includes(id))
  const beats = columns[column]
  if (!beats) return undefined
  const row = beats.indexOf(id)
  const back = direction === 'up' || direction === 'left'
  const goesOn = direction === 'up' || direction === 'down'
  const neighbour = goesOn ? beats[row + (back ? -1 : 1)] : undefined
  if (neighbour) return back ? { beforeId: neighbour } : { afterId: neighbour }
  // Up and down lead through the story: no act ends by that, and no scene leaves the script.
  if (goesOn && column > 0 && (beats.length === 1 || column + (back ? -1 : 1) === 0)) return undefined
  const next = columns[column + (back ? -1 : 1)]
  if (!next) return column === 0 && !back ? { end: true } : undefined
  const [first, last] = [next[0], next.at(-1)]
  if (!first || !last) return { inbox: true }
  // Whoever goes sideways comes last: so those that are sent one after the other keep their order.
  return direction === 'down' ? { beforeId: first } : { afterId: last }
}

/** The card beside this one, for the arrow keys. */
export function beatBeside(board: Board, id: Id, direction: Direction): Id | undefined {
  const columns = [board.inbox, ...board.acts.map(({ beats }) => beats)].filter((beats) => beats.length > 0)
  const column = columns.findIndex((beats) => beats.includes(id))
  const row = columns[column]?.indexOf(id) ?? 0
  if (direction === 'up' || direction === 'down') return columns[column]?.[row + (direction === 'up' ? -1 : 1)]
  const next = columns[column + (direction === 'left' ? -1 : 1)]
  return next?.[Math.min(row, next.length - 1)]
}
