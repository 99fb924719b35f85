/*
 * Turns stored versions of a script into what leaves the program: PDFs, sides, text, Final Draft
 * files and books. A job arrives with its documents still in stored form. For everything that is
 * printed, compared or written for Final Draft, `pdfRequest` opens them and adds the colours, the
 * owners of changes and a way to read pictures. `printedDocument` then yields the marked document
 * that the summary of changes and the Final Draft file are made from. Plain text and books need no
 * comparison, so they open their one document themselves. Nothing is kept from one job to the
 * next.
 */
import { updateAnalysisIndex } from '#domain/analysis'
import type { Category } from '#domain/breakdown'
import { markedKind, revisionSummary, revisionSummaryText } from '#domain/compare'
import {
  buildDocumentFormat,
  type Document,
  type Edition,
  formatSceneNumber,
  languageOf,
  ownWords,
  type Paragraph,
  paragraphPlainText,
  paragraphsOfOrder,
  usualSpeechColor,
  withoutTalk,
} from '#domain/document'
import { documentToMarkdown, documentToPlainText, titleBlockOf } from '#domain/exchange'
import { writeFinalDraft } from '#domain/exchange/final-draft'
import { defaultRevisionOrder } from '#domain/history'
import { paginate, type Sheet } from '#domain/layout'
import { lookUp } from '#domain/look-up'
import { withReferences } from '#domain/notes'
import type { Batches } from '#domain/operations'
import {
  type PdfRequest,
  printedDocument,
  renderComments,
  renderOutline,
  renderPdf,
  renderSides,
  type Sides,
  sidesSheets,
} from '#print'
import { decode, type ExportRequest, type Id, type RevisionOrder } from '#protocol'
import type { Book } from '../files/book'
import { writeEpub } from '../files/epub-writer'
import { writeWord } from '../files/word-writer'
import { Pictures } from '../pictures/pictures'
import type { StoredChange } from '../sync/draft-logs'
import { documentIn, type StoredVersion } from '../sync/stored-version'

type PastRevision = NonNullable<PdfRequest['revisions']>[number]

/**
 * A past revision before `pdfRequest` has opened its document; everything else in it is passed on
 * unchanged.
 */
type StoredRevision = Omit<PastRevision, 'document'> & { document: StoredVersion }

/**
 * Holds only data, since a function can't be sent to a worker. That is why it carries a folder
 * where `PdfRequest` has `readImage`.
 */
export interface PrintJob
  extends Pick<PdfRequest, 'edition' | 'script' | 'settings' | 'draft' | 'revision' | 'comments' | 'now' | 'timeZone'> {
  /**
   * Only the kind has to be there, so whoever reads another option needs a fallback. With neither
   * `showStars` nor `colorMode` given, `finalDraftMarks` yields stars and 'by-revision'.
   */
  options: Pick<ExportRequest, 'exportKind'> & Partial<ExportRequest>
  document: StoredVersion
  /**
   * What the document is compared with. Without it, `pdfRequest` leaves out `revisions` and
   * `changes` too, even if the job has them.
   */
  baseDocument?: StoredVersion
  handedOut?: StoredVersion
  revisions?: StoredRevision[]
  /**
   * Passed on whether or not there is a `baseDocument`, unlike `revisions`.
   */
  issued?: StoredRevision[]
  /**
   * Must run from the oldest to the newest, because `changeOwners` lets a later change replace an
   * earlier one.
   */
  changes?: readonly StoredChange[]
  /** Whose lines the asker has in colour. */
  highlightedNames: readonly string[]
  dataFolder: string
}

/** Whoever changed a paragraph's text last. */
function changeOwners(changes: NonNullable<PrintJob['changes']>): Record<Id, { owner: Id }> {
  // Each assignment overwrites the one before, so the last writer stays. If A inserts p1 and B
  // then changes its content, p1 goes from A to B.
  const owners: Record<Id, { owner: Id }> = {}
  for (const { accountId: owner, ops } of changes)
    for (const [kind, params] of (decode(ops) as Batches).flat()) {
      // A split credits only the new second paragraph; the first keeps the owner it had. Kinds of
      // operation that aren't named here leave the owners as they are.
      if (kind === 'change-content') owners[params.id] = { owner }
      else if (kind === 'insert-paragraphs-after') for (const { id } of params.paragraphs) owners[id] = { owner }
      else if (kind === 'split') owners[params.secondParagraph.id] = { owner }
    }
  return owners
}

/**
 * Keys are trimmed and in lower case, so ' Anna' and 'ANNA' become the single entry 'anna'. A name
 * without a colour in the analysis still gets an entry, with the usual colour, and so does one
 * that has no lines in this document.
 */
function highlightedCharacters(names: readonly string[], document: Document): Record<string, string> {
  const { characterColors = {} } = updateAnalysisIndex(document)
  return Object.fromEntries(
    Array.from(names, (name) => name.trim().toLowerCase()).map((name) => [
      name,
      lookUp(characterColors, name) ?? usualSpeechColor,
    ]),
  )
}

/**
 * Takes out of the job what has to be opened or converted and passes the rest on untouched,
 * `options` included. A field added to `PrintJob` therefore reaches the request by itself, unless
 * it is named here.
 */
function pdfRequest(job: PrintJob): PdfRequest {
  const {
    document: stored,
    baseDocument,
    handedOut,
    revisions = [],
    issued = [],
    changes,
    highlightedNames,
    dataFolder,
    ...rest
  } = job
  const document = documentIn(stored)
  const pictures = new Pictures(dataFolder)
  const opened = (revision: StoredRevision): PastRevision => ({ ...revision, document: documentIn(revision.document) })
  // Absent versions are left out as keys and not set to undefined. `issued` is there in any case,
  // as an empty list if the job has none.
  return {
    ...rest,
    document,
    issued: issued.map(opened),
    ...(baseDocument !== undefined && {
      baseDocument: documentIn(baseDocument),
      revisions: revisions.map(opened),
      changeOwners: changeOwners(changes ?? []),
    }),
    ...(handedOut && { handedOut: documentIn(handedOut) }),
    highlightedCharacters: highlightedCharacters(highlightedNames, document),
    // Nothing is read from the folder until a renderer asks for a picture.
    readImage: (scriptId, imageKey) => pictures.read(scriptId, imageKey),
  }
}

/** What is cited stands behind the text, in the older versions too: it is no change of its own. */
function withSources({ document, baseDocument, handedOut, revisions, issued, ...request }: PdfRequest): PdfRequest {
  // Copies the revision with a new document, so the request that came in keeps its own.
  const cited = (revision: PastRevision) => ({ ...revision, document: withReferences(revision.document) })
  return {
    ...request,
    document: withReferences(document),
    revisions: revisions?.map(cited),
    issued: issued?.map(cited),
    ...(baseDocument && { baseDocument: withReferences(baseDocument) }),
    ...(handedOut && { handedOut: withReferences(handedOut) }),
  }
}

/** A PDF, or nothing when it would have no page. */
export async function printed(job: PrintJob): Promise<Uint8Array | undefined> {
  // Comments and outlines get the request without the cited sources; only the full text goes
  // through `withSources`. Any kind but those two ends up as the full text.
  const request = pdfRequest(job)
  if (job.options.exportKind === 'comments') return renderComments(request)
  return job.options.exportKind === 'outline'
    ? renderOutline(request, job.options.outline)
    : renderPdf(withSources(request))
}

/**
 * Each part is a whole print job of its own, so scripts with different editions or settings can
 * share one file.
 */
export interface SidesJob {
  /** With what stands on each of their pages: the film and its day. */
  parts: readonly { job: PrintJob; label: string }[]
  /** Says which scenes have no pages here. */
  missing: readonly Sheet[]
}

/**
 * Used for the file and for the pages to look at, so that both start from the same requests.
 */
const sidesRequest = ({ job, label }: SidesJob['parts'][number]): Sides => ({ request: pdfRequest(job), label })

/** The scenes that each of these scripts was asked for, in one file. */
export const printedSides = ({ parts, missing }: SidesJob): Promise<Uint8Array | undefined> =>
  renderSides(parts.map(sidesRequest), missing)

/** The same as pages to look at. */
export const laidOutSides = ({ parts, missing }: SidesJob): Sheet[] => [
  ...missing,
  ...sidesSheets(parts.map(sidesRequest)),
]

/** Scenes as a version calls them: by their numbers, since many have the same heading. */
function sceneNames(document: Document, edition: Edition): (scene: Paragraph) => string | undefined {
  // The version is laid out once, here, and the function that is returned only looks things up. It
  // goes by the id and takes the heading from this version, not from the paragraph it is given. A
  // scene this version doesn't have gives undefined, and one without a number gives its heading
  // alone.
  const format = buildDocumentFormat(edition, document)
  const { sceneNumbers } = paginate(document, format)
  return ({ id }) => {
    const [scene, number] = [document.paragraphs[id], sceneNumbers[id]]
    const shown = number && formatSceneNumber(number, format.elements.scene)
    return scene && [shown, paragraphPlainText(scene)].filter(Boolean).join(' ')
  }
}

/** What changed since the older version, for those who have it; nothing where nothing did. */
export function changesInWords(job: PrintJob): string | undefined {
  const request = pdfRequest(job)
  const { document, baseDocument = document, edition } = request
  const marked = printedDocument(request)
  // A deletion leaves no paragraph to mark, so the one before it is asked whether something is
  // missing behind it.
  const hasChanged = paragraphsOfOrder({ document: marked }).some(
    (paragraph) => markedKind(paragraph) || paragraph.deletionFollows,
  )
  // Leaves before the two versions are laid out for their scene names. Undefined means no change
  // at all, while an empty text means that something is marked but the summary has no words for
  // it.
  if (!hasChanged) return undefined
  const [now, before] = [document, baseDocument].map((version) => sceneNames(version, edition))
  // A scene that was cut is unknown to the current version, so the older one names it. The bare
  // heading is left for a scene that neither has.
  const nameOf = (scene: Paragraph) => now!(scene) ?? before!(scene) ?? paragraphPlainText(scene)
  return revisionSummaryText(revisionSummary(marked, nameOf)) ?? ''
}

/** A document, or some of its paragraphs, as text. */
export function writtenText(job: {
  format: 'text' | 'fountain' | 'json'
  document: StoredVersion
  paragraphIds?: readonly Id[]
}) {
  const document = documentIn(job.document)
  if (job.format === 'fountain') return documentToMarkdown(document)
  if (job.format === 'json') return JSON.stringify(withoutTalk(document))
  // No list means the whole document, but an empty list means no paragraphs. The other two formats
  // have returned by now and pay no heed to the list.
  const wanted = job.paragraphIds && new Set(job.paragraphIds)
  // Follows the order of the document, not of the request: asked for c and a, a document of a, b,
  // c gives a, c. Unknown ids fall away and repeated ones count once.
  const ids = wanted ? document.order.filter((id) => wanted.has(id)) : document.order
  return documentToPlainText(
    document,
    ids.map((id) => document.paragraphs[id]!),
  )
}

/** That program has a colour for each revision, and none for people. */
const finalDraftMarks = ({ showStars = true, colorMode }: PrintJob['options']) => ({
  stars: showStars,
  colors: colorMode === 'by-blue' || colorMode === 'none' ? colorMode : ('by-revision' as const),
})

/** A Final Draft file in which each change names its revision. */
export function finalDraftFile({
  revisions,
  ...job
}: PrintJob & { revisionOrder?: RevisionOrder; categories?: readonly Category[] }): string {
  const request = pdfRequest({ ...job, revisions })
  const { script, settings } = request
  const { header, footer } = settings.page ?? {}
  const marked = printedDocument(request)
  // The marked paragraphs are spread last, so they win over the plain ones with the same id; the
  // other way round, the marks would be lost.
  return writeFinalDraft({
    // Beats aren't printed, but they are in the file.
    document: { ...marked, paragraphs: { ...request.document.paragraphs, ...marked.paragraphs } },
    titlePage: titleBlockOf({ ...script, settings: settings.titlePage, document: request.document }),
    header,
    footer,
    revisions: job.revisionOrder ?? defaultRevisionOrder(),
    activeColor: job.revision?.color,
    marks: finalDraftMarks(job.options),
    categories: job.categories,
  })
}

/** A text for those who read it elsewhere. */
export function writtenBook(
  job: Omit<Book, 'document' | 'language' | 'readImage'> & {
    format: 'word' | 'epub'
    document: StoredVersion
    /** That of its text where nobody chose one. */
    language: string | undefined
    dataFolder: string
  },
): Promise<Uint8Array> | Uint8Array {
  const { format, dataFolder, ...about } = job
  const document = documentIn(job.document)
  const pictures = new Pictures(dataFolder)
  // `about` still holds the stored document and the chosen language, so the spread has to come
  // first for the keys below to replace them. An empty title counts as none and becomes 'Untitled'
  // in the document's own words.
  const book: Book = {
    ...about,
    title: about.title || ownWords(document).say('Untitled'),
    document: withReferences(document),
    language: job.language ?? languageOf(document),
    // Bound to the id of this script, so the writers name a picture by its key alone.
    readImage: (imageKey) => pictures.read(about.id, imageKey),
  }
  return format === 'word' ? writeWord(book) : writeEpub(book)
}
