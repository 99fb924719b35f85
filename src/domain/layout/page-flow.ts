import { speechKinds } from '#domain/document'
import { equal } from '#domain/equal'
import type { Id } from '#domain/ids'
import type { PageBreak, ParagraphAnalysis } from './analysis'
import type { LayoutFormat } from './layout-format'
import { partLines } from './lines'
import { emptyFoot, type Foot, type Note, type Notes, type PageNote, putNotes } from './page-notes'
import { type LockedPage, pageNumber } from './page-numbers'
import { PageRoom } from './page-room'
import type { Row } from './row'

/** Where on the pages the next paragraph comes. */
export interface Place {
  page: number
  /** Lines that the page has left. */
  left: number
  /** The last locked page up to here, -1 before the first, how many pages came after it, and how many before. */
  lock: number
  sinceLock: number
  between: number
  foot: Foot
}

export const samePlace = (a: Place, b: Place): boolean =>
  a.page === b.page &&
  a.left === b.left &&
  a.lock === b.lock &&
  a.sinceLock === b.sinceLock &&
  a.between === b.between &&
  (a.foot === b.foot || equal(a.foot, b.foot))

/** What goes on where a page ends. */
type Context = Pick<ParagraphAnalysis, 'speaker' | 'sceneId'>

export interface Placed extends Pick<ParagraphAnalysis, 'lines' | 'page' | 'pages' | 'pageBreaks' | 'notes'> {
  next: Place
}

const inSpeech: ReadonlySet<string> = new Set(['character', ...speechKinds])

/**
 * Puts one paragraph after the other on pages. What it does with one depends on the place it is given and on the
 * paragraphs up to the next one that a page may end behind, on nothing else.
 */
export class PageFlow {
  readonly room: PageRoom
  readonly locks: readonly LockedPage[]
  /** Where the first paragraph comes. */
  readonly start: Place

  constructor(
    readonly rows: readonly Row[],
    readonly format: LayoutFormat,
    reading: { locks: readonly LockedPage[]; notes?: Notes },
  ) {
    this.room = new PageRoom(rows, format, reading)
    this.locks = reading.locks
    const top = { page: 0, left: this.room.pageLines, lock: -1, sinceLock: 0, between: 0, foot: emptyFoot }
    this.start = rows.length > 0 ? this.beginning(0, top) : top
  }

  /** Lays the paragraph at an index down from a place on. */
  put(index: number, place: Place, context: Context): Placed {
    const { room } = this
    const { lines, height } = this.rows[index]!
    const movesOn = index > 0 && (room.beginsPage(index) || room.mustMoveOn(index, place.left))
    const left = this.leftFor(index, place)
    if (movesOn || !room.fits(index, left, place.foot)) return new PageTurner(this, index, place, context).put(movesOn)
    const { page, lock, sinceLock, between, foot } = place
    const next = { page, left: left - height, lock, sinceLock, between, foot }
    const own = room.notesOf(index)
    const notes: PageNote[] | undefined = own.length ? [] : undefined
    return {
      lines,
      page,
      pages: [page],
      pageBreaks: undefined,
      notes,
      next: notes ? this.withNotes(next, own, notes) : next,
    }
  }

  /** The lines that a page has left below the space before a paragraph; the first one of all has none. */
  leftFor(index: number, { left }: Place): number {
    return index > 0 ? left - this.rows[index]!.spaceBefore : left
  }

  /** The top of a page as it is when it begins with this paragraph. */
  beginning(index: number, top: Place): Place {
    const lock = this.room.lockAt(index)
    return lock === undefined ? top : { ...top, lock, sinceLock: 0, between: Math.max(0, top.sinceLock - 1) }
  }

  /** Lays notes down below what was put on a page. */
  withNotes(place: Place, own: readonly Note[], found: PageNote[]): Place {
    if (!own.length) return place
    const { put, ...rest } = putNotes(place, own, this.room.pageLines)
    found.push(...put)
    return { ...place, ...rest }
  }
}

/** Lays one paragraph down that has a page end before or inside it. */
class PageTurner {
  private readonly row: Row
  private lines: readonly string[]
  /** So many of its lines, and so much of its text, stand on pages that are full. */
  private linesBehind = 0
  private textBehind = 0
  private readonly pages: number[] = []
  private readonly pageBreaks: PageBreak[] = []
  private readonly notes: PageNote[] = []

  constructor(
    private readonly flow: PageFlow,
    private readonly index: number,
    /** Where its next line comes. */
    private place: Place,
    private readonly context: Context,
  ) {
    this.row = flow.rows[index]!
    this.lines = this.row.lines
  }

  put(movesOn: boolean): Placed {
    const { flow, index, place } = this
    const left = flow.leftFor(index, place)
    const staying = movesOn ? 0 : flow.room.fittingText(index, left, place.foot)
    if (staying > 0) this.cut(staying, left)
    else if (index > 0) this.turnPage(0, place.left)
    if (this.row.canBeCut) this.fillPages()
    return this.putRest()
  }

  /** Leaves the beginning of the text on the page. The rest is broken into lines of its own. */
  private cut(length: number, left: number): void {
    const { paragraph, lineHeight, format } = this.row
    const staying = partLines(paragraph, this.flow.format, 0, length)
    this.lines = [...staying, ...partLines(paragraph, this.flow.format, length)]
    this.turnPage(staying.length, left - (format.paddingTop ?? 0) - staying.length * lineHeight)
  }

  /** What is longer than a page fills as many as it needs. */
  private fillPages(): void {
    const { lines, index, flow } = this
    for (;;) {
      const { left, foot } = this.place
      const fitting = Math.max(1, flow.room.fittingLines(index, lines, this.linesBehind, left, foot))
      if (lines.length - this.linesBehind <= fitting) return
      this.turnPage(this.linesBehind + fitting, left - fitting * this.row.lineHeight)
    }
  }

  private putRest(): Placed {
    const { flow, index, place, lines, linesBehind, pages, pageBreaks, notes } = this
    const { lineHeight, height, format } = this.row
    const rest = linesBehind ? (lines.length - linesBehind) * lineHeight + (format.paddingBottom ?? 0) : height
    const own = flow.room.notesIn(index, lines, linesBehind)
    const next = flow.withNotes({ ...place, left: Math.max(0, place.left - rest) }, own, notes)
    pages.push(place.page)
    return {
      lines,
      page: pages[0]!,
      pages,
      pageBreaks: pageBreaks.length ? pageBreaks : undefined,
      notes: notes.length ? notes : undefined,
      next,
    }
  }

  /** Ends the page before a line, with so much of it left. */
  private turnPage(line: number, left: number): void {
    const { flow, index, place, lines, linesBehind } = this
    const { room, locks } = flow
    const speaker = this.speakerBehind(line)
    const sceneMarker = this.sceneBehind()
    const own = room.notesIn(index, lines, linesBehind, line)
    const [taken = 0, ...ahead] = flow.withNotes({ ...place, left }, own, this.notes).foot.ahead
    const top: Place = {
      page: place.page + 1,
      // The cue that is repeated takes the first line.
      left: room.pageLines - taken - (speaker ? 1 : 0),
      lock: place.lock,
      sinceLock: place.sinceLock + 1,
      between: place.between,
      foot: taken ? { taken, ahead } : emptyFoot,
    }
    const next = line > 0 ? top : flow.beginning(index, top)
    const isAsked = line === 0 && room.beginsPage(index) && room.fitWithNext(index, left)
    if (line > 0) this.pages.push(place.page)
    this.textBehind += lines.slice(linesBehind, line).join('').length
    this.linesBehind = line
    this.place = next
    this.pageBreaks.push({
      paragraphId: this.row.paragraph.id,
      splitOffset: Math.max(0, this.textBehind - 1),
      line,
      linesLeft: Math.max(0, left + place.foot.taken),
      ...(isAsked && { isAsked }),
      page: place.page,
      nextPage: next.page,
      pageNumber: pageNumber(locks, place),
      nextPageNumber: pageNumber(locks, next),
      ...(speaker && { speaker }),
      ...(sceneMarker && { sceneMarker }),
    })
  }

  /** Whose speech goes on behind a page that ends before this line. */
  private speakerBehind(line: number): string | undefined {
    const { rows, format } = this.flow
    if (!speechKinds.has(this.row.paragraph.kind) || format.elements.character?.noContinuation) return undefined
    return line > 0 || inSpeech.has(rows[this.index - 1]?.paragraph.kind ?? '') ? this.context.speaker : undefined
  }

  /** The scene that goes on there. */
  private sceneBehind(): Id | undefined {
    const { paragraph, beginsPage } = this.row
    return paragraph.kind === 'scene' || paragraph.sceneNumber || beginsPage ? undefined : this.context.sceneId
  }
}
