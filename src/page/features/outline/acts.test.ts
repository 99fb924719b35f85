/*
 * Drives the outline's events through a test page and reads the board back to see which beats lie
 * in which act and how the acts are named. All tests share one small script: five beats, A to E,
 * with one scene each, where D alone carries an act name, so that the board starts as ABC and DE.
 * Each test sends events, compares the board, and takes something back with undo.
 */
import { expect, test } from 'vitest'
import type { Paragraph } from '#domain/document'
import { completeOps, type ParagraphOp } from '#domain/operations'
import { placeBeatOps, readBoard } from '#domain/outline'
import { testPage } from '#page/core/testing/page'
import { events } from './events'

const beats = [...'ABCDE'].map(
  (id): Paragraph => ({
    id,
    kind: 'outline/beat',
    title: { text: id },
    ...(id === 'D' && { act: 'Act 2' }),
  }),
)
const scenes = beats.map(
  ({ id }): Paragraph => ({ id: `scene ${id}`, kind: 'scene', beatId: id, content: { text: id } }),
)
/**
 * Beats and scenes share one table of paragraphs, but only scenes are in the order; the beats have
 * theirs in the outline.
 */
const document = {
  paragraphs: Object.fromEntries([...beats, ...scenes].map((paragraph) => [paragraph.id, paragraph])),
  order: scenes.map(({ id }) => id),
  outline: { beats: beats.map(({ id }) => id) },
}

test.each([
  ['begins at the card that somebody is at, and those behind it count on', 'B', ['A', 'Act 2: B C', 'Act 3: D E']],
  ['follows with a new card where an act begins already', 'D', ['A B C', 'Act 2: D E', 'Act 3: new']],
  ['follows with a new card behind the last one', 'E', ['A B C', 'Act 2: D E', 'Act 3: new']],
])('an act %s', (_what, selectedBeat, acts) => {
  const page = testPage({ events }, { document, ui: { selectedBeat } })
  page.send('add-act')
  // Ids in the fixture have one letter, so a longer one belongs to a card that the event made and
  // is shown as "new". An act without a name gets no prefix.
  const shown = readBoard(page.db).acts.map(({ name, beats }) =>
    [...(name ? [`${name}:`] : []), ...beats.map((id) => (id.length > 1 ? 'new' : id))].join(' '),
  )
  expect(shown).toEqual(acts)
  page.send('undo')
  expect(readBoard(page.db).acts.map(({ beats }) => beats.join(''))).toEqual(['ABC', 'DE'])
})

test('a move that is taken back leaves all other beats in their acts, whatever a colleague did to them since', () => {
  const page = testPage({ events }, { document })
  page.send('place-beat', { beatId: 'A', place: { end: true } })
  const first = page.db.document!.paragraphs['D']!
  const ops = completeOps(page.db, placeBeatOps(page.db, first, { inbox: true }))
  // The colleague's ops are marked as remote and lose their noUndo, so that the undo below takes
  // back the move of A and leaves D in the inbox.
  page.edit(...ops.map(([kind, params]) => [kind, { ...params, noUndo: undefined, remote: true }] as ParagraphOp))
  page.send('undo')
  expect(readBoard(page.db).acts.map(({ beats }) => beats.join(''))).toEqual(['ABC', 'E'])
})

test('acts behind one that is gone count on, and back again', () => {
  const page = testPage({ events }, { document })
  const names = () => readBoard(page.db).acts.map(({ name }) => name)
  page.send('add-act', { beatId: 'C' })
  page.send('place-beat', { beatId: 'C', place: { inbox: true } })
  // With an act begun at C there are three: AB, C and DE. Once C lies in the inbox, the act of D
  // and E moves up from third to second.
  expect(names()).toEqual([undefined, 'Act 2'])
  page.send('undo')
  expect(names()).toEqual([undefined, 'Act 2', 'Act 3'])
})
