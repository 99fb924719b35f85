/*
 * Tries single operations on a small document and looks at whether each would be taken or refused.
 * An operation passes through three steps: its shape, applyOps, and faultAfter on the result. The
 * two tables hold what must be refused and what must stay possible, and the last test puts a
 * change beside old values that would not pass today.
 */
import { expect, test } from 'vitest'
import { newDocument, type Paragraph } from '#domain/document'
import { applyOps, type ParagraphOp } from '#domain/operations'
import { keyText } from '#domain/paths'
import { matches } from '../shape'
import { faultAfter } from './changed-document'
import { paragraphOp } from './operations'

const { paragraphs, order } = newDocument('velmorapro')
const id = order[0]!
const document = { paragraphs, order }
/**
 * Without an id the names are paths from the top of the document, with one they are fields of that
 * paragraph.
 */
const set = (fields: object, of?: string): ParagraphOp => [
  'set-fields',
  { ...(of && { id: of }), old: {}, new: fields as Record<string, unknown> },
]
/**
 * The paragraph itself is sound, so only the path decides whether the operation is taken.
 */
const insert = (orderPath: string[]): ParagraphOp => [
  'insert-paragraphs-after',
  { orderPath, paragraphs: [{ id: 'p2', kind: 'action', content: { text: 'x' } }] },
]

/** Whether the server would take it: by its shape, by what the document does with it, and by what comes out. */
function accepted(op: ParagraphOp): boolean {
  // Has to come first: applyOps relies on the shape. A list level of -5 or 0.5 already ends here.
  if (!matches(paragraphOp, op)) return false
  try {
    const after = applyOps({ document }, [op])
    // A text at format, page, lines passes the shape, which knows no field by that whole path.
    // Here placesOf cuts the path to "format", and the format's own shape finds the text.
    return faultAfter(after.document!, [op]) === undefined
  } catch {
    // An operation that applyOps throws on counts as refused, so false doesn't tell which step
    // said no.
    return false
  }
}

// The date 2026-13-41 has its digits where day wants them, and only Date.parse turns it down,
// after the operation was applied.
test.each<[string, ParagraphOp]>([
  ['all paragraphs at once', set({ paragraphs: undefined })],
  ['all paragraphs by a few', set({ paragraphs: { y: undefined } })],
  ['a paragraph by nothing', set({ [keyText(['paragraphs', id])]: undefined })],
  ['the order of the text by a text', set({ order: 'x' })],
  ['one place of the order by a list', insert(['document', 'order', '0'])],
  ['the format by a list', insert(['document', 'format'])],
  ['something beside the document', insert(['ui', 'list'])],
  ['the lines of a page by a text', set({ [keyText(['format', 'page', 'lines'])]: 'x' })],
  ['the height of all speeches by a text', set({ [keyText(['format', 'elements', 'dialogue', 'lineHeight'])]: 'x' })],
  ['the height of one speech by a text', set({ format: { lineHeight: 'x' } }, id)],
  ['the number of a locked page by a list', set({ lockedPage: ['1'] }, id)],
  ['all locked pages by a number', set({ [keyText(['pageLock', 'pages'])]: 5 })],
  ['the level of a list by one that is none', set({ listLevel: -5 }, id)],
  ['the level of a list by the half of one', set({ listLevel: 0.5 }, id)],
  ['the dates of somebody by a number', set({ availability: 5 }, id)],
  ['the first day of a schedule by one that no month has', set({ settings: { startDate: '2026-13-41' } }, id)],
  ['what a strip needs by a text', set({ resourceIds: 'x' }, id)],
  ['the id of a paragraph', set({ id: 'other' }, id)],
  ['its kind by nothing', set({ kind: undefined }, id)],
  ['its kind by several words, of which each has a look', set({ kind: 'action tw:fixed tw:inset-0' }, id)],
  ['the text inside its content', set({ [keyText(['content', 'text'])]: 5 }, id)],
  ['its kind by a rich text', ['change-content', { id, field: 'kind', textOps: [{ pos: 0, insert: 'x' }] }]],
  ['what all objects share', set({ keys: 'x' }, 'constructor')],
  ['what all objects share, from inside a field', set({ [keyText(['format', 'constructor', 'x'])]: 1 }, id)],
])('nobody can replace %s', (_, op) => expect(accepted(op)).toBe(false))

// Neither fieldFault nor entityFault knows "pace", and a field unknown to both may hold anything.
test.each<[string, ParagraphOp]>([
  ['text', ['change-content', { id, textOps: [{ pos: 0, insert: 'x' }] }]],
  ['a field inside the own format', set({ [keyText(['format', 'newPage'])]: true }, id)],
  ['a setting of the document', set({ [keyText(['format', 'page', 'lines'])]: 60 })],
  ['a field that only its feature knows', set({ pace: { slow: true } }, id)],
  ['a paragraph in the notes', insert(['document', 'notes'])],
  ['a beat', insert(['document', 'outline', 'beats'])],
  ['a paragraph in a container', insert(['document', 'paragraphs', id, 'order'])],
])('%s can be changed', (_, op) => expect(accepted(op)).toBe(true))

test('what an old document holds keeps nobody from writing in it', () => {
  // As a whole this paragraph would fail, since a scene number has to be an object.
  const old = { ...paragraphs[id]!, kind: 'an old kind', order: 'x', sceneNumber: 5 } as unknown as Paragraph
  const write: ParagraphOp = ['change-content', { id, textOps: [{ pos: 0, insert: 'x' }] }]
  const after = applyOps({ document: { order, paragraphs: { [id]: old } } }, [write])
  // The write touches only "content", so faultAfter leaves the other fields of the paragraph
  // alone.
  expect(faultAfter(after.document, [write])).toBeUndefined()
})
