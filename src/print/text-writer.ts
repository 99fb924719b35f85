import type { Font } from 'fontkit'
import { drawnCells, footnoteScale, leftward, type PlacedText, type Run, type Sheet } from '#domain/layout'
import { type DirectedRun, inDrawnOrder } from './direction'
import { type FontPiece, keepsToCells, TypeCase, type TypeChoice } from './typefaces'

/** Of a typewriter's letter, in relation to its height. */
export const letterWidth = 0.6

/** Some East Asian letters are drawn a little smaller than the square that they stand in. */
const largestScale = 1.09
/** Ideographs that stand further apart are taken for words of their own when a file is searched. */
const widestStretch = 1.16

/** Of the room that joined letters need, in relation to their own width. */
const narrowest = 0.7

/** Of a footnote's number, in relation to the height of its text. */
const rise = 0.34
/** The same of signs that stand beside the line, downwards. */
const shifts = { raised: -rise, lowered: 0.12, none: 0 }

const featuresOf = ({ fraction }: Run): PDFKit.Mixins.OpenTypeFeatures[] | undefined =>
  fraction ? ['frac'] : undefined

/** A font turns letters from the right by itself, but not marks that have no such letter beside them: ")." */
const asDrawn = (word: string) => (leftward.test(word) ? word : Array.from(word).reverse().join(''))

/** Letters of one font, from left to right. Words of a text from the right are laid out one by one. */
function piecesOf(typeCase: TypeCase, { text, fromTheRight, ...style }: DirectedRun): FontPiece[] {
  const pieces = typeCase.pieces(text, style)
  if (!fromTheRight) return pieces
  return pieces
    .flatMap((piece) => piece.text.split(/(\s+)/).flatMap((word) => (word ? { ...piece, text: asDrawn(word) } : [])))
    .reverse()
}

/** A piece of a line as it is drawn. */
interface FittedPiece extends FontPiece {
  run: Run
  size: number
  /** What it takes of the line. */
  width: number
  /** Between two letters, and half of it before the first. */
  spacing: number
  /** How much wider its letters are drawn than they are. */
  stretch: number
}

/** Writes lines of text into a PDF file, each letter where the layout has put it. */
export class TextWriter {
  private constructor(
    private readonly pdf: PDFKit.PDFDocument,
    private readonly typeCases: ReadonlyMap<string | undefined, TypeCase>,
  ) {}

  /** `choice`: the type of all lines that don't name their own. */
  static async open(pdf: PDFKit.PDFDocument, sheets: readonly Sheet[], choice: TypeChoice): Promise<TextWriter> {
    const lines = sheets.flatMap((sheet) => sheet.texts)
    const texts = lines.flatMap(({ runs }) => runs.map(({ text }) => text))
    const typeCases = new Map<string | undefined, TypeCase>()
    for (const typeface of new Set([undefined, ...lines.map((own) => own.typeface)]))
      typeCases.set(typeface, await TypeCase.open(texts, typeface ? { typeface } : choice))
    return new TextWriter(pdf, typeCases)
  }

  write({ x, y, size, runs, typeface, fromTheRight = false }: PlacedText): void {
    const typeCase = this.typeCases.get(typeface)!
    const pieces = inDrawnOrder(runs, fromTheRight).flatMap((run) => this.fitted(typeCase, run, size))
    let left = fromTheRight ? x - pieces.reduce((length, { width }) => length + width, 0) : x
    for (const piece of pieces) {
      const { background, raised } = piece.run
      const shift = shifts[raised ? 'raised' : (piece.small ?? 'none')]
      if (background) this.pdf.rect(left, y, piece.width, size).fill(background)
      this.writePiece(piece, left, y + (typeCase.baseline + shift) * size)
      left += piece.width
    }
  }

  private writePiece({ run, text, font, size, spacing, stretch }: FittedPiece, left: number, baseline: number): void {
    const { underline, strike, link, color = '#000000' } = run
    this.useFont(font, size).fillColor(color)
    this.pdf.text(text, left + spacing / 2, baseline, {
      baseline: 'alphabetic',
      lineBreak: false,
      underline,
      strike,
      characterSpacing: spacing,
      features: featuresOf(run),
      ...(stretch > 1 && { horizontalScaling: 100 * stretch }),
      ...(link && { link }),
    })
  }

  private fitted(typeCase: TypeCase, run: DirectedRun, size: number): FittedPiece[] {
    const lineSize = run.raised ? footnoteScale * size : size
    return piecesOf(typeCase, run).map((piece) => {
      const own = (piece.isBorrowed ? lineSize : lineSize * typeCase.scale) * (piece.small ? footnoteScale : 1)
      const plain = { ...piece, run, size: own, spacing: 0, stretch: 1 }
      const room = typeCase.isTypewriter ? drawnCells(piece.text) * letterWidth * lineSize : 0
      if (room && !piece.isBorrowed) return { ...plain, width: room }
      const width = this.useFont(piece.font, own).widthOfString(piece.text, { features: featuresOf(run) })
      return room && width ? inCells({ ...plain, width }, room) : { ...plain, width }
    })
  }

  private useFont(font: Font, size: number): PDFKit.PDFDocument {
    // It takes opened fonts, too; its types don't say so.
    return this.pdf.font(font as unknown as Buffer).fontSize(size)
  }
}

/** Letters of another typeface fill the cells that the layout gave them. */
function inCells(piece: FittedPiece, room: number): FittedPiece {
  const { text, size, width } = piece
  if (!keepsToCells(text)) {
    // Most words are narrower than their cells and leave room for the few that aren't.
    const scale = room / width < narrowest ? room / width : 1
    return { ...piece, size: size * scale, width: width * scale }
  }
  const { length } = Array.from(text)
  const squareScale = (length * size) / width
  const scale = Math.min(room / width, Math.max(1, Math.min(largestScale, squareScale)))
  const stretch = Math.max(1, Math.min(widestStretch, room / (width * scale)))
  return { ...piece, size: size * scale, width: room, stretch, spacing: (room / stretch - width * scale) / length }
}
