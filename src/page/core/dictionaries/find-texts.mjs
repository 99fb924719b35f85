import { readdirSync, readFileSync } from 'node:fs'
import { join, relative } from 'node:path'
import { fileURLToPath } from 'node:url'

const page = fileURLToPath(new URL('../..', import.meta.url))
const server = fileURLToPath(new URL('../../../server', import.meta.url))
/** Of the domain, only these say something that the page translates. */
const translated = ['element-tables.ts', 'title.ts'].map((name) =>
  fileURLToPath(new URL(`../../../domain/document/${name}`, import.meta.url)),
)

const text = String.raw`'((?:[^'\\]|\\.)*)'|"((?:[^"\\]|\\.)*)"|\`((?:[^\`\\$]|\\.)*)\``
const call = new RegExp(String.raw`\btranslate\(\s*(?:${text})\s*,\s*(?:${text})`, 'g')
/** Keys and texts that stand in a table and reach the translation together: ['pick.none', 'None', 'gray']. */
const pair = new RegExp(
  String.raw`[[,]\s*'([a-z][a-z0-9-]*(?:\.[a-z0-9-]+)+)'\s*,\s*(?!'[a-z]+\.[a-z]+')(?:${text})\s*(?=[\],])`,
  'g',
)

/** What the server says when it refuses something; malformed requests are told to nobody but those who write pages. */
const refusal = new RegExp(
  String.raw`\b(?:Refusal\(\s*'(?!bad-request)[a-z-]+',|(?:invalid|forbidden|fault|SpeechFault)\()\s*\[?\s*(?:${text})`,
  'g',
)

/** Labels of tables, which are translated where they are drawn. */
const label = /\b(?:label|shortLabel):\s*'([^'\\]*[a-z][^'\\]*)'/g
/** Of a command's names the first is the one that is shown. */
const names = /\blabels:\s*\[\s*'([^'\\]*[a-z][^'\\]*)'[^\]]*\](?!\.)/g

const read = (written) =>
  written
    .replace(/\\u\{?([0-9a-f]+)\}?/gi, (_all, code) => String.fromCodePoint(Number.parseInt(code, 16)))
    .replace(/\\(.)/g, '$1')

function* sources(folder) {
  for (const entry of readdirSync(folder, { withFileTypes: true })) {
    const path = join(folder, entry.name)
    if (entry.isDirectory()) {
      if (!['gallery', 'dictionaries', 'public', 'testing', 'developer'].includes(entry.name)) yield* sources(path)
    } else if (/\.tsx?$/.test(entry.name) && !/\.test\.tsx?$/.test(entry.name)) yield path
  }
}

/** Every text of the interface as the code has it: key → text and where it stands. */
export function findTexts() {
  const found = new Map()
  const add = (key, value, path) => {
    const known = found.get(key)
    if (known && known.text !== value) known.others.push({ text: value, path })
    else if (!known) found.set(key, { text: value, path, others: [] })
  }
  for (const path of [...sources(page), ...translated]) {
    const code = readFileSync(path, 'utf8')
    const place = relative(page, path)
    for (const match of code.matchAll(call))
      add(read(match[1] ?? match[2] ?? match[3]), read(match[4] ?? match[5] ?? match[6]), place)
    for (const match of code.matchAll(pair)) add(match[1], read(match[2] ?? match[3] ?? match[4]), place)
    for (const pattern of [label, names])
      for (const match of code.matchAll(pattern)) add(`label: ${match[1]}`, match[1], place)
  }
  for (const path of sources(server))
    for (const match of readFileSync(path, 'utf8').matchAll(refusal)) {
      const said = read(match[1] ?? match[2] ?? match[3])
      add(`server: ${said}`, said, relative(page, path))
    }
  return found
}

/** A text between quotation marks, or a piece of one that is filled in. */
const quoted = /'((?:[^'\\\n]|\\.)*)'|"((?:[^"\\\n]|\\.)*)"|[`}]((?:[^`}$\\\n]|\\.)*)(?=`|\$\{)/g

const folderPattern = /^(?:(?:features|production)\/)?[^/]+(?=\/)/

/** The feature or floor of a file of the page. What the server says comes in by `sync`. */
function speaker(room, path) {
  if (room === 'server') return 'sync'
  return room === 'page' ? (relative(page, path).replaceAll('\\', '/').match(folderPattern)?.[0] ?? '.') : elsewhere
}

/** Says what any part of the page may show, such as the names of elements. */
export const elsewhere = 'domain'

/**
 * Whatever the code has between quotation marks → who says it. Labels may be made of small letters: "teal" is shown as
 * "Teal".
 */
export function findWords() {
  const found = new Map()
  for (const room of ['page', 'domain', 'protocol', 'server'])
    for (const path of sources(fileURLToPath(new URL(`../../../${room}`, import.meta.url)))) {
      if (/(^|[\\/])fr(-wing)?\.ts$/.test(path)) continue
      for (const match of readFileSync(path, 'utf8').matchAll(quoted)) {
        const word = read(match[1] ?? match[2] ?? match[3]).trim()
        for (const each of new Set([word, word.charAt(0).toUpperCase() + word.slice(1)]))
          found.set(each, (found.get(each) ?? new Set()).add(speaker(room, path)))
      }
    }
  return found
}
