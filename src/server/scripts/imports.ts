import {
  type Document,
  type Edition,
  newDocument,
  newParagraph,
  type Paragraph,
  paragraphsOfOrder,
} from '#domain/document'
import {
  decodeText,
  fountainToParagraphs,
  isFinalDraft,
  joinHardLines,
  markdownToParagraphs,
  NamedFootnotes,
  readTitleBlock,
  type TitleBlock,
  type TitleText,
  textToParagraphs,
  withAsidesInPlace,
  withFootnotesApart,
  withKnownTitle,
} from '#domain/exchange'
import { readFinalDraft } from '#domain/exchange/final-draft'
import { readPlacedProse } from '#domain/exchange/placed-prose'
import { readPlacedScript } from '#domain/exchange/placed-script'
import { lookUp } from '#domain/look-up'
import type { DraftSettings, LeftOut, ScriptSettings } from '#protocol'
import type { Context } from '../context'
import { readPdfPages } from '../files/pdf-reader'
import { unpacked } from '../files/unpacked'
import { readWord } from '../files/word-reader'
import { invalid, Refusal } from '../refusal'
import type { Jobs } from '../workers/jobs'
import { type FiledVersion, filed } from './snapshots'

/** Several long novels; files of other programs say much besides the text. */
export const longestText = 10 * 1024 * 1024
const mostParagraphs = 30_000

export interface Imported {
  paragraphs: Paragraph[]
  /** Where the file brings more than paragraphs, such as formats and beats. */
  document?: Document
  title?: string
  subtitle?: string
  writtenBy?: string
  titlePage?: DraftSettings['titlePage']
  page?: DraftSettings['page']
  importedFrom: ScriptSettings['importedFrom']
  revisionOrder?: ScriptSettings['revisionOrder']
  leftOut?: LeftOut[]
}

function textOf(bytes: Uint8Array): string {
  const text = decodeText(bytes)
  if (text === undefined) throw invalid('This file holds no text.')
  return text
}

/** A file can call anything its title, and it is read on everybody's desk. */
const longestLine = 10_000

/** What the first page says, in the places that scripts and their drafts have for it. */
function firstPage({ title, subtitle, credit, author, source, contactLeft, contact }: TitleBlock) {
  const line = (value: TitleText | undefined) => value?.text.slice(0, longestLine).replaceAll('\n', ' ')
  return {
    title: line(title),
    subtitle: line(subtitle),
    writtenBy: line(author),
    titlePage: {
      writtenBy: line(credit),
      titleBold: title?.bold,
      titleUnderline: title?.underline,
      subtitleBold: subtitle?.bold,
      subtitleUnderline: subtitle?.underline,
      extraInfo: source,
      contactLeft,
      contact,
    },
  }
}

type TextFile = 'fountain' | 'text' | 'markdown'

function readText(text: string, edition: Edition, importedFrom: TextFile): Imported {
  const known = importedFrom === 'markdown' ? withKnownTitle(text) : text
  const { block, body } = readTitleBlock(known, { isFountain: importedFrom === 'fountain' })
  const isProse = edition === 'quorvel'
  const about = { ...firstPage(block), importedFrom: importedFrom === 'markdown' ? 'text' : importedFrom } as const
  if (importedFrom === 'markdown' && isProse)
    return { paragraphs: markdownToParagraphs(body, { hasTitle: body !== known }), ...about }
  if (importedFrom === 'fountain' && !isProse) {
    // Each note and each text that was cut has paragraphs of its own.
    if ((body.match(/\/\*|\[\[/g)?.length ?? 0) > mostParagraphs) throw tooLong()
    const paragraphs = fountainToParagraphs(body)
    return { paragraphs, document: withAsidesInPlace(newDocument(edition, paragraphs)), ...about }
  }
  const options = isProse ? { defaultKind: 'general', footnotes: new NamedFootnotes(body) } : { defaultKind: 'action' }
  return {
    paragraphs: textToParagraphs(joinHardLines(body), { ...options, isDocument: true, withPictures: true }),
    ...about,
  }
}

/** Two columns become four paragraphs one below the other. */
function asProse({ character, content, rightCharacter, rightContent, ...paragraph }: Paragraph): Paragraph[] {
  const parts = [character, content, rightCharacter, rightContent].filter((part) => part?.text)
  if (parts.length < 2) return [{ ...paragraph, kind: 'general', content: parts[0] ?? content }]
  return parts.map((part) => newParagraph('general', { content: part }))
}

/** Scripts bring their whole document along; in prose only what is written counts. */
function readScript(text: string, edition: Edition): Imported {
  const file = finalDraft(text)
  const paragraphs = paragraphsOfOrder(file)
  const { titlePage, header, footer, revisions } = file
  return {
    paragraphs: edition === 'quorvel' ? paragraphs.flatMap(asProse) : paragraphs,
    ...(edition !== 'quorvel' && { document: file.document }),
    ...firstPage(titlePage),
    ...((header || footer) && { page: { ...(header && { header }), ...(footer && { footer }) } }),
    importedFrom: 'final-draft',
    ...(revisions && { revisionOrder: revisions }),
  }
}

function finalDraft(text: string) {
  try {
    return readFinalDraft(text)
  } catch {
    throw invalid('This file can’t be read: it is damaged, or no Final Draft script.')
  }
}

async function readWordFile(bytes: Uint8Array, edition: Edition): Promise<Imported> {
  const { paragraphs, format, leftOut } = await readWord(bytes, edition)
  const title = paragraphs.find(({ kind }) => kind === 'title')?.content?.text
  const document = documentOf(paragraphs, edition)
  return {
    paragraphs,
    ...(edition === 'quorvel' && { document: { ...document, format: { ...document.format, ...format } } }),
    leftOut,
    ...(title && { title: title.slice(0, longestLine).replaceAll('\n', ' ') }),
    importedFrom: 'word',
  }
}

async function readPdf(bytes: Uint8Array, edition: Edition): Promise<Imported> {
  const pages = await readPdfPages(bytes)
  if (pages.every(({ pieces }) => pieces.length === 0))
    throw invalid('This PDF holds pictures of pages, and no text that could be read.')
  if (edition === 'quorvel') return { paragraphs: readPlacedProse(pages), importedFrom: 'pdf' }
  const { paragraphs, titlePage } = readPlacedScript(pages)
  return { paragraphs, ...firstPage(titlePage), importedFrom: 'pdf' }
}

/** A text as its ending says, unless it is a Final Draft script under another name. */
function readNamed(bytes: Uint8Array, edition: Edition, importedFrom: TextFile): Imported {
  const text = textOf(bytes)
  return isFinalDraft(text) ? readScript(text, edition) : readText(text, edition, importedFrom)
}

/** A text with its pictures, as it leaves from here. */
async function readZip(bytes: Uint8Array, edition: Edition): Promise<Imported> {
  const files = unpacked(
    bytes,
    (name) => !name.startsWith('__MACOSX') && /\.(?:md|fountain|txt|png|jpe?g|gif)$/i.test(name),
  )
  const name = Object.keys(files).find((each) => /\.(?:md|fountain|txt)$/i.test(each))
  if (!name) throw invalid('There is no text in this file.')
  const folder = name.slice(0, name.lastIndexOf('/') + 1)
  const read = await lookUp(readers, name.toLowerCase().split('.').at(-1))!(files[name]!, edition)
  const own = ({ imageSource, ...paragraph }: Paragraph): Paragraph => {
    const picture = imageSource && lookUp(files, folder + imageSource)
    const data = picture && `data:image/png;base64,${Buffer.from(picture).toString('base64')}`
    return { ...paragraph, ...(imageSource && { imageSource: data ?? imageSource }) }
  }
  const { document, paragraphs } = read
  return {
    ...read,
    paragraphs: paragraphs.map(own),
    ...(document && {
      document: {
        ...document,
        paragraphs: Object.fromEntries(Object.entries(document.paragraphs).map(([id, each]) => [id, own(each)])),
      },
    }),
  }
}

const readers: Record<string, (bytes: Uint8Array, edition: Edition) => Imported | Promise<Imported>> = {
  fountain: (bytes, edition) => readNamed(bytes, edition, 'fountain'),
  txt: (bytes, edition) => readNamed(bytes, edition, 'text'),
  fdx: (bytes, edition) => readScript(textOf(bytes), edition),
  md: (bytes, edition) => readNamed(bytes, edition, 'markdown'),
  docx: readWordFile,
  pdf: readPdf,
  zip: readZip,
}

const tooLong = () => new Refusal('too-large', 'This text is too long for one document. Please import it in parts.')

/** These hold pictures and typefaces beside their text; what can be sent at all limits them. */
const isPacked = (fileName: string) => /\.(?:docx|pdf|zip)$/i.test(fileName)

const countLines = (bytes: Uint8Array) =>
  bytes.reduce((count, byte) => (byte === 10 || byte === 13 ? count + 1 : count), 0)

/** Reads a file by its extension. */
export async function readImport(file: File, edition: Edition): Promise<Imported> {
  const read = lookUp(readers, file.name.toLowerCase().split('.').at(-1))
  if (!read) throw new Refusal('unsupported-type', 'Choose .fdx, .fountain, .txt, .md, .docx, .pdf or .zip')
  const bytes = new Uint8Array(await file.arrayBuffer())
  if (!isPacked(file.name) && countLines(bytes) > 10 * mostParagraphs) throw tooLong()
  const imported = await read(bytes, edition)
  if (imported.paragraphs.length === 0) throw invalid('There is no text in this file.')
  const { paragraphs, document } = imported
  // Notes and cut text count as well: whoever opens the document has to read them, too.
  if (Math.max(paragraphs.length, Object.keys(document?.paragraphs ?? {}).length) > mostParagraphs) throw tooLong()
  return imported
}

/** A new script as a file has it. One that brings pictures comes as it is: they have to be kept first. */
export type ImportedScript = Omit<Imported, 'document' | 'paragraphs'> &
  ({ first: FiledVersion } | { first?: undefined; document: Document })

export async function readScriptFile(file: File, edition: Edition): Promise<ImportedScript> {
  const { document: own, paragraphs, ...about } = await readImport(file, edition)
  const document = own ?? documentOf(paragraphs, edition)
  const hasPictures = Object.values(document.paragraphs).some(({ imageSource }) => imageSource)
  return { ...about, ...(hasPictures ? { document } : { first: filed(edition, document) }) }
}

/** Has a worker read a file. */
export async function readBeside<J extends 'read-import' | 'read-script'>(
  { services, accountId }: Context,
  file: File,
  edition: Edition,
  job: J,
): Promise<Awaited<ReturnType<Jobs[J]>>> {
  if (file.size > longestText && !isPacked(file.name)) throw new Refusal('too-large', 'Texts can have up to 10 MB.')
  const bytes = new Uint8Array(await file.arrayBuffer())
  return services.workers.run(accountId, job, { bytes, name: file.name, edition })
}

export function documentOf(paragraphs: readonly Paragraph[], edition: Edition): Document {
  if (edition !== 'quorvel') return newDocument(edition, paragraphs)
  const { text, footnotes } = withFootnotesApart(paragraphs)
  const document = newDocument(edition, text)
  if (footnotes.length === 0) return document
  return {
    ...document,
    paragraphs: { ...document.paragraphs, ...Object.fromEntries(footnotes.map((footnote) => [footnote.id, footnote])) },
    footnotes: footnotes.map(({ id }) => id),
  }
}
