/*
 * Runs single edits through a page that has only the scope rule and checks both sides of the
 * outcome: whether the document changed and which toast was heard. The two scopes stand for a copy
 * focused on one beat and a copy whose beats are hidden.
 */
import { expect, test } from 'vitest'
import type { Document } from '#domain/document'
import type { ParagraphOp } from '#domain/operations'
import { testPage } from '#page/core/testing/page'
import { keepScope } from './scope-rule'

/**
 * Only "anchor" names its beat. "own" belongs to that beat because it follows the anchor, and
 * "before" lies outside because it precedes it.
 */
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
/**
 * The default path is the order of the script; a case about beats must pass the path of the
 * outline instead.
 */
const remove = (id: string, orderPath = ['document', 'order']): ParagraphOp => [
  'remove-paragraphs-after',
  { orderPath, paragraphs: [document.paragraphs[id]!] },
]
/**
 * Taking "own" from behind the anchor changes which beat it belongs to, although its text stays
 * the same.
 */
const move: ParagraphOp = ['paragraphs/move', { ids: ['own'], fromAfter: 'anchor' }]

const scope = { shown: true, includedNotes: new Set(''), excludedNotes: new Set(''), removedParagraphs: new Set('') }
const ofOneBeat = { ...scope, scriptVisible: true, beatsVisible: true, focusedBeat: 'beat', anchorParagraph: 'anchor' }
const withoutBeats = { ...scope, scriptVisible: true, beatsVisible: false }

test.each([
  ['text before the beat', ofOneBeat, type('before'), 'Action forbidden'],
  ['a paragraph gone from before the beat', ofOneBeat, remove('before'), 'Action forbidden'],
  ['a paragraph moved out of the beat', ofOneBeat, move, 'Action forbidden'],
  ["the beat's first paragraph gone", ofOneBeat, remove('anchor'), 'Action forbidden'],
  ['another order of beats', ofOneBeat, remove('other', ['document', 'outline', 'beats']), "You can't add, remove"],
  ['a hidden beat', withoutBeats, type('other'), "Can't change beats"],
  ['text of the beat', ofOneBeat, type('own'), undefined],
  ['text beside hidden beats', withoutBeats, type('before'), undefined],
])('a copy of a part and %s', (_what, branchScope, op, words) => {
  const page = testPage({ editRules: { scope: keepScope } }, { document, ui: { draft: { id: 'd', branchScope } } })
  page.edit(op)
  // Identity is enough here: a refused edit leaves the very same document object in place, an
  // accepted one puts a new object there.
  expect(page.db.document !== document).toBe(words === undefined)
  // An empty array matches only an empty array, so an accepted edit must also stay silent.
  expect(page.heard('add-toast')).toMatchObject(words ? [{ text: expect.stringContaining(words) }] : [])
})
