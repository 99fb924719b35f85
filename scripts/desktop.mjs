import { findBrowser } from './browser.mjs'
import { build, buildDesktop, hasDisplay, installPackages, main, Unprepared } from './prepare.mjs'

let ownServer

/** A server that somebody has started already, or one that lives as long as the program. */
async function findServer() {
  if (process.env.VELMORA_SERVER) return process.env.VELMORA_SERVER
  const { settingsFromEnvironment, startServer } = await import('../dist/server/main.js')
  const settings = settingsFromEnvironment()
  const url = `http://localhost:${settings.port}`
  const isThere = await fetch(`${url}/client-config.edn`).then(
    ({ ok }) => ok,
    () => false,
  )
  if (isThere) return url
  ownServer = await startServer(settings)
  return ownServer.url
}

/** The application in windows of its own. `VELMORA_SERVER` names a server elsewhere. */
await main(async () => {
  const isHeadless = process.env.VELMORA_HEADLESS === 'true'
  if (!isHeadless && !hasDisplay())
    throw new Unprepared('There is no display here for windows. "npm start" serves the page to browsers elsewhere.')
  installPackages()
  build()
  buildDesktop()
  const executable = findBrowser()
  if (!executable)
    throw new Unprepared('No Chromium, Chrome or Edge was found. Install one, or name yours in VELMORA_CHROMIUM.')
  const { runInChromium } = await import('../dist/desktop/chromium.js')
  const edition = process.env.VELMORA_EDITION === 'quorvel' ? 'quorvel' : 'velmorapro'
  const name = edition === 'quorvel' ? 'Quorvel' : 'Velmora'
  for (let again = true; again; ) {
    const running = await runInChromium({
      executable,
      findServer,
      edition,
      args: process.argv.slice(2),
      isHeadless,
    })
    if (!running) console.log(`${name} runs already; it comes to the front.`)
    const quit = () => running?.host.quit()
    process.on('SIGINT', quit).on('SIGTERM', quit)
    again = running ? (await running.host.ended).again : false
    process.off('SIGINT', quit).off('SIGTERM', quit)
  }
  await ownServer?.close()
  process.exit(0)
})
