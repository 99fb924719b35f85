import {
  type Attributes,
  type Document,
  emptyRichText,
  formatSceneNumber,
  isRevisionColor,
  type Paragraph,
  type RichText,
  richTextOf,
  richTextRuns,
  richtextKeys,
  subRichText,
  type TextRange,
} from '#domain/document'
import type { Id } from '#domain/ids'
import type { DocumentAnalysis, ParagraphAnalysis } from './analysis'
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

/** The lines of a paragraph that stand on a page. */
function linesOnPage({ lines, pageBreaks = [] }: ParagraphAnalysis, page: number): [from: number, to: number] {
  const from = pageBreaks.find(({ nextPage }) => nextPage === page)?.line ?? 0
  return [from, pageBreaks.find((own) => own.page === page)?.line ?? lines.length]
}

function paragraphText(paragraph: Paragraph, page: number, { analysis, format, sceneNumbers }: PrintedDocument) {
  const entry = analysis.paragraphs.get(paragraph.id)!
  const [from, to] = linesOnPage(entry, page)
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

/** Somebody said that a text counts as changed. What another program marked belongs to a revision that it names. */
const isMarkedByHand = ({ attrs }: TextRange) =>
  !!attrs['revised-mark'] && !isRevisionColor(attrs['revised-mark']) && !attrs['hidden-change']

function hasMarkOn(page: number, paragraph: Paragraph, entry: ParagraphAnalysis): boolean {
  const marks = richtextKeys(paragraph).flatMap(
    (field) => richTextOf(paragraph, field)?.ranges?.filter(isMarkedByHand) ?? [],
  )
  const [from, to] = linesOnPage(entry, page)
  if (marks.length === 0 || to - from === entry.lines.length) return marks.length > 0
  const [first, behind] = [from, to].map((line) => entry.lines.slice(0, line).join('').length)
  return marks.some(({ start, end }) => start < behind! && end > first!)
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

/** What a page says, and whether it goes out whatever it says. */
export interface PageText {
  /**
   * What stands on it and how it looks: two pages that say the same are the same to whoever has them. Marks of changes
   * don't count, nor do blanks at the ends of lines. Below all else stands a line for each of its `pageEnds`.
   */
  text: string
  /** Somebody marked a line of it as revised. */
  isMarked: boolean
}

/** Which pages go out with a revision: those that say something else than the one before, and those that were marked. */
export const isRevised = (before: PageText | undefined, now: PageText): boolean =>
  now.isMarked || before?.text !== now.text

function pageText(printed: PrintedDocument, page: number, from?: number): PageText {
  const { document, analysis, continuedMarks, sceneNumbers } = printed
  const ids = idsOnPage(printed, page, from)
  // What came a moment ago, as from a colleague, has no place on the pages yet.
  const paragraphs = ids.flatMap((id) => (analysis.paragraphs.get(id) ? (document.paragraphs[id] ?? []) : []))
  const texts = paragraphs.map((paragraph) => paragraphText(paragraph, page, printed))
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
  return {
    text: [JSON.stringify([texts, notes]), ...pageEnds.map((end) => ends[end] || '')].join('\n'),
    isMarked: paragraphs.some((paragraph) => hasMarkOn(page, paragraph, analysis.paragraphs.get(paragraph.id)!)),
  }
}

/** What a page says by itself of a scene or a speech that goes on: two of them above its text, two below. */
export type PageEnd = (typeof pageEnds)[number]
const pageEnds = ['scene', 'cue', 'more', 'sceneEnds'] as const

/** What differs between two versions of a page on which nothing else does. */
export function changedEnds(before: PageText | undefined, now: PageText | undefined): PageEnd[] {
  const [[oldText, ...old], [text, ...ends]] = [(before?.text ?? '').split('\n'), (now?.text ?? '').split('\n')]
  return oldText === text ? pageEnds.filter((_, index) => old[index] !== ends[index]) : []
}

/** Where a page on which nothing is new has lost something: in front of its first line, or behind the last one. */
export function changedEdge(before: PageText, now: PageText): 'first' | 'last' {
  const [old, own] = [before, now].map(({ text }) => (JSON.parse(text.split('\n')[0]!) as [lines: unknown[]])[0][0])
  return JSON.stringify(old) === JSON.stringify(own) ? 'last' : 'first'
}

/** The same for all pages of a version, by their numbers. */
export function pageTexts(
  document: Document,
  ownFormat: LayoutFormat,
  options: Pick<PrintedDocument, 'sceneNumbers' | 'continuedMarks'> = {},
): ReadonlyMap<string, PageText> {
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

/** When a page was handed out last, and what it said then. */
export interface IssuedPage {
  /** Absent: it never changed. */
  versionId?: Id
  /** Its text in short, for where that is elsewhere. */
  sign: string
}

/** The same question as `isRevised` answers, of one page of what is open. */
export function isAsIssued(printed: PrintedDocument, page: number, issued: IssuedPage | undefined): boolean {
  const { text, isMarked } = pageText(printed, page)
  return !isMarked && issued?.sign === inShort(text)
}

/** All pages of the last of several versions, by their numbers. */
export function issuedPages(
  versions: Iterable<{ id: Id; document: Document; format: LayoutFormat }>,
  options?: Pick<PrintedDocument, 'continuedMarks' | 'sceneNumbers'>,
): Record<string, IssuedPage> {
  const [ids, texts]: [Id[], ReadonlyMap<string, PageText>[]] = [[], []]
  for (const { id, document, format } of versions) {
    ids.push(id)
    texts.push(pageTexts(document, format, options))
  }
  const changes = lastChanges(ids, texts)
  return Object.fromEntries(
    [...(texts.at(-1) ?? [])].map(([number, { text }]) => {
      const versionId = changes.get(number)
      return [number, { ...(versionId !== undefined && { versionId }), sign: inShort(text) }]
    }),
  )
}

/** Since which version each page says what it says, by its number; nothing for those that never changed. */
export function lastChanges<V>(
  versions: readonly V[],
  texts: readonly ReadonlyMap<string, PageText>[],
): Map<string, V> {
  const found = new Map<string, V>()
  texts.forEach((pages, index) => {
    const before = texts[index - 1]
    for (const [number, page] of pages)
      if (before && isRevised(before.get(number), page)) found.set(number, versions[index]!)
  })
  return found
}
