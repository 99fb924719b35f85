// What has to be there before anything of this project can run: the right Node, the packages, and a build that is
// newer than the sources. Plain JavaScript without packages, since it runs before they are installed.
import { spawnSync } from 'node:child_process'
import { createHash } from 'node:crypto'
import { existsSync, readdirSync, readFileSync, realpathSync, statSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { replaceBuild } from './replace-build.mjs'

export const root = fileURLToPath(new URL('..', import.meta.url))

export class Unprepared extends Error {}

export function checkNode() {
  const [major, minor] = process.versions.node.split('.').map(Number)
  if (major < 20 || (major === 20 && minor < 19))
    throw new Unprepared(`Velmora needs Node 20.19 or newer; this is ${process.versions.node}.`)
}

export function run(command, args, options = {}) {
  const { status, error } = spawnSync(command, args, {
    cwd: root,
    stdio: 'inherit',
    shell: process.platform === 'win32',
    ...options,
  })
  if (error || status !== 0)
    throw new Unprepared(`"${command} ${args.join(' ')}" failed${error ? `: ${error.message}` : ''}.`)
}

export const hasDisplay = () =>
  process.platform !== 'linux' || Boolean(process.env.DISPLAY || process.env.WAYLAND_DISPLAY)

/** A text that changes when the content of one of the files does. */
export function fingerprint(paths) {
  const hash = createHash('sha256')
  const visit = (path) => {
    if (!existsSync(path)) return
    if (statSync(path).isDirectory()) for (const name of readdirSync(path).sort()) visit(join(path, name))
    else hash.update(`${path}\n`).update(readFileSync(path))
  }
  for (const path of paths) visit(join(root, path))
  return hash.digest('hex')
}

/** Runs the step unless it was done for the very same files. */
function onlyWhenChanged(mark, paths, step) {
  const markFile = join(root, mark)
  const now = fingerprint(paths)
  if (existsSync(markFile) && readFileSync(markFile, 'utf8') === now) return
  step()
  writeFileSync(markFile, now)
}

/** Behind a strict network the database is built here; where Node's headers lie beside it, nothing is fetched for that. */
function withOwnHeaders() {
  const node = join(dirname(realpathSync(process.execPath)), '..')
  const hasHeaders = existsSync(join(node, 'include/node/node.h'))
  return hasHeaders ? { npm_config_nodedir: node, ...process.env } : process.env
}

export function installPackages() {
  onlyWhenChanged('node_modules/.installed', ['package.json', 'package-lock.json'], () => {
    console.log('Installing packages …')
    try {
      run('npm', ['install', '--loglevel=error'], { env: withOwnHeaders() })
    } catch (error) {
      throw new Unprepared(
        `${error.message} It needs npm's registry, and for the database one of these: https://github.com, where the finished program of better-sqlite3 lies, or what builds it here: Python, make, a C++ compiler and Node's headers, which come with Node from nodejs.org or with Debian's "libnode-dev".`,
      )
    }
  })
}

export function build() {
  onlyWhenChanged('dist/.built', ['src', 'vite.config.ts', 'vite.server.config.ts', 'package-lock.json'], () => {
    console.log('Building …')
    run('npx', ['vite', 'build', '--outDir', '../../dist/page-next', '--emptyOutDir', '--logLevel', 'error'])
    run('npx', ['vite', 'build', '--config', 'vite.server.config.ts', '--logLevel', 'error'])
    replaceBuild(join(root, 'dist/page-next'), join(root, 'dist/page'), join(root, 'dist/page-earlier'))
  })
}

export function buildDesktop() {
  onlyWhenChanged('dist/.built-desktop', ['src', 'vite.desktop.config.ts', 'package-lock.json'], () => {
    run('npx', ['vite', 'build', '--config', 'vite.desktop.config.ts', '--logLevel', 'error'])
  })
}

/** Where the server keeps its data. */
export async function dataFolder() {
  if (process.env.VELMORA_DATA) return process.env.VELMORA_DATA
  const server = join(root, 'dist/server/main.js')
  if (!existsSync(server)) build()
  return (await import(server)).settingsFromEnvironment().dataFolder
}

/** The folder with a server's data and the database in it. */
export async function findData() {
  const data = await dataFolder()
  const file = join(data, 'velmora.sqlite')
  if (!existsSync(file))
    throw new Unprepared(
      `There is no Velmora data in ${data}. Start the server once; if it has another folder, or runs as another user, name its folder in VELMORA_DATA.`,
    )
  return { data, file }
}

/** For what the owner of a server changes, also while it runs. */
export async function openData() {
  const { file } = await findData()
  // Only here, since this file also runs before the packages are installed.
  const { default: Database } = await import('better-sqlite3')
  const database = new Database(file, { fileMustExist: true, timeout: 10_000 })
  database.pragma('foreign_keys = ON')
  return database
}

/** What nobody can write to is no fault of the program. */
const refused = /^(?:SQLITE_READONLY|SQLITE_CANTOPEN|EACCES|EPERM|EROFS)/

function sentenceOf(error) {
  if (error instanceof Unprepared || error.expected) return error.message
  return refused.test(error.code)
    ? `Nothing can be written in ${error.path ?? 'the folder of the data'}. Run this as the user whom it belongs to, such as with "sudo -u velmora". (${error.message})`
    : undefined
}

/** Ends with one sentence where the person can do something about it, and with the whole story where not. */
export async function main(steps) {
  try {
    checkNode()
    await steps()
  } catch (error) {
    console.error(sentenceOf(error) ?? error)
    process.exit(1)
  }
}
