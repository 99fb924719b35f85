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
  statSync,
} from 'node:fs'
import { dirname, join, resolve } from 'node:path'
import Database from 'better-sqlite3'
import { findData, main, Unprepared } from './prepare.mjs'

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

await main(async () => {
  const [target] = process.argv.slice(2)
  if (!target) throw new Unprepared('Where to? npm run backup -- FOLDER')
  const folder = resolve(process.env.INIT_CWD ?? '.', target)
  if (existsSync(folder)) throw new Unprepared(`${folder} is there already. Each backup gets a new folder.`)
  const { data, file } = await findData()
  const unfinished = `${folder}.unfinished`
  rmSync(unfinished, { recursive: true, force: true })
  mkdirSync(unfinished, { recursive: true, mode: 0o700 })
  copyDatabase(file, join(unfinished, 'velmora.sqlite'))
  // Pictures never change, and each is there before a text names it: those copied later are enough.
  for (const name of ['images', 'recordings', 'installers', 'dashboard.json', 'terms.md', 'privacy.md', 'seal.key'])
    copyFiles(join(data, name), join(unfinished, name))
  namesToDisk(unfinished)
  renameSync(unfinished, folder)
  namesToDisk(dirname(folder))
  console.log(`All data of ${data} is in ${folder}.`)
})
