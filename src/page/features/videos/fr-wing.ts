/*
 * Gives the French for the texts of the film feature, keyed by their English wording. Where that
 * wording changes, the key here must follow.
 */
import type { Dictionary } from '#page/core'

export const fr: Dictionary = {
  texts: {
    'We highly recommend watching this video': 'Nous vous recommandons vivement ce film',
    'Our distraction-free interface makes it easy to miss advanced features!':
      'Notre interface est si calme qu’on y passe facilement à côté de fonctions avancées !',
    'Continue watching': 'Continuer',
    'Close video': 'Fermer le film',
    'This film could not be loaded.': "Ce film n'a pas pu être chargé.",
  },
}
