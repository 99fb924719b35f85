import type { Dictionary } from '#page/core'

export const fr: Dictionary = {
  texts: {
    Fix: 'Corriger',
    'Format Check': 'Contrôle de la forme',
    'Deactivate Checker': 'Arrêter le contrôle',
    'Close Format Check': 'Fermer le contrôle',
    'Previous issue': 'Problème précédent',
    'Next issue': 'Problème suivant',
    'No issues found.': 'Aucun problème trouvé.',
    '(%1 of %2)': '(%1 sur %2)',
    'Next formatting issue': 'Problème de forme suivant',
    'Apply formatting fix': 'Corriger le problème de forme',
  },
}
