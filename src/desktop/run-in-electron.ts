import { mkdirSync, readFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { app, dialog } from 'electron'
import { ClientConfigFile } from './client-config'
import { ElectronHost } from './host/electron'
import { keepLogIn } from './log'
import { startProgram } from './program'
import { takeAlong } from './take-along'

/** Beside this file lie the page, the bridge and what the program was packed with. */
const here = dirname(fileURLToPath(import.meta.url))

interface PackedWith {
  edition: 'velmorapro' | 'quorvel'
  /** Where newer versions are; without it the program stays as it is. */
  updateFeed?: string
}

const { edition, updateFeed } = JSON.parse(readFileSync(join(here, 'packed-with.json'), 'utf8')) as PackedWith
const isDevelopment = process.env['VELMORA_DEV'] === 'true' || app.commandLine.hasSwitch('dev')

// Both editions are packed under one name, by which Electron would give them one folder and let only one of them run.
if (edition === 'quorvel') {
  const own = join(app.getPath('appData'), edition)
  takeAlong(app.getPath('userData'), own)
  mkdirSync(own, { recursive: true })
  app.setPath('userData', own)
}

const host = new ElectronHost(join(here, 'preload.cjs'))

// Electron isn't ready before this module has ended, so nothing here may wait for that.
void startProgram(host, {
  edition,
  args: process.argv,
  pageFolder: join(here, '../page'),
  updateFeed: isDevelopment ? undefined : updateFeed,
  async loadConfig() {
    keepLogIn(join(host.folders.data, 'velmora.log'), isDevelopment)
    const text = readFileSync(join(here, 'client-config.edn'), 'utf8')
    return new ClientConfigFile(text, join(host.folders.data, 'client-config.edn'))
  },
}).then(
  (program) => program ?? app.exit(),
  (error: Error) => {
    dialog.showErrorBox('Velmora could not start', error.message)
    app.exit(1)
  },
)
