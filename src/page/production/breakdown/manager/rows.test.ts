/*
 * Checks elementRows and pressed as plain functions, with no page around them. The table runs one
 * small breakdown through different sorts and filters. The second test folds a series of presses
 * over nothingSelected and compares the ids and the anchor that are left.
 */
import { expect, test } from 'vitest'
import type { Breakdown, Tagging } from '#domain/breakdown'
import { elementRows, nothingSelected, pressed, type Sort } from './rows'

const tagging = (id: string) =>
  ({ id, kind: 'production/tagging', content: { text: id }, category: 'props' }) as Tagging
const taggings = ['Pram 10', 'pram 9', 'Anchor', 'Never'].map(tagging)
/**
 * 'Never' has no entry here, so it must be missing from each expected list. 'Pram 10' has its
 * scenes in the wrong order on purpose: it leads by scene only if they are sorted first.
 */
const places: Breakdown['places'] = new Map([
  ['Pram 10', { sceneIds: ['two', 'one'], occurrences: [] }],
  ['pram 9', { sceneIds: ['two'], occurrences: [] }],
  ['Anchor', { sceneIds: ['two'], occurrences: [] }],
])

test.each<[what: string, sort: Sort, text: string, sceneId: string | undefined, names: string[]]>([
  ['by name, as people count', { by: 'name', descending: false }, '', undefined, ['Anchor', 'pram 9', 'Pram 10']],
  ['by scene', { by: 'scenes', descending: false }, '', undefined, ['Pram 10', 'Anchor', 'pram 9']],
  ['the other way round', { by: 'name', descending: true }, ' PRAM', undefined, ['Pram 10', 'pram 9']],
  ['those of one scene', { by: 'name', descending: false }, '', 'one', ['Pram 10']],
])('elements are listed %s', (_what, sort, text, sceneId, names) => {
  const rows = elementRows({ places, scenes: new Map() }, taggings, ['one', 'two'], sort, { text, sceneId })
  expect(rows.map(({ name }) => name)).toEqual(names)
})

test('rows are selected one by one, up to another one, and taken out again', () => {
  const visible = ['a', 'b', 'c', 'd']
  const press = (...presses: [id: string, how?: 'shift' | 'toggle'][]) => {
    const made = presses.reduce(
      (selection, [id, how]) => pressed(selection, visible, id, { shift: how === 'shift', toggle: how === 'toggle' }),
      nothingSelected,
    )
    return [[...made.ids].sort().join(''), made.anchor]
  }
  expect(press(['b'], ['d', 'shift'])).toEqual(['bcd', 'd'])
  // Shift from d back to b gives b, c and d with the anchor on b; toggling c out leaves that
  // anchor alone.
  expect(press(['d'], ['b', 'shift'], ['c', 'toggle'])).toEqual(['bd', 'b'])
  expect(press(['b'], ['b', 'toggle'])).toEqual(['', undefined])
  // Shift without an anchor has no start for a range, so it selects like a plain press.
  expect(press(['a', 'shift'])).toEqual(['a', 'a'])
})
