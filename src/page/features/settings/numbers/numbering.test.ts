import { expect, test } from 'vitest'
import type { Document, Paragraph } from '#domain/document'
import type { ParagraphOp } from '#domain/operations'
import { type AppEvent, event } from '#page/core'
import { testPage } from '#page/core/testing/page'
import { events } from './numbering'

const paragraphs: Paragraph[] = [
  { id: 'a', kind: 'scene', sceneNumber: { number: 12 } },
  { id: 'b', kind: 'character', dialogueNumber: 1 },
  { id: 'c', kind: 'character' },
  { id: 'd', kind: 'dual', dialogueNumber: 2 },
  { id: 'e', kind: 'scene' },
  { id: 'f', kind: 'character' },
  { id: 'g', kind: 'scene', sceneNumber: { number: 13 } },
]
const document = {
  order: paragraphs.map(({ id }) => id),
  paragraphs: Object.fromEntries(paragraphs.map((paragraph) => [paragraph.id, paragraph])),
} as unknown as Document

/** What an event changes in these paragraphs. */
function changes(sent: AppEvent, mainDraft = true) {
  const done: ParagraphOp[] = []
  const onDocOps = (_system: unknown, ops: readonly ParagraphOp[]) => void done.push(...ops)
  testPage({ events, onDocOps }, { document }, { 'current-draft': { mainDraft } }).run(sent)
  return done.map(([, params]) => params)
}

test('what has no number gets one, and nothing that has one changes', () => {
  expect(changes(event('assign-numbers', {}))).toMatchObject([
    { id: 'e', new: { sceneNumber: { number: 12, suffix: [0] } } },
  ])
  expect(changes(event('assign-dialogue-numbers'))).toMatchObject([
    { id: 'c', new: { dialogueNumber: 3 } },
    { id: 'f', new: { dialogueNumber: 4 } },
  ])
})

test('whatever has a number of its own stands among the scenes', () => {
  const toggled = (...paragraphIds: string[]) => changes(event('toggle-scene-numbering', { paragraphIds }))
  expect(toggled('a', 'c')).toMatchObject([{ id: 'c', new: { sceneNumber: { number: 12, suffix: [0] } } }])
  expect(toggled('a')).toMatchObject([{ id: 'a', new: { sceneNumber: undefined } }])
  // The new scene before it is 12A for good.
  expect(toggled('f')).toMatchObject([
    { id: 'e', new: { sceneNumber: { number: 12, suffix: [0] } } },
    { id: 'f', new: { sceneNumber: { number: 12, suffix: [1] } } },
  ])
})

test('copies of a script can neither give numbers nor take them away', () => {
  expect(changes(event('clear-scene-numbers'))).toHaveLength(2)
  expect(changes(event('clear-scene-numbers'), false)).toEqual([])
  expect(changes(event('assign-numbers', {}), false)).toEqual([])
})
