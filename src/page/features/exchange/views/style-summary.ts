import type { Translate } from '#page/core'
import type { ExportOptions } from '../types'

/** In a few words, how the file will differ from what is usual. */
export const exportStyleSummary = (
  { titlePage, sceneNumbers, watermark }: ExportOptions,
  translate: Translate,
  usual: ExportOptions,
): string =>
  [
    titlePage && !usual.titlePage && translate('export.title-page', 'Title page'),
    !titlePage && usual.titlePage && translate('export.no-title-page', 'No title page'),
    !sceneNumbers && usual.sceneNumbers && translate('export.no-scene-numbers', 'No scene numbers'),
    watermark?.trim() && translate('export.watermarked', 'Watermarked'),
  ]
    .filter(Boolean)
    .join(', ')
