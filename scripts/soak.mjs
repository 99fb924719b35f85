// Torments several writers' pages and their server, and merges copies with any decisions, case after case, in search of
// one that ends in different documents or loses a text. Of such a case it prints the shortest road that it finds.
// npm run soak -- [cases] [first seed]. "npm run soak -- 1 SEED" repeats a failed case.
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { installPackages, main, root, run } from './prepare.mjs'

const entry = 'bench/soak.ts'
const outDir = join(root, 'dist/soak')
const shownFailures = 20

await main(async () => {
  installPackages()
  run('npx', [
    'vite',
    'build',
    '--config',
    'vite.server.config.ts',
    '--logLevel',
    'warn',
    '--ssr',
    entry,
    '--outDir',
    outDir,
  ])
  const { trySeed } = await import(pathToFileURL(join(outDir, 'soak.js')).href)
  const [cases = 100_000, first = Date.now() % 1e9] = process.argv.slice(2).map(Number)
  const say = console.log
  // What goes wrong on purpose is logged, too.
  if (!process.env.VELMORA_LOG) console.warn = console.error = () => undefined
  say(`${cases} cases from seed ${first}`)
  let failures = 0
  for (let count = 0; count < cases; count++) {
    const seed = first + count
    const { problem, road } = await trySeed(seed)
    if (problem && ++failures <= shownFailures) say([`seed ${seed}: ${problem}`, ...road].join('\n  '))
    if ((count + 1) % 10_000 === 0) say(`${count + 1} done, ${failures} failed`)
  }
  say(`${cases} cases, ${failures} failures`)
  if (failures > 0) process.exit(1)
})
