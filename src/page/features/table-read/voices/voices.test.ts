import { expect, test } from 'vitest'
import { newDocument, newParagraph, type Paragraph } from '#domain/document'
import { type AppDb, defineFeature, event, System } from '#page/core'
import type { Voice } from '#protocol'
import { events } from './events'
import type { VoiceRole } from './types'

const line = (kind: string, text: string, fields: Partial<Paragraph> = {}) =>
  newParagraph(kind, { content: { text }, ...fields })
const voice = (voiceId: string): Voice => ({ voiceId, provider: 'murf', name: voiceId, labels: {} })

function cast(roles: VoiceRole[], ...characters: Paragraph[]) {
  const script = ['INES', 'TOMAS'].flatMap((name) => [line('character', name), line('dialogue', 'Yes.')])
  const document = newDocument('velmorapro', script)
  const paragraphs = { ...document.paragraphs, ...Object.fromEntries(characters.map((each) => [each.id, each])) }
  const whole = { ...document, paragraphs, outline: { characters: characters.map(({ id }) => id) } }
  const voices = ['terrell', 'hazel', 'miles'].map(voice)
  const values = {
    'voice-roles': roles,
    'voice-casting': { provider: 'murf', voices },
    'voice-provider': 'murf',
    'can-edit-topic?': true,
  }
  const feature = defineFeature({
    name: 'test',
    events: { ...events, 'voices-changed': () => undefined },
    subscriptions: Object.fromEntries(Object.entries(values).map(([name, value]) => [name, () => () => value])),
  } as never)
  const db = { topic: ['drafts', 'd'], document: whole, ui: {} } as unknown as AppDb
  return new System({ features: [feature], db })
}

test('whoever has no voice is given the one that they are heard with, whatever their element is called', () => {
  const ines = newParagraph('outline/character', { withId: 'i', title: { text: 'Ines Varga' }, scriptName: 'Ines' })
  const roles = [
    { name: 'Ines Varga', cues: ['ines varga', 'ines'], id: 'i' },
    { name: 'Tomas', cues: ['tomas'] },
  ]
  const system = cast(roles, ines)
  system.process(event('auto-assign-voices'))
  const { outline, paragraphs } = system.db.document!
  const given = outline!.characters!.map((id) => [paragraphs[id]!.title!.text, paragraphs[id]!.tableRead?.murfVoiceId])
  expect(given).toEqual([
    ['Ines Varga', 'hazel'],
    ['Tomas', 'miles'],
  ])
})
