/*
 * French for the notice shown when the worker is gone, keyed by the English text.
 */
import type { Dictionary } from '#page/core'

export const fr: Dictionary = {
  texts: {
    'Connection error': 'Erreur de connexion',
    'Could not load the app. Please reload to continue.':
      "L'application n'a pas pu être chargée. Rechargez la page pour continuer.",
  },
}
