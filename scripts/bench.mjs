import { needBrowser } from './browser.mjs'
import { build, installPackages, main, run } from './prepare.mjs'

await main(async () => {
  installPackages()
  process.env.VELMORA_CHROMIUM = needBrowser()
  build()
  run('npx', ['vite', 'build', '--config', 'vite.tools.config.ts', '--logLevel', 'warn'])
  await import('../dist/tools/bench.js')
})
