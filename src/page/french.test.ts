import { expect, test } from 'vitest'
import { type Dictionary, defaultTranslate, translateFor, translateWith } from '#page/core'
import { french } from './french'

const translate = translateWith(Object.values(french))

test('texts are found by what they say, exceptions by their key, and the rest stays English', () => {
  expect(translate('anything.cancel', 'Cancel')).toBe('Annuler')
  expect(translate('desk.archive', 'Archive')).toBe('Archiver')
  expect(translate('new.thing', 'Page %1 of %2', [3, 7])).toBe('Page 3 of 7')
})

test('French has its own spaces and apostrophes, and leaves what people wrote alone', () => {
  expect(translate('delete-script.title', 'Delete Script "%1"', ["Qu'est-ce ?"])).toBe(
    "Supprimer le scénario «\u202fQu'est-ce ?\u202f»",
  )
})

test('prose is written in documents, whatever they are named', () => {
  const prose = translateFor('quorvel', defaultTranslate)
  expect(prose('delete-script.title', 'Delete Script "%1"', ['The Script'])).toBe('Delete Document "The Script"')
  expect(prose('a', 'All scenes, with scenery')).toBe('All headings, with scenery')
  const frenchProse = translateFor('quorvel', translate, 'fr')
  expect(frenchProse('desk.new', 'New Script')).toBe('Nouveau document')
  expect(frenchProse('outline.add', 'Add beat')).toBe('Ajouter un bloc')
})

test('a translation has the same places to fill as its text', () => {
  const places = (text: string) => [...new Set(text.match(/%\d/g))].sort()
  const all = import.meta.glob<Dictionary>('./**/{fr,fr-wing}.ts', { import: 'fr', eager: true })
  for (const { texts } of Object.values(all))
    for (const [text, translated] of Object.entries(texts)) expect(places(translated), text).toEqual(places(text))
})
