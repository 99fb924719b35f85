import { speechKinds } from '#domain/document'
import { equal } from '#domain/equal'
import type { Id } from '#domain/ids'
import type { PageBreak, ParagraphAnalysis } from './analysis'
import type { LayoutFormat } from './layout-format'
import { partLines } from './lines'
import { emptyFoot, type Foot, leastRoom, type Note, type Notes, type PageNote, putNotes } from './page-notes'
import { type LockedPage, pageNumber } from './page-numbers'
import type { Row } from './row'
import { splitPoint } from './split-point'
import { isTypeface } from './typefaces/letter-width'

/** Where on the pages the next paragraph comes. */
export interface Place {
  page: number
  /** Lines that the page has left. */
  left: number
  /** The last locked page up to here, -1 before the first, and how many pages came after it. */
  lock: number
  sinceLock: number
  foot: Foot
}

/** What goes on where a page ends. */
type Context = Pick<ParagraphAnalysis, 'speaker' | 'sceneId'>

export interface Placed extends Pick<ParagraphAnalysis, 'lines' | 'page' | 'pages' | 'pageBreaks' | 'notes'> {
  next: Place
}

const inSpeech: ReadonlySet<string> = new Set(['character', ...speechKinds])

/** Heights of prose are fractions, whose sums are not exact. */
const tolerance = 1e-6

export const samePlace = (a: Place, b: Place): boolean =>
  a.page === b.page &&
  a.left === b.left &&
  a.lock === b.lock &&
  a.sinceLock === b.sinceLock &&
  (a.foot === b.foot || equal(a.foot, b.foot))

const noNotes: readonly Note[] = []

/**
 * Puts one paragraph after the other on pages. What it does with one depends on the place it is given and on the
 * paragraphs up to the next one that a page may end behind, on nothing else.
 */
export function pageFlow(
  rows: readonly Row[],
  format: LayoutFormat,
  { locks, notes }: { locks: readonly LockedPage[]; notes?: Notes | undefined },
) {
  const pageLines = format.page.lines
  const isProse = isTypeface(format.typeface)
  const goesOnInSpeech = !format.elements.character?.noContinuation
  const lockIndexes = new Map<Id, number>(locks.map(({ id }, index) => [id, index]))

  const start: Place = { page: 0, left: pageLines, lock: -1, sinceLock: 0, foot: emptyFoot }

  const notesOf = (index: number) => notes?.[index] ?? noNotes

  /** The notes of a paragraph whose numbers stand in some of its lines. */
  function notesIn(index: number, lines: readonly string[], from: number, to?: number): readonly Note[] {
    const own = notesOf(index)
    if (!own.length) return own
    const lengthOf = (end?: number) => lines.slice(0, end).reduce((length, line) => length + line.length, 0)
    const [start, end] = [lengthOf(from), to === undefined ? Number.POSITIVE_INFINITY : lengthOf(to)]
    return own.filter(({ offset }) => offset >= start && offset < end)
  }

  const fits = (index: number, left: number, foot = emptyFoot) =>
    rows[index]!.height + leastRoom(notesOf(index), foot) <= left + tolerance

  /** How many lines of a paragraph have room, with the notes that they need below them. */
  function fittingLines(index: number, lines: readonly string[], from: number, left: number, foot = emptyFoot): number {
    const { lineHeight } = rows[index]!
    let count = Math.floor(left / lineHeight + tolerance)
    if (notesOf(index).length)
      while (
        count > 0 &&
        count * lineHeight + leastRoom(notesIn(index, lines, from, from + count), foot) > left + tolerance
      )
        count--
    return count
  }

  /** Lays notes down below what was put on a page. */
  function withNotes(place: Place, own: readonly Note[], found: PageNote[]): Place {
    if (!own.length) return place
    const { put, ...rest } = putNotes(place, own, pageLines)
    found.push(...put)
    return { ...place, ...rest }
  }

  const isLocked = ({ paragraph }: Row) => locks.length > 0 && lockIndexes.has(paragraph.id)
  const beginsPage = (row: Row) => row.beginsPage || isLocked(row)

  /** Whether a paragraph and the headings and cues right above it fit on one page. */
  function fitsWithHeadings(index: number): boolean {
    let height = rows[index]!.height + leastRoom(notesOf(index), emptyFoot)
    for (let at = index; at > 0 && rows[at - 1]!.staysWithNext; at--)
      height += rows[at]!.spaceBefore + rows[at - 1]!.height
    return height <= pageLines + tolerance
  }

  /** How much of the text stays on a page with so many lines left for it. */
  function cut(index: number, left: number, foot?: Foot): number {
    const row = rows[index]!
    if (!row.canBeCut) return 0
    const available = fittingLines(index, row.lines, 0, left - (row.format.paddingTop ?? 0), foot)
    const options = {
      // No page of prose begins with a paragraph's last line.
      available: isProse && row.lines.length - available === 1 ? available - 1 : available,
      midSentence: format.breakMidSentence ?? isProse,
      partLines: (start: number, end?: number) => partLines(row.paragraph, format, start, end),
    }
    const length = splitPoint(row.lines, options)
    // A sentence that no page can hold has to be cut somewhere.
    return length || fitsWithHeadings(index) ? length : splitPoint(row.lines, { ...options, midSentence: true })
  }

  const canBegin = (index: number, left: number) => fits(index, left) || cut(index, left) > 0

  /** Whether headings and cues from here on have room, with the beginning of what they stand above. */
  function fitWithNext(index: number, left: number, atTop: boolean): boolean {
    let room = left
    for (let at = index; ; at++) {
      const row = rows[at]
      if (!row || (at > index && beginsPage(row))) return true
      if (at > index || !atTop) room -= row.spaceBefore
      if (!row.staysWithNext) return canBegin(at, room)
      room -= row.height
      if (room < -tolerance) return false
    }
  }

  /** A heading moves on with what follows, unless both wouldn't fit on a page of their own either. */
  const mustMoveOn = (index: number, { left }: Place) =>
    rows[index]!.staysWithNext && !fitWithNext(index, left, false) && fitWithNext(index, pageLines, true)

  /** Lays the paragraph at an index down from a place on. */
  function put(index: number, place: Place, context: Context): Placed {
    const row = rows[index]!
    const isFirst = index === 0
    const movesOn = !isFirst && (beginsPage(row) || mustMoveOn(index, place))
    const room = place.left - (isFirst ? 0 : row.spaceBefore)
    if (movesOn || !fits(index, room, place.foot)) return putAcross(index, place, context, movesOn)
    const { page, lock, sinceLock, foot } = isFirst ? onLockedPage(row, place) : place
    const next = { page, left: room - row.height, lock, sinceLock, foot }
    const own = notesOf(index)
    const notes: PageNote[] | undefined = own.length ? [] : undefined
    return {
      lines: row.lines,
      page,
      pages: [page],
      pageBreaks: undefined,
      notes,
      next: notes ? withNotes(next, own, notes) : next,
    }
  }

  const onLockedPage = (row: Row, place: Place): Place =>
    isLocked(row) ? { ...place, lock: lockIndexes.get(row.paragraph.id)!, sinceLock: 0 } : place

  /** The same for one that has a page end before or inside it. */
  function putAcross(index: number, place: Place, context: Context, movesOn: boolean): Placed {
    const row = rows[index]!
    const { paragraph, lineHeight } = row
    const { paddingTop = 0, paddingBottom = 0 } = row.format
    const isFirst = index === 0
    const room = place.left - (isFirst ? 0 : row.spaceBefore)
    const speaker = speechKinds.has(paragraph.kind) && goesOnInSpeech ? context.speaker : undefined
    const followsSpeech = inSpeech.has(rows[index - 1]?.paragraph.kind ?? '')
    const endsScene = paragraph.kind === 'scene' || paragraph.sceneNumber || row.beginsPage
    const sceneMarker = endsScene ? undefined : context.sceneId
    const pageBreaks: PageBreak[] = []
    const notes: PageNote[] = []
    let at = isFirst ? onLockedPage(row, place) : place
    let { lines } = row
    let line = 0
    let firstLine = 0
    const isAsked = !isFirst && beginsPage(row) && fitWithNext(index, place.left, false)
    const turnPage = (textEnd: number, left: number) => {
      const goesOn = textEnd > 0 || followsSpeech ? speaker : undefined
      const [taken = 0, ...ahead] = withNotes({ ...at, left }, notesIn(index, lines, firstLine, line), notes).foot.ahead
      const turned: Place = {
        page: at.page + 1,
        // The cue that is repeated takes the first line.
        left: pageLines - taken - (goesOn ? 1 : 0),
        lock: at.lock,
        sinceLock: at.sinceLock + 1,
        foot: taken ? { taken, ahead } : emptyFoot,
      }
      const next = textEnd > 0 ? turned : onLockedPage(row, turned)
      pageBreaks.push({
        paragraphId: paragraph.id,
        splitOffset: Math.max(0, textEnd - 1),
        line,
        linesLeft: Math.max(0, left + at.foot.taken),
        ...(isAsked && line === 0 && { isAsked }),
        page: at.page,
        nextPage: next.page,
        pageNumber: pageNumber(locks, at),
        nextPageNumber: pageNumber(locks, next),
        ...(goesOn && { speaker: goesOn }),
        ...(sceneMarker && { sceneMarker }),
      })
      at = next
      firstLine = line
    }

    let textEnd = movesOn ? 0 : cut(index, room, place.foot)
    const page = textEnd || isFirst ? place.page : place.page + 1
    if (textEnd) {
      const staying = partLines(paragraph, format, 0, textEnd)
      lines = [...staying, ...partLines(paragraph, format, textEnd)]
      line = staying.length
      turnPage(textEnd, room - paddingTop - line * lineHeight)
    } else if (!isFirst) turnPage(0, place.left)

    if (row.canBeCut)
      // What is longer than a page fills as many as it needs.
      for (;;) {
        const fitting = Math.max(1, fittingLines(index, lines, line, at.left, at.foot))
        if (lines.length - line <= fitting) break
        textEnd += lines.slice(line, line + fitting).join('').length
        line += fitting
        turnPage(textEnd, at.left - fitting * lineHeight)
      }
    const rest = line ? (lines.length - line) * lineHeight + paddingBottom : row.height
    return {
      lines,
      page,
      pages: Array.from({ length: at.page - page + 1 }, (_, ahead) => page + ahead),
      pageBreaks: pageBreaks.length ? pageBreaks : undefined,
      next: withNotes({ ...at, left: Math.max(0, at.left - rest) }, notesIn(index, lines, firstLine), notes),
      notes: notes.length ? notes : undefined,
    }
  }

  return { start, put }
}
