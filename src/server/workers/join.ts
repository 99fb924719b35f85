import { closeSync, openSync, readFileSync, writeSync } from 'node:fs'
import { silence, soundOf } from '../adapters/mp3'

export interface JoinJob {
  /** Of clips that speak in the same format. */
  paths: readonly string[]
  /** Milliseconds between them. */
  pause: number
  /** Where the whole is written. */
  path: string
}

/** Puts clips into one MP3, and tells how many bytes it has. */
export async function joined({ paths, pause, path }: JoinJob): Promise<number> {
  const file = openSync(path, 'wx', 0o600)
  let size = 0
  let between: Uint8Array | undefined
  try {
    for (const each of paths) {
      const found = soundOf(readFileSync(each))
      if (!found) continue
      if (between) size += writeSync(file, between)
      size += writeSync(file, found.sound)
      between ??= await silence(pause, found.format)
    }
  } finally {
    closeSync(file)
  }
  return size
}
