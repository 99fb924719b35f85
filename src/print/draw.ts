import PDFDocument from 'pdfkit'
import { type PlacedBox, type PlacedPicture, type PlacedSign, type Sheet, watermarkLength } from '#domain/layout'
import { gifToPng, isGif } from './gif'
import { looks } from './looks'
import { pictureReader } from './pictures'
import type { PdfRequest } from './request'
import { letterWidth, TextWriter } from './text-writer'
import type { Typewriter } from './typefaces'

export interface DrawOptions {
  title: string
  /** The application that made the file. */
  creator: string
  author?: string
  watermark?: string
  /** Of prose; without it the letters are those of a typewriter. */
  typeface?: string
  typewriter?: Typewriter
  readImage?: PdfRequest['readImage']
}

/** Draws sheets into a PDF file, everything exactly where it was put. */
export async function drawSheets(sheets: readonly Sheet[], options: DrawOptions): Promise<Uint8Array> {
  const pdf = new PDFDocument({
    autoFirstPage: false,
    margin: 0,
    info: { Title: options.title, Creator: options.creator, ...(options.author && { Author: options.author }) },
  })
  const content = contentOf(pdf)
  const drawer = new SheetDrawer(pdf, await TextWriter.open(pdf, sheets, options), options)
  for (const sheet of sheets) {
    drawer.draw(sheet)
    // Whoever types on the same server goes on between two pages.
    await new Promise((resolve) => setImmediate(resolve))
  }
  pdf.end()
  return content
}

const contentOf = (pdf: PDFKit.PDFDocument) =>
  new Promise<Uint8Array>((resolve, reject) => {
    const chunks: Uint8Array[] = []
    pdf.on('data', (chunk: Uint8Array) => chunks.push(chunk))
    pdf.on('end', () => resolve(Buffer.concat(chunks)))
    pdf.on('error', reject)
  })

class SheetDrawer {
  private readonly readPicture: ReturnType<typeof pictureReader>
  private readonly watermark: string | undefined

  constructor(
    private readonly pdf: PDFKit.PDFDocument,
    private readonly texts: TextWriter,
    options: DrawOptions,
  ) {
    this.readPicture = pictureReader(options)
    this.watermark = options.watermark?.trim()
  }

  /** On a page of its own. */
  draw(sheet: Sheet): void {
    this.pdf.addPage({ size: [sheet.width, sheet.height], margin: 0 })
    if (this.watermark) this.drawWatermark(this.watermark, sheet)
    for (const picture of sheet.pictures) this.drawPicture(picture)
    for (const box of sheet.boxes) this.drawBox(box)
    for (const sign of sheet.signs) this.drawSign(sign)
    for (const text of sheet.texts) this.texts.write(text)
  }

  /** Across the sheet from its lower left, beneath the text. */
  private drawWatermark(text: string, { width, height }: Sheet): void {
    const length = watermarkLength({ width, height })
    const size = length / (text.length * letterWidth)
    this.pdf.save()
    this.pdf.rotate(-45, { origin: [width / 2, height / 2] }).fillOpacity(0.1)
    this.texts.write({ x: (width - length) / 2, y: (height - size) / 2, size, runs: [{ text }] })
    this.pdf.restore()
  }

  /** One picture that can't be read mustn't keep a whole script from being printed: an empty frame stands for it. */
  private drawPicture({ scriptId, imageKey, ...place }: PlacedPicture): void {
    const { x, y, width, height } = place
    try {
      const content = this.readPicture(scriptId, imageKey)!
      this.pdf.image(Buffer.from(isGif(content) ? gifToPng(content) : content), x, y, {
        fit: [width, height],
        align: 'center',
        valign: 'center',
      })
    } catch {
      this.drawBox({ ...looks.frame, ...place })
    }
  }

  private drawBox({ x, y, width, height, fill, border, isTicked }: PlacedBox): void {
    const { pdf } = this
    if (fill) pdf.rect(x, y, width, height).fill(fill)
    if (border) pdf.lineWidth(0.75).strokeColor(border).rect(x, y, width, height).stroke()
    if (isTicked)
      pdf
        .moveTo(x + 0.2 * width, y + 0.5 * height)
        .lineTo(x + 0.42 * width, y + 0.74 * height)
        .lineTo(x + 0.8 * width, y + 0.26 * height)
        .stroke()
  }

  private drawSign({ x, y, size, outline, color }: PlacedSign): void {
    this.pdf.save().translate(x, y)
    this.pdf.scale(size / outline.square).path(outline.path)
    this.pdf.fill(color).restore()
  }
}
