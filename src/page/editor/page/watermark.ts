import { fillWatermark, type PaperSize, papers, watermarkLength } from '#domain/layout'
import type { ViewContext } from '#page/core'
import { gapLines } from './paragraph-box'

/** Of the letters' height. */
const letterWidth = 0.6

const escaped = (text: string) => text.replace(/[&<>"]/g, (sign) => `&#${sign.charCodeAt(0)};`)

/** A text across one page from its lower left, as an address for a style sheet. Its grey shows by day and by night. */
function watermarkImage(text: string, paper: PaperSize): string {
  const { width, height } = papers[paper]
  const length = watermarkLength(papers[paper])
  const [x, y] = [width / 2, height / 2]
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${width} ${height}"><text x="${x}" y="${y}" transform="rotate(-45 ${x} ${y})" text-anchor="middle" dominant-baseline="middle" font-family="Helvetica, Arial, sans-serif" font-size="${length / (text.length * letterWidth)}" textLength="${length}" fill="gray" fill-opacity="0.25">${escaped(text)}</text></svg>`
  return `url("data:image/svg+xml,${encodeURIComponent(svg)}")`
}

/** What the project wants behind the text of every page, whoever reads it. */
export function watermarkStyle({ subscribe }: ViewContext, line: number): Readonly<Record<string, string>> | undefined {
  const projectId = subscribe('current-project-id')
  const rule = projectId === undefined ? undefined : subscribe('project-by-id', projectId)?.settings.exportSettings
  const text = rule?.enforceWatermark ? fillWatermark(rule.watermark, subscribe('current-account') ?? {}) : undefined
  if (!text) return undefined
  const { lines, paperSize = 'letter' } = subscribe('document-format').page
  return { backgroundImage: watermarkImage(text, paperSize), backgroundSize: `100% ${(lines + gapLines) * line}px` }
}
