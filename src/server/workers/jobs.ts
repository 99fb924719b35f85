/*
 * Gathers the work that is handed to workers in one table, from a job's name to the function that
 * does it. These names are what callers pass to `workers.run`, as `Voices` does with 'clips' and
 * 'speak'. Each job takes one argument made of plain data, in which documents are
 * `StoredVersion`s. The entries written out here open those with `documentIn` and pass them to the
 * domain functions, while the others are imported whole and open what they need themselves. Logged
 * operations likewise arrive as encoded text and are decoded inside the job.
 */
import type { NamedCategories, Respelling } from '#domain/breakdown'
import { resetOps } from '#domain/compare'
import { type HandoutParts, handout, scopedCopy, scopeIn } from '#domain/copies'
import { buildDocumentFormat, type Document, type Edition } from '#domain/document'
import { versionOfFile } from '#domain/exchange/final-draft'
import type { Id } from '#domain/ids'
import { type IssuedPage, issuedPages } from '#domain/layout'
import { type MergeDecision, type MergeResolution, type MergeVersions, threeWayMergeOps } from '#domain/merge'
import { type Batches, type ParagraphOp, transformBatches } from '#domain/operations'
import { type ScriptReport, scriptReport } from '#domain/reports'
import { type PaperLanguageId, paperLanguages, type ScriptSides, sidesOfDay } from '#domain/reports/papers'
import { type PublishedScript, readScript, respellings } from '#domain/schedule/publishing'
import { type BranchScope, decode } from '#protocol'
import { spokenHere } from '../adapters/built-in-speech'
import { type Imported, type ImportedScript, readImport, readScriptFile } from '../scripts/imports'
import { paragraphHistory } from '../scripts/paragraph-history'
import { type FiledVersion, filed, filedBetween, fileVersion } from '../scripts/snapshots'
import { useTemplate } from '../scripts/templates'
import { documentIn, type StoredVersion, storeToRead } from '../sync/stored-version'
import { isDecodable } from './decode-picture'
import { changesInWords, finalDraftFile, laidOutSides, printed, printedSides, writtenBook, writtenText } from './export'
import { findTowns } from './find-towns'
import { joined } from './join'
import { printedPaper } from './papers'
import { withoutSecrets } from './redact'
import { clipsIn } from './speak'

/** Operations as the log has them: one text for each change. */
export type StoredOps = readonly string[]

/**
 * Carries all three versions, since a three-way merge tells who changed what by comparing both
 * sides with `base`.
 */
interface MergeJob extends Pick<MergeVersions, 'mainChanges' | 'copyChanges'> {
  base: StoredVersion
  main: StoredVersion
  copy: StoredVersion
  decisions: MergeDecision[]
  resolution: MergeResolution
}

/**
 * The file as bytes and a name; the job copies the bytes and builds the `File` that the readers
 * expect.
 */
interface FileJob {
  bytes: Uint8Array
  name: string
  edition: Edition
}

/**
 * Takes only the kind of stored version that names a file, because the job opens that store itself
 * and looks up the draft and version in it.
 */
interface OlderVersionJob {
  version: Extract<StoredVersion, { file: string }>
  edition: Edition
}

interface PublishingJob {
  version: StoredVersion
  /** The version that the schedule has. */
  published?: StoredVersion
  edition: Edition
  categories: NamedCategories
}

/**
 * Here `published` is required, because respellings are found between two versions. No edition is
 * needed, as nothing is laid out.
 */
type RespellingJob = Required<Omit<PublishingJob, 'edition'>>

/**
 * Serves the report as well, which reads the whole version and ignores `scope`.
 */
interface CopyJob {
  version: StoredVersion
  edition: Edition
  /**
   * Without it, the copy begins with the whole version.
   */
  scope?: BranchScope
}

interface HandoutJob {
  version: StoredVersion
  edition: Edition
  parts: HandoutParts
}

/** One after the other: together they may be more than there is room for. */
function* documentsIn(versions: readonly StoredVersion[]) {
  // Being a generator, it opens a version only when the consumer asks for the next one. Collecting
  // the results in an array first would hold all the documents at once.
  for (const version of versions) yield documentIn(version)
}

interface SidesOfDayJob {
  version: StoredVersion
  dayId: Id
  language: PaperLanguageId
}

/**
 * Scene numbers are asked for in every edition but 'quorvel'; the job works that out from
 * `edition`, so it isn't a field here.
 */
interface IssuedPagesJob {
  versions: readonly { id: Id; version: StoredVersion }[]
  edition: Edition
  continuedMarks: boolean
}

/**
 * Lazy for the same reason as `documentsIn`. The format is built anew for each version, since it
 * depends on the document and not only on the edition.
 */
function* versionsToLayOut(versions: IssuedPagesJob['versions'], edition: Edition) {
  for (const { id, version } of versions) {
    const document = documentIn(version)
    yield { id, document, format: buildDocumentFormat(edition, document) }
  }
}

/** All that runs beside the main thread: pure functions of what can be sent to a worker. */
export const jobs = {
  'read-import': ({ bytes, name, edition }: FileJob): Promise<Imported> =>
    readImport(new File([new Uint8Array(bytes)], name), edition),
  'read-script': ({ bytes, name, edition }: FileJob): Promise<ImportedScript> =>
    readScriptFile(new File([new Uint8Array(bytes)], name), edition),
  'file-version': fileVersion,
  'file-older-version': ({ version: { file, draftId, version }, edition }: OlderVersionJob): FiledVersion => {
    // The whole of `filedBetween` runs inside `atOneMoment`, because it reads from the store.
    // Reads moved out of that callback would no longer belong to the same moment.
    const store = storeToRead(file)
    return store.atOneMoment(() => filedBetween(store, edition, draftId, version))
  },
  /** What a copy of a version begins with, and the scope that it has then. */
  'file-copy': ({ version, edition, scope: chosen }: CopyJob): { scope?: BranchScope; first: FiledVersion } => {
    const document = documentIn(version)
    // The scope goes through `scopeIn` with the opened document, and that result is what is both
    // used for the copy and returned. Callers should keep the returned scope, not the one they
    // sent. If none was chosen, the answer has no `scope` key.
    const scope = chosen && scopeIn(document, chosen)
    return scope
      ? { scope, first: filed(edition, scopedCopy(document, scope, buildDocumentFormat(edition, document))) }
      : { first: filed(edition, document) }
  },
  'use-template': useTemplate,
  /** What others are given to begin with. */
  'file-handout': ({ version, edition, parts }: HandoutJob): FiledVersion =>
    filed(edition, handout(edition, documentIn(version), parts)),
  /** What a schedule wants to know of a script. */
  'read-scenes': ({ version, edition, categories, published }: PublishingJob): PublishedScript =>
    readScript(documentIn(version), edition, categories, published && documentIn(published)),
  // The older version goes first here, whereas `readScript` above takes the current one first.
  // Both are documents, so the compiler wouldn't notice if they were swapped.
  respellings: ({ version, published, categories }: RespellingJob): Respelling[] =>
    respellings(documentIn(published), documentIn(version), categories),
  'find-towns': findTowns,
  redact: withoutSecrets,
  'decode-picture': isDecodable,
  clips: clipsIn,
  speak: spokenHere,
  join: joined,
  print: printed,
  'changes-in-words': changesInWords,
  'print-paper': printedPaper,
  'sides-of-day': ({ version, dayId, language }: SidesOfDayJob): ScriptSides[] =>
    sidesOfDay(documentIn(version), dayId, paperLanguages[language]),
  'print-sides': printedSides,
  'lay-out-sides': laidOutSides,
  report: ({ version, edition }: CopyJob): ScriptReport => {
    // Opened once and used twice: the format has to be built from the same document that the
    // report reads.
    const document = documentIn(version)
    return scriptReport(document, buildDocumentFormat(edition, document))
  },
  'issued-pages': ({ versions, edition, continuedMarks }: IssuedPagesJob): Record<string, IssuedPage> =>
    issuedPages(versionsToLayOut(versions, edition), { continuedMarks, sceneNumbers: edition !== 'quorvel' }),
  'version-of-file': ({ text, versions }: { text: string; versions: StoredVersion[] }): Document | undefined =>
    versionOfFile(text, documentsIn(versions)),
  'write-text': writtenText,
  'write-final-draft': finalDraftFile,
  'write-book': writtenBook,
  /** Two lists that were made on the same document, each rewritten to follow the other one. */
  follow: ({ since, ops }: { since: StoredOps; ops: Batches }): [others: Batches, own: Batches] =>
    transformBatches(
      since.flatMap((text) => decode(text) as Batches),
      ops,
    ),
  'paragraph-history': paragraphHistory,
  /** The operations that bring an older version of a draft back. */
  reset: ({ older, current }: { older: StoredVersion; current: StoredVersion }): ParagraphOp[] =>
    resetOps(documentIn(older), documentIn(current)),
  /** The operations that bring a copy home into its main draft. */
  merge: ({ base, main, copy, mainChanges, copyChanges, decisions, resolution }: MergeJob): ParagraphOp[] => {
    // All three are open at the same time, unlike in `documentsIn`, because the merge compares
    // them with each other.
    const documents = { base: documentIn(base), main: documentIn(main), copy: documentIn(copy) }
    return threeWayMergeOps({ ...documents, mainChanges, copyChanges }, decisions, resolution)
  },
}

/**
 * Derived from the table, so a new job or a changed argument shows up in the type without a second
 * list to keep in step.
 */
export type Jobs = typeof jobs
