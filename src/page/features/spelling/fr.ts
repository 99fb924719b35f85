/*
 * Holds the French wording for the spelling feature. Each key is the English text that the views
 * pass along when they ask for a translation, so both must stay alike to the letter. The %1 has to
 * survive in the French text, because the language name is put there.
 */
import type { Dictionary } from '#page/core'

export const fr: Dictionary = {
  texts: {
    Spelling: 'Orthographe',
    'Spellcheck is unavailable. Restart Velmora to try again.':
      "La vérification de l'orthographe n'est pas disponible. Redémarrez Velmora pour réessayer.",
    Spellcheck: "Vérification de l'orthographe",
    'Spellcheck document': "Vérifier l'orthographe du document",
    'Default Language': 'Langue par défaut',
    'Script Language': 'Langue du scénario',
    'Spellcheck is paused': 'La vérification est en pause',
    'Spellcheck found too many errors.': 'La vérification a trouvé trop de fautes.',
    'Disable Spellcheck': 'Désactiver la vérification',
    'Retry with %1': 'Réessayer en %1',
    'Choose a language': 'Choisir une langue',
    'Keys of the spellcheck': 'Touches de la vérification',
    'Learn spelling': 'Apprendre ce mot',
    Learn: 'Apprendre',
    'No suggestions': 'Aucune suggestion',
    'No spelling mistakes found': "Aucune faute d'orthographe",
  },
}
