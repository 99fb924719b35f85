// Types in a real browser as people do, with a plain text beside it, in search of a key that isn't where it was meant.
// npm run typist -- [keys] [first seed]. "npm run typist -- 300 SEED" repeats a failed run.
import { needBrowser } from './browser.mjs'
import { build, installPackages, main, run } from './prepare.mjs'

await main(async () => {
  installPackages()
  process.env.VELMORA_CHROMIUM = needBrowser()
  build()
  const tool = ['--config', 'vite.tools.config.ts', '--ssr', 'bench/typist/main.ts', '--outDir', 'dist/typist']
  run('npx', ['vite', 'build', ...tool, '--logLevel', 'warn'])
  await import('../dist/typist/main.js')
})
