/*
 * Turns a stored version of a schedule into sheets and draws these as a PDF, with pictures from
 * the data folder.
 */
import { type PaperChoice, type PaperSurroundings, paperPages, paperSource } from '#domain/reports/papers'
import { drawSheets } from '#print'
import { Pictures } from '../pictures'
import { documentIn, type StoredVersion } from '../sync/stored-version'

interface PaperJob {
  version: StoredVersion
  surroundings: PaperSurroundings
  choice: PaperChoice
  title: string
  watermark?: string | undefined
  dataFolder: string
}

/** A paper of a schedule as a PDF; nothing when it would have no page. */
export async function printedPaper({ version, surroundings, choice, dataFolder, ...options }: PaperJob) {
  // Title and watermark stay in the options and reach the drawing unchanged.
  const document = documentIn(version)
  // Other kinds of document also give undefined, before any sheet is laid out.
  if (document.kind !== 'schedule') return undefined
  const { sheets } = paperPages(paperSource(document, surroundings), choice)
  const pictures = new Pictures(dataFolder)
  return sheets.length > 0
    ? drawSheets(sheets, {
        ...options,
        creator: 'Velmora',
        readImage: (scriptId, imageKey) => pictures.read(scriptId, imageKey),
      })
    : undefined
}
