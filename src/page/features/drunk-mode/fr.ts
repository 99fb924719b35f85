/*
 * French wording for drunk mode. Keys are the English texts themselves, so one changed in the
 * overlay must change here.
 */
import type { Dictionary } from '#page/core'

export const fr: Dictionary = {
  texts: {
    "Don't worry about typos, keep going...": 'Oubliez les fautes, continuez...',
    'No going back, keep going...': 'Pas de retour, continuez...',
    'Keep writing...': "Continuez d'écrire...",
    'Exit & Review change': 'Quitter et relire',
    'Exit drunk mode': 'Quitter le mode ivre',
    'Write drunk': 'Écrire ivre',
  },
}
