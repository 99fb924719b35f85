import { buildDocumentFormat, type Document, editionNames, formatSceneNumber } from '#domain/document'
import type { Id } from '#domain/ids'
import {
  changedEdge,
  changedEnds,
  type DocumentAnalysis,
  isRevised,
  type LayoutFormat,
  lastChanges,
  numbersOnLabel,
  pageTexts,
  paginate,
  type Sheet,
  withFootnotes,
} from '#domain/layout'
import { commentsDocument } from './comments-document'
import { drawSheets } from './draw'
import { type OutlineOptions, outlineDocument } from './outline-document'
import { pageFrame } from './page-frame'
import { PageGrid } from './page-grid'
import { pictureReader } from './pictures'
import { hideChanges, markedDocument, printedDocument } from './printed-version'
import type { PdfOptions, PdfRequest, Revision } from './request'
import { type ScriptPage, type ScriptPagesOptions, scriptPages } from './script-pages'
import { templateFiller } from './template'
import { titlePage } from './title-page'

const nameInCues = (character: string | undefined) => character?.trim().toLowerCase()

/** Scenes that sides are made of; nothing where the whole script is printed. */
function scenesToPrint({ area, character, sceneIds }: Partial<PdfOptions>, { characters }: DocumentAnalysis) {
  if (sceneIds) return new Set(sceneIds)
  return area === 'sides' ? new Set(characters[nameInCues(character) ?? '']?.sceneIds) : undefined
}

/** Every page of the script, before any is left out. */
function allPages(
  request: PdfRequest,
  document: Document,
  ownFormat: LayoutFormat,
  {
    revisionOf = () => undefined,
    changedEndsOf = () => [],
    changedEdgeOf = () => undefined,
  }: Partial<ScriptPagesOptions> = {},
): ScriptPage[] {
  const format = withFootnotes(ownFormat, document)
  const { options, settings, script } = request
  const analysis = paginate(document, format)
  const grid = new PageGrid(format.page, format.typeface)
  const sceneFormat = format.elements.scene ?? {}
  const sceneNumber = (sceneId: Id | undefined) => {
    const number = options.sceneNumbers && sceneId ? analysis.sceneNumbers[sceneId] : undefined
    return number && formatSceneNumber(number, sceneFormat)
  }
  const scenes = scenesToPrint(options, analysis)
  return scriptPages({
    document,
    format,
    analysis,
    grid,
    frame: pageFrame({
      grid,
      settings: settings.page,
      fill: templateFiller(request),
      sceneNumber,
      sceneFormat,
      sidesFor: scenes && (options.character ?? ''),
    }),
    sceneNumber,
    scriptId: script.id,
    revisionOf,
    changedEndsOf,
    changedEdgeOf,
    changes: options,
    scenes,
    ...(!options.noHighlights && {
      shadedCharacter: scenes && nameInCues(options.character),
      characterColors: request.highlightedCharacters,
    }),
  })
}

const numberText = ({ number }: ScriptPage) => formatSceneNumber(number)

/** What is printed on each page of a version, by the page's number. */
function printedTexts({ options, settings }: PdfRequest, version: Document, format: LayoutFormat) {
  const { sceneNumbers } = options
  const { continuedMarks } = settings.page ?? {}
  return pageTexts(hideChanges(version, { deletions: true }), format, { sceneNumbers, continuedMarks })
}

/** In which revision each page was handed out last, by its number: the one since which it says what it says. */
function pageRevisions(request: PdfRequest, format: LayoutFormat): Map<string, Revision> {
  const { issued = [], revision = {}, document } = request
  const steps = issued.length > 0 ? [...issued, { ...revision, document }] : []
  return lastChanges(
    steps,
    steps.map((step) => printedTexts(request, step.document, format)),
  )
}

/** The pages that were asked for. */
export function pagesToPrint(request: PdfRequest, format: LayoutFormat): ScriptPage[] {
  const { options, baseDocument, handedOut = baseDocument } = request
  const marked = markedDocument(request)
  const document = printedDocument(request, marked)
  const revisions = pageRevisions(request, format)
  const textsOf = (version: Document) => printedTexts(request, version, format)
  const areRevised = options.area === 'revisions'
  const [before, now] = baseDocument && (areRevised || options.showStars) ? [baseDocument, marked].map(textsOf) : []
  const locked = new Set(document.order.map((id) => document.paragraphs[id]?.lockedPage?.split('-').at(-1)))
  const pages = allPages(request, document, format, {
    revisionOf: (number) => revisions.get(formatSceneNumber(number)),
    changedEndsOf: (number) => {
      const label = formatSceneNumber(number)
      return changedEnds(before?.get(label), now?.get(label))
    },
    // On pages that aren't locked, text moves on from one to the next.
    changedEdgeOf: (number) => {
      const label = formatSceneNumber(number)
      // "4-5" is page 5, where page 4 is gone.
      const last = label.split('-').at(-1)!
      const [old, own] = [before?.get(label) ?? before?.get(last), now?.get(label)]
      const isChanged = own && isRevised(before?.get(label), own)
      return old && isChanged && locked.has(last) ? changedEdge(old, own) : undefined
    },
  })
  if (options.sceneIds || options.area === 'sides') return pages.filter(({ hasText }) => hasText)
  if (options.area === 'pages') {
    const { fromPage = 1, toPage = Number.POSITIVE_INFINITY } = options
    // With page 12 goes 12A, which came in after the pages were locked.
    return pages.filter((page) => {
      const [first, last] = numbersOnLabel(numberText(page))
      return last >= fromPage && first <= toPage
    })
  }
  if (!areRevised) return pages
  if (!handedOut || !now) return pages.filter(({ hasChanges }) => hasChanges)
  const issued = handedOut === baseDocument ? before : textsOf(handedOut)
  return pages.filter((page) => {
    const text = now.get(numberText(page))
    return text && isRevised(issued?.get(numberText(page)), text)
  })
}

function titleSheet(request: PdfRequest, { page, typeface }: LayoutFormat): Sheet {
  const { document, script, settings } = request
  const { image } = settings.titlePage ?? {}
  const logo = image && pictureReader(request)(image.scriptId, image.imageKey) ? image : undefined
  return titlePage({ document, script, settings, page, typeface, fill: templateFiller(request), logo })
}

/** What was said about the script, on pages of its own that are set as the script is. */
function commentSheets(request: PdfRequest, format: LayoutFormat): Sheet[] {
  const { document, comments, options } = request
  if (!comments?.threads.length) return []
  const said = commentsDocument(document, paginate(document, format), comments)
  const plain = { ...request, options: { font: options.font }, settings: {}, highlightedCharacters: {} }
  return allPages(plain, said, format).map(({ sheet }) => sheet)
}

/** The open comments of a script as a PDF file; nothing where there are none. */
export async function renderComments(request: PdfRequest): Promise<Uint8Array | undefined> {
  const format: LayoutFormat = buildDocumentFormat(request.edition, request.document)
  return drawFile(request, format, commentSheets(request, format))
}

/** A script as a PDF file, with the lines and the pages of the screen; nothing where no page is asked for. */
export async function renderPdf(request: PdfRequest): Promise<Uint8Array | undefined> {
  const { document, edition, options } = request
  const format: LayoutFormat = buildDocumentFormat(edition, document)
  const pages = pagesToPrint(request, format).map(({ sheet }) => sheet)
  // Whoever asks for a part and gets a title page alone would take it for the answer.
  if (pages.length === 0 && (options.area ?? 'full') !== 'full') return undefined
  const sheets = options.titlePage ? [titleSheet(request, format), ...pages] : pages
  return drawFile(request, format, sheets.length ? [...sheets, ...commentSheets(request, format)] : [])
}

/** Part of a script, and what stands small above each of its pages. */
export interface Sides {
  request: PdfRequest
  label: string
}

const labelPlace = { x: 36, y: 14, size: 8, typeface: 'Inter' } as const

/** The pages of parts of several scripts, one after the other. */
export const sidesSheets = (parts: readonly Sides[]): Sheet[] =>
  parts.flatMap(({ request, label }) =>
    pagesToPrint(request, buildDocumentFormat(request.edition, request.document)).map(({ sheet }) => ({
      ...sheet,
      texts: [{ ...labelPlace, runs: [{ text: label }] }, ...sheet.texts],
    })),
  )

/** The same as one PDF file; nothing where none of them has a page. */
export async function renderSides(
  parts: readonly Sides[],
  before: readonly Sheet[] = [],
): Promise<Uint8Array | undefined> {
  const first = parts[0]?.request
  const format = first && buildDocumentFormat(first.edition, first.document)
  return format && drawFile(first, format, [...before, ...sidesSheets(parts)])
}

async function drawFile(
  { edition, script, options, readImage }: PdfRequest,
  format: LayoutFormat,
  sheets: readonly Sheet[],
): Promise<Uint8Array | undefined> {
  if (!sheets.length) return undefined
  return drawSheets(sheets, {
    title: script.title,
    creator: editionNames[edition],
    author: script.writtenBy,
    watermark: options.watermark,
    typeface: format.typeface,
    typewriter: options.font,
    readImage,
  })
}

/** A script's outline as a PDF file, set as prose is. */
export function renderOutline(request: PdfRequest, options?: OutlineOptions): Promise<Uint8Array | undefined> {
  const { document, edition, script } = request
  const analysis = paginate(document, buildDocumentFormat(edition, document))
  return renderPdf({
    ...request,
    document: outlineDocument(document, analysis, script.title, { ...options, edition }),
    edition: 'quorvel',
    baseDocument: undefined,
    options: { watermark: request.options.watermark },
  })
}
