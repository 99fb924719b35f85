/*
 * Holds the acts that the board reads from a document against plain lists of beat ids that are
 * changed alongside by simple rules. A story is built from a short text, edits are made as lists
 * of operations, and the acts read afterwards must match the lists. Fixed cases come first, then
 * seeded random edits with undo, then two writers who start from the same story. Those two are
 * brought together both by operations and by a merge of their documents.
 */
import { expect, test } from 'vitest'
import { type Choose, pick, seededChoices } from '#domain/choices'
import { type DocumentState, orderIds, type Paragraph } from '#domain/document'
import { mergeDocuments } from '#domain/merge'
import { applyOps, completeOps, followServer, invertOps, type ParagraphOp } from '#domain/operations'
import { acceptOps } from '#domain/operations/simulation/server'
import { sameDocument } from '#domain/operations/simulation/sound'
import {
  actOps,
  type BeatPlace,
  beatSection,
  beginAct,
  deleteBeatOps,
  joinActOps,
  keepActsOps,
  newBeat,
  placeBeatOps,
  readBoard,
} from '.'

/** "A B C / D E F / G H", each beat with a scene, as older documents have it or as they are written now. */
function story(text: string, isOld: boolean): DocumentState {
  const acts = text.split(' / ').map((act) => act.split(' '))
  // Here the first beat of each act but the first bears the act's name: in "A B C / D E F / G H",
  // D has "Act 2" and G "Act 3". The first act has no name.
  const beats = acts.flatMap((ids, index) =>
    ids.map(
      (id, place): Paragraph => ({
        ...newBeat({ withId: id, title: { text: id } }),
        ...(place === 0 && index > 0 && { act: `Act ${index + 1}` }),
      }),
    ),
  )
  const script = beats.flatMap(({ id }): Paragraph[] => [
    { id: `scene ${id}`, kind: 'scene', content: { text: id }, beatId: id },
    { id: `text ${id}`, kind: 'action', content: { text: id } },
  ])
  const document = {
    paragraphs: Object.fromEntries([...script, ...beats].map((paragraph) => [paragraph.id, paragraph])),
    order: script.map(({ id }) => id),
    outline: { beats: beats.map(({ id }) => id) },
  }
  // The newer form comes from reading the older one and writing its acts down, which gives each
  // beat an `actId` and clears `act`.
  return isOld ? { document } : applyOps({ document }, actOps({ document }, readBoard({ document }).acts))
}

type Acts = readonly (readonly string[])[]
const shown = (acts: Acts) => acts.map((beats) => beats.join(' ')).join(' / ')
const actsIn = (state: DocumentState): Acts => readBoard(state).acts.map(({ beats }) => beats)

/** An edit as the page makes it: whatever moves scenes, acts follow. */
const edited = (state: DocumentState, ops: readonly ParagraphOp[]): ParagraphOp[] => {
  // `keepActsOps` applies these operations to see where the scenes end up, so they have to be
  // complete first, and what it returns goes behind them.
  const complete = completeOps(state, ops)
  return [...complete, ...keepActsOps(state, complete)]
}

/** The scene is dropped behind that of another beat, in "Contents". */
const dropOps = (state: DocumentState, id: string, target: string): ParagraphOp[] => [
  ...joinActOps(state, beatSection(state, id).ids, `scene ${target}`, 'after'),
  ['paragraphs/move', { ids: beatSection(state, id).ids, toAfter: beatSection(state, target).ids.at(-1)! }],
]

/** The text is cut and comes back behind another beat's. */
function pasteOps(state: DocumentState, id: string, target: string): ParagraphOp[][] {
  // Taken before the cut, so the scene comes back with the `beatId` that ties it to its beat.
  const paragraphs = beatSection(state, id).ids.map((each) => state.document!.paragraphs[each]!)
  const after = beatSection(state, target).ids.at(-1)!
  return [[['remove-paragraphs-after', { paragraphs }]], [['insert-paragraphs-after', { after, paragraphs }]]]
}

test.each([
  ['G', 'B', 'A B G C / D E F / H'],
  ['D', 'A', 'A D B C / E F / G H'],
  ['C', 'H', 'A B / D E F / G H C'],
  ['H', 'F', 'A B C / D E F H / G'],
])('the scene of %s that is dropped behind that of %s joins its act: %s', (id, target, acts) => {
  for (const isOld of [true, false]) {
    const state = story('A B C / D E F / G H', isOld)
    const dropped = applyOps(state, edited(state, dropOps(state, id, target)))
    expect(shown(actsIn(dropped))).toBe(acts)
    const names = readBoard(dropped).acts.map(({ name }) => name)
    // The names stay with their acts even where D, which bears "Act 2" in the older form, moves
    // away.
    expect(names).toEqual([undefined, 'Act 2', 'Act 3'])
  }
})

/** Acts as people think of them: lists of beats. */
const takenOut = (acts: Acts, id: string): Acts => acts.map((beats) => beats.filter((other) => other !== id))
/**
 * An act that loses its last beat stays as an empty list here, so that the indexes of the others
 * hold; the caller filters it out.
 */
const putBehind = (acts: Acts, id: string, target: string): Acts =>
  takenOut(acts, id).map((beats) => beats.flatMap((other) => (other === target ? [target, id] : [other])))
const isFilled = (beats: readonly string[]) => beats.length > 0

/** Text goes by its place alone: between two acts it stays in its own if that is one of them. */
function pasted(acts: Acts, id: string, target: string): Acts {
  const own = takenOut(acts, id).findIndex((_beats, index) => acts[index]!.includes(id))
  const left = takenOut(acts, id)
  const there = left.findIndex((beats) => beats.includes(target))
  const isBetween = left[there]!.at(-1) === target
  const next = left.findIndex((beats, index) => index > there && isFilled(beats))
  // The act had only this beat and comes back as an act of its own behind the target's. With A / B
  // / C D, A pasted behind B gives B / A / C D: taking out the empty list before it has already
  // moved B one place down.
  if (isBetween && own !== there && !isFilled(left[own]!))
    return left.filter((_, index) => index !== own).toSpliced(there + (own > there ? 1 : 0), 0, [id])
  // If its own act is the next one, the beat becomes the first there: in A B / C D, D pasted
  // behind B gives A B / D C. Anywhere else it joins the act of the target.
  return isBetween && own === next ? left.with(own, [id, ...left[own]!]) : putBehind(acts, id, target)
}

/**
 * `anyStep` returns the acts as they should be after the operations; in `past` the same field
 * holds those from before, for undo.
 */
interface Step {
  ops: ParagraphOp[]
  acts: Acts
}

function anyStep(state: DocumentState, acts: Acts, choose: Choose): Step {
  const all = acts.flat()
  const id = pick(choose, all)
  const target = pick(
    choose,
    all.filter((other) => other !== id),
  )
  const beat = state.document!.paragraphs[id]!
  const place: BeatPlace = { afterId: target }
  switch (choose(6)) {
    case 0:
      return { ops: edited(state, placeBeatOps(state, beat, place)), acts: putBehind(acts, id, target) }
    case 1: {
      const away = edited(state, placeBeatOps(state, beat, { inbox: true }))
      const without = applyOps(state, away)
      // The way back has to be worked out on the state without the scene, from the beat as it is
      // there.
      const back = edited(without, placeBeatOps(without, without.document!.paragraphs[id]!, place))
      return { ops: [...away, ...back], acts: putBehind(acts, id, target) }
    }
    case 2: {
      const [cut = [], paste = []] = pasteOps(state, id, target)
      const away = edited(state, cut)
      return { ops: [...away, ...edited(applyOps(state, away), paste)], acts: pasted(acts, id, target) }
    }
    case 3: {
      const begun = beginAct(readBoard(state), id, 'New')
      const at = acts.findIndex((beats) => beats.includes(id))
      const from = acts[at]!.indexOf(id)
      // The act is split in front of the beat. For its first beat the left part is empty and falls
      // away, so nothing is expected to change.
      const parts = [acts[at]!.slice(0, from), acts[at]!.slice(from)].filter(isFilled)
      return { ops: begun ? actOps(state, begun.acts) : [], acts: acts.toSpliced(at, 1, ...parts) }
    }
    case 4:
      // At least five beats remain, so there is still another one to serve as target.
      return all.length > 5
        ? { ops: edited(state, deleteBeatOps(state, id)), acts: takenOut(acts, id) }
        : { ops: [], acts }
    default:
      return { ops: edited(state, dropOps(state, id, target)), acts: putBehind(acts, id, target) }
  }
}

test('acts are what a list of lists would be, whoever moves, cuts, deletes or takes back what', () => {
  for (let seed = 1; seed <= 300; seed++) {
    const choose = seededChoices(seed)
    let state = story('A B C / D E F / G H I J', choose(2) === 0)
    let acts = actsIn(state)
    const past: Step[] = []
    for (let count = 0; count < 12; count++) {
      const last = choose(4) === 0 && past.pop()
      if (last) {
        // Undo goes without `keepActsOps`: the operations taken back already include those that
        // changed the acts.
        state = applyOps(state, invertOps(last.ops))
        acts = last.acts
      } else {
        const step = anyStep(state, acts, choose)
        // Completed before they are kept, so that undo inverts just what was applied.
        const ops = completeOps(state, step.ops)
        past.push({ ops, acts })
        state = applyOps(state, ops)
        acts = step.acts.filter(isFilled)
      }
      expect(shown(actsIn(state)), `seed ${seed}, step ${count}`).toBe(shown(acts))
    }
  }
}, 60_000)

test('two who move scenes at once, or in two copies, each leave them in the act where they put them', () => {
  for (let seed = 1; seed <= 300; seed++) {
    const choose = seededChoices(seed)
    const isOld = choose(2) === 0
    const start = story('A B a b c / D E d e f / G H g h', isOld)
    // Both writers note here where they put their beats. They move different ones, and the targets
    // A, D and G never move, so the notes don't clash and the three acts keep their indexes.
    const isAt = new Map(actsIn(start).flatMap((beats, index) => beats.map((id) => [id, index])))
    const write = (own: readonly string[]) => {
      // Each writer begins with the same story and knows nothing of what the other does.
      let state = start
      const done: ParagraphOp[] = []
      for (const id of own) {
        // Those in capitals stay.
        const target = pick(choose, ['A', 'D', 'G'])
        const move =
          choose(2) === 0
            ? dropOps(state, id, target)
            : placeBeatOps(state, state.document!.paragraphs[id]!, { afterId: target })
        const ops = completeOps(state, edited(state, move))
        state = applyOps(state, ops)
        done.push(...ops)
        isAt.set(id, isAt.get(target)!)
      }
      return { state, ops: done }
    }
    const [anna, ben] = [write(['a', 'd', 'g']), write(['b', 'e', 'h'])]
    const { document } = acceptOps(anna.state.document!, [anna.ops], [ben.ops])
    // Ben's own state, which has his changes already, takes in Anna's and must arrive at the
    // document that comes from putting his behind hers.
    const { state } = followServer(ben.state, [anna.ops], [ben.ops])
    expect(sameDocument(state.document, document), `seed ${seed}`).toBe(true)
    const merged = mergeDocuments(
      { base: start.document!, main: anna.state.document!, copy: ben.state.document! },
      [],
      {
        conflict: 'keep',
        other: 'keep',
      },
    )
    for (const [how, result] of Object.entries({ written: document, merged })) {
      // Only the index of the act counts, not the order within it. An act torn into two pieces
      // would still show, since it shifts the indexes behind it.
      const found = actsIn({ document: result }).flatMap((beats, index) => beats.map((id) => [id, index] as const))
      expect(Object.fromEntries([...found].sort()), `seed ${seed}, ${how} together`).toEqual(
        Object.fromEntries([...isAt].sort()),
      )
    }
    // Moving must neither lose nor double a paragraph: 14 beats with two each make 28.
    expect(orderIds({ document }).length).toBe(orderIds(start).length)
  }
}, 60_000)
