/*
 * Checks where a caret position ends up once operations have changed the document around it. Each
 * case completes its operations against one shared start, gives them to `followPlace` with a place
 * in a paragraph's content, and compares the new paragraph, field and offset, or undefined where
 * no place is left.
 */
import { expect, test } from 'vitest'
import { makeDualDialogue, newDocument, newParagraph } from '#domain/document/builders'
import type { DocumentState, Paragraph } from '#domain/document/types'
import { completeOps } from './complete'
import { followPlace } from './follow-place'
import type { ParagraphOp } from './types'

/**
 * The text serves as the id too, so a paragraph built again from the same text, such as 'No.',
 * stands for the one in the script.
 */
const line = (kind: string, text: string): Paragraph => newParagraph(kind, { withId: text, content: { text } })
const speeches = [line('character', 'INES'), line('dialogue', 'It is late.'), line('character', 'TOM')]
const script = newDocument('velmorapro', [line('action', 'Rain'), ...speeches, line('dialogue', 'No.')])
const stashed = line('action', 'Snow')
/**
 * 'Snow' is in the stash and not in the script's order, for the case that moves it back.
 */
const start: DocumentState = {
  document: { ...script, paragraphs: { ...script.paragraphs, Snow: stashed }, stash: ['Snow'] },
}
const [dual, replaced] = makeDualDialogue([...speeches, line('dialogue', 'No.')])!

const remove = (...paragraphs: Paragraph[]): ParagraphOp => ['remove-paragraphs-after', { paragraphs }]

// Text at the place itself leaves it at 2, while 'The ' before it shifts 2 to 6. A removed line
// hands its place to the end of the line above, and with nothing above there is none.
test.each<
  [what: string, ops: ParagraphOp[], from: [string, number], to: [string, number | 'end', string?] | undefined]
>([
  [
    'text written before it',
    [['change-content', { id: 'Rain', textOps: [{ pos: 0, insert: 'The ' }] }]],
    ['Rain', 2],
    ['Rain', 6],
  ],
  [
    'text written at it',
    [['change-content', { id: 'Rain', textOps: [{ pos: 2, insert: 'x' }] }]],
    ['Rain', 2],
    ['Rain', 2],
  ],
  [
    'a cut before it',
    [['split', { id: 'Rain', cutOps: [{ pos: 1, delete: 'ain' }], secondParagraph: line('action', 'ain') }]],
    ['Rain', 3],
    ['ain', 2],
  ],
  [
    'a join to the text above',
    [['merge', { target: 'Rain', secondParagraph: speeches[0]!, joinOps: [{ pos: 4, insert: 'INES' }] }]],
    ['INES', 1],
    ['Rain', 5],
  ],
  ['a removal', [remove(speeches[0]!)], ['INES', 1], ['Rain', 'end']],
  ['a removal of all from the front', [remove(line('action', 'Rain'))], ['Rain', 1], undefined],
  [
    'a move to the stash',
    [['paragraphs/move', { ids: ['TOM'], toPath: ['document', 'stash'] }]],
    ['TOM', 1],
    ['It is late.', 'end'],
  ],
  [
    'a move back from there',
    [['paragraphs/move', { ids: ['Snow'], fromPath: ['document', 'stash'], toAfter: 'Rain' }]],
    ['Snow', 1],
    ['Snow', 1],
  ],
  [
    'a move to the stash and back',
    [
      ['paragraphs/move', { ids: ['TOM'], toPath: ['document', 'stash'] }],
      ['paragraphs/move', { ids: ['TOM'], fromPath: ['document', 'stash'], toAfter: 'Rain' }],
      ['change-content', { id: 'TOM', textOps: [{ pos: 0, insert: 'OLD ' }] }],
    ],
    ['TOM', 1],
    ['TOM', 5],
  ],
  [
    'dual dialogue',
    [remove(...replaced), ['insert-paragraphs-after', { after: 'Rain', paragraphs: [dual] }]],
    ['No.', 2],
    [dual.id, 2, 'rightContent'],
  ],
])('a place follows its text through %s', (_what, ops, [paragraphId, offset], to) => {
  // An undefined `to` becomes an empty list so that it can be taken apart; `to &&` below then
  // expects undefined itself.
  const [id, place, field = 'content'] = to ?? []
  expect(followPlace(completeOps(start, ops), { paragraphId, field: 'content', offset })).toEqual(
    to && { paragraphId: id, field, offset: place },
  )
})
