import { type DocumentState, mainOrder, type Paragraph, paragraphById, paragraphsOfOrder } from '#domain/document'
import { equal } from '#domain/equal'
import { type Id, idMadeOf } from '#domain/ids'
import { applyOps, completeOps, opOrderPath, opParagraphIds, type ParagraphOp, samePath } from '#domain/operations'
import { keyText } from '#domain/paths'
import { beatOrder, beatStarts } from './beat-starts'

/*
 * Each beat says which act it belongs to, and acts have their names apart from them: so an act outlives all that go, and
 * whoever is moved takes nothing along. Where a beat stands is the script's to say. Writers who move scenes at once may
 * leave one far from the others of its act; then it belongs where it stands.
 */

declare module '#domain/document/types' {
  interface Paragraph {
    /** Of beats. Older ones don't have it; there the first beat of each act bears the name, as `act`. */
    actId?: Id
  }
  interface Document {
    actNames?: Readonly<Record<Id, string | undefined>>
  }
}

export interface Act {
  id: Id
  /** Absent as long as nobody gave it one. */
  name?: string
  beats: readonly Id[]
}

/** Two who plan the same story at once begin the same act. */
export const firstAct = idMadeOf('first act')

/** The beats that begin an act in an older document. An act outlives its first beat: the next one takes its name over. */
function begunActs(state: DocumentState, placed: ReadonlySet<Id>): Map<Id, string> {
  const begun = new Map<Id, string>()
  const begin = (id: Id, name: string | undefined) => {
    if (name && paragraphById(state, id)?.actId === undefined) begun.set(id, name)
  }
  for (const id of placed) begin(id, paragraphById(state, id)?.act)
  let orphaned: string | undefined
  for (const { id, act } of paragraphsOfOrder(state, beatOrder))
    if (placed.has(id)) {
      begin(id, act ?? orphaned)
      orphaned = undefined
    } else orphaned = act ?? orphaned
  return begun
}

/** Beats that stand together and belong to the same act. */
interface Run {
  act: Id | undefined
  beats: readonly Id[]
  /** How many of them say where the act is: whoever was just moved doesn't. */
  weight: number
}

function joined(runs: readonly Run[]): Run[] {
  const all: Run[] = []
  for (const run of runs) {
    const last = all.at(-1)
    if (!last || last.act !== run.act) all.push(run)
    else all.splice(-1, 1, { ...run, beats: [...last.beats, ...run.beats], weight: last.weight + run.weight })
  }
  return all
}

/**
 * An act is one piece of the story. Where it isn't, the fewest give way: first those that stand in the midst of another
 * act. They belong to what they stand behind.
 */
function inOnePiece(story: readonly Run[]): Run[] {
  let runs = joined(story)
  for (;;) {
    const pieces = new Map<Id | undefined, number>()
    for (const { act } of runs) pieces.set(act, (pieces.get(act) ?? 0) + 1)
    const isInside = (index: number) => index > 0 && runs[index - 1]!.act === runs[index + 1]?.act
    const rank = (index: number) => {
      const { act, weight } = runs[index]!
      return act === undefined ? -1 : weight + (isInside(index) ? 0 : 0.5)
    }
    const loose = runs.flatMap(({ act }, index) =>
      act === undefined || pieces.get(act)! > 1 || isInside(index) ? [index] : [],
    )
    if (runs.length < 2 || loose.length === 0) return runs
    const index = loose.reduce((least, other) => (rank(other) <= rank(least) ? other : least))
    const { act } = (runs[index - 1] ?? runs[index + 1])!
    runs = joined(runs.with(index, { ...runs[index]!, act }))
  }
}

const run = (id: Id, act: Id | undefined, weight = 1): Run => ({ act, beats: [id], weight })

/** What the beats of the story say of their acts. In older documents one that begins none belongs to the last one. */
function statedActs(state: DocumentState, placed: readonly Id[], begun: ReadonlyMap<Id, string>): Run[] {
  let act = firstAct
  return placed.map((id) => {
    act = paragraphById(state, id)?.actId ?? (begun.has(id) ? id : act)
    return run(id, act)
  })
}

/** The acts of a story that tells these beats. */
export function actsOf(state: DocumentState, placed: readonly Id[]): Act[] {
  const begun = begunActs(state, new Set(placed))
  const names = state.document?.actNames ?? {}
  return inOnePiece(statedActs(state, placed, begun)).map(({ act: id = firstAct, beats }): Act => {
    const name = names[id] ?? begun.get(id)
    return { id, ...(name && { name }), beats }
  })
}

const actsByBeat = (acts: readonly Act[]): ReadonlyMap<Id, Id> =>
  new Map(acts.flatMap(({ id, beats }) => beats.map((beat) => [beat, id] as const)))

const toldBeats = (state: DocumentState): Id[] => [...beatStarts(state).keys()]

/** Names that only count the acts go on counting where others came or went before them. */
function counted(acts: readonly Act[], before: readonly Act[]): Act[] {
  const places = new Map(before.map(({ id }, index) => [id, index]))
  return acts.map((act, index) => {
    const place = places.get(act.id)
    const [, word, number] = act.name?.match(/^(\D+) (\d+)$/) ?? []
    const counts = place !== undefined && act.name === before[place]!.name && Number(number) === place + 1
    return counts ? { ...act, name: `${word} ${index + 1}` } : act
  })
}

/**
 * Writes down which beats belong to which acts, and what these are called. `before`: as it was. What only says so again,
 * such as in an older document, gives way to whatever others decide at the same time, and is nothing to take back.
 */
export function actOps(
  state: DocumentState,
  acts: readonly Act[],
  before: readonly Act[] = actsOf(state, toldBeats(state)),
): ParagraphOp[] {
  const beats = paragraphsOfOrder(state, beatOrder)
  const shown = new Set(beats.map(({ id }) => id))
  // A copy that shows no beats has no say in this.
  const own = counted(acts, before).filter((act) => act.beats.some((id) => shown.has(id) || !paragraphById(state, id)))
  const [now, former] = [actsByBeat(own), actsByBeat(before)]
  const names = state.document?.actNames ?? {}
  const formerNames = new Map(before.map(({ id, name }) => [id, name]))
  const again = { givesWay: true, noUndo: true }
  const setOps = (old: object, next: object, how: object = {}) =>
    equal(old, next) ? [] : [['set-fields', { ...how, old, new: next }] as ParagraphOp]
  return [
    ...own.flatMap(({ id, name }): ParagraphOp[] => {
      if (names[id] === name) return []
      const named = (value: string | undefined) => ({ [keyText(['actNames', id])]: value })
      const told = names[id] ?? formerNames.get(id)
      return [...setOps(named(names[id]), named(told), again), ...setOps(named(told), named(name))]
    }),
    ...beats.flatMap(({ id, actId, act }): ParagraphOp[] => {
      const next = now.get(id) ?? actId ?? former.get(id)
      if (next === actId && act === undefined) return []
      const told = former.get(id) ?? actId
      return [
        ...setOps({ actId, act }, { actId: told, act: undefined }, { id, ...again }),
        ...setOps({ actId: told }, { actId: next }, { id }),
      ]
    }),
  ]
}

const inserts = ([kind, params]: ParagraphOp): readonly Paragraph[] => {
  if (kind === 'split' || kind === 'merge') return [params.secondParagraph]
  return kind === 'insert-paragraphs-after' || kind === 'remove-paragraphs-after' ? params.paragraphs : []
}

/** Whether the script may tell its beats in another order after this. */
function movesBeats(state: DocumentState, op: ParagraphOp): boolean {
  const [kind, params] = op
  if (kind === 'set-fields') return 'beatId' in params.new
  if (kind === 'paragraphs/move') return params.ids.some((id) => paragraphById(state, id)?.beatId)
  return samePath(opOrderPath(op), mainOrder) && inserts(op).some(({ beatId }) => beatId)
}

/**
 * Whose the acts are after an edit, whatever it does to scenes: those that it moves belong to the act that they come
 * into, and all others stay in theirs.
 */
export function keepActsOps(state: DocumentState, ops: readonly ParagraphOp[]): ParagraphOp[] {
  const moving = ops.filter((op) => movesBeats(state, op))
  if (moving.length === 0) return []
  const after = applyOps(state, ops)
  const starts = beatStarts(after)
  const [told, placed] = [toldBeats(state), [...starts.keys()]]
  if (equal(told, placed)) return []
  const before = actsOf(state, told)
  const former = actsByBeat(before)
  const moved = opParagraphIds(moving)
  const begun = begunActs(after, new Set(placed))
  const story = statedActs(after, placed, begun).map(({ act }, index): Run => {
    const id = placed[index]!
    const [old, now] = [paragraphById(state, id), paragraphById(after, id)]
    // Where the edit itself says which act it is, that counts.
    if (!old || old.actId !== now?.actId || old.act !== now?.act) return run(id, act)
    const isLoose = !former.has(id) || moved.has(starts.get(id)!)
    return run(id, former.get(id) ?? old.actId, isLoose ? 0 : 1)
  })
  const names = new Map([...before.map(({ id, name }) => [id, name] as const), ...begun])
  const acts = inOnePiece(story).map(({ act: id = firstAct, beats }): Act => {
    const name = after.document?.actNames?.[id] ?? names.get(id)
    return { id, ...(name && { name }), beats }
  })
  return completeOps(after, actOps(after, acts, before))
}
