/*
 * Checks the four orders of resourcesInOrder on one board where scenes and strips ask for the
 * resources in different order.
 */
import { expect, test } from 'vitest'
import { entitiesOf } from './entities'
import { resourcesInOrder } from './resource-order'
import { scheduleIndex } from './schedule-index'
import { boardOf } from './testing/small-board'

test.each([
  ['number', 'quay hall'],
  ['name', 'hall quay'],
  ['script', 'hall quay'],
  ['strip', 'quay hall'],
] as const)('resources by %s', (sort, order) => {
  // Only quay has a category number, so by number hall comes last; b excludes hall, so by strip
  // quay comes first.
  const document = boardOf('D1 b | a', {
    scene: { resourceIds: { hall: true } },
    a: { resourceIds: { hall: true } },
    b: { resourceIds: { quay: true }, excludedResourceIds: { hall: true } },
    quay: { categoryNumber: 2 },
  })
  const resources = entitiesOf(document, 'production/resource', document.production?.['resources'])
  const found = resourcesInOrder(resources, sort, { index: scheduleIndex(document), boardId: 'board' })
  expect(found.map(({ id }) => id).join(' ')).toBe(order)
})
