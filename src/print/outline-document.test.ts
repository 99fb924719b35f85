/*
 * Paginates one small script and compares the lines of the outlines made from it with different
 * sections, fields, editions and languages. Only the texts are compared, not their kinds or
 * formats.
 */
import { expect, test } from 'vitest'
import { buildDocumentFormat, type Document, type Paragraph } from '#domain/document'
import { paginate } from '#domain/layout'
import { type OutlineOptions, outlineDocument } from './outline-document'

/**
 * The scene belongs to the beat 'storm' and the action 'dusk' to 'calm'. No paragraph belongs to
 * 'idea', which therefore counts as an inbox beat. The empty title of 'calm' is there to be
 * printed as 'Untitled'.
 */
const paragraphs: Paragraph[] = [
  { id: 'scene', kind: 'scene', content: { text: 'Int. Hall' }, beatId: 'storm' },
  { id: 'action', kind: 'action', content: { text: 'Rain.' } },
  { id: 'dusk', kind: 'action', content: { text: 'Dusk.' }, beatId: 'calm' },
  { id: 'storm', kind: 'outline/beat', title: { text: 'Storm' }, act: '1', references: { mara: true } },
  { id: 'calm', kind: 'outline/beat', title: { text: '' }, content: { text: 'Later.' } },
  { id: 'idea', kind: 'outline/beat', title: { text: 'An idea' } },
  { id: 'mara', kind: 'outline/character', title: { text: 'Mara' }, color: 'pink' },
]
const document: Document = {
  order: ['scene', 'action', 'dusk'],
  paragraphs: Object.fromEntries(paragraphs.map((paragraph) => [paragraph.id, paragraph])),
  outline: { beats: ['idea', 'storm', 'calm'], characters: ['mara'] },
}
const analysis = paginate(document, buildDocumentFormat('velmorapro', document))

/**
 * The analysis stays that of the first document even when another one is told.
 */
function written(options?: OutlineOptions, told = document): string[] {
  const outline = outlineDocument(told, analysis, 'Tides', options)
  return outline.order.map((id) => outline.paragraphs[id]!.content!.text)
}

test('an outline names beats by act, with what they are about and where they stand', () => {
  // Mara stands under 'Storm' because the beat refers to her. 'Untitled' has no act of its own and
  // stays under the heading before it.
  const beats = [
    'Beats',
    'Act 1',
    'Storm',
    '● Mara  ·  ⅛ of a page  ·  p. 1',
    'Untitled',
    '⅛ of a page  ·  p. 1',
    'Later.',
  ]
  // The text under a scene is the paragraph after its heading. Nobody speaks in this one, so its
  // facts name no character.
  const scenes = ['Scenes', '1  INT. HALL', '⅛ of a page  ·  p. 1', 'Rain.']
  // Storylines and locations have no entries, so their headings are missing too. The idea is left
  // out because inbox beats weren't asked for.
  expect(written()).toEqual(['Tides', ...beats, ...scenes, 'Characters', 'Mara'])
})

// Locations are asked for but empty, and get no heading. With the title as the only field, neither
// facts nor descriptions appear.
test('only the sections and fields that are asked for are in it', () =>
  expect(written({ sections: { beats: new Set(['title']), locations: new Set(['title']) }, inboxBeats: true })).toEqual(
    [...['Tides', 'Beats', 'Act 1', 'Storm', 'Untitled', 'Inbox', 'An idea']],
  ))

test('in prose beats are called blocks, and acts columns', () =>
  expect(written({ sections: { beats: new Set(['title']) }, edition: 'quorvel' })).toEqual([
    'Tides',
    'Blocks',
    'Column 1',
    'Storm',
    'Untitled',
  ]))

test('the outline of a French script is French, in the words of its edition', () => {
  // Nothing but this sentence differs from the first document, so the language must be found from
  // the text.
  const action = { id: 'action', kind: 'action', content: { text: 'Il pleut sur les toits et dans les rues.' } }
  const french = { ...document, paragraphs: { ...document.paragraphs, action } }
  expect(written({}, french)).toEqual(
    expect.arrayContaining(['Beats', 'Acte 1', 'Sans titre', 'Scènes', 'Personnages']),
  )
  // Both choices apply together: the words of the edition, in French.
  expect(written({ edition: 'quorvel' }, french)).toEqual(expect.arrayContaining(['Blocs', 'Colonne 1']))
})
