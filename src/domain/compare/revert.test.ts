/*
 * Both tests make operations that lead back to an older version, apply them to the current one and
 * compare the outcome. One names the paragraphs to revert, the other resets the whole document
 * under a page lock.
 */
import { expect, test } from 'vitest'
import type { Document, Paragraph } from '#domain/document'
import { applyOps } from '#domain/operations'
import { resetOps, revertAllOps } from './revert'

const paragraph = (id: string, fields: Partial<Paragraph> = {}): Paragraph => ({
  id,
  kind: 'action',
  content: { text: id },
  ...fields,
})
/**
 * The note N holds a list of its own, so ids can stand in the script or in the note.
 */
const version = (order: string, inNote: string, fields: Record<string, Partial<Paragraph>> = {}): Document => {
  const ids = [...order.split(' '), ...inNote.split(' ')]
  const note = paragraph('N', { kind: 'document/note', order: inNote.split(' ') })
  const paragraphs = Object.fromEntries(ids.map((id) => [id, paragraph(id, fields[id])]))
  return { order: order.split(' '), notes: ['N'], paragraphs: { ...paragraphs, N: note } }
}

test('each paragraph returns to the list that it stood in, and leaves the one that it stands in', () => {
  const older = version('a b c', 'n m')
  const current = version('a x', 'n y', { a: { content: { text: 'other' } } })
  // c can stand behind b only because b's return is applied before c is placed.
  const back = applyOps({ document: current }, revertAllOps(older, current, ['a', 'b', 'c', 'x', 'm', 'y'])).document
  expect(back).toEqual(older)
})

test('pages that are locked now stay locked when an older version comes back, and no others are', () => {
  const older = version('a b', 'n', { a: { lockedPage: '1' }, b: { lockedPage: '7' } })
  const current = { ...version('a b c', 'n', { a: { lockedPage: '2' } }), pageLock: { lockCount: 1 } }
  const { paragraphs, pageLock, order } = applyOps({ document: current }, resetOps(older, current)).document
  // a keeps its current page 2, not the older 1; b isn't in the current version, so its 7 is
  // dropped.
  expect([order, pageLock, paragraphs['a']?.lockedPage, paragraphs['b']?.lockedPage]).toEqual([
    ['a', 'b'],
    { lockCount: 1 },
    '2',
    undefined,
  ])
})
