import { beforeAll, describe, expect, test } from 'vitest'
import { fuzzySearch, loadSearch } from './fuzzy-search'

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

  test('what matches equally well keeps its order', () => {
    const scenes = Array.from({ length: 90 }, (_, index) => `INT. CHAPEL ${index + 10}`)
    expect(fuzzySearch('chapel', [], scenes).map(({ item }) => item)).toEqual(scenes)
  })
})
