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

/**
 * Inside the page each floor stands on the ones before it, and sees of them what their `index.ts` gives. What lies beside
 * them, such as the page's entry, sees all, and so do tests.
 */
const floors = ['core', 'sync', 'kit', 'editor', 'features', 'production']

/** Floors whose folders see of each other what `index.ts` gives. */
const foldered = ['features', 'production']

/** What lies in these, folders and files, stands on each other, none in a circle. */
const stacked = ['domain', 'server', ...foldered.map((floor) => `page/${floor}`)]

const importPattern = /(?:^(?:import|export)( type)? [^'"]*?\bfrom|\bimport)\s*\(?\s*['"]([^'"]+)['"]/gm

/** Path below `src` that an import leads to; nothing for packages. */
function target(file, specifier) {
  if (specifier.startsWith('#')) return specifier.slice(1)
  if (specifier.startsWith('.')) return relative(source, resolve(dirname(file), specifier))
  return undefined
}

const isTest = (path) => /\.test\.tsx?$|\/testing\//.test(path)
const isEntry = (path) => /^page\/\w+\/[\w-]+\.tsx?$/.test(path)

/** What is wrong with an import, and what to do instead. */
function fault(from, to, specifier) {
  const [room, floor, feature] = from.split('/')
  if (specifier.startsWith('node:'))
    return room === 'domain' && !isTest(from)
      ? 'domain runs in every program, so it uses no Node module. Let whoever calls it hand in what that gives'
      : undefined
  if (to === undefined) return undefined
  const [otherRoom, otherFloor, otherFeature, ...inner] = to.split('/')
  if (!mayImport[room]?.includes(otherRoom)) {
    const common = mayImport[room]?.filter((each) => mayImport[otherRoom]?.includes(each)) ?? []
    return `${room} may not import ${otherRoom}. What both need belongs in ${common.join(' or ')}`
  }
  if (room !== 'page' || !floors.includes(floor)) return undefined
  if (floors.includes(otherFloor) && floors.indexOf(otherFloor) > floors.indexOf(floor))
    return `${floor} may not import ${otherFloor}. Move what both need into ${floor}, or give ${floor} a table to which ${otherFloor} adds its entries`
  const isBelow = floors.includes(otherFloor) && otherFloor !== floor && !foldered.includes(otherFloor)
  if (isBelow && otherFeature && !isTest(from) && !to.endsWith('.css'))
    return `${floor} may import ${otherFloor} only through its index.ts. Export it there`
  const isOther = floor !== otherFloor || feature !== otherFeature
  if (foldered.includes(floor) && foldered.includes(otherFloor) && otherFeature && isOther && inner.length > 0)
    return `${feature} may import ${otherFeature} only through its index.ts. Export it there, or dispatch its event or read its subscription, which need no import`
  return undefined
}

/** Folder, or file beside the folders, → those that it imports, each with the file that does so first. */
const imports = new Map()

function stackedPart(path = '') {
  const below = stacked.find((each) => path.startsWith(`${each}/`))
  if (!below) return undefined
  const [part] = path.slice(below.length + 1).split('/')
  return `${below}/${part.replace(/\.tsx?$/, '')}`
}

function noteImport(from, to, isType) {
  if (isTest(from) || isEntry(from)) return
  const [part, other] = [from, to].map(stackedPart)
  // The server's `Context` names the types of all that there is, so there only what runs counts.
  if (!part || !other || part === other || (isType && part.startsWith('server/'))) return
  if (!imports.has(part)) imports.set(part, new Map())
  if (!imports.get(part).has(other)) imports.get(part).set(other, from)
}

/** The imports that lead from a part back to itself: whoever reads one of these would have to know all. */
function circleFrom(start) {
  const waysTo = new Map([[start, []]])
  for (const [part, way] of waysTo)
    for (const [other, file] of imports.get(part) ?? []) {
      const longer = [...way, `src/${file} imports ${other}`]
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
  for (const [, type, specifier] of text.matchAll(importPattern)) {
    const to = target(file, specifier)
    noteImport(from, to, type !== undefined)
    const problem = fault(from, to, specifier)
    if (problem) faults.push(`src/${from}: '${specifier}': ${problem}.`)
  }
  if (!file.endsWith('.tsx')) continue
  const folder = viewFolder(from)
  for (const [, name] of text.matchAll(viewPattern))
    if (!name.startsWith(`${folder}/`))
      faults.push(`src/${from}: Call the view '${name}' '${folder}/${name.split('/').at(-1)}', after its folder.`)
}
const circle = [...imports.keys()].map(circleFrom).find(Boolean)
if (circle)
  faults.push(
    `These lead back to where they begin. Turn one of them: move what is imported down to where both find it, hand it in as a parameter, or on the page add it to a table of the lower one.\n  ${circle.join('\n  ')}`,
  )
if (faults.length > 0) {
  console.error(faults.join('\n'))
  process.exit(1)
}
