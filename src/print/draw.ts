import PDFDocument from 'pdfkit'
import { type PaperSize, type PlacedText, papers, type Sheet } from './sheet'
import { fontFile, fontPieces } from './typefaces'

export interface DrawOptions {
  paper: PaperSize
  title: string
  author?: string | undefined
  watermark?: string | undefined
}

/** Of a letter, in relation to its height. */
const letterWidth = 0.6

/** How far below its upper edge a line of type stands, in relation to its height. The same for borrowed letters. */
const baseline = 0.78

/** Draws sheets into a PDF file, everything exactly where it was put. */
export async function drawSheets(sheets: readonly Sheet[], options: DrawOptions): Promise<Uint8Array> {
  const { width, height } = papers[options.paper]
  const pdf = new PDFDocument({
    autoFirstPage: false,
    size: [width, height],
    margin: 0,
    info: { Title: options.title, Creator: 'Velmora', ...(options.author && { Author: options.author }) },
  })
  const chunks: Uint8Array[] = []
  const finished = new Promise<void>((resolve, reject) => {
    pdf.on('data', (chunk: Uint8Array) => chunks.push(chunk))
    pdf.on('end', resolve)
    pdf.on('error', reject)
  })

  const fonts = new Set<string>()
  const useFont = (font: string) => {
    if (!fonts.has(font)) pdf.registerFont(font, fontFile(font))
    fonts.add(font)
    pdf.font(font)
  }

  function drawText({ x, y, size, runs }: PlacedText): void {
    let left = x
    pdf.fontSize(size)
    for (const { text, underline, strike, link, color = '#000000', background, ...style } of runs)
      for (const piece of fontPieces(text, style)) {
        useFont(piece.font)
        const pieceWidth = piece.text.length * size * letterWidth
        if (background) pdf.rect(left, y, pieceWidth, size).fill(background)
        pdf.fillColor(color)
        pdf.text(piece.text, left, y + baseline * size, {
          baseline: 'alphabetic',
          lineBreak: false,
          underline,
          strike,
          ...(link && { link }),
        })
        left = pdf.x
      }
  }

  /** Across the sheet from its lower left, beneath the text. */
  function drawWatermark(text: string): void {
    const length = Math.min(600, 0.85 * Math.hypot(width - 144, height - 144))
    const size = length / (text.length * letterWidth)
    pdf.save()
    pdf.rotate(-45, { origin: [width / 2, height / 2] }).fillOpacity(0.1)
    drawText({ x: (width - length) / 2, y: (height - size) / 2, size, runs: [{ text }] })
    pdf.restore()
  }

  const watermark = options.watermark?.trim()
  for (const { texts, images } of sheets) {
    pdf.addPage()
    if (watermark) drawWatermark(watermark)
    for (const { x, y, width, height, content } of images) pdf.image(Buffer.from(content), x, y, { width, height })
    for (const text of texts) drawText(text)
  }
  pdf.end()
  await finished
  return Buffer.concat(chunks)
}
