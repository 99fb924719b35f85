import {
  type Document,
  elementTables,
  type Paragraph,
  paragraphPlainText,
  screenplayElementTable,
  subRichText,
} from '#domain/document'
import type { DocumentAnalysis } from '#domain/layout'

const sample = (kind: string): Paragraph => ({
  id: `sample ${kind}`,
  kind,
  content: { text: elementTables[kind]?.sample ?? 'Lorem' },
})

const samples = Object.keys(screenplayElementTable)
  .filter((kind) => screenplayElementTable[kind as keyof typeof screenplayElementTable].sample)
  .map(sample)

/** More paragraphs than a few lines can hold. */
const most = 14

/** What the live page shows: the script, or samples as long as nothing is written. */
function texts({ order, paragraphs }: Document): readonly Paragraph[] {
  const written = order.flatMap((id) => paragraphs[id] ?? [])
  return written.some((paragraph) => paragraphPlainText(paragraph).trim()) ? written : samples
}

export const beginning = (document: Document): readonly Paragraph[] => texts(document).slice(0, most)

/** Around the first paragraph of a kind, which stands a little below the top. */
export function passageWith(document: Document, kind: string): readonly Paragraph[] {
  const all = texts(document)
  const place = all.findIndex((paragraph) => paragraph.kind === kind && paragraphPlainText(paragraph).trim())
  if (place < 0) return [...all.slice(0, 1), sample(kind), ...all.slice(1, most)]
  const first = Math.max(0, place - 2)
  return all.slice(first, first + most)
}

export interface PageFoot {
  paragraphs: readonly Paragraph[]
  /** Somebody's speech goes on overleaf. */
  goesOn: boolean
}

/** What the first page ends with, when there is a second one. */
export function firstPageFoot({ order, paragraphs }: Document, analysis: DocumentAnalysis): PageFoot | undefined {
  const nextPage = analysis.pageStarts[1]
  const pageBreak = nextPage === undefined ? undefined : analysis.paragraphs.get(nextPage)?.pageBreaks?.[0]
  if (!pageBreak) return undefined
  const at = order.indexOf(pageBreak.paragraphId)
  const before = order.slice(Math.max(0, at - most), at).flatMap((id) => paragraphs[id] ?? [])
  const cut = paragraphs[pageBreak.paragraphId]
  const staying =
    cut?.content && pageBreak.splitOffset > 0
      ? [{ ...cut, content: subRichText(cut.content, 0, pageBreak.splitOffset + 1) }]
      : []
  return { paragraphs: [...before, ...staying], goesOn: pageBreak.speaker !== undefined }
}
