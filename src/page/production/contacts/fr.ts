/*
 * Gives the French wording for the contacts feature, keyed by the English text itself, so a key
 * has to match the text passed to `translate` letter for letter.
 */
import type { Dictionary } from '#page/core'

export const fr: Dictionary = {
  texts: {
    'All contacts': 'Tous les contacts',
    'No matching contacts': 'Aucun contact ne correspond',
    Phone: 'Téléphone',
    'The contact could not be added. Please try again.': "Le contact n'a pas pu être ajouté. Réessayez.",
    'The contact could not be changed.': "Le contact n'a pas pu être modifié.",
    'The contact could not be removed.': "Le contact n'a pas pu être retiré.",
    'Unnamed contact': 'Contact sans nom',
    'Untitled contact': 'Contact sans titre',
  },
}
