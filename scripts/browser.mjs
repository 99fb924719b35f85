import { accessSync, constants } from 'node:fs'
import { delimiter, join } from 'node:path'
import { run, Unprepared } from './prepare.mjs'

const names = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable', 'microsoft-edge']
const { PROGRAMFILES = '', LOCALAPPDATA = '' } = process.env
const elsewhere = [
  join(PROGRAMFILES, 'Google/Chrome/Application/chrome.exe'),
  join(LOCALAPPDATA, 'Google/Chrome/Application/chrome.exe'),
  join(`${PROGRAMFILES} (x86)`, 'Microsoft/Edge/Application/msedge.exe'),
  '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome',
  '/Applications/Chromium.app/Contents/MacOS/Chromium',
]

const runnable = (path) => {
  try {
    accessSync(path, constants.X_OK)
    return true
  } catch {
    return false
  }
}

const inPath = (programs) =>
  (process.env.PATH ?? '').split(delimiter).flatMap((folder) => programs.map((name) => join(folder, name)))

/** `VELMORA_CHROMIUM`, or the first Chromium that this machine has. */
export function findBrowser() {
  if (process.env.VELMORA_CHROMIUM) return process.env.VELMORA_CHROMIUM
  return [...inPath(names), ...elsewhere].find(runnable)
}

/** The same browser without windows, if this machine has it. */
export const findHeadlessBrowser = () =>
  process.env.VELMORA_HEADLESS_CHROMIUM ?? inPath(['chromium-headless-shell']).find(runnable) ?? findBrowser()

/** The browser for tests; where there is none, the system's packages bring one. */
export function needBrowser() {
  const found = findBrowser()
  if (found) return found
  if (process.platform !== 'linux' || process.getuid() !== 0)
    throw new Unprepared('The tests need Chromium: install it, or name its program in VELMORA_CHROMIUM.')
  console.log('Installing Chromium …')
  run('apt-get', ['update', '-q'])
  run('apt-get', ['install', '-y', '-q', '--no-install-recommends', 'chromium', 'chromium-headless-shell'])
  return findBrowser()
}
