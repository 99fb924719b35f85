/**
 * Names the texts of the interface that have no French yet, and fails when there are any. A wing has a dictionary of
 * its own, `fr.ts` in its folder.
 *
 *   node src/page/core/dictionaries/missing-texts.mjs
 */
import { readdirSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { runnerImport } from 'vite'
import { findTexts } from './find-texts.mjs'

const page = fileURLToPath(new URL('../../', import.meta.url))
const house = 'core/dictionaries/fr.ts'
const found = readdirSync(page, { recursive: true }).filter((path) => /(^|\/)fr\.ts$/.test(path.replaceAll('\\', '/')))
const dictionaries = await Promise.all(
  found.map(async (path) => ({
    ...(await runnerImport(page + path)).module.fr,
    folder: path === house ? '' : path.slice(0, -'fr.ts'.length),
  })),
)

// A key may stand for several texts.
const texts = [...findTexts()].flatMap(([key, { others, ...first }]) =>
  [first, ...others].map((each) => ({ key, ...each })),
)
const missing = texts.filter(
  ({ key, text, path }) =>
    !dictionaries.some(({ folder, keys, texts: known }) => path.startsWith(folder) && (key in keys || text in known)),
)
for (const { key, text, path } of missing) console.log(`${path}  ${key}  ${JSON.stringify(text)}`)
console.log(missing.length === 0 ? 'Every text has its French.' : `${missing.length} texts have no French.`)
process.exitCode = missing.length === 0 ? 0 : 1
