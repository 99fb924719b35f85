// Torments several writers' pages and their server, and merges copies with any decisions, case after case, in search of
// one that ends in different documents or loses a text. Of such a case it prints the shortest road that it finds.
// npm run soak -- [cases] [first seed]. "npm run soak -- 1 SEED" repeats a failed case.
import { fork } from 'node:child_process'
import { availableParallelism } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath, pathToFileURL } from 'node:url'
import { installPackages, main, root, run } from './prepare.mjs'

const entry = 'bench/soak.ts'
const outDir = join(root, 'dist/soak')
const shownFailures = 20
/** Each process takes so many at a time: what one case leaves in its memory doesn't grow with all the others. */
const share = 500

/** What a process does that was handed a share. */
async function tryShare() {
  const { trySeed } = await import(pathToFileURL(join(outDir, 'soak.js')).href)
  // What goes wrong on purpose is logged, too.
  if (!process.env.VELMORA_LOG) console.warn = console.error = () => undefined
  let uncaught
  process.on('unhandledRejection', (error) => {
    uncaught = `nobody catches ${error?.stack ?? error}`
  })
  process.on('message', async ({ first, count }) => {
    for (let seed = first; seed < first + count; seed++) {
      uncaught = undefined
      const { problem = uncaught, road } = await trySeed(seed)
      if (problem) process.send({ failure: [`seed ${seed}: ${problem}`, ...road].join('\n  ') })
    }
    process.send({ count })
  })
  process.send({ count: 0 })
}

async function soak() {
  installPackages()
  const build = ['vite', 'build', '--config', 'vite.server.config.ts', '--logLevel', 'warn', '--ssr', entry]
  run('npx', [...build, '--outDir', outDir])
  const [cases = 100_000, first = Date.now() % 1e9] = process.argv.slice(2).map(Number)
  console.log(`${cases} cases from seed ${first}`)
  let [begun, done, failed] = [0, 0, 0]
  const work = () =>
    new Promise((resolve, reject) => {
      const worker = fork(fileURLToPath(import.meta.url), {
        env: { ...process.env, VELMORA_SOAK_SHARE: 'true' },
        // Cases leave much behind that is soon forgotten.
        execArgv: ['--max-semi-space-size=32'],
      })
      worker.on('message', ({ count, failure }) => {
        if (failure) {
          if (++failed <= shownFailures) console.log(failure)
          return
        }
        const before = done
        done += count
        if (Math.floor(done / 10_000) > Math.floor(before / 10_000)) console.log(`${done} done, ${failed} failed`)
        const next = Math.min(share, cases - begun)
        if (next > 0) worker.send({ first: first + begun, count: next })
        else worker.disconnect()
        begun += next
      })
      worker.on('exit', (code) => (code ? reject(new Error(`a process ended with ${code}`)) : resolve()))
    })
  await Promise.all(Array.from({ length: Math.min(availableParallelism(), Math.ceil(cases / share)) }, work))
  console.log(`${cases} cases, ${failed} failures`)
  if (failed > 0) process.exit(1)
}

await main(process.env.VELMORA_SOAK_SHARE ? tryShare : soak)
