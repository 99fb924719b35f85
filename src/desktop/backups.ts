import { randomUUID } from 'node:crypto'
import { existsSync } from 'node:fs'
import { appendFile, lstat, mkdir, open, readdir, readFile, realpath, rename, rm } from 'node:fs/promises'
import { basename, dirname, join } from 'node:path'
import { type Id, isUuid } from '#domain/ids'
import type { BackupReader, DocumentBackup, SnapshotFiles } from '#protocol'
import type { ClientConfig } from '#protocol/client-config'
import { isInside, writeSafely } from './files'

type Server = ClientConfig['server']

const snapshotName = /^\d{1,16}\.velmorasnapshot$/
const timeOf = (name: string) => Number.parseInt(name, 10)

/** In the folder of each draft, a line for each file: its time, and the account that it was written for. */
const writersName = 'accounts'

async function writersIn(folder: string): Promise<ReadonlyMap<string, string>> {
  const lines = await readFile(join(folder, writersName), 'utf8').catch((error: NodeJS.ErrnoException) => {
    if (error.code === 'ENOENT') return ''
    throw error
  })
  return new Map(lines.split('\n').map((line) => line.split(' ') as [time: string, accountId: string]))
}

/** The files of a draft that somebody may see, the newest first. */
async function namesOfDraft(folder: string, { accountId = '', draftIds }: BackupReader): Promise<string[]> {
  const writers = await writersIn(folder)
  const isOnDesk = draftIds.includes(basename(folder))
  const isFor = (name: string) => {
    const writer = writers.get(String(timeOf(name)))
    return writer === undefined ? isOnDesk : writer === accountId
  }
  const names = (await readdir(folder)).filter((name) => snapshotName.test(name) && isFor(name))
  return names.sort((a, b) => timeOf(b) - timeOf(a))
}

/** A folder's name for a script, which every file system takes; empty when nothing of the title is left. */
export const fileSafe = (title: string): string =>
  title
    .replaceAll('–', '-')
    .replace(/[^\w\- ]/g, '_')
    .replace(/_+/g, '_')
    .replace(/^_|_$/g, '')
    .slice(0, 48)
    .trim()

const twoDigits = (value: number) => String(value).padStart(2, '0')

const minuteName = (time: Date) =>
  [
    [time.getFullYear(), twoDigits(time.getMonth() + 1), twoDigits(time.getDate())].join('-'),
    [twoDigits(time.getHours()), twoDigits(time.getMinutes())].join('.'),
  ].join(' ')

/** Whole documents for the program itself: a folder for each draft, a file for each time. */
export class Snapshots {
  /** Two that are written at once have names of their own before either file is there. */
  #lastTime = 0

  constructor(private readonly root: string) {}

  async #folderOf(draftId: string): Promise<string> {
    if (!isUuid(draftId)) throw new Error('Invalid backup path')
    await mkdir(join(this.root, draftId), { recursive: true })
    const [root, folder] = await Promise.all([realpath(this.root), realpath(join(this.root, draftId))])
    if (!isInside(root, folder)) throw new Error('Invalid backup path')
    return folder
  }

  async write(draftId: string, document: string, accountId?: Id): Promise<void> {
    const folder = await this.#folderOf(draftId)
    let time = Math.max(Date.now(), this.#lastTime + 1)
    while (existsSync(join(folder, `${time}.velmorasnapshot`))) time++
    this.#lastTime = time
    // First: a file that is there without it would be anybody's who has the script.
    await appendFile(join(folder, writersName), `${time} ${accountId ?? ''}\n`)
    await writeSafely(join(folder, `${time}.velmorasnapshot`), document)
  }

  async read(draftId: string, fileName: string, reader: BackupReader): Promise<string> {
    if (!isUuid(draftId) || !snapshotName.test(fileName)) throw new Error('Invalid backup path')
    const [root, file] = await Promise.all([realpath(this.root), realpath(join(this.root, draftId, fileName))])
    if (!isInside(root, file)) throw new Error('Invalid backup path')
    if (!(await namesOfDraft(dirname(file), reader)).includes(fileName)) throw new Error('Invalid backup path')
    return readFile(file, 'utf8')
  }

  /** Whoever else uses this machine has copies beside them. */
  async list(reader: BackupReader): Promise<SnapshotFiles> {
    if (!existsSync(this.root)) return {}
    const drafts = (await readdir(this.root, { withFileTypes: true })).filter(
      (entry) => entry.isDirectory() && isUuid(entry.name),
    )
    const lists = await Promise.all(
      drafts.map(async ({ name }) => [name, await namesOfDraft(join(this.root, name), reader)] as const),
    )
    return Object.fromEntries(lists.filter(([, names]) => names.length > 0))
  }

  /** Another server's drafts begin with an empty folder; what was kept of this one's stands aside, whole. */
  async archive(current: Server, next: Server): Promise<void> {
    if (current.id === next.id) return
    const found = await lstat(this.root).catch((error: NodeJS.ErrnoException) => {
      if (error.code !== 'ENOENT') throw error
    })
    if (!found) return
    if (!found.isDirectory()) throw new Error('Invalid backup directory')
    const archives = join(await realpath(dirname(this.root)), 'backup-archives')
    await mkdir(archives, { recursive: true })
    if ((await realpath(archives)) !== archives) throw new Error('Invalid backup archive directory')
    const archive = join(archives, randomUUID())
    await mkdir(archive)
    const file = await open(join(archive, 'metadata.json'), 'wx')
    await file.writeFile(JSON.stringify({ server: current, archivedAt: new Date().toISOString() }, undefined, 2))
    await file.sync()
    await file.close()
    await rename(this.root, join(archive, 'snapshots'))
    if (existsSync(this.root) && (await readdir(this.root)).length > 0) throw new Error('Backup directory is not clean')
  }
}

/**
 * Texts that can be read without this program, in a folder of each script's name. Of one minute the latest stays; but
 * another draft's text of that minute stays too.
 */
export class ReadableBackups {
  /** File → the draft that it was written from. */
  readonly #written = new Map<string, string>()

  async write(
    folder: string,
    { draftId, title, markdown }: Pick<DocumentBackup, 'draftId' | 'title' | 'markdown'>,
    time = new Date(),
  ): Promise<void> {
    const home = join(folder, fileSafe(title) || draftId)
    await mkdir(home, { recursive: true })
    const plain = join(home, `${minuteName(time)}.md`)
    const isOthers = existsSync(plain) && this.#written.get(plain) !== draftId
    const file = isOthers ? join(home, `${minuteName(time)} ${draftId.slice(0, 8)}.md`) : plain
    await writeSafely(file, markdown)
    this.#written.set(file, draftId)
  }
}

/** Whether the program may write there: tried, since no flag of a file system tells. */
export async function canWriteIn(folder: string): Promise<boolean> {
  try {
    await mkdir(folder, { recursive: true })
    await writeSafely(join(folder, '.try'), '')
    await rm(join(folder, '.try'))
    return true
  } catch {
    return false
  }
}
