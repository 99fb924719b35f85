/*
 * Checks how a source note is cited: in three styles, in footnotes, in the list behind a text, and
 * after the source was edited or taken away. A footnote stores a sign and a place, such as "*,
 * 31", and the reference is put in when it is read. So footnote() gives what is stored and
 * readIn() what a reader sees. The tests that need a document start from text(), one line with one
 * footnote, and where two people write at once their batches go through transformBatches first.
 */
import { expect, test } from 'vitest'
import { type DocumentState, newParagraph, paragraphById, paragraphPlainText } from '#domain/document'
import { addFootnoteOps } from '#domain/edits'
import { documentToMarkdown } from '#domain/exchange'
import { applyOps, completeOps, type ParagraphOp, transformBatches } from '#domain/operations'
import { keyText } from '#domain/paths'
import {
  addNoteOps,
  citation,
  citeOps,
  citingFootnote,
  deleteNoteOps,
  liveCitationOps,
  newNote,
  referenceList,
  withCitations,
  withReferences,
} from '.'

const ferry = newNote({
  withId: 'ferry',
  title: { text: 'The Island Ferry' },
  source: { authors: ['Quill, M.'], year: '1961', publisher: 'Harbour', url: 'https://ferry.example' },
})

// The first row chooses no style and has to read as APA. In Chicago and MLA the authors end with a
// full stop already, so the joint to the title adds only a blank: "Quill, M. The", not "Quill, M..
// The".
test.each([
  [undefined, 'Quill, M. (1961). The Island Ferry. Harbour. https://ferry.example'],
  ['apa', 'Quill, M. (1961). The Island Ferry. Harbour. https://ferry.example'],
  ['chicago', 'Quill, M. The Island Ferry. Harbour, 1961. https://ferry.example'],
  ['mla', 'Quill, M. The Island Ferry. Harbour, 1961, https://ferry.example'],
] as const)('a source in the style %s', (style, expected) => {
  expect(citation(ferry, { style }).text).toBe(expected)
})

test('an address that is the title stands there once, and nothing is said of what nobody knows', () => {
  const page = newNote({ title: { text: 'https://tides.example' }, source: { url: 'https://tides.example' } })
  expect(citation(page, { prefix: 'See ', suffix: '9' }).text).toBe('See https://tides.example, 9')
})

function text(): DocumentState {
  const line = newParagraph('general', { withId: 'line', content: { text: 'She paid with a song.' } })
  const state: DocumentState = { document: { paragraphs: { line }, order: ['line'] } }
  // The line is 21 long, so the sign of the footnote lands behind its full stop.
  return applyOps(state, [
    ...addNoteOps(state, ferry, { texts: [] }),
    ...addFootnoteOps(state, citingFootnote('f', { sourceId: 'ferry', locator: '31' }), {
      paragraphId: 'line',
      offset: 21,
    }),
  ])
}

const footnote = (state: DocumentState) => paragraphById(state, 'f')!
const readIn = (state: DocumentState) => paragraphPlainText(withCitations(state.document!, footnote(state)))
const write = (pos: number, insert: string): ParagraphOp => ['change-content', { id: 'f', textOps: [{ pos, insert }] }]

test('two who correct a source, and a third who chooses a style, change what cites it once; what was written around it stays', () => {
  // The second place counts what the first insert added: "See *, 31" is 9 long, while the stored
  // text began as "*, 31" with 5.
  const before = applyOps(text(), [write(0, 'See '), write('See *, 31'.length, '. Twice.')])
  const set = (fields: Record<string, unknown>): ParagraphOp[] => [
    ['set-fields', { id: 'ferry', old: {}, new: fields }],
  ]
  // Each writer sets one key inside the source and not the whole of it, so the new year and the
  // new authors can both survive.
  const [one, other] = [
    set({ [keyText(['source', 'year'])]: '1962' }),
    set({ [keyText(['source', 'authors'])]: ['Quill'] }),
  ]
  // Without an id the fields are those of the document itself, where the style is looked up.
  const style: ParagraphOp[] = [['set-fields', { old: {}, new: { [keyText(['format', 'citationStyle'])]: 'mla' } }]]
  const [, [later = []]] = transformBatches([one], [[...other, ...style]])
  expect(readIn(applyOps(before, [...one, ...later]))).toBe(
    'See Quill. The Island Ferry. Harbour, 1962, https://ferry.example, 31. Twice.',
  )
})

test('another source is cited where the caret is', () => {
  const before = applyOps(text(), [write(0, 'Twice. ')])
  const citedAt = (offset: number) =>
    paragraphPlainText(
      footnote(applyOps(before, citeOps(footnote(before), offset, { sourceId: 'ferry', locator: '9' }))),
    )
  // At 0 a letter follows, so the new citation ends with ". ". At 6 it stands behind a full stop
  // and before a blank, so it gets a blank in front and nothing behind. At 12, the end, it again
  // gets only the blank in front.
  expect([0, 6, 'Twice. *, 31'.length].map(citedAt)).toEqual([
    '*, 9. Twice. *, 31',
    'Twice. *, 9 *, 31',
    'Twice. *, 31 *, 9',
  ])
})

const words = 'Quill, M. (1961). The Island Ferry. Harbour. https://ferry.example, 31'
const chicago = 'Quill, M. The Island Ferry. Harbour, 1961. https://ferry.example, 31'

test.each([
  ['as it was', words, '*, 31'],
  ['with words around it', `See ${words}. Twice.`, 'See *, 31. Twice.'],
  ['twice, as two who chose a style have left it', `${words}${chicago}. Twice.`, '*, 31. Twice.'],
  [
    'twice, as two who corrected different facts have left it',
    `See ${words.replace('M.', 'Mary')}${words.replace('1961', '1962')}. Twice.`,
    'See *, 31. Twice.',
  ],
  ["in the writer's own words", 'The Ferry, 31', 'The Ferry, 31'],
  ['in many of them', 'Of The Island Ferrymen. And The Island Ferry.', 'Of The Island Ferrymen. And The Island Ferry.'],
])(
  'a source that was written into a footnote is cited there by whoever opens it, also by two at once: %s',
  (_, old, now) => {
    // Here the footnote holds the whole reference as plain words, without a range that marks a
    // citation; the source and the place stand in fields beside them.
    const state = applyOps(text(), [
      ['set-fields', { id: 'f', old: {}, new: { content: { text: old }, sourceId: 'ferry', locator: '31' } }],
    ])
    const mine = completeOps(state, liveCitationOps(state))
    const server = [...mine, write(0, 'So: ')]
    // Both sides have made the same replacement. Whichever arrives second must not put in another
    // sign, so both orders have to end in the same text.
    const [[theirs = []], [late = []]] = transformBatches([server], [mine])
    for (const ops of [
      [...server, ...late],
      [...mine, ...theirs],
    ])
      expect(paragraphPlainText(footnote(applyOps(state, ops)))).toBe(`So: ${now}`)
    // The heading and one entry, also in the rows whose words stay as they were: the source counts
    // there without a sign in the text.
    expect(referenceList(applyOps(state, mine).document!, [paragraphById(state, 'line')!])).toHaveLength(2)
  },
)

test('a source that is taken away is cited on', () => {
  const state = text()
  const after = applyOps(state, deleteNoteOps(state, 'ferry'))
  // Only the list of notes loses the source. Its paragraph stays, or the citation would read "?".
  expect([after.document!.notes, readIn(after)]).toEqual([[], words])
})

test('a text ends with the sources that it cites, each once', () => {
  const markdown = documentToMarkdown(text().document!)
  expect(markdown).toContain('song.[^1]')
  expect(markdown).toMatch(/\n\n# References\n\nQuill, M\. \(1961\)\. \*The Island Ferry\*\. Harbour/)
  const uncited = applyOps(text(), [['change-content', { id: 'line', textOps: [{ pos: 21, delete: '*' }] }]])
  // With its sign gone the footnote is no longer reached from the text, so nothing changes and the
  // very same document comes back, not a copy.
  expect(withReferences(uncited.document!)).toBe(uncited.document)
  const printed = withReferences(text().document!)
  expect(printed.order.map((id) => printed.paragraphs[id]?.content?.text)).toEqual([
    'She paid with a song.*',
    'References',
    'Quill, M. (1961). The Island Ferry. Harbour. https://ferry.example',
  ])
})
