/*
 * Gives French wording for translation mode by English text, so the left sides have to match the
 * texts passed to translate exactly.
 */
import type { Dictionary } from '#page/core'

export const fr: Dictionary = {
  texts: {
    'Some editing operations are restricted in translation mode. Use Enter at the end of paragraphs or Backspace when empty instead.':
      'Certaines modifications sont limitées en mode traduction. Utilisez Entrée à la fin des paragraphes, ou Retour arrière quand ils sont vides.',
    'Translation Mode': 'Mode traduction',
    'AI is running...': 'L’IA travaille…',
    'Add new': 'Ajouter',
  },
}
