/*
 * Gives the French wording of this feature's texts, keyed by their English wording.
 */
import type { Dictionary } from '#page/core'

export const fr: Dictionary = {
  texts: {
    'Script is focused on section': 'Le scénario est déjà limité à cette partie',
    'Remove section focus': 'Afficher tout le texte',
    'Focus on section': "N'afficher que cette partie",
  },
}
