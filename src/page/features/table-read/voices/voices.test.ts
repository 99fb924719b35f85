/*
 * Sends `auto-assign-voices` to a test page with a small script and checks which voice each
 * character of the outline ends up with. `cast` builds the document, the roles and the offered
 * voices, and the outcome is read back from the page's database.
 */
import { expect, test } from 'vitest'
import { newDocument, newParagraph, type Paragraph } from '#domain/document'
import { testPage } from '#page/core/testing/page'
import type { Voice } from '#protocol'
import { events } from './events'
import type { VoiceRole } from './types'

const line = (kind: string, text: string, fields: Partial<Paragraph> = {}) =>
  newParagraph(kind, { content: { text }, ...fields })
const voice = (voiceId: string): Voice => ({ voiceId, provider: 'murf', name: voiceId, labels: {} })

function cast(roles: VoiceRole[], ...characters: Paragraph[]) {
  // Four paragraphs: INES and her line, TOMAS and his. The outline gets only the characters passed
  // to `cast`, so a speaker can be without an element.
  const script = ['INES', 'TOMAS'].flatMap((name) => [line('character', name), line('dialogue', 'Yes.')])
  const document = newDocument('velmorapro', script)
  const paragraphs = { ...document.paragraphs, ...Object.fromEntries(characters.map((each) => [each.id, each])) }
  const whole = { ...document, paragraphs, outline: { characters: characters.map(({ id }) => id) } }
  const voices = ['terrell', 'hazel', 'miles'].map(voice)
  return testPage(
    { events },
    { document: whole },
    {
      'voice-roles': roles,
      'voice-casting': { provider: 'murf', voices },
      'voice-provider': 'murf',
      'can-edit-topic?': true,
    },
  )
}

test('whoever has no voice is given the one that they are heard with, whatever their element is called', () => {
  const ines = newParagraph('outline/character', { withId: 'i', title: { text: 'Ines Varga' }, scriptName: 'Ines' })
  const roles = [
    { name: 'Ines Varga', cues: ['ines varga', 'ines'], id: 'i' },
    { name: 'Tomas', cues: ['tomas'] },
  ]
  const page = cast(roles, ines)
  page.send('auto-assign-voices')
  const { outline, paragraphs } = page.db.document!
  // Tomas is expected here although the outline began with Ines alone, so the event has to add an
  // element for him too.
  const given = outline!.characters!.map((id) => [paragraphs[id]!.title!.text, paragraphs[id]!.tableRead?.murfVoiceId])
  expect(given).toEqual([
    ['Ines Varga', 'hazel'],
    ['Tomas', 'miles'],
  ])
})
