/*
 * Runs paragraph events on a small document held by a test page and compares what the document
 * contains afterwards. Cases with one paragraph go through two helpers: one runs an event and
 * returns the whole document, the other builds a change of element on top of it and returns the
 * texts of both columns. Cases with a block selection set up their own page, because the selection
 * has to be in the ui state before the event runs.
 */
import { expect, test } from 'vitest'
import { editionDocumentFormat, mainOrder, newDocument, newParagraph } from '#domain/document'
import { type AppEvent, event } from '#page/core'
import { testPage } from '#page/core/testing/page'
import { events as selectionEvents } from './block-replace'
import { events } from './elements'

const format = editionDocumentFormat('velmorapro')

/** The document of one paragraph after an event. */
function after(from: ReturnType<typeof newParagraph>, event: AppEvent) {
  const page = testPage({ events }, { document: newDocument('velmorapro', [from]) }, { 'document-format': format })
  page.run(event)
  return page.db.document!
}

/** One paragraph that becomes another element. */
function changed(from: ReturnType<typeof newParagraph>, kind: string) {
  const { paragraphs } = after(from, event('change-element', { paragraphId: from.id, kind }))
  const { content, rightContent } = paragraphs[from.id]!
  // A missing column gives undefined and an empty one gives '', so the rows can tell "no second
  // column" from "a second column without text".
  return [content?.text, rightContent?.text]
}

const paragraph = (kind: string, text: string, fields = {}) => newParagraph(kind, { content: { text }, ...fields })

test.each([
  ['a speech gets brackets', paragraph('dialogue', 'low'), 'parens', ['(low)', undefined]],
  ['a parenthetical loses them', paragraph('parens', '(low)'), 'dialogue', ['low', undefined]],
  ['half a bracket stays', paragraph('dialogue', '(low'), 'parens', ['(low', undefined]],
  [
    'two columns become one text',
    paragraph('advert', 'See', { rightContent: { text: 'Hear' } }),
    'action',
    ['See Hear', undefined],
  ],
  ['one column gets a second', paragraph('action', 'See'), 'advert', ['See', '']],
])('%s', (_what, from, kind, texts) => expect(changed(from, kind)).toEqual(texts))

test('of several lines each becomes the chosen element, and stays selected', () => {
  const lines = ['Rain.', 'low', 'Wind.'].map((text) => newParagraph('action', { withId: text, content: { text } }))
  // The selection runs backwards, from the end of 'low' up into 'Rain.' behind its second letter.
  // The first line is covered in part, the second as a whole, the third not at all.
  const [anchor, head] = [
    { paragraphId: 'low', offset: 3 },
    { paragraphId: 'Rain.', offset: 2 },
  ]
  const blockSelection = { active: true, orderPath: mainOrder, anchor, head }
  const state = { document: newDocument('velmorapro', lines), ui: { blockSelection } }
  const page = testPage({ events }, state, { 'document-format': format })
  page.send('change-selected-elements', { kind: 'parens' })
  const { order, paragraphs } = page.db.document!
  expect(order.map((id) => `${paragraphs[id]!.kind}: ${paragraphs[id]!.content!.text}`)).toEqual([
    'parens: (Rain.)',
    'parens: (low)',
    'action: Wind.',
  ])
  // The anchor stood at the end of 'low' and goes behind both brackets, 3 + 2 = 5. The head stood
  // inside 'Rain.' and passes the opening one alone, 2 + 1 = 3.
  expect(page.db.ui.blockSelection).toMatchObject({ anchor: { offset: 5 }, head: { offset: 3 } })
})

test('a note whose title has the caret stays a note', () => {
  const note = newParagraph('document/note', { title: { text: 'Tides' } })
  const { paragraphs } = after(note, event('change-element', { paragraphId: note.id, kind: 'heading-1' }))
  expect(paragraphs[note.id]).toEqual(note)
})

test('the second half of a text goes on where the first one ends, also when that began a new page', () => {
  const whole = paragraph('action', 'She waits. He comes.', { format: { align: 'center', newPage: true } })
  // Offset 11 is right in front of 'He', so the cut stays there. Only the first half may keep
  // newPage, or the second would start a page of its own.
  const { order, paragraphs } = after(whole, event('split-paragraph', { paragraphId: whole.id, offset: 11 }))
  expect(order.map((id) => paragraphs[id]?.format)).toEqual([{ align: 'center', newPage: true }, { align: 'center' }])
})

test('cut in front of a blank, the second half begins with a word', () => {
  const whole = paragraph('action', 'She waits. He comes.')
  // Offset 10 lies between the full stop and the blank; the cut moves on by that blank to 11.
  const { order, paragraphs } = after(whole, event('split-paragraph', { paragraphId: whole.id, offset: 10 }))
  expect(order.map((id) => paragraphs[id]?.content?.text)).toEqual(['She waits. ', 'He comes.'])
})

test.each(['delete-paragraph', 'join-paragraphs', 'block-replace'] as const)(
  'where pages are locked, %s takes no scene number away without a question',
  (name) => {
    const heading = paragraph('scene', 'INT. HALL', { sceneNumber: { number: 12 } })
    const snow = paragraph('action', 'Snow.')
    const document = newDocument('velmorapro', [paragraph('action', 'Rain.'), heading, snow, paragraph('action', '.')])
    // The offsets are 0 and 5, and 'Snow.' has five characters, so both paragraphs are selected
    // from end to end.
    const [anchor, head] = [heading, snow].map(({ id }, index) => ({ paragraphId: id, offset: index * 5 }))
    const blockSelection = { active: true, orderPath: mainOrder, anchor, head }
    const ordersAfter = (lockCount: number, force?: boolean) => {
      const locked = { ...document, pageLock: { lockCount } }
      const state = { document: locked, ...(name === 'block-replace' && { ui: { blockSelection } }) }
      const page = testPage({ events: { ...events, ...selectionEvents } }, state, { 'document-format': format })
      // Backwards, a join makes the heading the lower paragraph, the one that is merged away
      // together with its number.
      page.run(event(name, { paragraphId: heading.id, backwards: true, ...(force && { force }) }))
      return page.db.document!.order.length
    }
    // A replaced selection loses both of its paragraphs out of four, the other two events lose
    // one.
    const left = name === 'block-replace' ? 2 : 3
    expect([ordersAfter(0), ordersAfter(1), ordersAfter(1, true)]).toEqual([left, 4, left])
  },
)
