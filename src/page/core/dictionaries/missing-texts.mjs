/**
 * Names the texts of the interface that have no French yet, and the French that nobody says any more, that stands twice
 * or away from the code that says it; and fails when there are any.
 *
 *   node src/page/core/dictionaries/missing-texts.mjs
 */
import { readdirSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { runnerImport } from 'vite'
import { elsewhere, findTexts, findWords } from './find-texts.mjs'

const page = fileURLToPath(new URL('../../', import.meta.url))
const load = async (path) => (await runnerImport(join(page, path))).module

/** Every dictionary with the folder that it stands in, and where its texts are known: a wing's only inside of it. */
const dictionaries = []
for (const found of readdirSync(page, { recursive: true })) {
  const path = found.replaceAll('\\', '/')
  const folder = path.slice(0, path.lastIndexOf('/') + 1)
  if (/(^|\/)french\.ts$/.test(path))
    for (const [file, dictionary] of Object.entries((await load(path)).french))
      dictionaries.push({ ...dictionary, path: join(folder, file), knownIn: folder })
  if (/\/fr-wing\.ts$/.test(path)) dictionaries.push({ ...(await load(path)).fr, path, knownIn: folder })
}

const faults = []

// A key may stand for several texts.
for (const [key, { others, ...first }] of findTexts())
  for (const { text, path } of [first, ...others])
    if (
      !dictionaries.some(({ knownIn, keys = {}, texts }) => path.startsWith(knownIn) && (key in keys || text in texts))
    )
      faults.push(`${path}  ${key}  ${JSON.stringify(text)} has no French.`)

const words = findWords()
const floors = ['core', 'sync', 'kit', 'editor']

/** Commands join their names from words: "Go to" and "last" and "script". */
const isJoined = (text) =>
  [...text.matchAll(/ /g)].some(
    ({ index }) =>
      words.has(text.slice(0, index)) && (words.has(text.slice(index + 1)) || isJoined(text.slice(index + 1))),
  )

const isKnownWith = (one, other) => one.knownIn.startsWith(other.knownIn) || other.knownIn.startsWith(one.knownIn)

/** A floor may have words that several above it say. */
const isAtHome = (folder, speakers) =>
  speakers.length === 0 ||
  speakers.includes(folder) ||
  speakers.includes(elsewhere) ||
  (speakers.length > 1 && floors.includes(folder))

for (const dictionary of dictionaries)
  for (const text of Object.keys(dictionary.texts)) {
    const speakers = [...(words.get(text) ?? [])]
    const twin = dictionaries.find((each) => each !== dictionary && text in each.texts && isKnownWith(dictionary, each))
    const fault =
      !words.has(text) && !isJoined(text)
        ? 'is said by nobody.'
        : twin
          ? `stands in ${twin.path}, too.`
          : !isAtHome(dirname(dictionary.path), speakers) &&
            `is said in ${speakers.join(', ')}: its French belongs there.`
    if (fault) faults.push(`${dictionary.path}  ${JSON.stringify(text)} ${fault}`)
  }

for (const fault of faults) console.log(fault)
console.log(faults.length === 0 ? 'Every text has its French.' : `${faults.length} faults in the French of the page.`)
process.exitCode = faults.length === 0 ? 0 : 1
