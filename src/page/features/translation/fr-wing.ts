/*
 * Gives French wording for the translation view; 'translation.example' is found by its key, the
 * rest by English text, where %1 stands for the progress number.
 */
import type { Dictionary } from '#page/core'

export const fr: Dictionary = {
  keys: { 'translation.example': 'Anglais' },
  texts: {
    'Auto translate current scene': 'Traduire cette scène automatiquement',
    Language: 'Langue',
    'The script in another language, line beside line.': 'Le scénario dans une autre langue, ligne à côté de ligne.',
    'Remove language': 'Retirer la langue',
    'Translating: %1 %': 'Traduction : %1 %',
    Translation: 'Traduction',
    'The original has changed since.': 'L’original a changé depuis.',
  },
}
