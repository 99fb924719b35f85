import { expect, test } from 'vitest'
import { newDocument, newParagraph } from '#domain/document'
import { type AppDb, type AppEvent, defineFeature, event, System } from '#page/core'
import { events, nothingChecked, subscriptions } from './state'

/** Spelling alone, on a script with one heading and one action; what it asks for is kept. */
function speller(others = 0) {
  const document = newDocument('velmorapro', [
    newParagraph('scene', { withId: 'heading', content: { text: 'INT HALL' } }),
    newParagraph('action', { withId: 'action', content: { text: 'An int in the tyde.' } }),
    ...Array.from({ length: others }, () => newParagraph('action')),
  ])
  const asked: AppEvent[] = []
  const keep = (name: string) => [name, (_context: unknown, params: object) => void asked.push([name, params] as never)]
  const feature = defineFeature({
    name: 'spelling',
    events: { ...events, ...Object.fromEntries(['decorate-texts', 'open-modal'].map(keep)) },
    subscriptions: {
      ...subscriptions,
      ...Object.fromEntries(
        ['can-edit-topic?', 'user-setting', 'script-setting'].map((name) => [name, () => () => name.endsWith('?')]),
      ),
    },
    effects: { speller: () => undefined },
  })
  const db = { topic: ['drafts'], appId: 'velmorapro', env: {}, document, ui: {} } as unknown as AppDb
  const system = new System({ features: [feature], db })
  const checked = (count: number, mostlyMisspelled: number) =>
    system.process(
      event('spelling-results', {
        mostlyMisspelled,
        ranges: Object.fromEntries(Array.from({ length: count }, (_, index) => [`p${index}`, []])),
      }),
    )
  return { system, asked, checked, state: () => system.db.ui.spellingState ?? nothingChecked }
}

test('prefixes of headings are never underlined, the same letters elsewhere are', () => {
  const { system, state } = speller()
  system.process(
    event('spelling-results', {
      mostlyMisspelled: 0,
      ranges: {
        heading: [[0, 3]],
        action: [
          [3, 6],
          [14, 18],
        ],
      },
    }),
  )
  expect(state().results).toEqual({
    action: [
      [3, 6],
      [14, 18],
    ],
  })
})

test('a script in another language is noticed from the hundred-and-first paragraph on', async () => {
  const { system, asked, checked, state } = speller(100)
  checked(100, 50)
  expect(state().checked).toBe(100)
  checked(1, 0)
  system.flush()
  expect(asked).toContainEqual(['open-modal', { modalKey: 'spellcheck-too-many-errors' }])
  expect(state().checked).toBe(100)
  asked.length = 0
  checked(1, 1)
  system.flush()
  expect(asked).toEqual([])
})

test('a few texts that are written anew a hundred times are still a few', () => {
  const { system, asked, checked } = speller()
  for (let count = 0; count < 200; count++) checked(2, 2)
  system.flush()
  expect(asked).toEqual([])
})

test('what is right in the language that was chosen now loses its line', () => {
  const { system, asked } = speller()
  const found = (ranges: [number, number][]) =>
    system.process(event('spelling-results', { mostlyMisspelled: 0, ranges: { action: ranges } }))
  found([[14, 18]])
  system.process(event('check-spelling', {}))
  found([])
  system.flush()
  expect(asked.at(-1)).toEqual(['decorate-texts', { source: 'spelling', texts: { action: [] } }])
})
