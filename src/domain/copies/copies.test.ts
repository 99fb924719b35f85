/*
 * Follows partial copies of a document from the choice of parts to the text that remains. Most
 * tests turn options into a scope with branchCopyScope, cut the document by it, and look at the
 * ids, texts or page labels that are left. Others pass edits of such a copy to scopeFault, or
 * build a handout, which takes no scope. The small fixtures are shared, so a new paragraph in them
 * changes the expected id strings of several tests.
 */
import { expect, test } from 'vitest'
import {
  buildDocumentFormat,
  type Document,
  documentWithout,
  type Paragraph,
  parseSceneNumber,
  richText,
} from '#domain/document'
import { sampleScript } from '#domain/document/sample-script'
import { type DocumentAnalysis, lockPages, pageLabel, paginate } from '#domain/layout'
import { reviewMerge, sectionHunks, withScriptOfMain } from '#domain/merge'
import { applyOps } from '#domain/operations'
import { connectBeatOps, newBeat } from '#domain/outline'
import { scopeFault } from './guard'
import { handout } from './handout'
import { branchCopyScope, scopedCopy, scopeIn } from './scope'

/**
 * The first letter of an id picks the kind, and an id that starts with any other letter is an
 * action.
 */
const kinds = { S: 'scene', N: 'document/note', B: 'outline/beat', C: 'outline/character' } as const
/**
 * Gives an entry for Object.fromEntries. The text equals the id, so a paragraph whose text is gone
 * can be told from one that was left alone.
 */
const paragraph = (id: string, fields: Partial<Paragraph> = {}): [string, Paragraph] => [
  id,
  { id, kind: kinds[id[0] as keyof typeof kinds] ?? 'action', content: { text: id }, ...fields },
]
/**
 * S3 has no beat of its own and so counts to the part of B2, which makes that part S2, b, S3 and
 * c. N1 holds the inner paragraph n, and N2 is tied to B2 by its `cardId`.
 */
const document: Document = {
  order: ['S1', 'a', 'S2', 'b', 'S3', 'c'],
  notes: ['N1', 'N2'],
  outline: { beats: ['B1', 'B2'], characters: ['C1'] },
  stash: [],
  paragraphs: Object.fromEntries([
    ...[paragraph('S1', { beatId: 'B1' }), paragraph('a'), paragraph('S2', { beatId: 'B2' }), paragraph('b')],
    ...[
      paragraph('S3'),
      paragraph('c'),
      paragraph('n'),
      paragraph('N1', { order: ['n'] }),
      paragraph('N2', { cardId: 'B2' }),
    ],
    ...[paragraph('B1'), paragraph('B2'), paragraph('C1')],
  ]),
}
/**
 * The default sort puts capitals before small letters, which sets the order of the expected
 * strings.
 */
const ids = (held: Document) => Object.keys(held.paragraphs).sort().join(' ')

test('a copy that holds everything has no scope, one without a note holds nothing of it', () => {
  expect(branchCopyScope(document)).toBeUndefined()
  // Only N1 is named, yet n must go too: the excluded set is widened to the whole branch of the
  // note before anything is removed.
  const scope = branchCopyScope(document, { notes: 'custom', excludedNotes: new Set(['N1']) })!
  const copy = documentWithout(document, scope)
  expect([copy.notes, copy.paragraphs['n'], copy.paragraphs['N1']]).toEqual([['N2'], undefined, undefined])
})

// With a focused beat the notes are chosen by that beat: N2 is about B2 and stays, N1 goes. B2
// itself stays as a paragraph although the list of beats comes out empty, because S2 still refers
// to it.
test('a copy for one beat holds its part of the script, and no list names more than that', () => {
  const options = { parts: 'beat', notes: 'custom', focusedBeats: new Set(['B2']) } as const
  const scope = branchCopyScope(document, options)!
  expect(scope).toMatchObject({ focusedBeat: 'B2', anchorParagraph: 'S2', beatsVisible: false, scriptVisible: true })
  const copy = documentWithout(document, scope)
  expect(ids(copy)).toBe('B2 N2 S2 S3 b c')
  expect(copy).toMatchObject({ order: ['S2', 'b', 'S3', 'c'], notes: ['N2'], outline: { beats: [], characters: [] } })
})

test('a copy for one beat has the footnotes and the other wordings of its lines, and what is cited there', () => {
  const noted = (id: string, footnote: string) => ({
    content: richText(id, [{ start: 0, end: 1, attrs: { footnote } }]),
  })
  const cites = { content: richText('*', [{ start: 0, end: 1, attrs: { citation: 'N1' } }]) }
  // Footnote f1 hangs on a, outside the beat; f2 hangs on b, and f3 on b2, which is another
  // wording of b. So f3 is reached only by way of `alts`.
  const whole: Document = {
    ...document,
    footnotes: ['f1', 'f2', 'f3'],
    paragraphs: {
      ...document.paragraphs,
      ...Object.fromEntries([paragraph('a', noted('a', 'f1')), paragraph('b', { ...noted('b', 'f2'), alts: ['b2'] })]),
      ...Object.fromEntries([
        paragraph('b2', noted('b2', 'f3')),
        paragraph('f1'),
        paragraph('f2', cites),
        paragraph('f3'),
      ]),
      ...Object.fromEntries([paragraph('N1', { source: { year: '1961' }, order: ['n'] })]),
    },
  }
  const options = { parts: 'beat', notes: 'none', focusedBeats: new Set(['B2']) } as const
  const copy = documentWithout(whole, branchCopyScope(whole, options)!)
  // No notes were wanted, and N1 is among the paragraphs to remove, but f2 cites it. It therefore
  // stays with its source, while its inner text n is gone.
  expect(ids(copy)).toBe('B2 N1 S2 S3 b b2 c f2 f3')
  expect([copy.footnotes, copy.paragraphs['N1']?.source?.year]).toEqual([['f2', 'f3'], '1961'])
})

test.each<Parameters<typeof branchCopyScope>[1]>([
  { parts: 'beat', focusedBeats: new Set(['B2']) },
  { visibleParts: new Set(['script']) },
])('a copy without the list of beats says that it takes no new one: %o', (options) => {
  const scope = branchCopyScope(document, options)!
  const copy = documentWithout(document, scope)
  // The new beat changes `outline.beats`, and scopeFault compares that list before it looks at
  // single paragraphs. That is why the copy for one beat also answers "beat-order" and not
  // "outside-beat".
  expect(scopeFault(copy, connectBeatOps({ document: copy }, newBeat(), 'S3'), scope)).toBe('beat-order')
})

test('a hidden beat can neither be changed nor taken away', () => {
  const scope = branchCopyScope(document, { visibleParts: new Set(['script']) })!
  const copy = documentWithout(document, scope)
  const beat = copy.paragraphs['B1']!
  const fault = (...ops: Parameters<typeof scopeFault>[1]) => scopeFault(copy, ops, scope)
  expect(fault(['change-content', { id: 'B1', textOps: [{ pos: 0, insert: 'x' }] }])).toBe('hidden-beat')
  // After this edit the beat is no longer in the paragraph map, so its kind can only be found in
  // the document as it was before. The check has to look at both.
  expect(fault(['remove-paragraphs-after', { paragraphs: [beat], mapOnly: true }])).toBe('hidden-beat')
  expect(fault(['change-content', { id: 'a', textOps: [{ pos: 0, insert: 'x' }] }])).toBeUndefined()
})

/**
 * Here s is in the stash with its inner paragraph and another wording of that, and N3 stands in
 * the map without being in any list. These four are expected to be missing from the copies of this
 * document, whatever was chosen.
 */
const cut: Document = {
  ...document,
  stash: ['s'],
  paragraphs: {
    ...document.paragraphs,
    ...Object.fromEntries([paragraph('s', { order: ['inside'] }), paragraph('inside', { alts: ['other'] })]),
    ...Object.fromEntries([paragraph('other'), paragraph('N3')]),
  },
}
/**
 * The last column lists the ids whose text is missing, in the order that `ids` sorts them.
 */
const leftOut: [what: string, options: Parameters<typeof branchCopyScope>[1], texts: string][] = [
  ['notes', { notes: 'none' }, 'N1 N2 N3 inside n other s'],
  ['a note', { notes: 'custom', excludedNotes: new Set(['N1']) }, 'N1 N3 inside n other s'],
  ['the beats', { visibleParts: new Set(['script']) }, 'B1 B2 N3 inside other s'],
  ['the script', { visibleParts: new Set(['beats']) }, 'N3 S1 S2 S3 a b c inside other s'],
]

test.each(leftOut)(
  'what a copy without %s leaves out stands nowhere in it, nor does what was cut',
  (_, options, texts) => {
    const older: Document = { ...cut, notes: [...cut.notes!, 'N3'] }
    const copy = (version: Document) => documentWithout(version, scopeIn(version, branchCopyScope(cut, options)!))
    // Text is what counts, not the paragraph: a hidden beat or script line keeps its place in the
    // copy and only loses its words.
    const isThere = (version: Document, id: string) => !!version.paragraphs[id]?.content?.text
    const missing = (version: Document) =>
      ids(version)
        .split(' ')
        .filter((id) => !isThere(copy(version), id))
    expect(missing(cut).join(' ')).toBe(texts)
    // Another version has a note that wasn't there to be chosen.
    const wantsAll = options?.notes === undefined
    // For "the beats" no choice of notes was made, so N3 is wanted as well and "B1 B2 N3 inside
    // other s" becomes "B1 B2 inside other s". With "none" or "custom" N3 stays out, since the
    // scope never included it.
    expect(missing(older).join(' ')).toBe(wantsAll ? texts.replace('N3 ', '') : texts)
  },
)

test('nobody is handed what its writers have said to the assistant', () => {
  const content = { text: 'Who fails?' }
  const talk = { label: 'Who fails?', since: 1, steps: { a: { kind: 'request', since: 1, content } } } as const
  const edited = { accountId: 'ines', before: content, after: content }
  const advice = { since: 1, question: 'Who fails?' }
  const talked = { ...document, aiTasks: { talk }, liveEdits: { a: edited }, outlineAssist: { advice } }
  // The question is planted in three fields of the document, and the whole result is searched as a
  // string. The first case leaves nothing out by choice, so the talk must be missing even from the
  // fullest handout.
  for (const parts of [{}, { includeNotes: false, includeScript: false }])
    expect(JSON.stringify(handout('velmorapro', talked, parts))).not.toContain('Who fails?')
})

// S1 and S2 name B1 and B2, so each of these beats gets a new scene with no text, in the order of
// the outline. The edition decides the kind of heading: "quorvel" would get "heading-1".
test('whoever is handed a plan without the text finds a heading for each beat that was told', () => {
  const given = handout('velmorapro', cut, { includeNotes: false, includeScript: false })
  expect(given.order.map((id) => given.paragraphs[id])).toMatchObject([
    { kind: 'scene', beatId: 'B1', content: { text: '' } },
    { kind: 'scene', beatId: 'B2', content: { text: '' } },
  ])
  // An empty text turns into an empty list, which flatMap drops. What remains is the plan alone,
  // without script, notes, stash or N3.
  const texts = Object.values(given.paragraphs).flatMap(({ content }) => content?.text || [])
  expect(texts.sort()).toEqual(['B1', 'B2', 'C1'])
})

test('in a copy of the beats alone scenes have their numbers and lengths, and its review has their words', () => {
  const script = sampleScript({ pages: 20 })
  const [first = ''] = script.order
  const numbered = { ...script.paragraphs[first]!, sceneNumber: parseSceneNumber('17') }
  const main = { ...script, paragraphs: { ...script.paragraphs, [first]: numbered } }
  const format = buildDocumentFormat('velmorapro', main)
  const copy = scopedCopy(main, branchCopyScope(main, { visibleParts: new Set(['beats']) })!, format)
  // The trim is needed because hidden lines aren't empty: a paragraph of three lines is held as
  // two line breaks, so that it still takes up three lines.
  expect(Object.values(copy.paragraphs).filter(({ content }) => content?.text.trim())).toEqual([])
  const [whole, blank] = [main, copy].map((version) => paginate(version, format))
  expect(blank!.sceneNumbers).toEqual(whole!.sceneNumbers)
  const lengths = ({ nodes }: DocumentAnalysis) => Object.values(nodes).map(({ id, lineUnits }) => [id, lineUnits])
  // Scene lengths must agree node by node, since somebody who sees only the beats still plans by
  // them.
  expect(lengths(blank!)).toEqual(lengths(whole!))

  // A beat went elsewhere with its scenes.
  const end = copy.order.findIndex((id, index) => index > 0 && copy.paragraphs[id]!.kind === 'scene')
  // The first scene, up to the next scene heading, goes to the end.
  const moved = { ...copy, order: [...copy.order.slice(end), ...copy.order.slice(0, end)] }
  const review = reviewMerge(withScriptOfMain({ base: copy, main, copy: moved }))
  const hunks = sectionHunks(review, review.sections[0], [])
  // A single move shows that the blank lines don't count as rewritten text: withScriptOfMain puts
  // the words of the main draft back before the versions are compared.
  expect(hunks.map(({ kind }) => kind)).toEqual(['move'])
  expect(review.versions.copy.paragraphs[first]!.content).toEqual(main.paragraphs[first]!.content)
})

test('a copy for one beat has the numbers of its locked pages', () => {
  const script = sampleScript({ pages: 12 })
  const format = buildDocumentFormat('velmorapro', script)
  const analysis = paginate(script, format)
  const scenes = analysis.idsByKind['scene']!
  // Scenes at the start, the middle and three quarters each begin a beat; with 20 scenes these are
  // the ones at 0, 10 and 15. The copy is for the middle one, so its pages don't start at the
  // first number.
  const starts = [0, 0.5, 0.75].map((part) => scenes[Math.floor(part * scenes.length)]!)
  // Each start yields two entries, the beat and its scene, and `flat` later joins the pairs into
  // one list. The scene entries replace those of the sample script.
  const beats = starts.map((id, index) => [
    paragraph(`B${index}`),
    [id, { ...script.paragraphs[id]!, beatId: `B${index}` }],
  ])
  const paragraphs = { ...script.paragraphs, ...Object.fromEntries(beats.flat()) }
  const planned = { ...script, paragraphs, outline: { beats: ['B0', 'B1', 'B2'] } }
  const main = applyOps({ document: planned }, lockPages(planned, analysis)!.ops).document
  const copy = scopedCopy(main, branchCopyScope(main, { parts: 'beat', focusedBeats: new Set(['B1']) })!, format)
  const labels = (version: DocumentAnalysis) => version.pageStarts.map((_, page) => pageLabel(version, page))
  const [first, last] = [copy.order[0]!, copy.order.at(-1)!].map((id) => analysis.paragraphs.get(id)!.page)
  // Page indexes count from 0 and slice leaves out its end, hence the 1: a part on pages 5 to 8
  // needs slice(5, 9). The first page counts even if the part begins in the middle of it.
  expect(labels(paginate(copy, format))).toEqual(labels(analysis).slice(first, last! + 1))
})
