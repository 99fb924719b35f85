import { layOutPages } from '#domain/reports/pages'
import {
  type PaperChoice,
  type PaperSurroundings,
  paperPages,
  paperSource,
  scriptShotPaper,
} from '#domain/reports/papers'
import { drawSheets } from '#print'
import { Pictures } from '../pictures/pictures'
import { documentIn, type StoredVersion } from '../sync/stored-version'

interface PaperJob {
  version: StoredVersion
  surroundings: PaperSurroundings
  choice: PaperChoice
  title: string
  watermark?: string
  dataFolder: string
}

const ofScripts: ReadonlySet<PaperChoice['kind']> = new Set(['shot-list', 'storyboard'])

/** A paper of a schedule, or of a script's shots, as a PDF; nothing when it would have no page. */
export async function printedPaper({ version, surroundings, choice, dataFolder, ...options }: PaperJob) {
  const document = documentIn(version)
  const { sheets } =
    document.kind === 'schedule'
      ? paperPages(paperSource(document, surroundings), choice)
      : layOutPages(ofScripts.has(choice.kind) ? scriptShotPaper(document, surroundings, choice) : [])
  const pictures = new Pictures(dataFolder)
  return sheets.length > 0
    ? drawSheets(sheets, {
        ...options,
        creator: 'Velmora',
        // A page that people compose can name any picture; whoever prints it may have no right to others than these.
        readImage: (scriptId, imageKey) =>
          scriptId === surroundings.scheduleId ? pictures.read(scriptId, imageKey) : undefined,
      })
    : undefined
}
