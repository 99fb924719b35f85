import { createServer } from 'vite'
import { freePort } from './free-port.mjs'
import { installPackages, main, root } from './prepare.mjs'

/** Server and page in one process; the page changes in the browser as its sources do. */
await main(async () => {
  installPackages()
  const vite = await createServer({
    root: `${root}src/page`,
    configFile: `${root}vite.config.ts`,
    // Two of them at once must not tell each other's pages what has changed.
    server: { middlewareMode: true, hmr: { port: await freePort() } },
    appType: 'spa',
    plugins: [{ name: 'edition', transformIndexHtml: (html) => pageOfEdition(html, edition) }],
  })
  const load = (file) => vite.ssrLoadModule(`/../server/${file}`)
  const { startFromEnvironment } = await load('main.ts')
  const { pageOfEdition } = await load('../protocol/page-files.ts')
  const { edition } = (await load('settings.ts')).settingsFromEnvironment()
  const { url } = await startFromEnvironment({ page: vite.middlewares })
  console.log(`Velmora for development: ${url}`)
})
