import { expect, test } from 'vitest'
import { type DocumentState, newParagraph, paragraphById, paragraphPlainText } from '#domain/document'
import { addFootnoteOps } from '#domain/edits'
import { documentToMarkdown } from '#domain/exchange'
import { applyOps, completeOps, type ParagraphOp } from '#domain/operations'
import { addNoteOps, citation, citeOps, citingFootnote, followSourcesOps, newNote, withReferences } from '.'

const ferry = newNote({
  withId: 'ferry',
  title: { text: 'The Island Ferry' },
  source: { authors: ['Quill, M.'], year: '1961', publisher: 'Harbour', url: 'https://ferry.example' },
})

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
  const footnote = citingFootnote(applyOps(state, addNoteOps(state, ferry, { texts: [] })), 'f', {
    sourceId: 'ferry',
    locator: '31',
  })
  return applyOps(state, [
    ...addNoteOps(state, ferry, { texts: [] }),
    ...addFootnoteOps(state, footnote, { paragraphId: 'line', offset: 21 }),
  ])
}

const footnoteOf = (state: DocumentState) => paragraphPlainText(paragraphById(state, 'f')!)

test('a footnote follows its source, and what was added to it by hand stays', () => {
  const cited = text()
  const end = footnoteOf(cited).length
  const byHand: ParagraphOp = ['change-content', { id: 'f', textOps: [{ pos: end, insert: '. Twice.' }] }]
  const before = applyOps(cited, [byHand])
  const renamed = applyOps(before, [['set-fields', { id: 'ferry', old: {}, new: { source: { authors: ['Quill'] } } }]])
  const ops = completeOps(renamed, followSourcesOps(before, renamed))
  expect(footnoteOf(applyOps(renamed, ops))).toBe('Quill. The Island Ferry, 31. Twice.')

  const elsewhere = applyOps(before, citeOps(before, paragraphById(before, 'f')!, { sourceId: 'ferry', locator: '9' }))
  expect(footnoteOf(elsewhere)).toMatch(/^Quill, M\. \(1961\).*, 9\. Twice\.$/)
})

test('a text ends with the sources that it cites, each once', () => {
  const markdown = documentToMarkdown(text().document!)
  expect(markdown).toContain('song.[^1]')
  expect(markdown).toMatch(/\n\n# References\n\nQuill, M\. \(1961\)\. \*The Island Ferry\*\. Harbour/)
  const uncited = applyOps(text(), [['change-content', { id: 'line', textOps: [{ pos: 21, delete: '*' }] }]])
  expect(withReferences(uncited.document!)).toBe(uncited.document)
  const printed = withReferences(text().document!)
  expect(printed.order.map((id) => printed.paragraphs[id]?.content?.text)).toEqual([
    'She paid with a song.*',
    'References',
    'Quill, M. (1961). The Island Ferry. Harbour. https://ferry.example',
  ])
})
