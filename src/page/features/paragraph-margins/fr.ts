/*
 * Pairs the English texts of the paragraph margins with their French wording.
 */
import type { Dictionary } from '#page/core'

export const fr: Dictionary = {
  texts: {
    'Page break': 'Saut de page',
    'Paragraph margins': 'Marges du paragraphe',
    'Spacing above': 'Espace au-dessus',
    'page break': 'saut de page',
  },
}
