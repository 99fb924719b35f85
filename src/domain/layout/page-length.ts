/** What production calls a page, however many lines the pages of a script hold. */
export const linesPerPage = 54

/** A rest of more than so many lines is written as so many eighths. They are bands, not exact parts of a page. */
const bands = [
  [47, 8],
  [40, 7],
  [33, 6],
  [27, 5],
  [20, 4],
  [13, 3],
  [7, 2],
  [0, 1],
] as const

const signs = ['', '⅛', '¼', '⅜', '½', '⅝', '¾', '⅞']
const fractions = ['', '1/8', '1/4', '3/8', '1/2', '5/8', '3/4', '7/8']

/** The length of so many lines in eighths of a page, as people in production count it. */
export function pageEighths(lines: number): number {
  const pages = Math.floor(lines / linesPerPage)
  const rest = lines - pages * linesPerPage
  return pages * 8 + (bands.find(([above]) => rest > above)?.[1] ?? 0)
}

interface PageLengthOptions {
  /** With its word: "3/8 of a page". */
  suffix?: boolean
  /** Fractions in plain characters. */
  ascii?: boolean
  /** Pages to add. */
  pageOffset?: number
  /** Whole pages only, of no lines as well. */
  wholePages?: boolean
}

/** A length in lines as pages and eighths, a blank before the fraction; nothing for no lines. */
export function formatPageLength(
  lines: number | undefined,
  { suffix, ascii, pageOffset = 0, wholePages }: PageLengthOptions = {},
): string | undefined {
  if (lines === undefined) return undefined
  if (wholePages) return String(Math.floor(lines / linesPerPage) + pageOffset)
  if (lines === 0) return undefined
  const eighths = pageEighths(lines) + pageOffset * 8
  const pages = Math.floor(eighths / 8)
  const fraction = (ascii ? fractions : signs)[eighths % 8]
  const text = `${pages || ''}${fraction ? ` ${fraction}` : ''}`
  if (!suffix) return text
  if (eighths > 8) return `${text} pages`
  if (eighths === 8) return `${text} page`
  // Half a page is said without "of" up to its middle.
  return lines % linesPerPage > 20 && lines % linesPerPage < 27 ? `${text} a page` : `${text} of a page`
}

export type PageLength = { kind: 'valid'; pages: number; lines: number } | { kind: 'zero' | 'invalid' }

/** The most lines that are written as this length, so that it reads the same again. */
const linesOf = (pages: number): number => Math.max(1, Math.floor(pages * linesPerPage + 1e-6))

const lengthPattern = /^(?:(\d+(?:\.\d+)?)|(?:(\d+)\s+)?(\d+)\/(\d+))$/

/** Reads what people type for a length: 3, 1.5, 3/8, 1 3/8, or the signs ⅛ to ⅞. */
export function parsePageLength(typed: string | number): PageLength {
  const text = String(typed)
    .replace(/[¼-¾⅐-⅞]/g, (sign) => ` ${sign.normalize('NFKC').replace('\u2044', '/')}`)
    .trim()
  if (text === '') return { kind: 'zero' }
  const [, decimal, whole = '0', part = '0', of = '1'] = lengthPattern.exec(text) ?? []
  const pages = decimal === undefined ? Number(whole) + Number(part) / Number(of) : Number(decimal)
  if (!lengthPattern.test(text) || !Number.isFinite(pages)) return { kind: 'invalid' }
  return pages > 0 ? { kind: 'valid', pages, lines: linesOf(pages) } : { kind: 'zero' }
}
