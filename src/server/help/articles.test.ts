import { expect, test } from 'vitest'
import { articlesFor } from './articles'

test('the edition for prose has guides in its own words, and none about a shoot', () => {
  const titles = articlesFor('quorvel').map(({ title }) => title)
  expect(titles).toContain('Rename, archive or delete a document')
  expect(titles.join()).not.toMatch(/call sheet|script/i)
  expect(articlesFor('velmorapro').map(({ name }) => name)).toContain('call-sheets')
})
