/**
 * Writes `kit-tables.ts`, the compiled form of `kit-config.ts`, so that the page has nothing to compile.
 *
 *   node src/page/kit/class-names/write-tables.mjs
 */
import { execFileSync } from 'node:child_process'
import { writeFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { runnerImport } from 'vite'

const here = (name) => fileURLToPath(new URL(name, import.meta.url))
const load = async (name) => (await runnerImport(here(name))).module

const { compileToSource } = await load('source.ts')
const { kitConfig } = await load('kit-config.ts')
writeFileSync(here('kit-tables.ts'), compileToSource(kitConfig))
execFileSync('npx', ['biome', 'check', '--write', here('kit-tables.ts')], { stdio: 'inherit' })
