import type { Font } from 'fontkit'
import PDFDocument from 'pdfkit'
import {
  drawnCells,
  footnoteScale,
  type PlacedBox,
  type PlacedPicture,
  type PlacedSign,
  type PlacedText,
  type Run,
  type Sheet,
  watermarkLength,
} from '#domain/layout'
import { type DirectedRun, inDrawnOrder } from './direction'
import { gifToPng, isGif } from './gif'
import { looks } from './looks'
import { pictureReader } from './pictures'
import type { PdfRequest } from './request'
import { type FontPiece, keepsToCells, TypeCase, type Typewriter } from './typefaces'

export interface DrawOptions {
  title: string
  /** The application that made the file. */
  creator: string
  author?: string | undefined
  watermark?: string | undefined
  /** Of prose; without it the letters are those of a typewriter. */
  typeface?: string | undefined
  typewriter?: Typewriter | undefined
  readImage?: PdfRequest['readImage']
}

/** Of a letter, in relation to its height. */
const letterWidth = 0.6

/** Some East Asian letters are drawn a little smaller than the square that they stand in. */
const largestScale = 1.09
/** Ideographs that stand further apart are taken for words of their own when a file is searched. */
const widestStretch = 1.16

/** Of the room that joined letters need, in relation to their own width. */
const narrowest = 0.7

type Features = PDFKit.Mixins.OpenTypeFeatures[] | undefined

const featuresOf = ({ fraction }: Run): Features => (fraction ? ['frac'] : undefined)

/** Of a footnote's number, in relation to the height of its text. */
const rise = 0.34
/** The same of signs that stand beside the line, downwards. */
const shifts = { raised: -rise, lowered: 0.12, none: 0 }

/** Draws sheets into a PDF file, everything exactly where it was put. */
export async function drawSheets(sheets: readonly Sheet[], options: DrawOptions): Promise<Uint8Array> {
  const pdf = new PDFDocument({
    autoFirstPage: false,
    margin: 0,
    info: { Title: options.title, Creator: options.creator, ...(options.author && { Author: options.author }) },
  })
  const chunks: Uint8Array[] = []
  const finished = new Promise<void>((resolve, reject) => {
    pdf.on('data', (chunk: Uint8Array) => chunks.push(chunk))
    pdf.on('end', resolve)
    pdf.on('error', reject)
  })

  const lines = sheets.flatMap((sheet) => sheet.texts)
  const texts = lines.flatMap(({ runs }) => runs.map(({ text }) => text))
  const typeCases = new Map<string | undefined, TypeCase>()
  for (const typeface of new Set([undefined, ...lines.map((own) => own.typeface)]))
    typeCases.set(typeface, await TypeCase.open(texts, typeface ? { typeface } : options))

  // It takes opened fonts, too; its types don't say so.
  const useFont = (font: Font, size: number) => pdf.font(font as unknown as Buffer).fontSize(size)

  /** Letters of another typeface fill the cells that the layout gave them. */
  function fitted(
    { isTypewriter, scale: ownScale }: TypeCase,
    { text, font, isBorrowed, small }: FontPiece,
    lineSize: number,
    features?: Features,
  ) {
    const room = isTypewriter && drawnCells(text) * letterWidth * lineSize
    const size = (isBorrowed ? lineSize : lineSize * ownScale) * (small ? footnoteScale : 1)
    useFont(font, size)
    if (room && !isBorrowed) return { width: room }
    const width = pdf.widthOfString(text, { features })
    if (!room || !width) return { width }
    if (!keepsToCells(text)) {
      // Most words are narrower than their cells and leave room for the few that aren't.
      const scale = room / width < narrowest ? room / width : 1
      useFont(font, size * scale)
      return { width: width * scale }
    }
    const { length } = Array.from(text)
    const squareScale = (length * size) / width
    const scale = Math.min(room / width, Math.max(1, Math.min(largestScale, squareScale)))
    useFont(font, size * scale)
    const stretch = Math.max(1, Math.min(widestStretch, room / (width * scale)))
    return { width: room, stretch, spacing: (room / stretch - width * scale) / length }
  }

  /** Letters of one font, from left to right. Words of a text from the right are laid out one by one. */
  const piecesOf = (typeCase: TypeCase, { text, fromTheRight, ...style }: DirectedRun): FontPiece[] => {
    const pieces = typeCase.pieces(text, style)
    if (!fromTheRight) return pieces
    return pieces
      .flatMap((piece) => piece.text.split(/(\s+)/).flatMap((word) => (word ? { ...piece, text: word } : [])))
      .reverse()
  }

  function drawText({ x, y, size, runs, typeface, fromTheRight = false }: PlacedText): void {
    const typeCase = typeCases.get(typeface)!
    const { baseline } = typeCase
    const pieces = inDrawnOrder(runs, fromTheRight).flatMap((run) => {
      const lineSize = run.raised ? footnoteScale * size : size
      return piecesOf(typeCase, run).map((piece) => ({ run, piece, lineSize }))
    })
    const length = () =>
      pieces.reduce(
        (sum, { run, piece, lineSize }) => sum + fitted(typeCase, piece, lineSize, featuresOf(run)).width,
        0,
      )
    let left = fromTheRight ? x - length() : x
    for (const { run, piece, lineSize } of pieces) {
      const { underline, strike, link, color = '#000000', background, raised } = run
      const shift = shifts[raised ? 'raised' : (piece.small ?? 'none')]
      const { width, stretch = 1, spacing = 0 } = fitted(typeCase, piece, lineSize, featuresOf(run))
      if (background) pdf.rect(left, y, width, size).fill(background)
      pdf.fillColor(color)
      pdf.text(piece.text, left + spacing / 2, y + (baseline + shift) * size, {
        baseline: 'alphabetic',
        lineBreak: false,
        underline,
        strike,
        characterSpacing: spacing,
        features: featuresOf(run),
        ...(stretch > 1 && { horizontalScaling: 100 * stretch }),
        ...(link && { link }),
      })
      left += width
    }
  }

  function drawBox({ x, y, width, height, fill, border, isTicked }: PlacedBox): void {
    if (fill) pdf.rect(x, y, width, height).fill(fill)
    if (border) pdf.lineWidth(0.75).strokeColor(border).rect(x, y, width, height).stroke()
    if (isTicked)
      pdf
        .moveTo(x + 0.2 * width, y + 0.5 * height)
        .lineTo(x + 0.42 * width, y + 0.74 * height)
        .lineTo(x + 0.8 * width, y + 0.26 * height)
        .stroke()
  }

  function drawSign({ x, y, size, outline, color }: PlacedSign): void {
    pdf.save().translate(x, y)
    pdf.scale(size / outline.square).path(outline.path)
    pdf.fill(color).restore()
  }

  /** One picture that can't be read mustn't keep a whole script from being printed: an empty frame stands for it. */
  function drawPicture({ scriptId, imageKey, ...place }: PlacedPicture): void {
    const { x, y, width, height } = place
    try {
      const content = readPicture(scriptId, imageKey)!
      pdf.image(Buffer.from(isGif(content) ? gifToPng(content) : content), x, y, {
        fit: [width, height],
        align: 'center',
        valign: 'center',
      })
    } catch {
      drawBox({ ...looks.frame, ...place })
    }
  }

  /** Across the sheet from its lower left, beneath the text. */
  function drawWatermark(text: string, { width, height }: Sheet): void {
    const length = watermarkLength({ width, height })
    const size = length / (text.length * letterWidth)
    pdf.save()
    pdf.rotate(-45, { origin: [width / 2, height / 2] }).fillOpacity(0.1)
    drawText({ x: (width - length) / 2, y: (height - size) / 2, size, runs: [{ text }] })
    pdf.restore()
  }

  const readPicture = pictureReader(options)
  const watermark = options.watermark?.trim()
  for (const sheet of sheets) {
    pdf.addPage({ size: [sheet.width, sheet.height], margin: 0 })
    if (watermark) drawWatermark(watermark, sheet)
    for (const picture of sheet.pictures) drawPicture(picture)
    for (const box of sheet.boxes) drawBox(box)
    for (const sign of sheet.signs) drawSign(sign)
    for (const text of sheet.texts) drawText(text)
    // Whoever types on the same server goes on between two pages.
    await new Promise((resolve) => setImmediate(resolve))
  }
  pdf.end()
  await finished
  return Buffer.concat(chunks)
}
