import { beforeAll, describe, expect, test, vi } from 'vitest'
import { asTyped, fuzzySearch, loadSearch, type SearchOptions } from './fuzzy-search'

// The package comes when a test asks for it.
vi.mock('#page/core', () => ({ whenQuiet: () => undefined }))

const people = [
  { name: 'Ines Varga', email: 'ines@example.org' },
  { name: 'Tomas', email: 'varga@example.org' },
  { name: 'Father Abel', email: undefined },
]

test('before the package is there the very letters are found', () => {
  expect(fuzzySearch('Abel', ['email', 'name'], people)).toMatchObject([{ item: people[2], indexes: [7, 8, 9, 10] }])
  expect(fuzzySearch('bl', ['email', 'name'], people)).toEqual([])
})

describe('with the package', () => {
  beforeAll(loadSearch)

  test('texts and fields are searched, the best match first', () => {
    expect(fuzzySearch('ines', ['name', 'email'], people)[0]).toMatchObject({ item: people[0], indexes: [0, 1, 2, 3] })
    expect(fuzzySearch('varga', ['name', 'email'], people).map(({ item }) => item.name)).toContain('Tomas')
    expect(fuzzySearch('chapel', [], ['TOLL HOUSE', 'CHAPEL']).map(({ item }) => item)).toEqual(['CHAPEL'])
    expect(fuzzySearch('zzz', ['name'], people)).toEqual([])
  })

  test('where nothing has the typed words, those with their letters are found, unless the words may be meant', () => {
    const found = (query: string, options?: SearchOptions) =>
      fuzzySearch(query, [], ['Settings', 'Bold', 'Blood', 'The Big Fish', 'Dark Mode'], options).map(
        ({ item }) => item,
      )
    expect(['setings', 'big fsh', 'bold', 'drk'].map((query) => found(query)[0])).toEqual([
      'Settings',
      'The Big Fish',
      'Bold',
      'Dark Mode',
    ])
    expect([found('bold'), found('setings', asTyped), found('xyz')]).toEqual([['Bold'], [], []])
  })

  test('what matches equally well keeps its order', () => {
    const scenes = Array.from({ length: 90 }, (_, index) => `INT. CHAPEL ${index + 10}`)
    expect(fuzzySearch('chapel', [], scenes).map(({ item }) => item)).toEqual(scenes)
  })
})
