import type { Document, Paragraph } from '#domain/document'
import { equal } from '#domain/equal'
import type { Id } from '#domain/ids'
import type { DocumentAnalysis, ParagraphAnalysis } from './analysis'
import { commonEnds, type Ends } from './common-ends'
import { IdTable } from './id-table'
import { keepOld, keepOldValues } from './keep-old'
import { type LayoutFormat, withFootnotes } from './layout-format'
import { PageFlow, type Place, type Placed, samePlace } from './page-flow'
import { type Notes, readNotes, sameNotes } from './page-notes'
import { type LockedPage, lockedPages, pageNumber } from './page-numbers'
import { type LaidOut, layOutOrder, type Row } from './row'
import { readCharacters, readSpeakers, type Speakers, sameInSpeech, takesUpAgain } from './speech'
import {
  measureStructure,
  paperBefore,
  readStructure,
  type Structure,
  sameInStructure,
  sameStory,
  standardLines,
} from './structure'

/** The document read from the top; the lists have an item for each paragraph of the order. */
interface Reading extends LaidOut {
  /** The rows that were there before. */
  known: Ends
  structure: Structure
  speakers: Speakers
  locks: readonly LockedPage[]
  notes: Notes | undefined
}

/** What a pass leaves for the next one. */
interface Pass extends Reading {
  format: LayoutFormat
  entries: readonly ParagraphAnalysis[]
  /** Where on the pages each paragraph was put down, and where another one after them all would be. */
  places: readonly Place[]
}

const passes = new WeakMap<DocumentAnalysis, Pass>()

function read(document: Document, format: LayoutFormat, old: Pass | undefined): Reading {
  const laidOut = layOutOrder(document, format, old)
  const { rows } = laidOut
  const known = commonEnds(old?.rows ?? [], rows)
  const changed = rows.slice(known.head, rows.length - known.tail)
  const isSameIn = (same: (a: Row, b: Row) => boolean) =>
    old?.rows.length === rows.length && changed.every((row, index) => same(row, old.rows[known.head + index]!))
  return {
    ...laidOut,
    known,
    structure: old && isSameIn(sameInStructure) ? old.structure : readStructure(rows, format),
    speakers: old && isSameIn(sameInSpeech) ? old.speakers : readSpeakers(rows, old?.speakers, known),
    locks: keepOld(old?.locks, lockedPages(rows, document)),
    notes: readNotes(rows, document, format),
  }
}

/** The paragraphs to put on pages again: from one index up to another, behind which nothing changed. */
function changesSince(old: Pass | undefined, reading: Reading): { from: number; to: number } {
  const { rows, known: texts, structure, speakers, locks, notes } = reading
  // A page that was locked or set free changes the numbers of others, before it, too.
  if (old?.locks !== locks) return { from: 0, to: rows.length }
  const stories = old.structure === structure ? texts : commonEnds(old.structure.stories, structure.stories, sameStory)
  const speech = old.speakers === speakers ? texts : commonEnds(old.speakers, speakers)
  const footnotes = notes ? commonEnds(old.notes ?? [], notes, sameNotes) : texts
  let from = Math.min(texts.head, stories.head, speech.head, footnotes.head)
  // A heading before the first change stands where it does because of what followed it.
  while (from > 0 && rows[from - 1]!.staysWithNext) from--
  return { from, to: rows.length - Math.min(texts.tail, stories.tail, speech.tail, footnotes.tail) }
}

/** All entries have the same keys in the same order, with nothing under some: thousands of them are made at once. */
function entryOf({ rows, structure, speakers }: Reading, index: number, placed: Placed): ParagraphAnalysis {
  const row = rows[index]!
  const { beatId, sceneId, nodeId, sceneCounter, listNumber } = structure.stories[index]!
  const { lines, page, pages, pageBreaks, notes } = placed
  return {
    lines,
    lineUnits: row.lineUnits + (lines.length - row.lines.length) * row.lineHeight,
    page,
    pages,
    pageBreaks,
    notes,
    speaker: speakers[index],
    cue: row.cue,
    continuing: takesUpAgain(row, speakers, index) || undefined,
    heading: row.heading,
    beatId,
    sceneId,
    nodeId,
    sceneCounter,
    listNumber,
  }
}

const sameEntry = (a: ParagraphAnalysis, b: ParagraphAnalysis) =>
  a.page === b.page &&
  (a.lines === b.lines || equal(a.lines, b.lines)) &&
  a.lineUnits === b.lineUnits &&
  a.speaker === b.speaker &&
  a.continuing === b.continuing &&
  sameStory(a, b) &&
  equal(a.pages, b.pages) &&
  equal(a.pageBreaks, b.pageBreaks) &&
  (a.notes === b.notes || equal(a.notes, b.notes)) &&
  equal(a.cue, b.cue) &&
  equal(a.heading, b.heading)

const takesTheSame = (a: ParagraphAnalysis | undefined, b: ParagraphAnalysis) =>
  a?.lineUnits === b.lineUnits && a.page === b.page && a.pageBreaks === b.pageBreaks && a.notes === b.notes

const lengthOf = (paragraphs: readonly Paragraph[]) =>
  paragraphs.reduce((length, { content }) => length + (content?.text.length ?? 0), 0)

function textLength({ paragraphs, known: { head, tail } }: Reading, old: Pass | undefined, before = 0): number {
  const changed = (all: readonly Paragraph[]) => lengthOf(all.slice(head, all.length - tail))
  return before + changed(paragraphs) - changed(old?.paragraphs ?? [])
}

interface Layout extends Pick<Pass, 'entries' | 'places'>, Pick<DocumentAnalysis, 'firstPage'> {
  /** New entries, and ids whose entry goes. */
  changes: [Id, ParagraphAnalysis | undefined][]
  /** Every paragraph takes the room it took, where it stood. */
  isSame: boolean
}

/** Each paragraph as it stands behind those before it. */
function rowsInPlace({ rows, speakers }: Reading): readonly Row[] {
  if (rows.every(({ continued }) => !continued)) return rows
  return rows.map((row, index) => (row.continued && takesUpAgain(row, speakers, index) ? row.continued : row))
}

/** Puts the changed paragraphs on pages, and those behind them until one stands where it stood before. */
function layOut(found: Reading, format: LayoutFormat, old: Pass | undefined, known?: DocumentAnalysis): Layout {
  const reading = { ...found, rows: rowsInPlace(found) }
  const { rows, structure, speakers } = reading
  const { from, to } = changesSince(old, reading)
  const shift = rows.length - (old?.rows.length ?? 0)
  const flow = new PageFlow(rows, format, reading)
  const firstPage = pageNumber(flow.locks, flow.start)
  const entries = old?.entries.slice(0, from) ?? []
  const places = old?.places.slice(0, from) ?? []
  const changes: Layout['changes'] = []
  for (const { id } of old?.paragraphs.slice(from, to - shift) ?? []) changes.push([id, undefined])
  let isSame = old?.structure === structure
  let place = from > 0 ? old!.places[from]! : flow.start

  for (let index = from; index < rows.length; index++) {
    // From the same place the first one behind the changes may go another way, and so may what headings lead to.
    const follows = index <= to || rows[index - 1]!.staysWithNext
    if (old && !follows && samePlace(place, old.places[index - shift]!))
      return {
        entries: entries.concat(old.entries.slice(index - shift)),
        places: places.concat(old.places.slice(index - shift)),
        changes,
        firstPage,
        isSame,
      }
    const { id } = rows[index]!.paragraph
    const placed = flow.put(index, place, { speaker: speakers[index], sceneId: structure.stories[index]!.sceneId })
    const before = known?.paragraphs.get(id)
    const fresh = entryOf(reading, index, placed)
    const entry = before && sameEntry(before, fresh) ? before : fresh
    if (entry !== before || index < to) changes.push([id, entry])
    isSame &&= takesTheSame(before, entry) && samePlace(placed.next, old!.places[index + 1]!)
    entries.push(entry)
    places.push(place)
    place = placed.next
  }
  places.push(place)
  return { entries, places, changes, firstPage, isSame }
}

/** How much paper lies before each paragraph, and before the end of the script. */
function paperOf({ rows }: Reading, { entries, places }: Pick<Pass, 'entries' | 'places'>, format: LayoutFormat) {
  const paper = paperBefore(entries, places, format.page.lines)
  if (!rows.some(({ paragraph }) => paragraph.paperLines !== undefined)) return paper
  let before = 0
  const taken = rows.map(({ paragraph }, index) => paragraph.paperLines ?? paper[index + 1]! - paper[index]!)
  return [0, ...taken.map((lines) => (before += lines))]
}

/** The lines of paper that each paragraph takes, in their order. */
export function paperLines(analysis: DocumentAnalysis): readonly number[] {
  const pass = passes.get(analysis)!
  const paper = paperOf(pass, pass, pass.format)
  return paper.slice(1).map((end, index) => end - paper[index]!)
}

/**
 * The document on its pages, with all that falls out of reading it once. Given the result for an earlier version, it
 * does only what the changes ask for, and whatever comes out the same is the same object. What the result says never
 * depends on the earlier one.
 */
export function paginate(
  document: Document,
  ownFormat: LayoutFormat,
  { previous }: { previous?: DocumentAnalysis } = {},
): DocumentAnalysis {
  const newFormat = withFootnotes(ownFormat, document)
  const last = previous && passes.get(previous)
  const old = last && equal(last.format, newFormat) ? last : undefined
  const format = old?.format ?? newFormat
  const known = old && previous
  const reading = read(document, format, old)
  const { entries, places, changes, firstPage, isSame } = layOut(reading, format, old, known)

  const same = isSame ? known : undefined
  const paper = same ? [] : paperOf(reading, { entries, places }, format)
  const totals = {
    textLength: textLength(reading, old, known?.totals.textLength),
    lineUnits: same ? same.totals.lineUnits : standardLines(paper.at(-1)!, format),
  }
  const isSameCast = isSame && old?.speakers === reading.speakers
  const analysis: DocumentAnalysis = {
    ...(same ?? measureStructure(reading.structure, reading.rows, entries, paper, format, known)),
    characters:
      known && isSameCast ? known.characters : keepOldValues(known?.characters, readCharacters(reading.rows, entries)),
    totals: keepOld(known?.totals, totals),
    firstPage: keepOld(known?.firstPage, firstPage),
    paragraphs: (known?.paragraphs ?? IdTable.of<ParagraphAnalysis>()).with(changes),
  }
  passes.set(analysis, { ...reading, format, entries, places })
  return analysis
}
