import { closeSync, fsyncSync, mkdirSync, openSync, renameSync, rmSync, writeFileSync } from 'node:fs'
import { mkdir, open, rename, rm, writeFile } from 'node:fs/promises'
import { dirname } from 'node:path'
import { newId } from '#domain/ids'

// A file that somebody was told of is there after a power failure, too: it is written beside its place, goes to the disk,
// and only then gets its name, which has to get there as well. What fails leaves nothing.

const ownFolder = { recursive: true, mode: 0o700 } as const
const ownFile = { mode: 0o600, flag: 'wx' } as const

/** Windows keeps the names in a folder by itself, and opens none. */
const syncsFolders = process.platform !== 'win32'

/** The folder of the file, and those above it that hold a new one. */
function changedFolders(folder: string, firstMade = ''): string[] {
  const changed = [folder]
  for (let inner = folder; firstMade && inner.length >= firstMade.length; inner = dirname(inner))
    changed.push(dirname(inner))
  return syncsFolders ? changed : []
}

async function sync(path: string, flags: 'r' | 'r+'): Promise<void> {
  const file = await open(path, flags)
  await file.sync().finally(() => file.close())
}

/** For what stands under its name already. */
export async function syncFile(path: string): Promise<void> {
  await sync(path, 'r+')
  for (const changed of changedFolders(dirname(path))) await sync(changed, 'r')
}

/** Gives the file that `write` makes its name when it is on the disk. */
export async function keepWritten<T>(path: string, write: (unfinished: string) => Promise<T>): Promise<T> {
  const folder = dirname(path)
  const firstMade = await mkdir(folder, ownFolder)
  const unfinished = `${path}.${newId()}`
  try {
    const answer = await write(unfinished)
    await sync(unfinished, 'r+')
    await rename(unfinished, path)
    for (const changed of changedFolders(folder, firstMade)) await sync(changed, 'r')
    return answer
  } catch (error) {
    await rm(unfinished, { force: true })
    throw error
  }
}

export const keepFile = (path: string, content: Uint8Array | string): Promise<void> =>
  keepWritten(path, (unfinished) => writeFile(unfinished, content, ownFile))

function syncNow(path: string, flags: 'r' | 'r+'): void {
  const file = openSync(path, flags)
  try {
    fsyncSync(file)
  } finally {
    closeSync(file)
  }
}

/** The same for a few letters that are needed at once. */
export function keepFileNow(path: string, content: Uint8Array | string): void {
  const folder = dirname(path)
  const firstMade = mkdirSync(folder, ownFolder)
  const unfinished = `${path}.${newId()}`
  try {
    writeFileSync(unfinished, content, ownFile)
    syncNow(unfinished, 'r+')
    renameSync(unfinished, path)
    for (const changed of changedFolders(folder, firstMade)) syncNow(changed, 'r')
  } catch (error) {
    rmSync(unfinished, { force: true })
    throw error
  }
}
