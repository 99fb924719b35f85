/*
 * Plays two lists of operations from one common start, as main draft and copy, and checks what the
 * review shows of them and what the merge makes of them. Small builders write the operations,
 * `drafts` turns them into the versions that review and merge both take, and `textOf` puts a
 * document into one line to compare. Where a test decides something, hunks come from `reviewMerge`
 * and `sectionHunks`, `decideHunk` turns them into decisions, and the merge follows the resolution
 * for the rest. The last tests leave the small script for simulated drafts, tagged words, omitted
 * scenes and an emptied script.
 */
import { expect, test } from 'vitest'
import { recordedChanges } from '#domain/compare'
import type { Document, Paragraph } from '#domain/document'
import { addFootnoteOps, omitSceneOps, stashParagraphsOps } from '#domain/edits'
import { addNoteOps, citingFootnote, deleteNoteOps, newNote } from '#domain/notes'
import { applyOps, completeOps, type ParagraphOp } from '#domain/operations'
import { keyText } from '#domain/paths'
import { type MergeAction, mergeResolution, withDecisions } from './decisions'
import { mergeDocuments, threeWayMergeOps } from './merge-documents'
import { decideHunk, mergeSummary, reviewMerge, sectionHunks } from './review'
import { simulateMerge } from './simulation'
import type { MergeVersions } from './units'

/**
 * An id that begins with "S" makes a scene, another one an action, and the text is the id unless
 * one is given. Tests that need a footnote replace the kind.
 */
const paragraph = (id: string, text = id): Paragraph => ({
  id,
  kind: id.startsWith('S') ? 'scene' : 'action',
  content: { text },
})
const base: Document = {
  order: ['S', 'a', 'b', 'c'],
  paragraphs: Object.fromEntries(['S', 'a', 'b', 'c'].map((id) => [id, paragraph(id)])),
}
/**
 * The words go in behind the first character, so `write('a', '1')` turns "a" into "a1".
 */
const write = (id: string, text: string): ParagraphOp => ['change-content', { id, textOps: [{ pos: 1, insert: text }] }]
const insert = (id: string, after: string): ParagraphOp => [
  'insert-paragraphs-after',
  { after, paragraphs: [paragraph(id)] },
]
const remove = (id: string): ParagraphOp => ['remove-paragraphs-after', { paragraphs: [paragraph(id)] }]
const move = (id: string, toAfter?: string): ParagraphOp => [
  'paragraphs/move',
  { ids: [id], ...(toAfter && { toAfter }) },
]
/**
 * `b` stays as an empty paragraph and its "b" now stands in `b2`. After `write('b2', '2')` that
 * reads "b2", the same as its id by coincidence.
 */
const cut: ParagraphOp = [
  'split',
  { id: 'b', cutOps: [{ pos: 0, delete: 'b' }], secondParagraph: { ...paragraph('b2'), content: { text: 'b' } } },
]

/**
 * Both lists start from `begun`, so no operation may count on what the other draft did. The
 * recorded changes come along because the merge learns from them what was moved, cut or joined.
 */
function drafts(main: ParagraphOp[], copy: ParagraphOp[], begun = base): MergeVersions {
  const after = (ops: ParagraphOp[]) => applyOps({ document: begun }, ops).document
  const recorded = (ops: ParagraphOp[]) =>
    recordedChanges([{ accountId: 'ann', ops: completeOps({ document: begun }, ops) }])
  return { base: begun, main: after(main), copy: after(copy), mainChanges: recorded(main), copyChanges: recorded(copy) }
}
/**
 * An alternate follows its paragraph in brackets: "a1(a2)" shows "a1" and keeps "a2" beside it. A
 * paragraph without text leaves two blanks in a row, so blanks in an expected string count.
 */
const textOf = ({ order, paragraphs }: Document) =>
  order
    .map((id) => {
      const { content, alts = [] } = paragraphs[id]!
      return [content!.text, ...alts.map((alt) => `(${paragraphs[alt]!.content!.text})`)].join('')
    })
    .join(' ')

// What each action gives when it settles everything. If one draft has removed the paragraph, there
// is no second wording to keep as an alternate: `b1` stays with anything but `keep`, and `b2`
// returns with anything but `drop`. The cut paragraph is one unit, so `keep` takes both pieces as
// the copy has them, the empty `b` and then "b2", and the main draft's "1" goes; `alt` joins the
// pieces to "b2" beside "b1".
test.each<[string, ParagraphOp[], ParagraphOp[], Partial<Record<MergeAction, string>>]>([
  [
    'both wrote in one paragraph',
    [write('a', '1')],
    [write('a', '2')],
    {
      keep: 'S a2 b c',
      drop: 'S a1 b c',
      alt: 'S a1(a2) b c',
      'alt-master': 'S a2(a1) b c',
    },
  ],
  [
    'what one wrote in and the other took out is lost to nobody who wants it',
    [write('b', '1')],
    [remove('b')],
    {
      keep: 'S a c',
      drop: 'S a b1 c',
      'alt-master': 'S a b1 c',
    },
  ],
  ['the other way round', [remove('b')], [write('b', '2')], { keep: 'S a b2 c', drop: 'S a c', alt: 'S a b2 c' }],
  [
    'new paragraphs stand where each was written',
    [insert('m', 'a')],
    [insert('n', 'a')],
    { keep: 'S a n m b c', drop: 'S a m b c' },
  ],
  [
    'a move takes along what the main draft wrote there',
    [write('a', '1')],
    [move('a', 'c')],
    { keep: 'S b c a1', drop: 'S a1 b c' },
  ],
  [
    'a cut paragraph has its text once',
    [write('b', '1')],
    [cut, write('b2', '2')],
    {
      keep: 'S a  b2 c',
      drop: 'S a b1 c',
      alt: 'S a b1(b2) c',
    },
  ],
])('%s', (_, main, copy, expected) => {
  for (const [action, text] of Object.entries(expected)) {
    const versions = drafts(main, copy)
    // The action fills both halves, so a row needn't say whether its paragraph is a conflict.
    const resolution = { conflict: action as MergeAction, other: action as MergeAction }
    const ops = threeWayMergeOps(versions, [], resolution)
    // The operations are played on the main draft, so a difference that they fail to carry shows
    // up here too.
    expect(textOf(applyOps({ document: versions.main }, ops).document), action).toBe(text)
  }
})

test('a review shows what is to be decided, and decisions carry it out', () => {
  const versions = drafts(
    [write('a', '1'), insert('m', 'c')],
    [write('a', '2'), write('b', '2'), insert('n', 'c'), remove('c')],
  )
  const review = reviewMerge(versions)
  const [script] = review.sections
  // The removed `c` keeps a row. `n` was written behind `c`, but in the copy it follows `b` once
  // `c` is gone, hence its place ahead of `c`.
  expect(script.rows.map(({ id }) => id).join(' ')).toBe('S a b n c m')
  const hunks = sectionHunks(review, script, [])
  // `m` gets no hunk: what the main draft inserted stays and is nothing to decide on.
  expect(hunks.map(({ kind, paragraphIds, isConflict }) => [kind, ...paragraphIds, isConflict].join(' '))).toEqual([
    'change a true',
    'change b false',
    'insert n false',
    'remove c false',
  ])
  const decisions = [...decideHunk(review, hunks[0]!, 'alt'), ...decideHunk(review, hunks[3]!, 'drop')]
  // The summary counts what is still open. `a`, the one conflict, is decided, and so is the
  // removal of `c`; `b` and `n` are left, and the resolution takes both in below.
  expect(mergeSummary(review, decisions)).toMatchObject({ conflicts: 0, others: 2 })
  expect(textOf(mergeDocuments(versions, decisions, mergeResolution('accept', false)))).toBe('S a1(a2) b2 n c m')
})

test('what either draft moved stands where it goes, and a placeholder where it was', () => {
  const rows = (main: ParagraphOp[], copy: ParagraphOp[]) =>
    reviewMerge(drafts(main, copy))
      .sections[0].rows.map(({ id, isFormerPlace }) => (isFormerPlace ? `(${id})` : id))
      .join(' ')
  expect(rows([write('b', '1')], [move('a', 'c')])).toBe('S (a) b c a')
  expect(rows([move('a', 'c')], [write('b', '2')])).toBe('S (a) b c a')
  // Both drafts moved `a`: it stands where the copy put it, behind `b`, and has a single
  // placeholder.
  expect(rows([move('a', 'c')], [move('a', 'b')])).toBe('S (a) b a c')
  // `c` still has its row after the copy removed it, so `a` can stand behind it.
  expect(rows([move('a', 'c')], [write('a', '2'), remove('c')])).toBe('S (a) b c a')
})

test('a footnote comes and goes with its number, whichever of the two was decided on', () => {
  // Hides the outer `write`: this one adds a note and puts its number, a "*" that carries the
  // note's id, into the paragraph `at`. The note names no paragraph to go behind and lands at the
  // head of the list, so "second" comes before "first".
  const write = (note: string, at: string): ParagraphOp[] => [
    [
      'insert-paragraphs-after',
      { orderPath: ['document', 'footnotes'], paragraphs: [{ ...paragraph(note), kind: 'footnote' }] },
    ],
    ['change-content', { id: at, textOps: [{ pos: 1, insert: '*', attrs: { footnote: note } }] }],
  ]
  const versions = drafts([], [...write('first', 'a'), ...write('second', 'c')])
  const review = reviewMerge(versions)
  const notes = review.sections.find(({ key }) => key.includes('footnotes'))!
  const [both] = sectionHunks(review, notes, [])
  const merged = (...made: ReturnType<typeof decideHunk>) => {
    const { footnotes = [], paragraphs } = mergeDocuments(versions, made, mergeResolution('accept', false))
    return [...footnotes, ...['a', 'c'].map((id) => paragraphs[id]!.content!.text)].join(' ')
  }
  expect(merged()).toBe('second first a* c*')
  // Narrowed to `first`, the hunk's decision also covers the number in `a`, so note and "*" go
  // together.
  expect(merged(...decideHunk(review, { ...both!, paragraphIds: ['first'] }, 'drop'))).toBe('second a c*')
  // A decision on the note alone leaves its number in `a`, and `fetchNotes` brings back a note
  // that is still cited. The merge reads no `changeId`, so 0 will do.
  expect(merged({ target: 'first', kind: 'insert', action: 'drop', changeId: 0 })).toBe('second first a* c*')
})

test('a ticked box is a change that one can decide on', () => {
  const versions = drafts([write('b', '1')], [['set-fields', { id: 'b', old: {}, new: { checked: true } }]])
  const review = reviewMerge(versions)
  // Both drafts touched `b`, one its text and the other a field, which makes no conflict.
  const [tick] = sectionHunks(review, review.sections[0], [])
  expect(tick).toMatchObject({ kind: 'change', paragraphIds: ['b'], isConflict: false })
  const ticked = (action: MergeAction) =>
    mergeDocuments(versions, decideHunk(review, tick!, action), mergeResolution('accept', false)).paragraphs['b']
  // The copy's text equals the base's, so `keep` adds the tick and leaves "b1" alone.
  expect(ticked('keep')).toMatchObject({ checked: true, content: { text: 'b1' } })
  expect(ticked('drop')).toEqual(paragraph('b', 'b1'))
})

test('a main draft in production keeps its pages, its stash, its footnotes and its order', () => {
  const order = ['S', 'a', 'b', 'c', 'd', 'e', 'f']
  const begun = { ...base, order, paragraphs: Object.fromEntries(order.map((id) => [id, paragraph(id)])) }
  const footnote = { ...paragraph('note'), kind: 'footnote' }
  const lock = (id: string, lockedPage: string): ParagraphOp => ['set-fields', { id, old: {}, new: { lockedPage } }]
  // The copy removes two paragraphs that matter to the main draft: `b`, which lies in its stash,
  // and `d`, which carries the locked page "2".
  const versions = drafts(
    [
      ...[lock('S', '1'), lock('d', '2')],
      ...stashParagraphsOps({ document: begun }, { withId: 'item', beatIds: [] }, { ids: ['b'] })[1],
      ['insert-paragraphs-after', { orderPath: ['document', 'footnotes'], paragraphs: [footnote] }],
      ['change-content', { id: 'a', textOps: [{ pos: 1, insert: '*', attrs: { footnote: 'note' } }] }],
    ],
    [
      ...[remove('b'), remove('d'), write('a', '2'), move('c', 'e')],
      ['set-fields', { id: 'f', old: {}, new: { listLevel: 1 } }],
    ],
    begun,
  )
  const review = reviewMerge(versions)
  const hunks = sectionHunks(review, review.sections[0], [])
  // `b` and `d` share one hunk although `c` stood between them in the base, as `c` has moved away.
  expect(hunks.map(({ kind, paragraphIds }) => [kind, ...paragraphIds].join(' '))).toEqual([
    'change a',
    'remove b d',
    'move c',
    'change f',
  ])
  // For the same kind and target the later decision replaces the earlier one, so `drop` holds for
  // the move of `c`.
  const refused = withDecisions(decideHunk(review, hunks[2]!, 'keep'), decideHunk(review, hunks[2]!, 'drop'))
  const merged = (...resolution: Parameters<typeof mergeResolution>) =>
    applyOps({ document: versions.main }, threeWayMergeOps(versions, refused, mergeResolution(...resolution))).document

  // With everything dropped, the operations must leave the main draft exactly as it was.
  expect(merged('drop', false)).toEqual(versions.main)
  const result = merged('accept', true)
  const { S, e, f, item } = result.paragraphs
  // `a` is a conflict, so "a2" is shown with "a*" as its alternate, and that alternate still cites
  // `note`, which keeps the footnote. `c` stays in its place since its move was refused.
  expect([textOf(result), result.stash, result.footnotes]).toEqual(['S a2(a*) c e f', ['item'], ['note']])
  // `d` is gone and its page "2" passes to `e`, which came next. `b` stays in `item`: a removal
  // doesn't reach a paragraph that the main draft took elsewhere.
  expect([S, e, f, item]).toMatchObject([{ lockedPage: '1' }, { lockedPage: '2' }, { listLevel: 1 }, { order: ['b'] }])
})

test('each fact of a record is merged by itself, the review speaks of it, and a deleted source is cited on', () => {
  const source = newNote({ withId: 'ferry', title: { text: 'Ferry' }, source: { authors: ['Quill'], year: '1961' } })
  const begun = applyOps({ document: base }, [
    ...addNoteOps({ document: base }, source, { texts: [] }),
    ...addFootnoteOps({ document: base }, citingFootnote('f', { sourceId: 'ferry' }), { paragraphId: 'a', offset: 1 }),
    ['set-fields', { id: 'a', old: {}, new: { format: { bold: true }, references: { x: true } } }],
  ]).document
  const set = (id: string, fields: Record<string, unknown>): ParagraphOp => ['set-fields', { id, old: {}, new: fields }]
  // The main draft sets `align` by its path, while the copy writes whole records. What counts as
  // the copy's change is just what differs from the base.
  const versions = drafts(
    [
      set('ferry', { source: { authors: ['Quill', 'Abel'], year: '1961' } }),
      set('a', { [keyText(['format', 'align'])]: 'center' }),
    ],
    [
      set('ferry', { source: { authors: ['Quill'], year: '1962' } }),
      set('a', { format: { bold: true, italic: true }, references: { x: true, y: true } }),
    ],
    begun,
  )
  const merged = mergeDocuments(versions, [], mergeResolution('accept', false)).paragraphs
  // The copy's authors equal the base's, so their lack of "Abel" is no removal; its year differs,
  // so "1962" is taken.
  expect(merged['ferry']!.source).toEqual({ authors: ['Quill', 'Abel'], year: '1962' })
  expect(merged['a']).toMatchObject({
    format: { bold: true, italic: true, align: 'center' },
    references: { x: true, y: true },
  })
  expect(reviewMerge(versions).sections.map(({ kinds }) => kinds.get('ferry'))).toContain('change')

  // Footnote `f` goes on citing the source that the copy deletes. The list of notes ends up empty,
  // but `keepSources` leaves the paragraph with its facts.
  const gone = drafts([], deleteNoteOps({ document: begun }, 'ferry'), begun)
  const { document } = applyOps({ document: gone.main }, threeWayMergeOps(gone, [], mergeResolution('accept', false)))
  expect([document.notes, document.paragraphs['ferry']?.source?.year]).toEqual([[], '1961'])
})

test('whatever two people wrote and a third one decided: the document is sound, and each text stands there once', () => {
  // A thousand seeds in a row, from 1 or from the one that the environment gives. A failure names
  // the command with its seed, so that the same drafts can be tried again.
  const first = Number(process.env['SOAK_SEED'] ?? 1)
  for (let seed = first; seed < first + 1000; seed++)
    expect(simulateMerge({ seed }), `npm run soak -- 1 ${seed}`).toBeUndefined()
}, 60_000)

test('words that were tagged are nothing to decide on, and stay tagged in what is merged', () => {
  // `end` is exclusive, and a `taggingId` of undefined takes the tag away.
  const tag = (id: string, start: number, end: number, taggingId: string | undefined): ParagraphOp => [
    'change-content',
    { id, textOps: [{ pos: start, retain: end - start, attrs: { 'production-tagging': taggingId } }] },
  ]
  const text = 'A kettle, a lamp and a kettle.'
  const begun: Document = {
    order: ['S', 'a', 'b'],
    paragraphs: Object.fromEntries([paragraph('S'), paragraph('a', text), paragraph('b', text)].map((p) => [p.id, p])),
  }
  const start = applyOps({ document: begun }, [tag('a', 2, 8, 'kettle'), tag('b', 2, 8, 'kettle')]).document
  // "n old" moves what follows by five, so "lamp", at 12 to 16 before, is tagged at 17 to 21. The
  // copy counts in the old text, where the second "kettle" begins at 23.
  const main = applyOps({ document: start }, [write('a', 'n old'), tag('a', 17, 21, 'lamp')]).document
  const copy = applyOps({ document: start }, [tag('a', 23, 29, 'kettle'), tag('b', 2, 8, undefined)]).document
  const versions: MergeVersions = { base: start, main, copy }
  expect(mergeSummary(reviewMerge(versions), [])).toMatchObject({ conflicts: 0, others: 0 })
  const { a, b } = mergeDocuments(versions, [], mergeResolution('accept', false)).paragraphs
  const tagged = ({ content }: Paragraph) =>
    (content!.ranges ?? []).map((run) => [content!.text.slice(run.start, run.end), run.attrs['production-tagging']])
  // In `a` the tags of both drafts meet on the main draft's wording, and the copy's "kettle" is
  // found behind the inserted words. In `b` the copy took the tag away, and it stays away.
  expect([tagged(a!), tagged(b!)]).toEqual([
    [
      ['kettle', 'kettle'],
      ['lamp', 'lamp'],
      ['kettle', 'kettle'],
    ],
    [],
  ])
})

test('a line that is written in a scene while the other draft omits that goes with it', () => {
  const begun: Document = {
    order: ['S1', 'a', 'S2', 'b'],
    paragraphs: Object.fromEntries(['S1', 'a', 'S2', 'b'].map((id) => [id, paragraph(id)])),
  }
  const omission = omitSceneOps({ document: begun }, 'S1', { itemId: 'item', placeholderId: 'S0' })!
  // `x` goes behind `a`, which the omission moves, but `y` goes behind `x`, which is new itself:
  // it follows because `x` was found before it.
  const versions = drafts([insert('x', 'a'), insert('y', 'x')], omission, begun)
  const kept = mergeDocuments(versions, [], mergeResolution('accept', false))
  expect(kept.order).toEqual(['S0', 'S2', 'b'])
  expect(kept.paragraphs['item']!.order).toEqual(['S1', 'a', 'x', 'y'])
  expect(mergeDocuments(versions, [], mergeResolution('drop', false)).order).toEqual(versions.main.order)

  // The same with the roles changed: now the main draft moved the scene and the copy wrote in it,
  // which `writtenInMovedScenes` looks for in a second pass.
  const turned = drafts(omission, [insert('x', 'a'), insert('y', 'x')], begun)
  const goneAlong = mergeDocuments(turned, [], mergeResolution('accept', false))
  expect(goneAlong.order).toEqual(['S0', 'S2', 'b'])
  expect(goneAlong.paragraphs['item']!.order).toEqual(['S1', 'a', 'x', 'y'])
})

test('a script whose last lines went into the stash takes what a copy brings', () => {
  const stashed: ParagraphOp = ['paragraphs/move', { ids: base.order, toPath: ['document', 'stash'] }]
  const versions = drafts([stashed], [write('a', '1')], { ...base, stash: [] })
  const { order, paragraphs } = mergeDocuments(versions, [], mergeResolution('accept', false))
  // The main draft's script is empty already, so there is no first paragraph to hold on to and the
  // order stays empty. The copy's "a1" still reaches `a`.
  expect([order, paragraphs['a']!.content]).toEqual([[], { text: 'a1' }])
})
