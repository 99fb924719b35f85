import type { Dictionary } from '#page/core'

/** All that film production says, in French; what the house says, too, stands in its own dictionary. */
export const fr: Dictionary = {
  keys: {},
  texts: {
    'Add board': 'Ajouter un plan de travail',
    'Name of the board': 'Nom du plan de travail',
    'No boards yet': "Aucun plan de travail pour l'instant",
  },
}
