/*
 * Pastes into small documents and reads from the page's state what became of them. Each case sends
 * 'paste-paragraphs' with a place (paragraph, order, field, offset and length) and either plain
 * text or ready paragraphs. Covered are the kinds that pasted lines take, the text left behind
 * them, scene numbers on locked pages, footnotes, and lines that were cut. Each case works on a
 * page of its own, so none depends on another.
 */
import { expect, test } from 'vitest'
import {
  childOrder,
  footnoteIdsOf,
  mainOrder,
  newDocument,
  newParagraph,
  type OrderPath,
  type Paragraph,
  paragraphsOfOrder,
} from '#domain/document'
import { addNoteOps, newNote } from '#domain/notes'
import { applyOps } from '#domain/operations'
import { testPage } from '#page/core/testing/page'
import { events } from './paste'

/**
 * The id doubles as the text, so a line can still be recognised by its text when pasting gives it
 * another id.
 */
const line = (kind: string, withId: string) => newParagraph(kind, { withId, content: { text: withId } })

// Inside the note, scene and dialogue turn into 'general'; in the script only the citation has to
// change, into 'action'. A list may stand in both.
test.each([
  ['a note', childOrder('note'), 'in note', ['general', 'general', 'list', 'citation']],
  ['the script', mainOrder, 'in script', ['scene', 'dialogue', 'list', 'action']],
] satisfies [string, OrderPath, string, string[]][])(
  'what is pasted into %s is of a kind that can stand there',
  (...row) => {
    const [, orderPath, paragraphId, expected] = row
    const script = { document: newDocument('velmorapro', [line('action', 'in script')]) }
    const texts = [line('general', 'in note')]
    // The note is added by operations, which gives its text an order of its own beside the
    // script's.
    const { document } = applyOps(script, addNoteOps(script, newNote({ withId: 'note' }), { texts }))
    const page = testPage({ events }, { document })
    const paragraphs = ['scene', 'dialogue', 'list', 'citation'].map((kind) => line(kind, kind))
    // The caret stands behind the last character, at 7 for 'in note', so the line that was there
    // stays whole and comes first.
    const place = { paragraphId, orderPath, field: 'content', offset: paragraphId.length, length: 0 }
    page.send('paste-paragraphs', { ...place, paragraphs })
    const pasted = paragraphsOfOrder(page.db, orderPath).slice(1)
    expect(pasted.map(({ kind }) => kind)).toEqual(expected)
  },
)

// The first bar marks the caret and the number is the length selected from there. In the last row
// 'a' is selected, so ' b' is left over and must lose its space.
test.each([
  ['a | b', 0],
  ['a| b', 0],
  ['|a| b', 1],
])('what is left of %s behind pasted lines begins with a word', (marked, length) => {
  const text = marked.replaceAll('|', '')
  const paragraph = newParagraph('action', { withId: 'line', content: { text } })
  const page = testPage({ events }, { document: newDocument('velmorapro', [paragraph]) })
  const place = { paragraphId: 'line', orderPath: mainOrder, field: 'content', offset: marked.indexOf('|'), length }
  page.send('paste-paragraphs', { ...place, text: 'One.\n\nTwo.' })
  // The rest of the split line stands behind both pasted ones, as a paragraph of its own.
  expect(paragraphsOfOrder(page.db).at(-1)?.content?.text).toBe('b')
})

test('where pages are locked, lines pasted in place of a scene take its number away only after a question', () => {
  const heading = { ...line('scene', 'INT. HALL'), sceneNumber: { number: 12 } }
  const document = { ...newDocument('velmorapro', [heading]), pageLock: { lockCount: 1 } }
  const page = testPage({ events }, { document })
  // The whole heading is selected, so pasting would replace the numbered scene.
  const place = {
    paragraphId: heading.id,
    orderPath: mainOrder,
    field: 'content',
    offset: 0,
    length: heading.id.length,
  }
  const numbers = () => paragraphsOfOrder(page.db).flatMap(({ sceneNumber }) => sceneNumber?.number ?? [])
  page.send('paste-paragraphs', { ...place, text: 'One.\n\nTwo.' })
  // The number is still there, since the paste waits for an answer.
  expect(numbers()).toEqual([12])
  // Plays the writer's consent by running the event that the prompt holds for it.
  page.run(page.heard('open-prompt')[0]!.okEvent!)
  expect(numbers()).toEqual([])
})

test('copied text has footnotes of its own, also from another document, and cut text keeps its own', () => {
  const line = (withId: string, text: string) => newParagraph('general', { withId, content: { text } })
  const note = newParagraph('footnote', { withId: 'note', content: { text: 'By a day.' } })
  // Position 5 of 'Late.*' is the asterisk, which carries the reference to the footnote.
  const ranges = [{ start: 5, end: 6, attrs: { footnote: note.id } }]
  const late = { ...line('late', 'Late.*'), content: { text: 'Late.*', ranges } }
  const end = line('end', 'End.')
  /** The footnotes that the text names once it is pasted. */
  const notesAfter = (texts: readonly Paragraph[], footnotes: readonly Paragraph[]) => {
    const made = newDocument('quorvel', [...texts, ...footnotes])
    // Both orders are set by hand, so that the footnotes stand in their own list and not among the
    // lines of the text.
    const document = { ...made, order: texts.map(({ id }) => id), footnotes: footnotes.map(({ id }) => id) }
    const page = testPage({ events }, { document })
    const place = { paragraphId: end.id, orderPath: mainOrder, field: 'content', offset: 4, length: 0 }
    page.send('paste-paragraphs', { ...place, paragraphs: [late], footnotes: [note] })
    const ids = paragraphsOfOrder(page.db).flatMap(footnoteIdsOf)
    // Tells for each reference whether it names the original footnote, and what that footnote
    // says.
    return ids.map((id) => [id === note.id, page.db.document!.paragraphs[id]?.content?.text])
  }
  const [own, copy] = [true, false].map((isOwn) => [isOwn, 'By a day.'])
  // The original line still refers to the note, so the pasted one needs a copy.
  expect(notesAfter([late, end], [note])).toEqual([own, copy])
  // The note is there but no line refers to it any more, as after cutting, so it is taken up
  // again.
  expect(notesAfter([end], [note])).toEqual([own])
  // The document doesn't know the note, so its text comes along under a new id.
  expect(notesAfter([end], [])).toEqual([copy])
})

test('a line that was cut comes back as a line in front of the next one, and goes on in the middle of another', () => {
  const document = newDocument('quorvel', [line('general', 'next')])
  const textsAfter = (offset: number) => {
    const page = testPage({ events }, { document })
    const place = { paragraphId: 'next', orderPath: mainOrder, field: 'content', offset, length: 0 }
    // Passing the page's own topic marks the lines as coming from this same document.
    page.send('paste-paragraphs', { ...place, paragraphs: [line('general', 'cut')], topic: page.db.topic })
    return paragraphsOfOrder(page.db).map(({ content }) => content?.text)
  }
  expect(textsAfter(0)).toEqual(['cut', 'next'])
  // Offset 2 splits 'next' into 'ne' and 'xt', and the cut text joins them without a new line.
  expect(textsAfter(2)).toEqual(['necutxt'])
})

test('a scene that was cut stays what it was, though a line of it is still there because somebody writes in it', () => {
  const [stayed, next] = [line('action', 'stayed'), line('action', 'next')]
  const page = testPage({ events }, { document: newDocument('velmorapro', [stayed, next]) })
  const place = { paragraphId: 'next', orderPath: mainOrder, field: 'content', offset: 4, length: 0 }
  const paragraphs = [line('scene', 'heading'), stayed, line('action', 'last')]
  page.send('paste-paragraphs', { ...place, paragraphs, topic: page.db.topic })
  const pasted = paragraphsOfOrder(page.db).slice(2)
  expect(pasted.map(({ content }) => content?.text)).toEqual(['heading', 'stayed', 'last'])
  // The id 'stayed' is still in use further up, so only that line gets a new one; the others come
  // back under their old ids.
  expect(pasted.map(({ id }) => id)).toEqual(['heading', expect.not.stringMatching('stayed'), 'last'])
})
