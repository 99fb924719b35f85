/*
 * Follows recorded edits through the ways they are summed up: folded into one set of changes, laid
 * over several versions, gathered into blocks and groups, and put into words. Small builders make
 * documents and operations from bare ids. Where a newer document is needed, the same operations
 * are applied to the older one, so that both versions and the recorded edits agree.
 */
import { expect, test } from 'vitest'
import { buildDocumentFormat, type Document, type Paragraph } from '#domain/document'
import { applyOps, type ParagraphOp } from '#domain/operations'
import { changeGroups } from './change-groups'
import { editHistory } from './edit-history'
import { accumulateHistoryChanges } from './history'
import { markDocumentChanges } from './mark-document'
import { recordedChanges } from './recorded-changes'
import { revisionSummary, revisionSummaryText } from './revision-summary'

/**
 * The first letter of an id picks the kind, and the id is also the text, so a heading reads S1 and
 * counts as one word.
 */
const paragraph = (id: string, text = id): Paragraph => ({
  id,
  kind: id.startsWith('S') ? 'scene' : id.startsWith('C') ? 'character' : id.startsWith('D') ? 'dialogue' : 'action',
  content: { text },
})
const version = (ids: string): Document => {
  const order = ids.split(' ')
  return { order, paragraphs: Object.fromEntries(order.map((id) => [id, paragraph(id)])) }
}
const insert = (id: string, after?: string): ParagraphOp => [
  'insert-paragraphs-after',
  { ...(after && { after }), paragraphs: [paragraph(id)] },
]
const remove = (id: string): ParagraphOp => ['remove-paragraphs-after', { paragraphs: [paragraph(id)] }]
/**
 * Text goes in at the front, so a written S2 reads xS2 afterwards.
 */
const write = (id: string, text = 'x'): ParagraphOp => ['change-content', { id, textOps: [{ pos: 0, insert: text }] }]
const by = (accountId: string, ...ops: ParagraphOp[]) => ({ accountId, time: 1, ops })

test('what came and went within a run of edits was never there, what went and came back was moved', () => {
  const changes = recordedChanges([
    by('ann', insert('n'), write('n'), insert('m'), remove('m'), remove('a'), insert('a', 'b')),
    by('bo', write('b'), ['change-content', { id: 'c', textOps: [{ pos: 0, retain: 1, attrs: { comment: 'k' } }] }]),
  ])
  // Being new outweighs being written, so n is only added; m leaves no trace, and c got nothing
  // but a comment, which doesn't count as changed content.
  expect(changes).toMatchObject({
    added: new Set(['n']),
    removed: new Set(),
    moved: new Set(['a']),
    contentChanged: new Set(['b']),
  })
  expect(changes.authors).toMatchObject({ n: 'ann', a: 'ann', b: 'bo' })
})

test('the latest version that changed a paragraph says whose it is', () => {
  const step = (changeId: number, revisionColor: string, ...edits: Parameters<typeof recordedChanges>[0]) => ({
    changeId,
    createdAt: changeId,
    revisionColor,
    changes: recordedChanges(edits),
  })
  // Steps must come newest first, since the first change found for a paragraph is kept. Going back
  // in time, the older removal of g meets its later insertion and makes it moved, while the older
  // insertion of n cancels its later removal.
  const changes = accumulateHistoryChanges([
    step(9, 'pink', by('bo', write('a'), remove('n'), insert('g'))),
    step(5, 'blue', by('ann', write('a'), write('b'), insert('n'), remove('g'))),
  ])
  expect(changes.paragraphChanges).toMatchObject({
    a: { changeId: 9, kind: 'change', owner: 'bo', revision: 'pink' },
    b: { changeId: 5, kind: 'change', owner: 'ann', revision: 'blue' },
  })
  expect(changes).toMatchObject({ added: new Set(), removed: new Set(), moved: new Set(['g']) })
  // Authors run the other way, with those of older steps put in front.
  expect(changes.trackingInfo).toMatchObject({ authors: ['ann', 'bo'], revisionColors: ['blue', 'pink'] })
})

test('changes of one kind with at most twelve lines between them are one block', () => {
  const lines = (count: number, name: string) => Array.from({ length: count }, (_, index) => `${name}${index}`)
  const older = version(['a', ...lines(12, 'k'), 'b', ...lines(13, 'l'), 'c', 'S1', 'e'].join(' '))
  const ops = [write('a'), write('b'), write('c'), remove('S1'), insert('n', 'e')]
  const newer = applyOps({ document: older }, ops).document!
  const { blocks, summary } = editHistory(older, newer, [by('ann', ...ops)], buildDocumentFormat('velmorapro', newer))
  // Twelve unchanged lines keep a and b in one block, which is named after a; the thirteenth
  // before c closes it. A removal closes the open block too and is named after the paragraph it
  // followed, here c.
  expect(blocks).toEqual([
    { kind: 'change', lines: 2, paragraphId: 'a' },
    { kind: 'change', lines: 1, paragraphId: 'c' },
    { kind: 'remove', lines: 1, paragraphId: 'c', headings: ['S1'] },
    { kind: 'insert', lines: 1, words: 1, paragraphId: 'n' },
  ])
  // Sizes add up over blocks of a kind: two lines from the first and one from c make three.
  expect(summary.sizeByKind).toEqual({ change: 3, remove: 1, insert: 1 })
})

test('people step from one run of changes to the next, and read what a revision did', () => {
  const older = version('S1 a b S2 C1 D1 c S3')
  const ops = [write('a'), write('b'), write('S2'), write('D1'), remove('S3')]
  const marked = markDocumentChanges(older, applyOps({ document: older }, ops).document!)
  // S2 directly follows b with the same kind of change, but a heading begins a new group. The
  // unchanged C1 then ends that group before D1.
  expect(changeGroups(marked).map(({ kind, paragraphIds }) => [kind, ...paragraphIds].join(' '))).toEqual([
    'change a b',
    'change S2',
    'change D1',
    'remove S3',
  ])
  const summary = revisionSummary(marked)
  // Only D1 was written, yet the character above it counts as revised.
  expect(summary).toMatchObject({ deletedSluglines: ['S3'], revisedCharacters: ['C1'] })
  // With both lists emptied only the scenes remain; S1 is named for the changes below its
  // untouched heading.
  expect(revisionSummaryText({ ...summary, deletedSluglines: [], revisedCharacters: [] })).toBe(
    'The following scenes were revised:\n\n- S1\n- xS2',
  )
})
