import type { Font } from 'fontkit'
import PDFDocument from 'pdfkit'
import { drawnCells, footnoteScale, isTypeface, watermarkLength } from '#domain/layout'
import { type DirectedRun, inDrawnOrder } from './direction'
import { gifToPng, isGif } from './gif'
import {
  type PaperSize,
  type PlacedImage,
  type PlacedShape,
  type PlacedText,
  papers,
  type Sheet,
  shadeColor,
} from './sheet'
import { type FontPiece, keepsToCells, TypeCase, type Typewriter } from './typefaces'

export interface DrawOptions {
  paper: PaperSize
  title: string
  /** The application that made the file. */
  creator: string
  author?: string | undefined
  watermark?: string | undefined
  /** Of prose; without it the letters are those of a typewriter. */
  typeface?: string | undefined
  typewriter?: Typewriter | undefined
}

/** Of a letter, in relation to its height. */
const letterWidth = 0.6

/** Some East Asian letters are drawn a little smaller than the square that they stand in. */
const largestScale = 1.09
/** Ideographs that stand further apart are taken for words of their own when a file is searched. */
const widestStretch = 1.16

/** Of a footnote's number, in relation to the height of its text. */
const rise = 0.34

const fills: Partial<Record<PlacedShape['kind'], string>> = {
  bar: '#b8bdc2',
  rule: '#000000',
  'alternate-bar': '#1919ec',
  shade: shadeColor,
}

/** Draws sheets into a PDF file, everything exactly where it was put. */
export async function drawSheets(sheets: readonly Sheet[], options: DrawOptions): Promise<Uint8Array> {
  const { width, height } = papers[options.paper]
  const pdf = new PDFDocument({
    autoFirstPage: false,
    size: [width, height],
    margin: 0,
    info: { Title: options.title, Creator: options.creator, ...(options.author && { Author: options.author }) },
  })
  const chunks: Uint8Array[] = []
  const finished = new Promise<void>((resolve, reject) => {
    pdf.on('data', (chunk: Uint8Array) => chunks.push(chunk))
    pdf.on('end', resolve)
    pdf.on('error', reject)
  })

  const texts = sheets.flatMap((sheet) => sheet.texts.flatMap(({ runs }) => runs.map(({ text }) => text)))
  const typeCase = await TypeCase.open(texts, options)
  const { baseline } = typeCase
  const isTypewriter = !isTypeface(options.typeface)

  // It takes opened fonts, too; its types don't say so.
  const useFont = (font: Font, size: number) => pdf.font(font as unknown as Buffer).fontSize(size)

  /** Letters of another typeface fill the cells that the layout gave them. */
  function fitted({ text, font, isBorrowed }: FontPiece, lineSize: number) {
    const room = isTypewriter && drawnCells(text) * letterWidth * lineSize
    const size = isBorrowed ? lineSize : lineSize * typeCase.scale
    useFont(font, size)
    if (room && !isBorrowed) return { width: room }
    const width = pdf.widthOfString(text)
    if (!room || !width) return { width }
    if (!keepsToCells(text)) {
      const scale = Math.min(1, room / width)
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
  const piecesOf = ({ text, fromTheRight, ...style }: DirectedRun): FontPiece[] => {
    const pieces = typeCase.pieces(text, style)
    if (!fromTheRight) return pieces
    return pieces
      .flatMap((piece) => piece.text.split(/(\s+)/).flatMap((word) => (word ? { ...piece, text: word } : [])))
      .reverse()
  }

  function drawText({ x, y, size, runs, fromTheRight = false }: PlacedText): void {
    const pieces = inDrawnOrder(runs, fromTheRight).flatMap((run) => {
      const lineSize = run.raised ? footnoteScale * size : size
      return piecesOf(run).map((piece) => ({ run, piece, lineSize }))
    })
    const length = () => pieces.reduce((sum, { piece, lineSize }) => sum + fitted(piece, lineSize).width, 0)
    let left = fromTheRight ? x - length() : x
    for (const { run, piece, lineSize } of pieces) {
      const { underline, strike, link, color = '#000000', background, raised } = run
      const { width, stretch = 1, spacing = 0 } = fitted(piece, lineSize)
      if (background) pdf.rect(left, y, width, size).fill(background)
      pdf.fillColor(color)
      pdf.text(piece.text, left + spacing / 2, y + (raised ? baseline - rise : baseline) * size, {
        baseline: 'alphabetic',
        lineBreak: false,
        underline,
        strike,
        characterSpacing: spacing,
        ...(stretch > 1 && { horizontalScaling: 100 * stretch }),
        ...(link && { link }),
      })
      left += width
    }
  }

  function drawShape({ kind, x, y, width, height }: PlacedShape): void {
    const fill = fills[kind]
    if (fill) {
      pdf.rect(x, y, width, height).fill(fill)
      return
    }
    const color = kind === 'frame' ? '#b8bdc2' : '#000000'
    pdf.lineWidth(0.75).strokeColor(color).rect(x, y, width, height).stroke()
    if (kind === 'ticked-box')
      pdf
        .moveTo(x + 0.2 * width, y + 0.5 * height)
        .lineTo(x + 0.42 * width, y + 0.74 * height)
        .lineTo(x + 0.8 * width, y + 0.26 * height)
        .stroke()
  }

  /** One picture that can't be read mustn't keep a whole script from being printed: an empty frame stands for it. */
  function drawPicture({ x, y, width, height, content }: PlacedImage): void {
    try {
      pdf.image(Buffer.from(isGif(content) ? gifToPng(content) : content), x, y, {
        fit: [width, height],
        align: 'center',
        valign: 'center',
      })
    } catch {
      drawShape({ kind: 'frame', x, y, width, height })
    }
  }

  /** Across the sheet from its lower left, beneath the text. */
  function drawWatermark(text: string): void {
    const length = watermarkLength({ width, height })
    const size = length / (text.length * letterWidth)
    pdf.save()
    pdf.rotate(-45, { origin: [width / 2, height / 2] }).fillOpacity(0.1)
    drawText({ x: (width - length) / 2, y: (height - size) / 2, size, runs: [{ text }] })
    pdf.restore()
  }

  const watermark = options.watermark?.trim()
  for (const { texts, images, shapes } of sheets) {
    pdf.addPage()
    if (watermark) drawWatermark(watermark)
    for (const image of images) drawPicture(image)
    for (const shape of shapes) drawShape(shape)
    for (const text of texts) drawText(text)
    // Whoever types on the same server goes on between two pages.
    await new Promise((resolve) => setImmediate(resolve))
  }
  pdf.end()
  await finished
  return Buffer.concat(chunks)
}
