import type { Document } from '#domain/document'
import { equal } from '#domain/equal'
import type { Id } from '#domain/ids'
import type { DocumentAnalysis, ParagraphAnalysis } from './analysis'
import { commonEnds } from './common-ends'
import { IdTable } from './id-table'
import { keepOld } from './keep-old'
import type { LayoutFormat } from './layout-format'
import { type Place, type Placed, pageFlow, samePlace } from './page-flow'
import { type LockedPage, lockedPages } from './page-numbers'
import { layOutOrder, type Row } from './row'
import { measureStructure, readStructure, type Story, type Structure, sameInStructure, sameStory } from './structure'

/** The document read from the top; the lists have an item for each paragraph of the order. */
interface Reading {
  rows: readonly Row[]
  structure: Structure
  locks: readonly LockedPage[]
}

/** What a pass leaves for the next one. */
interface Pass extends Reading {
  format: LayoutFormat
  entries: readonly ParagraphAnalysis[]
  /** Where on the pages each paragraph was put down. */
  places: readonly Place[]
}

const passes = new WeakMap<DocumentAnalysis, Pass>()

function read(document: Document, format: LayoutFormat, old: Pass | undefined): Reading {
  const rows = layOutOrder(document, format, old?.rows)
  const isSameScript =
    old?.rows.length === rows.length && rows.every((row, index) => sameInStructure(row, old.rows[index]!))
  return {
    rows,
    structure: isSameScript ? old.structure : readStructure(rows, format),
    locks: keepOld(old?.locks, lockedPages(rows, document)),
  }
}

/** The paragraphs to put on pages again: from one index up to another, behind which nothing changed. */
function changesSince(old: Pass | undefined, { rows, structure, locks }: Reading): { from: number; to: number } {
  // A page that was locked or set free changes the numbers of others, before it, too.
  if (old?.locks !== locks) return { from: 0, to: rows.length }
  const texts = commonEnds(old.rows, rows)
  const stories = old.structure === structure ? texts : commonEnds(old.structure.stories, structure.stories, sameStory)
  let from = Math.min(texts.head, stories.head)
  // A heading before the first change stands where it does because of what followed it.
  while (from > 0 && rows[from - 1]!.format.keep === false) from--
  return { from, to: rows.length - Math.min(texts.tail, stories.tail) }
}

/** All entries have the same keys in the same order, with nothing under some: thousands of them are made at once. */
const entryOf = (row: Row, story: Story, { lines, page, pages, pageBreaks }: Placed): ParagraphAnalysis => ({
  lines,
  lineUnits: row.lineUnits + (lines.length - row.lines.length) * row.lineHeight,
  page,
  pages,
  pageBreaks,
  speaker: story.speaker,
  cue: row.cue,
  continuing: story.continuing,
  heading: row.heading,
  beatId: story.beatId,
  sceneId: story.sceneId,
  nodeId: story.nodeId,
  sceneCounter: story.sceneCounter,
  listNumber: story.listNumber,
})

const takesTheSame = (a: ParagraphAnalysis | undefined, b: ParagraphAnalysis) =>
  a?.lineUnits === b.lineUnits && a.page === b.page && a.pageBreaks === b.pageBreaks

function totalsOf(rows: readonly Row[], entries: readonly ParagraphAnalysis[]): DocumentAnalysis['totals'] {
  let textLength = 0
  let lineUnits = 0
  for (const { paragraph } of rows) textLength += paragraph.content?.text.length ?? 0
  for (const entry of entries) lineUnits += entry.lineUnits
  return { textLength, lineUnits }
}

/**
 * The document on its pages, with all that falls out of reading it once. Given the result for an earlier version, it
 * does only what the changes ask for, and whatever comes out the same is the same object. What the result says never
 * depends on the earlier one.
 */
export function paginate(
  document: Document,
  format: LayoutFormat,
  { previous }: { previous?: DocumentAnalysis | undefined } = {},
): DocumentAnalysis {
  const last = previous && passes.get(previous)
  const old = last && equal(last.format, format) ? last : undefined
  const known = old && previous
  const reading = read(document, format, old)
  const { rows, structure } = reading
  const { from, to } = changesSince(old, reading)
  const shift = rows.length - (old?.rows.length ?? 0)

  const flow = pageFlow(rows, format, reading.locks)
  const newEntries: ParagraphAnalysis[] = []
  const newPlaces: Place[] = []
  const changes = new Map<Id, ParagraphAnalysis | undefined>()
  for (const { paragraph } of old?.rows.slice(from, to - shift) ?? []) changes.set(paragraph.id, undefined)
  let isSameOnPages = old?.structure === structure
  let place = old?.places[from] ?? flow.start
  let index = from
  for (; index < rows.length; index++) {
    // The first one behind the changes may stand differently, since it follows them; where the next one stands as it
    // did, so do all.
    if (old && index > to && samePlace(place, old.places[index - shift]!)) break
    const row = rows[index]!
    const { id } = row.paragraph
    const story = structure.stories[index]!
    const placed = flow.put(index, place, story)
    const before = known?.paragraphs.get(id)
    const entry = keepOld(before, entryOf(row, story, placed))
    if (entry === before) changes.delete(id)
    else changes.set(id, entry)
    isSameOnPages &&= takesTheSame(before, entry)
    newEntries.push(entry)
    newPlaces.push(place)
    place = placed.next
  }
  const withNew = <T>(before: readonly T[] = [], between: readonly T[]) =>
    before.slice(0, from).concat(between, before.slice(index - shift))
  const entries = withNew(old?.entries, newEntries)

  const analysis: DocumentAnalysis = {
    ...(known && isSameOnPages ? known : measureStructure(structure, rows, entries, known)),
    totals: keepOld(known?.totals, totalsOf(rows, entries)),
    paragraphs: (known?.paragraphs ?? IdTable.of<ParagraphAnalysis>()).with(changes),
  }
  passes.set(analysis, { ...reading, format, entries, places: withNew(old?.places, newPlaces) })
  return analysis
}
