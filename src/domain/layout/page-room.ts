import type { Id } from '#domain/ids'
import type { LayoutFormat } from './layout-format'
import { partLines } from './lines'
import { emptyFoot, type Foot, leastRoom, type Note, type Notes } from './page-notes'
import type { LockedPage } from './page-numbers'
import type { Row } from './row'
import { splitPoint } from './split-point'
import { isTypeface } from './typefaces/letter-width'

const noNotes: readonly Note[] = []

/** Heights of prose are fractions, whose sums are not exact. */
const tolerance = 1e-6

/**
 * What paragraphs ask of a page, and whether it has that. They are named by their place in the script; `left` is how
 * many lines the page still has, `foot` what its footnotes have taken.
 */
export class PageRoom {
  readonly pageLines: number
  private readonly isProse: boolean
  private readonly notes: Notes | undefined
  private readonly lockIndexes: ReadonlyMap<Id, number>

  constructor(
    private readonly rows: readonly Row[],
    private readonly format: LayoutFormat,
    { locks, notes }: { locks: readonly LockedPage[]; notes?: Notes },
  ) {
    this.pageLines = format.page.lines
    this.isProse = isTypeface(format.typeface)
    this.notes = notes
    this.lockIndexes = new Map(locks.map(({ id }, index) => [id, index]))
  }

  notesOf(index: number): readonly Note[] {
    return this.notes?.[index] ?? noNotes
  }

  /** The notes of a paragraph whose numbers stand in some of its lines. */
  notesIn(index: number, lines: readonly string[], from: number, to = lines.length): readonly Note[] {
    const own = this.notesOf(index)
    if (!own.length) return own
    const lengthOf = (end: number) => lines.slice(0, end).reduce((length, line) => length + line.length, 0)
    const [start, end] = [lengthOf(from), to < lines.length ? lengthOf(to) : Number.POSITIVE_INFINITY]
    return own.filter(({ offset }) => offset >= start && offset < end)
  }

  /** Which of the locked pages begins with a paragraph. */
  lockAt(index: number): number | undefined {
    return this.lockIndexes.size > 0 ? this.lockIndexes.get(this.rows[index]!.paragraph.id) : undefined
  }

  beginsPage(index: number): boolean {
    return this.rows[index]!.beginsPage || this.lockAt(index) !== undefined
  }

  fits(index: number, left: number, foot = emptyFoot): boolean {
    return this.rows[index]!.height + leastRoom(this.notesOf(index), foot) <= left + tolerance
  }

  /** How many lines of a paragraph fit, with the notes that they need below them. */
  fittingLines(index: number, lines: readonly string[], from: number, left: number, foot = emptyFoot): number {
    const { lineHeight } = this.rows[index]!
    const needed = (count: number) =>
      count * lineHeight + leastRoom(this.notesIn(index, lines, from, from + count), foot)
    let count = Math.floor(left / lineHeight + tolerance)
    if (this.notesOf(index).length) while (count > 0 && needed(count) > left + tolerance) count--
    return count
  }

  /** How much of a paragraph's text stays on a page that can't hold all of it. */
  fittingText(index: number, left: number, foot?: Foot): number {
    const { canBeCut, lines, format, paragraph } = this.rows[index]!
    if (!canBeCut) return 0
    const available = this.fittingLines(index, lines, 0, left - (format.paddingTop ?? 0), foot)
    const options = {
      // No page of prose begins with a paragraph's last line.
      available: this.isProse && lines.length - available === 1 ? available - 1 : available,
      midSentence: this.format.breakMidSentence ?? this.isProse,
      partLines: (start: number, end?: number) => partLines(paragraph, this.format, start, end),
    }
    const length = splitPoint(lines, options)
    // A sentence that no page can hold has to be cut somewhere.
    return length || this.fitsWithHeadings(index) ? length : splitPoint(lines, { ...options, midSentence: true })
  }

  /** Whether a paragraph and the headings and cues right above it fit on one page. */
  private fitsWithHeadings(index: number): boolean {
    const { rows } = this
    let height = rows[index]!.height + leastRoom(this.notesOf(index), emptyFoot)
    for (let at = index; at > 0 && rows[at - 1]!.staysWithNext; at--)
      height += rows[at]!.spaceBefore + rows[at - 1]!.height
    return height <= this.pageLines + tolerance
  }

  /** Whether headings and cues from here on fit, with the beginning of what they stand above. */
  fitWithNext(index: number, left: number, atTop = false): boolean {
    let room = left
    for (let at = index; ; at++) {
      const row = this.rows[at]
      if (!row || (at > index && this.beginsPage(at))) return true
      if (at > index || !atTop) room -= row.spaceBefore
      if (!row.staysWithNext) return this.fits(at, room) || this.fittingText(at, room) > 0
      room -= row.height
      if (room < -tolerance) return false
    }
  }

  /** A heading moves on with what follows, unless both wouldn't fit on a page of their own either. */
  mustMoveOn(index: number, left: number): boolean {
    return (
      this.rows[index]!.staysWithNext && !this.fitWithNext(index, left) && this.fitWithNext(index, this.pageLines, true)
    )
  }
}
