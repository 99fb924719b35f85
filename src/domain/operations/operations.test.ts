/*
 * Checks the laws that operations have to keep together: inverting, rewriting for simultaneous
 * edits, undo and redo, joining, cutting into pieces and taking the difference of documents. Most
 * tests draw a random document and edits from one list of choices, reach a state in two ways and
 * compare the outcomes. The edits are drawn for one particular state and have to be applied to
 * that one or be rewritten first. One fixed case compares the rewritten operations themselves.
 */
import fc from 'fast-check'
import { expect, test } from 'vitest'
import { type Choose, listedChoices } from '#domain/choices'
import type { DocumentState } from '#domain/document/types'
import { takeBack } from './agreement'
import { applyOps } from './compile'
import { documentDiffOps } from './document-diff'
import { invertOps } from './invert'
import { takePiece } from './pieces'
import { freshNames, randomDocument, randomEdits } from './simulation/random-edits'
import { damages, isExact, normalForm } from './simulation/sound'
import { mergeOpLists } from './squash'
import { transformBatches } from './transform'
import type { Batches, ParagraphOp, TextOp } from './types'

/** Runs a property on small random documents, where edits meet. A failure is shrunk to the fewest choices. */
const always = (holds: (choose: Choose) => void, numRuns = 2000) =>
  fc.assert(
    fc.property(fc.array(fc.nat(1 << 20), { minLength: 20, maxLength: 120 }), (list) => {
      holds(listedChoices(list))
    }),
    { numRuns, seed: 1 },
  )

const someState = (choose: Choose): DocumentState => ({ document: randomDocument({ choose, names: freshNames('A') }) })
const someEdits = (state: DocumentState, choose: Choose, author: string, most = 4) =>
  randomEdits(state, { choose, names: freshNames(author), setsTexts: true }, 1 + choose(most))

/**
 * Only the documents are compared, and only after normalForm, so differences that it levels out
 * don't count.
 */
const same = (a: DocumentState, b: DocumentState) => expect(normalForm(a.document)).toEqual(normalForm(b.document))

test('edits leave a sound document, and their inverses lead back to it with all its marks and fields', () => {
  always((choose) => {
    const start = someState(choose)
    const ops = someEdits(start, choose, 'B')
    const edited = applyOps(start, ops)
    expect(damages(edited.document!)).toEqual([])
    // invertOps also reverses the list, since an inverse fits the state right after its own edit:
    // the last edit has to go first.
    same(applyOps(edited, invertOps(ops)), start)
  })
})

test('two people who edit a document at once end with the same one', () => {
  always((choose) => {
    const start = someState(choose)
    const first = someEdits(start, choose, 'B')
    const second = someEdits(start, choose, 'C')
    // The results cross over: secondAfter goes on top of first, and firstAfter on top of second.
    // The defaults cover a side from which no batch comes back.
    const [[firstAfter = []], [secondAfter = []]] = transformBatches([first], [second])
    const one = applyOps(applyOps(start, first), secondAfter)
    same(one, applyOps(applyOps(start, second), firstAfter))
    expect(damages(one.document!)).toEqual([])
  })
})

test('rewritten operations name their places exactly, so that they can be rewritten and taken back again', () => {
  always((choose) => {
    const start = someState(choose)
    const first = someEdits(start, choose, 'B')
    const [, [secondAfter = []]] = transformBatches([first], [someEdits(start, choose, 'C')])
    let state = applyOps(start, first)
    for (const op of secondAfter) {
      // Checked before applying, because the places have to be exact in the state that this
      // operation meets.
      expect(isExact(state, op)).toBe(true)
      state = applyOps(state, [op])
    }
  })
})

test("undo takes back one's own edits and leaves what others did, redo brings them again", () => {
  always((choose) => {
    const start = someState(choose)
    const own = someEdits(start, choose, 'B')
    const edited = applyOps(start, own)
    const others = someEdits(edited, choose, 'C', 2)
    const now = applyOps(edited, others)
    const undo = takeBack(now, own, [others])
    const undone = applyOps(now, undo.ops)
    // What others did was written on top of own, so it can't be applied to start as it is; since
    // holds it in a form that can.
    same(undone, applyOps(start, undo.since.flat()))
    // Redo is taking back the undo, here with nothing done by others in between.
    same(applyOps(undone, takeBack(undone, undo.ops, []).ops), now)
  })
})

test('joining operations of a row changes nothing about what they do', () => {
  always((choose) => {
    const start = someState(choose)
    const ops = someEdits(start, choose, 'B', 6)
    const lists = ops.reduce<(readonly ParagraphOp[])[]>(
      (merged, op) => [...merged.slice(0, -1), ...mergeOpLists(merged.at(-1), [op])],
      [],
    )
    same(applyOps(start, lists.flat()), applyOps(start, ops))
  })
})

test('whoever follows in two steps what others wrote and took back has the same work as in one', () => {
  const write = (edit: TextOp): ParagraphOp => ['change-content', { id: 'b', textOps: [edit] }]
  const paragraph = { id: 'b', kind: 'action', content: { text: '' } } as const
  const own: Batches = [[['remove-paragraphs-after', { after: 'a', paragraphs: [paragraph] }]]]
  const [typed, takenBack] = [[write({ pos: 0, insert: 'x' })], [write({ pos: 0, delete: 'x' })]]
  const [first, halfway] = transformBatches([typed], own)
  // The second step needs halfway rather than own: takenBack was written when the x was already
  // there, and the removal has to be rewritten for that first.
  const [second, atLast] = transformBatches([takenBack], halfway)
  // One go is expected to give a single batch, so the batches of both steps are flattened into
  // one.
  expect(transformBatches([typed, takenBack], own)).toEqual([[[...first, ...second].flat()], atLast])
})

test('edits that travel in pieces do the same as in one', () => {
  always((choose) => {
    const start = someState(choose)
    const ops = someEdits(start, choose, 'B', 6)
    let state = start
    for (let waiting: Batches = ops.length > 0 ? [ops] : []; waiting.length > 0; ) {
      const [piece, rest] = takePiece(waiting, 1 + choose(400))
      // A piece without operations could keep this loop from ending.
      expect(piece.flat().length).toBeGreaterThan(0)
      for (const op of piece.flat()) {
        expect(isExact(state, op)).toBe(true)
        state = applyOps(state, [op])
      }
      waiting = rest
    }
    // Stricter than same: the states have to be equal without normalForm.
    expect(state).toEqual(applyOps(start, ops))
  })
})

test('the difference of two documents turns one into the other, whatever they have in common', () => {
  always((choose) => {
    const from = someState(choose)
    // An unrelated target also takes its names from freshNames('A'), the same source as from;
    // otherwise the target is from with some edits.
    const to = choose(4) === 0 ? someState(choose) : applyOps(from, someEdits(from, choose, 'B', 8))
    const ops = documentDiffOps(from.document!, to.document!)
    const converted = applyOps(from, ops)
    same(converted, to)
    same(applyOps(converted, invertOps(ops)), from)
  })
})
