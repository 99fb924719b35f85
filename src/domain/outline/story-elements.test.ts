/*
 * Lets two people describe the same unknown character from the same empty start, then merges their
 * operations as the server does and as a client does. Both ways have to end in one element and the
 * same document.
 */
import { expect, test } from 'vitest'
import { type DocumentState, paragraphsOfOrder } from '#domain/document'
import { applyOps, completeOps, followServer, type ParagraphOp } from '#domain/operations'
import { acceptOps } from '#domain/operations/simulation/server'
import { sameDocument } from '#domain/operations/simulation/sound'
import { describeElementOps, elementOrder, idOfNewElement } from '.'

test('two who tell of the same name at once tell of one element, and keep what each of them tells', () => {
  const start: DocumentState = { document: { paragraphs: {}, order: [] } }
  // The id is made from the kind and the lower-cased name, so INES and Ines lead to one id without
  // either side knowing of the other.
  const tell = (name: string, fields: object, text: string): ParagraphOp[] => {
    const id = idOfNewElement(start, 'characters', name)
    return completeOps(start, [
      ...describeElementOps(start, 'characters', name, fields),
      ['change-content', { id, parentOrder: elementOrder('characters'), textOps: [{ pos: 0, insert: text }] }],
    ])
  }
  const anna = tell('INES', { color: 'red' }, 'Keeps the ledger. ')
  const ben = tell('Ines', { gender: 'female' }, 'Never sleeps. ')
  const { document } = acceptOps(applyOps(start, anna).document!, [anna], [ben])
  const [ines, ...more] = paragraphsOfOrder({ document }, elementOrder('characters'))
  expect(more).toEqual([])
  expect(ines).toMatchObject({ color: 'red', gender: 'female' })
  for (const words of ['Keeps the ledger.', 'Never sleeps.']) expect(ines?.content?.text).toContain(words)
  // Ben has applied his own operations before Anna's reach him.
  expect(sameDocument(followServer(applyOps(start, ben), [anna], [ben]).state.document, document)).toBe(true)
})
