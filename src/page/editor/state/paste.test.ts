import { expect, test } from 'vitest'
import { childOrder, mainOrder, newDocument, newParagraph, type OrderPath, paragraphsOfOrder } from '#domain/document'
import { addNoteOps, newNote } from '#domain/notes'
import { applyOps } from '#domain/operations'
import { testPage } from '#page/core/testing/page'
import { events } from './paste'

const line = (kind: string, withId: string) => newParagraph(kind, { withId, content: { text: withId } })

test.each([
  ['a note', childOrder('note'), 'in note', ['general', 'general', 'list', 'citation']],
  ['the script', mainOrder, 'in script', ['scene', 'dialogue', 'list', 'action']],
] satisfies [string, OrderPath, string, string[]][])(
  'what is pasted into %s is of a kind that can stand there',
  (...row) => {
    const [, orderPath, paragraphId, expected] = row
    const script = { document: newDocument('velmorapro', [line('action', 'in script')]) }
    const texts = [line('general', 'in note')]
    const { document } = applyOps(script, addNoteOps(script, newNote({ withId: 'note' }), { texts }))
    const page = testPage({ events }, { document })
    const paragraphs = ['scene', 'dialogue', 'list', 'citation'].map((kind) => line(kind, kind))
    const place = { paragraphId, orderPath, field: 'content', offset: paragraphId.length, length: 0 }
    page.send('paste-paragraphs', { ...place, paragraphs })
    const pasted = paragraphsOfOrder(page.db, orderPath).slice(1)
    expect(pasted.map(({ kind }) => kind)).toEqual(expected)
  },
)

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
  expect(paragraphsOfOrder(page.db).at(-1)?.content?.text).toBe('b')
})
