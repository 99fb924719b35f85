/**
 * Names the texts of the interface that have no French yet, and fails when there are any.
 *
 *   node src/page/core/dictionaries/missing-texts.mjs
 */
import { fileURLToPath } from 'node:url'
import { runnerImport } from 'vite'
import { findTexts } from './find-texts.mjs'

const { fr } = (await runnerImport(fileURLToPath(new URL('fr.ts', import.meta.url)))).module

// A key may stand for several texts.
const texts = [...findTexts()].flatMap(([key, { others, ...first }]) =>
  [first, ...others].map((each) => ({ key, ...each })),
)
const missing = texts.filter(({ key, text }) => !(key in fr.keys) && !(text in fr.texts))
for (const { key, text, path } of missing) console.log(`${path}  ${key}  ${JSON.stringify(text)}`)
console.log(missing.length === 0 ? 'Every text has its French.' : `${missing.length} texts have no French.`)
process.exitCode = missing.length === 0 ? 0 : 1
