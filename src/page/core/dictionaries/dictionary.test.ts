import { expect, test } from 'vitest'
import { defaultTranslate } from '../default-translate'
import { fr } from './fr'
import { translateFor, translateWith } from './translator'

const translate = translateWith(fr)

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
  const french = translateFor('quorvel', translate, 'fr')
  expect(french('desk.new', 'New Script')).toBe('Nouveau document')
  expect(french('outline.add', 'Add beat')).toBe('Ajouter un bloc')
})

test('a translation has the same places to fill as its text', () => {
  const places = (text: string) => [...new Set(text.match(/%\d/g))].sort()
  for (const [text, french] of Object.entries(fr.texts)) expect(places(french), text).toEqual(places(text))
})
