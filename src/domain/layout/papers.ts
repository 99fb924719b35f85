/** Sheets in points, and the lines that a page of each usually has. */
export const papers = {
  letter: { width: 612, height: 792, lines: 54 },
  a4: { width: 595.28, height: 841.89, lines: 58 },
} as const

export type PaperSize = keyof typeof papers
