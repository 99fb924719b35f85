import { getDocument, OPS, type PDFPageProxy } from 'pdfjs-dist/legacy/build/pdf.mjs'

/** A page of a PDF as somebody finds it who opens the file. */
export interface ReadPage {
  width: number
  height: number
  /** Where its longest line ends. */
  right: number
  /** Its lines from top to bottom. */
  text: string
  /** What runs across the sheet. */
  across: string
  /** The colour of each piece of text, as it is drawn. */
  inks: string[]
  /** The typefaces that lie in the file. */
  fonts: string[]
}

interface Piece {
  text: string
  x: number
  y: number
  end: number
}

/** Pieces that stand beside each other make a line, a blank wherever there is a gap. */
function linesOf(pieces: readonly Piece[]): string {
  const lines: Piece[][] = []
  for (const piece of pieces.toSorted((a, b) => b.y - a.y)) {
    const line = lines.at(-1)
    if (line && line[0]!.y - piece.y < 3) line.push(piece)
    else lines.push([piece])
  }
  const read = (line: Piece[]) =>
    line
      .toSorted((a, b) => a.x - b.x)
      .reduce((before, { text, x }, index, all) => {
        const gap = index > 0 && x - all[index - 1]!.end > 1 && !/\s$/.test(before)
        return before + (gap ? ' ' : '') + text
      }, '')
  return lines.map(read).join('\n')
}

async function readPage(page: PDFPageProxy): Promise<ReadPage> {
  const { width, height } = page.getViewport({ scale: 1 })
  const { items, styles } = await page.getTextContent()
  const texts = items.flatMap((item) => ('str' in item && item.str ? item : []))
  const isLevel = ({ transform: [, slope] }: (typeof texts)[number]) => Math.abs(slope) < 0.01
  const pieces = texts.filter(isLevel).map(({ str, transform: [, , , , x, y], width }) => {
    return { text: str, x, y, end: x + width }
  })
  const { fnArray, argsArray } = await page.getOperatorList()
  const inks: string[] = []
  let ink = ''
  fnArray.forEach((operator, index) => {
    if (operator === OPS.setFillRGBColor) ink = String(argsArray[index][0])
    if (operator === OPS.showText) inks.push(ink)
  })
  const fonts = Object.keys(styles).map((name) => page.commonObjs.get(name) as { name: string; missingFile: boolean })
  return {
    width,
    height,
    right: Math.max(0, ...pieces.map(({ end }) => end)),
    text: linesOf(pieces),
    across: texts
      .filter((text) => !isLevel(text))
      .map(({ str }) => str)
      .join(''),
    inks,
    fonts: fonts.flatMap(({ name, missingFile }) => (missingFile ? [] : name.replace(/^[A-Z]+\+/, ''))),
  }
}

export async function readPdf(file: Uint8Array): Promise<ReadPage[]> {
  const task = getDocument({ data: new Uint8Array(file), isEvalSupported: false, disableFontFace: true, verbosity: 0 })
  const pdf = await task.promise
  try {
    const pages = Array.from({ length: pdf.numPages }, async (_, index) => readPage(await pdf.getPage(index + 1)))
    return await Promise.all(pages)
  } finally {
    await task.destroy()
  }
}
