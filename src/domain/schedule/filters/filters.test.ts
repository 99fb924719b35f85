/*
 * Puts filters to one fixed strip and asks whether it is shown. `column` and `resource` build
 * filters in the form in which they are stored, `shows` wraps them in a filtering and hands
 * `strip` to the function that `filterOf` returns. The first test tries one filter at a time, the
 * second combines several and changes the match mode.
 */
import { expect, test } from 'vitest'
import { type Filtered, filterOf, type ViewFilter } from './filters'

const strip: Filtered = {
  textOf: (column) => ({ timeOfDay: 'DAWN', synopsis: '' })[column] ?? '',
  resourceIds: ['ines', 'tollhouse'],
}

/**
 * Filters get their place in the list as id, and the same ids fill `filterOrder`, without which
 * `filtersInOrder` finds none. If `filterOf` returns no function, the result is undefined and not
 * a boolean.
 */
const shows = (matchMode: 'and' | 'or' | undefined, ...filters: ViewFilter[]) =>
  filterOf({
    ...(matchMode && { matchMode }),
    filters: Object.fromEntries(filters.map((filter, index) => [String(index), filter])),
    filterOrder: filters.map((_filter, index) => String(index)),
  })?.(strip)

const column = (name: string, operator: (ViewFilter & { filterKind: 'column' })['operator'], value?: string) =>
  ({ filterKind: 'column', column: name, operator, ...(value !== undefined && { value }) }) as const
const resource = (operator: 'contains' | 'contains-not', ...ids: string[]) =>
  ({
    filterKind: 'resource',
    categoryId: 'cast',
    operator,
    resourceIds: Object.fromEntries(ids.map((id) => [id, true as const])),
  }) as const

test('each filter looks at its column or at what a strip needs', () => {
  const cases: [ViewFilter, boolean][] = [
    [column('timeOfDay', 'has'), true],
    [column('synopsis', 'has'), false],
    [column('synopsis', 'has-not'), true],
    [column('timeOfDay', '=', 'DAWN'), true],
    [column('timeOfDay', 'not=', 'DAWN'), false],
    [resource('contains', 'abel', 'ines'), true],
    [resource('contains', 'abel'), false],
    [resource('contains-not', 'abel', 'ines'), false],
    [{ filterKind: 'tag', operator: 'is', tagIds: { props: true } }, false],
  ]
  for (const [filter, expected] of cases) expect(shows('and', filter), JSON.stringify(filter)).toBe(expected)
})

test('all filters or any one of them count; one without a value waits for it', () => {
  const [right, wrong] = [column('timeOfDay', 'has'), column('synopsis', 'has')]
  expect(shows('and', right, wrong)).toBe(false)
  expect(shows('or', right, wrong)).toBe(true)
  expect(shows(undefined, right, wrong)).toBe(true)
  expect(shows('or', wrong, column('timeOfDay', '='))).toBe(false)
  // The only filter has no value and is dropped, so there is no function to call.
  expect(shows('and', column('timeOfDay', '='))).toBeUndefined()
})
