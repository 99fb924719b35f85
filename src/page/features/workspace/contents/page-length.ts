/** Lines of a page. */
const pageLines = 54

/** From how many lines on a rest counts as which part of a page. */
const eighths = [
  [48, ''],
  [41, '⅞'],
  [34, '¾'],
  [28, '⅝'],
  [21, '½'],
  [14, '⅜'],
  [8, '¼'],
  [1, '⅛'],
] as const

/** A length as a production counts it: whole pages and eighths, each for a column of its own. */
export function pageLength(lines: number): { pages: string; eighth: string } {
  const rest = lines % pageLines
  const [from, eighth] = eighths.find(([least]) => rest >= least) ?? [0, '']
  const pages = Math.floor(lines / pageLines) + (from === eighths[0][0] ? 1 : 0)
  return { pages: pages > 0 ? String(pages) : '', eighth }
}
