/*
 * Tests the search in both of its states: before its package is loaded, when only unbroken runs of
 * letters match, and after, when scattered letters match too and results are ranked. Page start is
 * mocked away, so nothing loads the package unless a test does.
 */
import { beforeAll, describe, expect, test, vi } from 'vitest'
import { asTyped, fuzzySearch, loadSearch, type SearchOptions } from './fuzzy-search'

// The package comes when a test asks for it.
vi.mock('#page/core', () => ({ whenQuiet: () => undefined }))

/**
 * One name stands in another's address and one address is missing, so both the choice of field and
 * the empty field are tried.
 */
const people = [
  { name: 'Ines Varga', email: 'ines@example.org' },
  { name: 'Tomas', email: 'varga@example.org' },
  { name: 'Father Abel', email: undefined },
]

test('before the package is there the very letters are found', async () => {
  // Others may have loaded it already.
  vi.resetModules()
  // A fresh copy of the module has its own empty signal, whatever the copy imported above has
  // loaded.
  const { fuzzySearch } = await import('./fuzzy-search')
  // The missing address is read as an empty text, and in the name the A stands at 7, after
  // "Father" and a space.
  expect(fuzzySearch('Abel', ['email', 'name'], people)).toMatchObject([{ item: people[2], indexes: [7, 8, 9, 10] }])
  // Abel has both letters, but with an e between them.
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
    // Of these only "bold" stands there in one piece. "drk" falls into D and rk, two pieces for
    // one word, so it is found by its letters.
    expect(['setings', 'big fsh', 'bold', 'drk'].map((query) => found(query)[0])).toEqual([
      'Settings',
      'The Big Fish',
      'Bold',
      'Dark Mode',
    ])
    // "setings" is found above by the lower bar of 0.3, which is tried only when no minimum is
    // given; asTyped holds it to 0.5.
    expect([found('bold'), found('setings', asTyped), found('xyz')]).toEqual([['Bold'], [], []])
  })

  test('what has the typed words is never left out, and stands before what only has their letters', () => {
    const found = (query: string, texts: readonly string[], options?: SearchOptions) =>
      fuzzySearch(query, [], texts, options).map(({ item }) => item)
    const texts = ['Interior Church East', 'INT. POLICE OFFICE - DAY', 'Alice']
    // "ice" is one piece in the first two. In the last its letters lie apart, so it comes after
    // them, whatever its score.
    expect(found('ice', texts)).toEqual(['Alice', 'INT. POLICE OFFICE - DAY', 'Interior Church East'])
    expect(found('ice', texts, { limit: 2 })).toEqual(['Alice', 'INT. POLICE OFFICE - DAY'])
    expect(found('12', ['1 or 2', 'Strip 112'], asTyped)).toEqual(['Strip 112', '1 or 2'])
    // Two words allow two pieces: Day and 2 fit, while Dandy 32 needs three, such as Da, y and 2.
    expect(found('day 2', ['Dandy 32', 'Day 12'])).toEqual(['Day 12'])
  })

  test('what matches equally well keeps its order', () => {
    // Numbers from 10 to 99 keep the texts equally long, so none is a closer match and only their
    // places can order them.
    const scenes = Array.from({ length: 90 }, (_, index) => `INT. CHAPEL ${index + 10}`)
    expect(fuzzySearch('chapel', [], scenes).map(({ item }) => item)).toEqual(scenes)
  })
})
