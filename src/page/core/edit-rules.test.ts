import { beforeEach, describe, expect, test, vi } from 'vitest'
import type { Document } from '#domain/document'
import type { ParagraphOp } from '#domain/operations'
import { core, System, type Topic, type UiState, uiState } from '#page/core'
import { event } from './types'

declare module '#page/core' {
  interface Events {
    'test-rules': { ops: readonly ParagraphOp[] }
  }
}

const document: Document = {
  order: ['before', 'anchor', 'own'],
  outline: { beats: ['beat', 'other'] },
  paragraphs: {
    before: { id: 'before', kind: 'action', content: { text: 'x' } },
    anchor: { id: 'anchor', kind: 'scene', beatId: 'beat', content: { text: 'x' } },
    own: { id: 'own', kind: 'action', content: { text: 'x' } },
    beat: { id: 'beat', kind: 'outline/beat', content: { text: 'x' } },
    other: { id: 'other', kind: 'outline/beat', content: { text: 'x' } },
  },
}

const type = (id: string): ParagraphOp => ['change-content', { id, textOps: [{ pos: 0, insert: 'y' }] }]
const remove = (id: string, orderPath = ['document', 'order']): ParagraphOp => [
  'remove-paragraphs-after',
  { orderPath, paragraphs: [document.paragraphs[id]!] },
]
const beatsOrder = ['document', 'outline', 'beats']
const split: ParagraphOp = [
  'split',
  { id: 'own', cutOps: [], secondParagraph: { id: 'new', kind: 'action', content: { text: '' } } },
]
const move: ParagraphOp = ['paragraphs/move', { ids: ['own'], fromAfter: 'anchor' }]
const insert: ParagraphOp = [
  'insert-paragraphs-after',
  { after: 'own', paragraphs: [{ id: 'new', kind: 'action', content: { text: '' } }] },
]

/** What is left of an edit: the changed document, or the words that refused it. */
function edit(ui: UiState, ops: readonly ParagraphOp[], topic: Topic = ['drafts', 'd']) {
  const env = { platform: 'other', appName: 'Velmora', version: '' } as const
  const system = new System({
    features: [core, uiState, { name: 'test', events: { 'test-rules': (_context, given) => ({ docOps: given.ops }) } }],
    db: { topic, appId: 'velmorapro', env, document, ui },
  })
  system.process(event('test-rules', { ops }))
  system.flush()
  const refusal = Object.values(system.db.ui.toasts ?? {})[0]?.text
  if (refusal) expect(system.db.document).toBe(document)
  return refusal ?? system.db.document
}

beforeEach(() => void vi.spyOn(console, 'warn').mockReturnValue())

const scope = { shown: true, includedNotes: new Set(''), excludedNotes: new Set(''), removedParagraphs: new Set('') }
const ofOneBeat: UiState = {
  draft: {
    id: 'd',
    branchScope: { ...scope, scriptVisible: true, beatsVisible: true, focusedBeat: 'beat', anchorParagraph: 'anchor' },
  },
}
const withoutBeats: UiState = {
  draft: { id: 'd', branchScope: { ...scope, scriptVisible: true, beatsVisible: false } },
}
const translated: UiState = { translation: { on: true, language: 'fr' } }

describe('what the open view can not take', () => {
  test.each<[string, UiState, ParagraphOp[], string, Topic?]>([
    ['text before the beat', ofOneBeat, [type('before')], 'Action forbidden'],
    ['a paragraph gone from before the beat', ofOneBeat, [remove('before')], 'Action forbidden'],
    ['a paragraph moved out of the beat', ofOneBeat, [move], 'Action forbidden'],
    ["the beat's first paragraph gone", ofOneBeat, [remove('anchor')], 'Action forbidden'],
    ['another order of beats', ofOneBeat, [remove('other', beatsOrder)], "You can't add, remove"],
    ['a hidden beat', withoutBeats, [type('other')], "Can't change beats"],
    ['a split beside its translation', translated, [split], 'Some editing operations'],
    ['a split in a merge', {}, [split], "Can't add/remove", ['merge', 'm']],
  ])('%s', (_name, ui, ops, words, topic) => expect(edit(ui, ops, topic)).toContain(words))
})

test('what belongs to the view is done, and what others did always', () => {
  expect(edit(ofOneBeat, [type('own'), split])).toMatchObject({ order: ['before', 'anchor', 'own', 'new'] })
  expect(edit(withoutBeats, [type('before')])).not.toBe(document)
  expect(edit({}, [type('own')], ['merge', 'm'])).not.toBe(document)
  const remote = ([kind, params]: ParagraphOp) => [kind, { ...params, remote: true }] as ParagraphOp
  for (const [ui, topic] of [
    [ofOneBeat],
    [withoutBeats],
    [translated],
    [{}, ['merge', 'm']],
    [{ readOnly: true }],
  ] as const)
    expect(edit(ui, [type('before'), split].map(remote), topic)).toMatchObject({
      order: ['before', 'anchor', 'own', 'new'],
    })
})

test('a beat that is moved has no translation beside it', () => {
  const beats: ParagraphOp = [
    'paragraphs/move',
    { ids: ['other'], fromPath: beatsOrder, toPath: beatsOrder, fromAfter: 'beat' },
  ]
  expect(edit(translated, [beats])).toMatchObject({ outline: { beats: ['other', 'beat'] } })
})

test('a new paragraph waits for its translation', () => {
  expect(edit(translated, [insert])).toMatchObject({ paragraphs: { new: { translationStatus: { fr: 'missing' } } } })
})
