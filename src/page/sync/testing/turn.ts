import { vi } from 'vitest'

/** Disks work in real time; a busy page may have put off the rest of its events until after the next paint. */
export async function turn(): Promise<void> {
  await new Promise((resolve) => setImmediate(resolve))
  await vi.advanceTimersByTimeAsync(0)
}
