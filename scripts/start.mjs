import { spawn } from 'node:child_process'
import { build, hasDisplay, installPackages, main } from './prepare.mjs'

const openers = { darwin: 'open', win32: 'start' }

/** Opens the page where there is a display; elsewhere its address stands on the console anyway. */
function openPage(url) {
  if (!hasDisplay() || process.env.CI) return
  const child = spawn(openers[process.platform] ?? 'xdg-open', [url], {
    stdio: 'ignore',
    detached: true,
    shell: process.platform === 'win32',
  })
  child.on('error', () => undefined)
  child.unref()
}

await main(async () => {
  installPackages()
  build()
  const { startFromEnvironment } = await import('../dist/server/main.js')
  const { url } = await startFromEnvironment()
  const name = process.env.VELMORA_EDITION === 'quorvel' ? 'Quorvel' : 'Velmora'
  console.log(`${name} is ready: ${url}`)
  openPage(url)
})
