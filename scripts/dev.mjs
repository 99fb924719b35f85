import { createServer } from 'vite'
import { installPackages, main, root } from './prepare.mjs'

/** Server and page in one process; the page changes in the browser as its sources do. */
await main(async () => {
  installPackages()
  const vite = await createServer({
    root: `${root}src/page`,
    configFile: `${root}vite.config.ts`,
    server: { middlewareMode: true },
    appType: 'spa',
  })
  const { startFromEnvironment } = await vite.ssrLoadModule('/../server/main.ts')
  const { url } = await startFromEnvironment({ page: vite.middlewares })
  console.log(`Velmora for development: ${url}`)
})
