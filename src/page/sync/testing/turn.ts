import { vi } from 'vitest'

/** Disks work in real time, pages in that of the test: what is due now happens. */
export async function turn(): Promise<void> {
  await new Promise((resolve) => setImmediate(resolve))
  await vi.advanceTimersByTimeAsync(0)
}
