import { expect, test } from 'vitest'
import type { ParagraphOp } from '#domain/operations'
import { type AppDb, defaultTranslate, type EventContext } from '#page/core'
import { keepPairs, markUntranslated } from './pairs'

const db = { ui: { translation: { on: true, language: 'fr' } } } as unknown as AppDb
const context = { db, translate: defaultTranslate } as EventContext

const added = { id: 'new', kind: 'action', content: { text: '' } } as const
const split: ParagraphOp = ['split', { id: 'own', cutOps: [], secondParagraph: added }]
const beats = ['document', 'outline', 'beats']
const moveBeat: ParagraphOp = ['paragraphs/move', { ids: ['b'], fromPath: beats, toPath: beats, fromAfter: 'a' }]

test('a paragraph is not split beside its translation; a beat that is moved has none', () => {
  expect(keepPairs(context, [split, split])?.analytics).toMatchObject([[expect.any(String), { operations: ['split'] }]])
  expect(keepPairs(context, [moveBeat])).toBeUndefined()
})

test('a new paragraph waits for its translation', () => {
  const docOps: ParagraphOp[] = [
    ['insert-paragraphs-after', { paragraphs: [added] }],
    ['insert-paragraphs-after', { paragraphs: [added], remote: true }],
  ]
  const [own, theirs] = markUntranslated(context, { docOps }).docOps!
  expect(own).toMatchObject([expect.any(String), { paragraphs: [{ translationStatus: { fr: 'missing' } }] }])
  expect(theirs).toBe(docOps[1])
})
