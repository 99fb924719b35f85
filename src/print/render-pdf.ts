import { buildDocumentFormat, formatSceneNumber } from '#domain/document'
import type { Id } from '#domain/ids'
import { type DocumentAnalysis, type LayoutFormat, paginate } from '#domain/layout'
import { drawSheets } from './draw'
import { pageFrame } from './page-frame'
import { PageGrid } from './page-grid'
import type { PdfRequest } from './request'
import { type ScriptPage, scriptPages } from './script-pages'
import { templateFiller } from './template'

/** The pages of the script, before anything is drawn. */
export function layOutPages(request: PdfRequest): { pages: ScriptPage[]; grid: PageGrid; analysis: DocumentAnalysis } {
  const { document, edition, options, settings, script, readImage } = request
  const format: LayoutFormat = buildDocumentFormat(edition, document)
  const analysis = paginate(document, format)
  const grid = new PageGrid(format.page)
  const sceneFormat = format.elements.scene ?? {}
  const sceneNumber = (sceneId: Id | undefined) => {
    const number = options.sceneNumbers && sceneId ? analysis.sceneNumbers[sceneId] : undefined
    return number && formatSceneNumber(number, sceneFormat)
  }
  const frame = pageFrame({ grid, settings: settings.page, fill: templateFiller(request), sceneNumber, sceneFormat })
  const pages = scriptPages({
    document,
    format,
    analysis,
    grid,
    frame,
    sceneNumber,
    readImage: (imageKey) => readImage?.(script.id, imageKey),
  })
  return { pages, grid, analysis }
}

/** A script as a PDF file with the lines and the pages of the screen. */
export async function renderPdf(request: PdfRequest): Promise<Uint8Array> {
  const { script, options } = request
  const { pages, grid } = layOutPages(request)
  return drawSheets(
    pages.map(({ sheet }) => sheet),
    { paper: grid.paper, title: script.title, author: script.writtenBy, watermark: options.watermark },
  )
}
