/*
 * Checks the guides through `articlesFor` alone: which ones an edition gets, in which words, and
 * that the English and French folders hold the same set.
 */
import { expect, test } from 'vitest'
import { articlesFor } from './articles'

test('the edition for prose has guides in its own words, and none about a shoot', () => {
  const titles = articlesFor('quorvel').map(({ title }) => title)
  expect(titles).toContain('Rename, archive or delete a document')
  expect(titles.join()).not.toMatch(/call sheet|script/i)
  expect(articlesFor('velmorapro').map(({ name }) => name)).toContain('call-sheets')
})

test('every guide is there in French, about the same', () => {
  const known = (language: 'en' | 'fr') =>
    articlesFor('velmorapro', language)
      .map(({ name, icon, film, isForScreenplays }) => [name, icon, film, isForScreenplays].join())
      .sort()
  // Titles aren't compared, as they differ by language; `sort` undoes their order by title.
  expect(known('fr')).toEqual(known('en'))
})
