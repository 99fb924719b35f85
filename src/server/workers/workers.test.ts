import { expect, test, vi } from 'vitest'
import { Workers } from './workers'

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
