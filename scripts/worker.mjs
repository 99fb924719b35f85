// A worker of a server that runs from its sources, in tests and in development. It loads a build of its own, which is made
// once for the same files.
import { existsSync, readdirSync, renameSync, rmSync, statSync } from 'node:fs'
import { pathToFileURL } from 'node:url'
import { fingerprint, root } from './prepare.mjs'

const builds = `${root}dist/workers`
const folder = `${builds}/${fingerprint(['src/domain', 'src/protocol', 'src/print', 'src/server'])}`

async function make() {
  const { build } = await import('vite')
  const own = `${folder}-${process.pid}`
  await build({ root, configFile: `${root}vite.server.config.ts`, logLevel: 'warn', build: { outDir: own } })
  for (const name of readdirSync(builds)) {
    const old = `${builds}/${name}`
    if (Date.now() - statSync(old, { throwIfNoEntry: false })?.mtimeMs > 3_600_000)
      rmSync(old, { recursive: true, force: true })
  }
  try {
    renameSync(own, folder)
  } catch {
    // Another worker was faster.
    rmSync(own, { recursive: true, force: true })
  }
}

if (!existsSync(folder)) await make()
const { serveJobs } = await import(pathToFileURL(`${folder}/main.js`).href)
serveJobs()
