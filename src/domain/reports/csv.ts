export type CsvCell = string | number | undefined

/** With blanks in it, it isn't taken for a number either. */
const telephone = /^\+\d+(?: \d+)+$/

/** What a spreadsheet would take for a formula, which somebody else may have written, stays a text. */
const plainText = (text: string) => (/^[=+\-@\t\r]/.test(text) && !telephone.test(text) ? `'${text}` : text)

function field(cell: CsvCell): string {
  const text = typeof cell === 'string' ? plainText(cell) : String(cell ?? '')
  return /[",\r\n]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text
}

/** A table as a file for spreadsheets. The mark in front tells them that it is UTF-8. */
export const csvOf = (rows: readonly (readonly CsvCell[])[]): string =>
  `\uFEFF${rows.map((row) => `${row.map(field).join(',')}\r\n`).join('')}`
