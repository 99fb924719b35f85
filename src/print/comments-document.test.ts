/*
 * Paginates a two-line script, prints four comment threads about it and compares the written
 * lines. The threads are given in nearly the reverse of the expected order, so the result depends
 * on the sorting.
 */
import { expect, test } from 'vitest'
import { buildDocumentFormat, newDocument, newParagraph } from '#domain/document'
import { paginate } from '#domain/layout'
import { commentsDocument } from './comments-document'

test('comments are printed in the order of the script, under the words that they are about', () => {
  const texts = ['The phone rings.', 'She picks up.']
  const document = newDocument(
    'velmorapro',
    texts.map((text, index) => newParagraph('action', { withId: `p${index}`, content: { text } })),
  )
  // The id 'gone' is in no paragraph of the script, which makes its thread one about deleted text.
  const about = (id: string, text: string) => [{ id, content: { text } }]
  const said = (text: string) => [{ name: 'Ines', text }]
  const printed = commentsDocument(document, paginate(document, buildDocumentFormat('velmorapro', document)), {
    threads: [
      { paragraphs: [], said: said('Read it on the train.'), tags: [] },
      { paragraphs: about('gone', 'The gull.'), said: said('Sorry to lose it.'), tags: [] },
      { paragraphs: about('p1', texts[1]!), said: said('Too soon?'), tags: ['tone'] },
      { paragraphs: about('p0', texts[0]!), said: said('Again?'), tags: [] },
    ],
    textMoves: [],
  })
  // Each thread gives a heading and then its remarks. Threads with a place come first by position,
  // p0 before p1, then the deleted text, and last the comment without paragraphs, headed 'Script'.
  expect(printed.order.map((id) => printed.paragraphs[id]!.content!.text)).toEqual([
    'p. 1 “The phone rings.”',
    'Ines: Again?',
    'p. 1 · #tone “She picks up.”',
    'Ines: Too soon?',
    'deleted text “The gull.”',
    'Ines: Sorry to lose it.',
    'Script',
    'Ines: Read it on the train.',
  ])
})
