/*
 * Checks both rules of translation mode on a test page: edits that would break pairs are refused,
 * and new paragraphs are marked. The page gets keepPairs and markUntranslated directly, so the
 * feature's wing is not needed.
 */
import { expect, test } from 'vitest'
import { newDocument, newParagraph } from '#domain/document'
import type { ParagraphOp } from '#domain/operations'
import { testPage } from '#page/core/testing/page'
import { keepPairs, markUntranslated } from './pairs'

/**
 * Builds a script with one action paragraph in the main order and two beats in the outline, with
 * French switched on. Both rules do nothing without the mode and a language.
 */
function translating() {
  const script = newDocument('velmorapro', [newParagraph('action', { withId: 'own', content: { text: '' } })])
  const beats = ['a', 'b'].map((withId) => newParagraph('outline/beat', { withId }))
  const paragraphs = { ...script.paragraphs, ...Object.fromEntries(beats.map((beat) => [beat.id, beat])) }
  return testPage(
    { editRules: { pairs: keepPairs }, interceptors: { untranslated: markUntranslated } },
    {
      document: { ...script, paragraphs, outline: { beats: ['a', 'b'] } },
      ui: { translation: { on: true, language: 'fr' } },
    },
  )
}

const newOne = (id: string) => ({ id, kind: 'action', content: { text: '' } }) as const

test('a paragraph is not split beside its translation; a beat that is moved has none', () => {
  const page = translating()
  const split: ParagraphOp = ['split', { id: 'own', cutOps: [], secondParagraph: newOne('new') }]
  // The same split goes in twice, yet the rejection lists 'split' once, because keepPairs gathers
  // kinds in a set.
  page.edit(split, split)
  expect(page.effects('analytics')).toMatchObject([[[expect.any(String), { operations: ['split'] }]]])
  expect(page.db.document!.order).toEqual(['own'])
  const beats = ['document', 'outline', 'beats']
  // The target path is the outline's beats, not the main order, so the move passes.
  page.edit(['paragraphs/move', { ids: ['a'], fromPath: beats, toPath: beats, toAfter: 'b' }])
  expect(page.db.document!.outline!.beats).toEqual(['b', 'a'])
})

test('a new paragraph waits for its translation', () => {
  const page = translating()
  // The two insertions differ in id and in the remote flag; only the one without the flag is
  // marked.
  page.edit(
    ['insert-paragraphs-after', { paragraphs: [newOne('ours')] }],
    ['insert-paragraphs-after', { paragraphs: [newOne('theirs')], remote: true }],
  )
  const { ours, theirs } = page.db.document!.paragraphs
  expect(ours!.translationStatus).toEqual({ fr: 'missing' })
  expect(theirs!.translationStatus).toBeUndefined()
})
