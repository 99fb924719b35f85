import type { Dictionary } from '#page/core'

/** What the contacts of a project say, in French. */
export const contactTexts: Dictionary['texts'] = {
  'Add new': 'Ajouter',
  'All contacts': 'Tous les contacts',
  'No matching contacts': 'Aucun contact ne correspond',
  Phone: 'Téléphone',
  'The contact could not be added. Please try again.': "Le contact n'a pas pu être ajouté. Réessayez.",
  'The contact could not be changed.': "Le contact n'a pas pu être modifié.",
  'The contact could not be removed.': "Le contact n'a pas pu être retiré.",
  'Unnamed contact': 'Contact sans nom',
  'Untitled contact': 'Contact sans titre',
}
