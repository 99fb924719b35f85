// Makes a copy of all data that can be started from, also while the server runs and people write.
// npm run backup -- FOLDER
import {
  chmodSync,
  closeSync,
  copyFileSync,
  existsSync,
  fsyncSync,
  mkdirSync,
  openSync,
  readdirSync,
  renameSync,
  rmSync,
  statfsSync,
  statSync,
} from 'node:fs'
import { dirname, join, resolve } from 'node:path'
import Database from 'better-sqlite3'
import { findData, main, Unprepared } from './prepare.mjs'

// Pictures never change, and each is there before a text names it: those copied later are enough.
const beside = ['images', 'recordings', 'installers', 'dashboard.json', 'terms.md', 'privacy.md', 'seal.key']

/** The server takes nothing but letters while less of its disk is free, so a copy on the same one leaves as much. */
const reserve = 500_000_000
/** No backup takes so long: one that stands unfinished was cut off. */
const longest = 12 * 3_600_000

const megabytes = (bytes) => `${Math.ceil(bytes / 1_000_000)} MB`

function toDisk(path, flags = 'r+') {
  const file = openSync(path, flags)
  fsyncSync(file)
  closeSync(file)
}

/** Windows keeps the names in a folder by itself, and opens none. */
function namesToDisk(folder) {
  if (process.platform !== 'win32') toDisk(folder, 'r')
}

/** The database as it is at one moment, whole and on the disk. Nobody who writes has to wait for it. */
function copyDatabase(from, to) {
  const database = new Database(from, { fileMustExist: true, timeout: 10_000 })
  database.prepare('VACUUM INTO ?').run(to)
  database.close()
  chmodSync(to, 0o600)
  const copy = new Database(to, { readonly: true })
  const verdict = copy.pragma('quick_check', { simple: true })
  copy.close()
  if (verdict !== 'ok') throw new Unprepared(`The copy is damaged: ${verdict}`)
  toDisk(to)
}

/** People go on meanwhile: what they delete before its turn has come is passed over, and so is what isn't whole yet. */
function copyFiles(from, to) {
  try {
    if (statSync(from).isDirectory()) {
      mkdirSync(to, { mode: 0o700 })
      for (const name of readdirSync(from)) copyFiles(join(from, name), join(to, name))
      namesToDisk(to)
    } else if (!from.endsWith('.unfinished')) {
      copyFileSync(from, to)
      toDisk(to)
    }
  } catch (error) {
    if (error.code !== 'ENOENT' || existsSync(from)) throw error
  }
}

function sizeOfDatabase(file) {
  const database = new Database(file, { fileMustExist: true, timeout: 10_000 })
  const [pages, free, size] = ['page_count', 'freelist_count', 'page_size'].map((name) =>
    database.pragma(name, { simple: true }),
  )
  database.close()
  return (pages - free) * size
}

function sizeOf(path) {
  const found = statSync(path, { throwIfNoEntry: false })
  if (!found?.isDirectory()) return found?.size ?? 0
  return readdirSync(path).reduce((sum, name) => sum + sizeOf(join(path, name)), 0)
}

function askForRoom(data, file, target) {
  const needed = sizeOfDatabase(file) + beside.reduce((sum, name) => sum + sizeOf(join(data, name)), 0)
  const { bavail, bsize } = statfsSync(target)
  const kept = statSync(target).dev === statSync(data).dev ? reserve : 0
  const missing = needed + kept - bavail * bsize
  if (missing <= 0) return
  const why = kept ? `, and ${megabytes(kept)} of this disk stay free for what people write` : ''
  throw new Unprepared(
    `There is no room for the backup: it takes ${megabytes(needed)}${why}. ${megabytes(missing)} are missing in ${dirname(target)}.`,
  )
}

/** What backups left that were cut off, as by a power failure. */
function clearLeftOvers(parent) {
  for (const name of readdirSync(parent).filter((name) => name.endsWith('.unfinished'))) {
    const database = statSync(join(parent, name, 'velmora.sqlite'), { throwIfNoEntry: false })
    if (database && database.mtimeMs < Date.now() - longest)
      rmSync(join(parent, name), { recursive: true, force: true })
  }
}

const isFull = ({ code }) => ['ENOSPC', 'EDQUOT', 'SQLITE_FULL'].includes(code)

await main(async () => {
  const [target] = process.argv.slice(2)
  if (!target) throw new Unprepared('Where to? npm run backup -- FOLDER')
  const folder = resolve(process.env.INIT_CWD ?? '.', target)
  if (existsSync(folder)) throw new Unprepared(`${folder} is there already. Each backup gets a new folder.`)
  const { data, file } = await findData()
  const unfinished = `${folder}.unfinished`
  rmSync(unfinished, { recursive: true, force: true })
  mkdirSync(unfinished, { recursive: true, mode: 0o700 })
  try {
    clearLeftOvers(dirname(folder))
    askForRoom(data, file, unfinished)
    copyDatabase(file, join(unfinished, 'velmora.sqlite'))
    for (const name of beside) copyFiles(join(data, name), join(unfinished, name))
    namesToDisk(unfinished)
  } catch (error) {
    rmSync(unfinished, { recursive: true, force: true })
    if (!isFull(error)) throw error
    throw new Unprepared(
      `The disk of ${dirname(folder)} became full, and there is no backup. Make room, or name a folder on another one.`,
    )
  }
  renameSync(unfinished, folder)
  namesToDisk(dirname(folder))
  console.log(`All data of ${data} is in ${folder}.`)
})
