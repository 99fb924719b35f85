/*
 * Tests the spelling handlers without a worker: answers are sent in as events, and what the
 * handlers store or send on is looked at. The function speller builds the small script that most
 * cases share, with helpers for sending answers with empty ranges and for reading the state. The
 * last case builds its own page, as it needs a paragraph with two speeches and the handlers of the
 * walk.
 */
import { expect, test } from 'vitest'
import { newDocument, newParagraph } from '#domain/document'
import { testPage } from '#page/core/testing/page'
import { textPlace } from '#page/editor'
import { events } from './checking'
import { nothingChecked, subscriptions } from './state'
import { events as walkEvents } from './walk'

const action = textPlace('action')

/** Spelling alone, on a script with one heading and one action; what it asks for is kept. */
function speller(others = 0) {
  const document = newDocument('velmorapro', [
    newParagraph('scene', { withId: 'heading', content: { text: 'INT HALL' } }),
    newParagraph('action', { withId: 'action', content: { text: 'An int in the tyde.' } }),
    ...Array.from({ length: others }, () => newParagraph('action')),
  ])
  const currentAccount = { userSettings: { spellcheck: { language: 'en' } } }
  const page = testPage({ events, subscriptions }, { document, currentAccount }, { 'can-edit-topic?': true })
  return Object.assign(page, {
    checked: (count: number, mostlyMisspelled: number) => {
      // The places p0, p1 and so on belong to no paragraph of the script. With empty ranges that
      // doesn't matter, as only the tallies are of interest.
      const ranges = Object.fromEntries(Array.from({ length: count }, (_, index) => [textPlace(`p${index}`), []]))
      page.send('spelling-results', { mostlyMisspelled, ranges })
    },
    state: () => page.db.ui.spellingState ?? nothingChecked,
  })
}

test('prefixes of headings are never underlined, the same letters elsewhere are', () => {
  const page = speller()
  // In the heading [0, 3] is INT; in the action [3, 6] is int and [14, 18] is tyde.
  page.send('spelling-results', {
    mostlyMisspelled: 0,
    ranges: {
      [textPlace('heading')]: [[0, 3]],
      [action]: [
        [3, 6],
        [14, 18],
      ],
    },
  })
  expect(page.state().results).toEqual({
    [action]: [
      [3, 6],
      [14, 18],
    ],
  })
})

test('a script in another language is noticed from the hundred-and-first paragraph on', async () => {
  // This makes 102 paragraphs, so that counting still goes on when the hundred-and-first text
  // comes in.
  const page = speller(100)
  // Half of them look foreign, but 100 is not yet more than enough.
  page.checked(100, 50)
  expect(page.state().checked).toBe(100)
  page.checked(1, 0)
  const warned = [{ modalKey: 'spellcheck-too-many-errors' }]
  expect(page.heard('open-modal')).toEqual(warned)
  // The answer that tipped the balance is not added to the stored tally.
  expect(page.state().checked).toBe(100)
  page.checked(1, 1)
  expect(page.heard('open-modal')).toEqual(warned)
})

test('a few texts that are written anew a hundred times are still a few', () => {
  const page = speller()
  // Only the first round is counted: the script has two paragraphs, and the tally stays at 2 from
  // there on.
  for (let count = 0; count < 200; count++) page.checked(2, 2)
  expect(page.heard('open-modal')).toEqual([])
})

test('what is right in the language that was chosen now loses its line', () => {
  const page = speller()
  const found = (ranges: [number, number][]) =>
    page.send('spelling-results', { mostlyMisspelled: 0, ranges: { [action]: ranges } })
  found([[14, 18]])
  // The whole check has to keep the old results: without them the empty answer would change
  // nothing and no redraw would follow.
  page.send('check-spelling', {})
  found([])
  expect(page.heard('decorate-texts').at(-1)).toEqual({ source: 'spelling', texts: { [action]: [] } })
})

test('a mistake in the second of two speeches is listed and mended there', () => {
  const texts = { content: { text: 'Where?' }, rightContent: { text: 'Thier boat.' } }
  const document = newDocument('velmorapro', [newParagraph('dual', { withId: 'dual', ...texts })])
  const state = { document, currentAccount: { userSettings: {} } }
  const page = testPage({ events: { ...events, ...walkEvents }, subscriptions }, state, {
    'order-ids': ['dual'],
    'paragraph-by-id': document.paragraphs['dual'],
  })
  page.send('spelling-results', { mostlyMisspelled: 0, ranges: { [textPlace('dual', 'rightContent')]: [[0, 5]] } })
  const [mistake] = page.read('spelling-mistakes')
  expect(mistake).toEqual({ paragraphId: 'dual', field: 'rightContent', start: 0, end: 5, word: 'Thier' })
  page.send('replace-misspelling', { mistake: mistake!, suggestion: 'Their' })
  const { content, rightContent } = page.db.document!.paragraphs['dual']!
  expect([content?.text, rightContent?.text]).toEqual(['Where?', 'Their boat.'])
})
