import {
  closeSync,
  copyFileSync,
  fsyncSync,
  linkSync,
  mkdirSync,
  openSync,
  renameSync,
  rmSync,
  writeFileSync,
} from 'node:fs'
import { type FileHandle, mkdir, open, readdir, rename, rm, stat, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { newId } from '#domain/ids'

// A file that somebody was told of is there after a power failure, too: it is written beside its place, goes to the disk,
// and only then gets its name, which has to get there as well. What fails leaves nothing.

const ownFolder = { recursive: true, mode: 0o700 } as const
const ownFile = { mode: 0o600, flag: 'wx' } as const

const ending = '.unfinished'
const besides = (path: string) => `${path}.${newId()}${ending}`

/** Takes no room yet, and nobody finds it. */
export const isUnfinished = (path: string): boolean => path.endsWith(ending)

/** The folder of a file, and those above it that hold a new one. Windows keeps their names by itself, and opens none. */
function changedFolders(folder: string, firstMade = ''): string[] {
  const changed = [folder]
  for (let inner = folder; firstMade && inner.length >= firstMade.length; inner = dirname(inner))
    changed.push(dirname(inner))
  return process.platform === 'win32' ? [] : changed
}

/** Nothing where it was deleted meanwhile. */
async function opened(path: string): Promise<FileHandle | undefined> {
  try {
    return await open(path, 'r+')
  } catch (error) {
    const { code } = error as NodeJS.ErrnoException
    if (code === 'EISDIR') return open(path, 'r')
    if (code === 'ENOENT') return undefined
    throw error
  }
}

/** Settled when files and folders are on the disk as they are now. */
export async function syncFiles(paths: readonly string[]): Promise<void> {
  for (const path of paths) {
    const file = await opened(path)
    await file?.sync().finally(() => file.close())
  }
}

/** Gives the file that `write` makes its name when it is on the disk. */
export async function keepWritten<T>(path: string, write: (unfinished: string) => Promise<T>): Promise<T> {
  const folder = dirname(path)
  const firstMade = await mkdir(folder, ownFolder)
  const unfinished = besides(path)
  try {
    const answer = await write(unfinished)
    await syncFiles([unfinished])
    await rename(unfinished, path)
    await syncFiles(changedFolders(folder, firstMade))
    return answer
  } catch (error) {
    await rm(unfinished, { force: true })
    throw error
  }
}

export const keepFile = (path: string, content: Uint8Array | string): Promise<void> =>
  keepWritten(path, (unfinished) => writeFile(unfinished, content, ownFile))

/** The same for a few letters that are needed at once. */
export function keepFileNow(path: string, content: Uint8Array | string): void {
  const unfinished = besides(path)
  const sync = (changed: string, flags: string) => {
    const file = openSync(changed, flags)
    try {
      fsyncSync(file)
    } finally {
      closeSync(file)
    }
  }
  try {
    writeFileSync(unfinished, content, ownFile)
    sync(unfinished, 'r+')
    renameSync(unfinished, path)
    for (const folder of changedFolders(dirname(path))) sync(folder, 'r')
  } catch (error) {
    rmSync(unfinished, { force: true })
    throw error
  }
}

/** Gives files that never change a second name in another folder. Answers what has to get to the disk by `syncFiles`. */
export function linkFiles(names: readonly string[], from: string, to: string): string[] {
  const changed = changedFolders(to, mkdirSync(to, ownFolder))
  for (const name of names) {
    const [original, copy] = [join(from, name), join(to, name)]
    try {
      linkSync(original, copy)
    } catch {
      // Not every disk can give a file two names.
      copyFileSync(original, copy)
      changed.unshift(copy)
    }
  }
  return changed
}

/** What a server was writing when it was killed. */
export async function removeUnfinished(folder: string, olderThan: number): Promise<void> {
  const names = await readdir(folder, { recursive: true }).catch(() => [])
  for (const path of names.filter(isUnfinished).map((name) => join(folder, name)))
    if ((await stat(path)).mtimeMs < olderThan) await rm(path, { force: true })
}
