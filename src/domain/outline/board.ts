import { type DocumentState, orderIds, paragraphById } from '#domain/document'
import type { Id } from '#domain/ids'
import { type Act, actsOf } from './acts'
import { beatOrder, beatStarts } from './beat-starts'

/**
 * The beats as they lie on the board. The script decides: a beat that begins at one of its paragraphs stands where that
 * paragraph does, every other one lies in the inbox. So both always agree, whoever changed which of them.
 */
export interface Board {
  inbox: readonly Id[]
  acts: readonly Act[]
}

/** `inScript`: the beats of the script in their order, for whoever knows them already. */
export function readBoard(state: DocumentState, inScript: Iterable<Id> = beatStarts(state).keys()): Board {
  const placed = new Set(inScript)
  return {
    inbox: [...new Set(orderIds(state, beatOrder))].filter((id) => !placed.has(id) && paragraphById(state, id)),
    acts: actsOf(state, [...placed]),
  }
}

/** The beats of the story in its order. */
export const placedBeats = ({ acts }: Board): Id[] => acts.flatMap(({ beats }) => beats)

/** All beats: first those that have no place yet, then the story. */
export const allBeats = (board: Board): Id[] => [...board.inbox, ...placedBeats(board)]

/** What acts are called on paper. Those without a name are counted, in the word of the others: there may be episodes. */
export function actTitles(acts: readonly Act[], usual = 'Act'): string[] {
  const word = acts.map(({ name }) => name?.match(/^(\D+) \d+$/)?.[1]).find(Boolean) ?? usual
  return acts.map(({ name }, index) => (!name ? `${word} ${index + 1}` : /^\d+$/.test(name) ? `${word} ${name}` : name))
}

/** As files tell it: the first beat of an act bears its name. What stands before all others needs none. */
export function namedBeginnings(acts: readonly Act[]): ReadonlyMap<Id, string> {
  const titles = actTitles(acts)
  return new Map(
    acts.flatMap(({ name, beats }, index) => (name || index > 0 ? [[beats[0]!, name ?? titles[index]!] as const] : [])),
  )
}
