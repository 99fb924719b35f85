/*
 * Checks the order in which `Queue` hands out work, without any real worker. Tasks are plain
 * objects, and a list of busy ones stands for the workers, so each `take` depends only on what the
 * test passes in.
 */
import { expect, test } from 'vitest'
import { Queue, type Rank } from './queue'

const task = (asker: string, rank: Rank = 'usual', name = '') => ({ asker, rank, name })

/** What is begun, in this order, when nothing ends. */
function begun(queue: Queue<ReturnType<typeof task>>, busy: ReturnType<typeof task>[] = []) {
  // Each task taken joins the caller's own `busy` array, so the next `take` sees less room, until
  // nothing fits.
  for (let next = queue.take(busy); next; next = queue.take(busy)) busy.push(next)
  return busy
}

test.each([1, 2, 3])(
  'of %i workers long files never take all: words, and what others ask for, begin at once',
  (workers) => {
    const queue = new Queue<ReturnType<typeof task>>(workers)
    for (const asker of ['a', 'b', 'c', 'd', 'e', 'f']) for (const _ of [1, 2]) queue.add(task(asker, 'long'))
    const busy = begun(queue)
    expect(busy).toHaveLength(Math.max(1, workers - 1))
    queue.add(task('g'))
    queue.add(task('h', 'words'))
    expect(begun(queue, busy).slice(-2)).toEqual([task('h', 'words'), task('g')])
  },
)

// With `take([])` nothing is ever under way, so only the order of last turns decides.
test('whoever brings many waits with all but one until the others had their turns', () => {
  const queue = new Queue<ReturnType<typeof task>>(1)
  for (const name of ['1', '2', '3']) queue.add(task('a', 'usual', name))
  for (const asker of ['b', 'c']) queue.add(task(asker))
  const inTurn = Array.from({ length: 5 }, () => queue.take([])!).map(({ asker, name }) => asker + name)
  expect(inTurn).toEqual(['a1', 'b', 'c', 'a2', 'a3'])
})
