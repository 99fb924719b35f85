import { randomUUID } from 'node:crypto'
import { type FileHandle, open, rename, rm } from 'node:fs/promises'
import { sep } from 'node:path'

/**
 * Whoever reads the file finds the old content or the whole new one, also after a power cut. What stood there stays
 * when the writing fails.
 */
export async function writeSafely(path: string, write: string | ((file: FileHandle) => Promise<void>)): Promise<void> {
  const temporary = `${path}.${randomUUID()}.tmp`
  try {
    const file = await open(temporary, 'wx')
    try {
      await (typeof write === 'string' ? file.writeFile(write) : write(file))
      await file.sync()
    } finally {
      await file.close()
    }
    await rename(temporary, path)
  } finally {
    await rm(temporary, { force: true })
  }
}

export const isInside = (folder: string, path: string): boolean =>
  path.startsWith(folder.endsWith(sep) ? folder : folder + sep)
