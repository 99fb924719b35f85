/*
 * Supplies French wording, found either by a translation's key or by its English text, with %1
 * kept where the number is put in.
 */
import type { Dictionary } from '#page/core'

export const fr: Dictionary = {
  keys: {
    'voices.current': 'Actuel',
  },
  texts: {
    'Read paragraph': 'Lire le paragraphe',
    'Table Read': 'Lecture à voix haute',
    'Enter table read mode': 'Ouvrir la lecture à voix haute',
    'Read current paragraph': 'Lire le paragraphe en cours',
    Dialogue: 'Dialogue',
    '%1 second': '%1 seconde',
    'Previous scene': 'Scène précédente',
    'Next scene': 'Scène suivante',
    'Clear filters': 'Effacer les filtres',
  },
}
