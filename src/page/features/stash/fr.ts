/*
 * Gives the French wording for the stash, looked up by the English text that the code passes to
 * translate or sets as a label.
 */
import type { Dictionary } from '#page/core'

/**
 * The keys must match the English texts to the letter, curly quotes and full stops included, so a
 * changed text in the code needs its key changed here too. %1 has to stay in the translation,
 * because itemName fills it with the beat title: "Storm" gives "Passage de « Storm »".
 */
export const fr: Dictionary = {
  texts: {
    'Delete the text of this scene?': 'Supprimer le texte de cette scène ?',
    'In the script, “OMITTED” keeps its number.': 'Dans le scénario, « OMITTED » garde son numéro.',
    "The stash can't be returned to its previous position.": 'Ce passage ne peut pas retourner à son ancienne place.',
    'Omitted scenes must be un-omitted before they can be stashed.':
      'Une scène omise doit être rétablie avant de pouvoir être mise de côté.',
    'Stash returned': 'Passage remis en place',
    'Section from %1': 'Passage de « %1 »',
    'The Stash': 'La réserve',
    'The stash is a place for discarded text snippets that you want to keep around, just in case. Select a few paragraphs and click the stash icon in the formatting toolbar to place it here.':
      "La réserve garde les passages écartés dont vous pourriez avoir besoin. Sélectionnez quelques paragraphes et cliquez sur l'icône de la réserve dans la barre de mise en forme.",
    'Your stash items': 'Vos passages en réserve',
    'Click to edit or drag & drop them back into your script':
      'Cliquez pour les modifier, ou faites-les glisser dans votre scénario',
    'Omitted scene': 'Scène omise',
    'Choose a title': 'Choisissez un titre',
    'Untitled stash': 'Passage sans titre',
    'Delete stash': 'Supprimer le passage',
    'Return stash to script': 'Remettre le passage dans le scénario',
    "Can't return stash to script. Previous point not found.":
      "Le passage ne peut pas retourner dans le scénario : son ancienne place n'existe plus.",
    'Omit Scene': 'Omettre la scène',
    'Un-omit Scene': 'Rétablir la scène',
    'Un-omit': 'Rétablir',
    'Show Stash sidebar': 'Afficher la réserve',
  },
}
