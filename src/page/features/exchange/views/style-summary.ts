import type { Translate } from '#page/core'
import type { ExportOptions } from '../types'

/** Of a screenplay on paper, by their own names. */
export const scriptFonts: Readonly<Record<NonNullable<ExportOptions['font']>, string>> = {
  courier_prime: 'Courier Prime',
  courier_prime_sans: 'Courier Prime Sans',
  lmm: 'Latin Modern Mono',
  noto_cjk: 'Noto CJK',
}

/** In a few words, how the file will differ from what is usual. */
export const exportStyleSummary = (
  { titlePage, sceneNumbers, noHighlights, font, watermark, withAlts, withComments }: ExportOptions,
  translate: Translate,
  usual: ExportOptions,
): string =>
  [
    titlePage && !usual.titlePage && translate('export.title-page', 'Title page'),
    !titlePage && usual.titlePage && translate('export.no-title-page', 'No title page'),
    !sceneNumbers && usual.sceneNumbers && translate('export.no-scene-numbers', 'No scene numbers'),
    noHighlights && translate('export.highlights-off', 'No highlights'),
    font !== undefined && font !== usual.font && scriptFonts[font],
    watermark?.trim() && translate('export.watermarked', 'Watermarked'),
    withComments && translate('export.with-comments', 'With comments'),
    withAlts && translate('export.with-alts', 'With alts'),
  ]
    .filter(Boolean)
    .join(', ')
