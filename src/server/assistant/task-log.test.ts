/*
 * Drives a step on fake timers with writes that take longer than one sign of life, and expects the
 * end of the step to be what is written last.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { type AiStep, signOfLife } from '#domain/assistant'
import type { Context } from '../context'
import { invalid } from '../refusal'
import { changeLater } from './changes'
import { TaskLog } from './task-log'

vi.mock('./changes')
afterEach(() => void vi.useRealTimers())

test('a sign of life never undoes the end of a step, however long that takes to be written', async () => {
  vi.useFakeTimers()
  const written: AiStep[] = []
  vi.mocked(changeLater).mockImplementation(async (_context, _topic, change) => {
    await new Promise((resolve) => setTimeout(resolve, 1.5 * signOfLife))
    const [[, params]] = change({} as never) as unknown as [[string, { new: Record<string, AiStep> }]]
    written.push(...Object.values(params.new))
  })
  let goOn = (_known: Partial<AiStep>) => {}
  const step = new TaskLog({} as Context, ['drafts', 'a'], 'task').step('answer', async (show) => {
    goOn = show
    throw invalid('Too late.')
  })
  const ended = expect(step).rejects.toThrow('Too late.')
  await vi.advanceTimersByTimeAsync(2 * signOfLife)
  // After 2 signs of life the beginning is written (at 1.5) and the work has failed, while the
  // writing of the end goes on until 3. What is shown now must be dropped, or it would be written
  // over the end.
  goOn({ text: 'At noon.' })
  await vi.advanceTimersByTimeAsync(10 * signOfLife)
  await ended
  expect(written.at(-1)).toMatchObject({ error: 'Too late.', until: expect.any(Number) })
})
