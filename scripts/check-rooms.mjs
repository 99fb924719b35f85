// Who may import whom, and that views are named by their folder. The rooms are described in docs/architecture.md.
import { readdirSync, readFileSync } from 'node:fs'
import { dirname, join, relative, resolve } from 'node:path'
import { fileURLToPath } from 'node:url'

const source = fileURLToPath(new URL('../src/', import.meta.url))

const mayImport = {
  domain: ['domain'],
  protocol: ['domain', 'protocol'],
  print: ['domain', 'protocol', 'print'],
  page: ['domain', 'protocol', 'page'],
  worker: ['domain', 'protocol', 'worker'],
  desktop: ['domain', 'protocol', 'print', 'desktop'],
  server: ['domain', 'protocol', 'print', 'server'],
}

/** Inside the page each floor stands on the ones before it. What lies beside them, such as its entry, sees all. */
const floors = ['core', 'sync', 'kit', 'editor', 'features', 'production']

/** Floors whose folders see of each other what `index.ts` gives. */
const foldered = ['features', 'production']

const importPattern = /(?:from|import)\s*\(?\s*['"]([^'"]+)['"]/g

/** Path below `src` that an import leads to; nothing for packages. */
function target(file, specifier) {
  if (specifier.startsWith('#')) return specifier.slice(1)
  if (specifier.startsWith('.')) return relative(source, resolve(dirname(file), specifier))
  return undefined
}

function fault(from, to, specifier) {
  const [room, floor, feature] = from.split('/')
  if (specifier.startsWith('node:'))
    return room === 'domain' && !/\.test\.tsx?$/.test(from)
      ? 'domain runs in every program, so it uses no Node module'
      : undefined
  if (to === undefined) return undefined
  const [otherRoom, otherFloor, otherFeature, ...inner] = to.split('/')
  if (!mayImport[room]?.includes(otherRoom)) return `${room} may not import ${otherRoom}`
  if (room !== 'page' || !floors.includes(floor)) return undefined
  if (floors.includes(otherFloor) && floors.indexOf(otherFloor) > floors.indexOf(floor))
    return `${floor} may not import ${otherFloor}`
  const isOther = floor !== otherFloor || feature !== otherFeature
  if (foldered.includes(floor) && foldered.includes(otherFloor) && otherFeature && isOther && inner.length > 0)
    return `${feature} may import ${otherFeature} only through its index.ts`
  return undefined
}

/** Feature → those that it imports, each with the file that does so first. */
const imports = new Map()

function noteImport(from, to) {
  const [feature, other] = [from, to].map((path) => path?.split('/').slice(0, 3).join('/'))
  const isFeature = (path) => foldered.some((floor) => path?.startsWith(`page/${floor}/`))
  if (!isFeature(feature) || !isFeature(other) || feature === other || /\.test\.tsx?$|\.tsx?$/.test(feature)) return
  if (!imports.has(feature)) imports.set(feature, new Map())
  if (!imports.get(feature).has(other)) imports.get(feature).set(other, from)
}

/** The features that lead from one back to itself: whoever reads one of them would have to know all. */
function circleFrom(start) {
  const waysTo = new Map([[start, []]])
  for (const [feature, way] of waysTo)
    for (const [other, file] of imports.get(feature) ?? []) {
      const longer = [...way, `src/${file} imports ${other.split('/').at(-1)}`]
      if (other === start) return longer
      if (!waysTo.has(other)) waysTo.set(other, longer)
    }
}

const viewPattern = /\bview(?:<(?:[^()]|\([^()]*\))*>)?\(\s*'([^']+)'/g

/** What the names of a file's views begin with: the feature's own word, or the floor's. */
function viewFolder(from) {
  const [, ...folders] = from.split('/').slice(0, -1)
  return folders[folders[0] === 'features' ? 1 : 0] ?? 'page'
}

const faults = []
for (const entry of readdirSync(source, { recursive: true, withFileTypes: true })) {
  if (!entry.isFile() || !/\.tsx?$/.test(entry.name)) continue
  const file = join(entry.parentPath, entry.name)
  const from = relative(source, file)
  const text = readFileSync(file, 'utf8')
  for (const [, specifier] of text.matchAll(importPattern)) {
    const to = target(file, specifier)
    noteImport(from, to)
    const problem = fault(from, to, specifier)
    if (problem) faults.push(`src/${from}: '${specifier}': ${problem}`)
  }
  if (!file.endsWith('.tsx')) continue
  for (const [, name] of text.matchAll(viewPattern))
    if (!name.startsWith(`${viewFolder(from)}/`))
      faults.push(`src/${from}: the view '${name}' is called '${viewFolder(from)}/…'`)
}
const circle = [...imports.keys()].map(circleFrom).find(Boolean)
if (circle)
  faults.push(
    `Features stand on each other, none in a circle. Turn one of these, by a table of the one below:\n  ${circle.join('\n  ')}`,
  )
if (faults.length > 0) {
  console.error(faults.join('\n'))
  process.exit(1)
}
