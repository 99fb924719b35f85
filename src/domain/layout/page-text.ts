import {
  type Attributes,
  type Document,
  emptyRichText,
  formatSceneNumber,
  type Paragraph,
  type RichText,
  richTextRuns,
  subRichText,
} from '#domain/document'
import type { Id } from '#domain/ids'
import type { DocumentAnalysis } from './analysis'
import { elementFormatOf, type LayoutFormat, withFootnotes } from './layout-format'
import { pageLabel } from './page-numbers'
import { paginate } from './paginate'

/** How text looks, and not who wrote it. */
const looks = ['b', 'i', 'u', 's', 'link', 'text-color', 'highlight', 'upper-case', 'footnote'] as const

const lookOf = (attrs: Attributes) => looks.flatMap((look) => (attrs[look] ? `${look}=${attrs[look]}` : [])).join()

/** A line with its look wherever that changes. Nobody finds a blank at its end. */
function lineText(content: RichText, start: number, line: string): string {
  const { length } = line.trimEnd()
  if (!content.ranges) return content.text.slice(start, start + length)
  let last = ''
  return richTextRuns(subRichText(content, start, length))
    .map(({ text, attrs }) => {
      const look = lookOf(attrs)
      const sign = look === last ? '' : `<${look}>`
      last = look
      return sign + text
    })
    .join('')
}

export interface PrintedDocument {
  document: Document
  analysis: DocumentAnalysis
  format: LayoutFormat
  /** What is printed beside the text. */
  sceneNumbers?: boolean
  continuedMarks?: boolean
}

function paragraphText(paragraph: Paragraph, page: number, { analysis, format, sceneNumbers }: PrintedDocument) {
  const entry = analysis.paragraphs.get(paragraph.id)!
  const from = entry.pageBreaks?.find(({ nextPage }) => nextPage === page)?.line ?? 0
  const to = entry.pageBreaks?.find((own) => own.page === page)?.line ?? entry.lines.length
  const { content = emptyRichText, character, rightCharacter, rightContent } = paragraph
  const { caps } = elementFormatOf(paragraph, format)
  let start = 0
  const lines = entry.lines.slice(0, to).map((line, index) => {
    const text = index < from ? '' : lineText(content, start, line)
    start += line.length
    return caps ? text.toUpperCase() : text
  })
  const { newPage: _newPage, ...own } = paragraph.format ?? {}
  const { kind, listLevel, checked, dialogueNumber, imageKey, imageSize } = paragraph
  const number = sceneNumbers && from === 0 ? analysis.sceneNumbers[paragraph.id] : undefined
  return [
    kind,
    lines.slice(from),
    own,
    [character, rightCharacter, rightContent].map((text) => text?.text),
    [listLevel, checked, dialogueNumber, imageKey, imageSize, entry.listNumber],
    entry.continuing && format.elements.character?.autoContd,
    number && formatSceneNumber(number),
  ]
}

/** The paragraphs on a page, of which the first and the last may go on beyond it. `from`: where to look for them. */
function idsOnPage({ document: { order }, analysis }: PrintedDocument, page: number, from = 0): readonly Id[] {
  const start = order.indexOf(analysis.pageStarts[page]!, from)
  let end = start + 1
  while (end < order.length && (analysis.paragraphs.get(order[end]!)?.page ?? page) <= page) end++
  return order.slice(start, end)
}

const breakBefore = ({ paragraphs, pageStarts }: DocumentAnalysis, page: number) =>
  paragraphs.get(pageStarts[page] ?? '')?.pageBreaks?.find(({ nextPage }) => nextPage === page)

/**
 * What stands on a page and how it looks: two pages that say the same are the same to whoever has them. Marks of changes
 * don't count, nor do blanks at the ends of lines. Below all else stands a line for each of its `pageEnds`.
 */
export function pageText(printed: PrintedDocument, page: number, from?: number): string {
  const { document, analysis, continuedMarks, sceneNumbers } = printed
  const ids = idsOnPage(printed, page, from)
  // What came a moment ago, as from a colleague, has no place on the pages yet.
  const texts = ids.flatMap((id) =>
    document.paragraphs[id] && analysis.paragraphs.get(id)
      ? [paragraphText(document.paragraphs[id], page, printed)]
      : [],
  )
  const notes = analysis.pageNotes[page]?.map(({ lines, from, to }) => lines.slice(from, to))
  const [before, behind] = [page, page + 1].map((own) => breakBefore(analysis, own))
  const number = before?.sceneMarker && analysis.sceneNumbers[before.sceneMarker]
  const scene = `goes on ${sceneNumbers && number ? formatSceneNumber(number) : ''}`
  // Who speaks, and which scene it is, is said where it goes on.
  const ends: Record<PageEnd, string | false | undefined> = {
    scene: continuedMarks && before?.sceneMarker && scene,
    cue: before?.speaker,
    more: behind?.speaker && 'more',
    sceneEnds: continuedMarks && behind?.sceneMarker && 'goes on',
  }
  return [JSON.stringify([texts, notes]), ...pageEnds.map((end) => ends[end] || '')].join('\n')
}

/** What a page says by itself of a scene or a speech that goes on: two of them above its text, two below. */
export type PageEnd = (typeof pageEnds)[number]
const pageEnds = ['scene', 'cue', 'more', 'sceneEnds'] as const

/** What differs between two versions of a page on which nothing else does. */
export function changedEnds(before = '', now = ''): PageEnd[] {
  const [[oldText, ...old], [text, ...ends]] = [before.split('\n'), now.split('\n')]
  return oldText === text ? pageEnds.filter((_, index) => old[index] !== ends[index]) : []
}

/** The same for all pages of a version, by their numbers. */
export function pageTexts(
  document: Document,
  ownFormat: LayoutFormat,
  options: Pick<PrintedDocument, 'sceneNumbers' | 'continuedMarks'> = {},
): ReadonlyMap<string, string> {
  const format = withFootnotes(ownFormat, document)
  const analysis = paginate(document, format)
  const printed = { ...options, document, format, analysis }
  let from = 0
  return new Map(
    analysis.pageStarts.map((id, page) => {
      from = document.order.indexOf(id, from)
      return [pageLabel(analysis, page), pageText(printed, page, from)]
    }),
  )
}

/** A text of any length in a few letters: what differs has other ones, but for one in billions of billions. */
function inShort(text: string): string {
  let [a, b] = [0x811c9dc5, 0x1b873593]
  for (let index = 0; index < text.length; index++) {
    const code = text.charCodeAt(index)
    a = Math.imul(a ^ code, 0x01000193)
    b = Math.imul(b ^ code, 0x85ebca6b) ^ (b >>> 13)
  }
  return (a >>> 0).toString(36) + (b >>> 0).toString(36)
}

/** Pages can be compared by these where their texts are elsewhere. */
export const pageSign = (printed: PrintedDocument, page: number): string => inShort(pageText(printed, page))

/** When a page was handed out last, and what it said then. */
export interface IssuedPage {
  /** Absent: it never changed. */
  versionId?: Id
  sign: string
}

/** All pages of the last of several versions, by their numbers. */
export function issuedPages(
  versions: Iterable<{ id: Id; document: Document; format: LayoutFormat }>,
  options?: Pick<PrintedDocument, 'continuedMarks'>,
): Record<string, IssuedPage> {
  const [ids, texts]: [Id[], ReadonlyMap<string, string>[]] = [[], []]
  for (const { id, document, format } of versions) {
    ids.push(id)
    texts.push(pageTexts(document, format, options))
  }
  const changes = lastChanges(ids, texts)
  return Object.fromEntries(
    [...(texts.at(-1) ?? [])].map(([number, text]) => {
      const versionId = changes.get(number)
      return [number, { ...(versionId !== undefined && { versionId }), sign: inShort(text) }]
    }),
  )
}

/** Since which version each page says what it says, by its number; nothing for those that never changed. */
export function lastChanges<V>(versions: readonly V[], texts: readonly ReadonlyMap<string, string>[]): Map<string, V> {
  const found = new Map<string, V>()
  texts.forEach((pages, index) => {
    const before = texts[index - 1]
    for (const [number, text] of pages) if (before && before.get(number) !== text) found.set(number, versions[index]!)
  })
  return found
}
