/*
 * Gives the French texts for footnotes under their English wording; `%1` must stay in a
 * translation, since the value goes there.
 */
import type { Dictionary } from '#page/core'

export const fr: Dictionary = {
  texts: {
    'Insert footnote': 'Insérer une note de bas de page',
    'Show footnote %1 in the text': 'Voir la note %1 dans le texte',
    'What it says': 'Texte de la note',
    'Footnotes appear here. Add one at the caret with the asterisk under the page.':
      "Les notes de bas de page apparaissent ici. L'astérisque sous la page en ajoute une à l'endroit du curseur.",
  },
}
