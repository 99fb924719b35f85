/*
 * Runs jobs in real worker processes and stops or kills these from outside, to see that other jobs
 * still get done.
 */
import { expect, test, vi } from 'vitest'
import { Workers } from './workers'

test('jobs that go on and on keep nobody waiting', async () => {
  const workers = new Workers()
  const search = (asker: string) => workers.run(asker, 'find-towns', { query: 'Lisbon' })
  const endless = Promise.allSettled(['a', 'b', 'c'].map(search))
  // `run` begins a job synchronously, so its worker is in `busy` already. A stopped process never
  // answers; its job counts as long after three seconds, which makes room.
  for (const worker of workers['busy'].keys()) worker.kill('SIGSTOP')
  expect(await search('ida')).not.toEqual([])
  await workers.close()
  expect((await endless).map(({ status }) => status)).toEqual(Array(3).fill('rejected'))
})

test('whatever a job does to its worker, the next one is done', async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  const workers = new Workers()
  const search = () => workers.run('ida', 'find-towns', { query: 'Lisbon' })
  const lost = search()
  const [worker] = workers['busy'].keys()
  worker!.kill('SIGKILL')
  await expect(lost).rejects.toMatchObject({ code: 'too-large' })
  expect(await search()).not.toEqual([])
  await workers.close()
})
